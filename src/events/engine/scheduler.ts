import type {
  EventConditionContext,
  EventRuntimeContext,
  EventSignalContext,
} from "../../data/event-runtime";
import type { EventCommand, GameEventDefinition, GameEventInstance } from "../../data/events";
import type { PetEnvironment } from "../../data/pet";
import { errorMessage } from "../../shared/errors";
import { clamp } from "../../shared/numbers";
import { nonNegative } from "../../shared/stored-values";
import { minuteOfDay } from "../../shared/time";
import { evaluateCondition } from "./conditions";
import type { GameEventRegistry } from "./contracts";
import { createEventInstance, type EventInstanceOptions, normalizeEventInstance } from "./instances";
import { canOccurAgain, type EventMemory, type Moment, recordCompletion } from "./memory";

const GAME_SCREENS = ["GAME"];

/** Turns signals into queued events and decides which may start. */
export interface GameEventScheduler {
  emit(signal: string, context?: EventSignalContext): GameEventInstance[];
  /**
   * Returns null if the event or its exclusive group is already queued or running. Run limits and cooldowns
   * apply only to `emit`.
   */
  enqueue(event: GameEventDefinition | string, options?: EventInstanceOptions): GameEventInstance | null;
  /**
   * Queues an instance created by the server. Returns false if it is invalid or its event is already queued or
   * running.
   */
  adopt(record: unknown): boolean;
  /** Whether an event of the group is queued or running. */
  hasExclusiveGroup(group: string): boolean;
  /** Returns the running event, or starts the first queued one that is eligible. */
  tryStartNext(context: EventRuntimeContext): GameEventInstance | null;
  /** Records the completion and removes the instance. */
  complete(instance: GameEventInstance, context: EventConditionContext): void;
  /** Removes the instance without recording a completion. */
  remove(instance: GameEventInstance): void;
  /** Requeues the running event with the command's delay. */
  reschedule(instance: GameEventInstance, command: EventCommand, context: EventConditionContext): void;
  /** Advances the timers and emits a signal when the game clock's minute changes. */
  advanceClocks(seconds: number, context: EventConditionContext): void;
}

export function createEventScheduler(
  registry: GameEventRegistry,
  memory: EventMemory,
  { now, random, logger }: Pick<PetEnvironment, "now" | "random" | "logger">,
): GameEventScheduler {
  const { state } = memory;
  const warned = new Set<string>();

  const scheduler: GameEventScheduler = {
    emit(signal, context = {}) {
      const moment = momentOf(context);
      const { subject = "activePet", payload = {}, pet, offline } = context;
      const conditionContext = {
        ...context,
        ...moment,
        signal,
        eventState: state,
        accountEventProgress: memory.accountProgress,
      };
      const queued = registry.listEventsForSignal(signal).map((event) => {
        if ((event.subject ?? "activePet") !== subject || !isDue(event, conditionContext)) return null;
        if (offline && event.activation?.offline === "ignore") return null;
        if (!canSchedule(event, moment)) return null;
        return scheduler.enqueue(event, {
          nowMs: moment.nowMs,
          subjectPetId: pet?.cloudPetId ?? pet?.id ?? null,
          locals: { ...payload, subject, triggerSignal: signal, triggerPayload: payload },
        });
      });
      return queued.filter((instance) => instance !== null);
    },

    enqueue(event, options = {}) {
      const definition = typeof event === "string" ? registry.getEvent(event) : event;
      if (!definition) throw new Error(`Unknown game event: ${event}`);
      const { exclusiveGroup } = definition.occurrence ?? {};
      if (isQueued(definition.id) || (exclusiveGroup && scheduler.hasExclusiveGroup(exclusiveGroup)))
        return null;
      const nowMs = options.nowMs ?? now();
      const ttlSeconds = definition.presentation?.expiresAfterSeconds ?? null;
      const expiresAt = ttlSeconds === null ? null : nowMs + nonNegative(ttlSeconds) * 1000;
      const instance = createEventInstance(definition, { random, ...options, nowMs, expiresAt });
      addPending(instance);
      return instance;
    },

    adopt(record) {
      const instance = normalizeEventInstance(record);
      if (!instance || isQueued(instance.eventId)) return false;
      addPending(instance);
      return true;
    },

    /** Ignores queued events whose definition is gone: they can never start, so they must not block the group. */
    hasExclusiveGroup: (group) =>
      state.activeInstance?.exclusiveGroup === group ||
      state.pendingInstances.some(
        ({ exclusiveGroup, eventId }) => exclusiveGroup === group && registry.getEvent(eventId) !== undefined,
      ),

    tryStartNext(context) {
      if (state.activeInstance) return state.activeInstance;
      const { nowMs } = momentOf(context);
      state.pendingInstances = state.pendingInstances.filter(
        ({ expiresAt }) => expiresAt === null || expiresAt > nowMs,
      );
      const next = state.pendingInstances.find(({ eventId, availableAt }) => {
        const definition = registry.getEvent(eventId);
        return definition && (availableAt ?? 0) <= nowMs && canPresent(definition, context);
      });
      if (!next) return null;
      removePending(next);
      next.status = "running";
      state.activeInstance = next;
      return next;
    },

    complete(instance, context) {
      const fallback = { id: instance.eventId, occurrence: { scope: instance.occurrenceScope } };
      recordCompletion(memory, registry.getEvent(instance.eventId) ?? fallback, momentOf(context));
      scheduler.remove(instance);
    },

    remove(instance) {
      if (state.activeInstance?.instanceId === instance.instanceId) state.activeInstance = null;
      removePending(instance);
    },

    reschedule(instance, command, context) {
      scheduler.remove(instance);
      const delay = nonNegative(command.delaySeconds ?? command.seconds);
      instance.status = "pending";
      instance.availableAt = momentOf(context).nowMs + delay * 1000;
      addPending(instance);
    },

    advanceClocks(seconds, context) {
      const elapsed = nonNegative(seconds);
      const { isSleeping = false, _ageTimer = 0 } = context.pet ?? {};
      state.generationAgeSeconds += elapsed;
      state.lifetimeSeconds += elapsed;
      state.sleepDurationSeconds = isSleeping ? state.sleepDurationSeconds + elapsed : 0;
      const minute = minuteOfDay(nonNegative(_ageTimer));
      const previousMinute = state.lastClockMinute;
      if (minute === previousMinute) return;
      state.lastClockMinute = minute;
      if (previousMinute === null) return;
      scheduler.emit("simulation.minute", { ...context, payload: { minute, previousMinute } });
    },
  };

  /** Edge-triggered by default: the condition must turn false before it can trigger the event again. */
  function isDue(event: GameEventDefinition, context: EventConditionContext): boolean {
    const { edge, when } = event.activation ?? {};
    const wasMet = state.activationStates[event.id] ?? false;
    const isMet = evaluateOrWarn(event.id, when, context);
    state.activationStates[event.id] = isMet;
    return isMet && (edge === "always" || !wasMet);
  }

  /** A broken condition must never fail the player action that emitted the signal. */
  function evaluateOrWarn(eventId: string, when: unknown, context: EventConditionContext): boolean {
    try {
      return evaluateCondition(when, context);
    } catch (error) {
      if (!warned.has(eventId))
        logger.warn(`Game event '${eventId}' has an invalid condition:`, errorMessage(error));
      warned.add(eventId);
      return false;
    }
  }

  function canSchedule(event: GameEventDefinition, moment: Moment): boolean {
    const chance = event.occurrence?.chance ?? null;
    if (isQueued(event.id) || !canOccurAgain(memory, event, moment)) return false;
    return chance === null || random() < clamp(chance, 0, 1);
  }

  function isQueued(eventId: string): boolean {
    return [state.activeInstance, ...state.pendingInstances].some(
      (instance) => instance?.eventId === eventId,
    );
  }

  function addPending(instance: GameEventInstance): void {
    state.pendingInstances.push(instance);
    state.pendingInstances.sort(
      (a, b) =>
        b.priority - a.priority || a.createdAt - b.createdAt || a.instanceId.localeCompare(b.instanceId),
    );
  }

  function removePending({ instanceId }: GameEventInstance): void {
    state.pendingInstances = state.pendingInstances.filter((instance) => instance.instanceId !== instanceId);
  }

  function momentOf({ nowMs = now(), timezone }: EventConditionContext): Moment {
    return { nowMs, timezone };
  }

  return scheduler;
}

/** An event starts only on one of its safe screens, and when nothing blocks it. */
function canPresent({ presentation }: GameEventDefinition, context: EventRuntimeContext): boolean {
  const { safeScreens, deferWhileSleeping } = presentation ?? {};
  const { pet, locked, transactionPending, onlineBattleActive } = context;
  const screens = safeScreens?.length ? safeScreens : GAME_SCREENS;
  return (
    screens.includes(pet?.screen ?? "GAME") &&
    !(deferWhileSleeping && pet?.isSleeping) &&
    !(locked || transactionPending || onlineBattleActive)
  );
}
