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
import { type EventMemory, type Moment, mayOccurAgain, recordCompletion } from "./memory";

const GAME_SCREENS = ["GAME"];

/** Turns signals into queued events and says which of them may begin. */
export interface EventScheduler {
  emit(signal: string, context?: EventSignalContext): GameEventInstance[];
  /** Null when the event or its exclusive group is busy. Run limits and cooldowns hold for signals alone. */
  enqueue(event: GameEventDefinition | string, options?: EventInstanceOptions): GameEventInstance | null;
  /** Queues an event that the server has made; false when it is none, or one that is busy already. */
  adopt(record: unknown): boolean;
  /** Whether an event of the group waits or runs. */
  hasExclusiveGroup(group: string): boolean;
  /** The running event, else the first queued one that may begin now. */
  tryStartNext(context: EventRuntimeContext): GameEventInstance | null;
  /** Books the event as run. */
  complete(instance: GameEventInstance, context: EventConditionContext): void;
  /** Lets go of the event and books nothing. */
  remove(instance: GameEventInstance): void;
  /** Puts the running event back into the queue until the seconds of its command have passed. */
  reschedule(instance: GameEventInstance, command: EventCommand, context: EventConditionContext): void;
  /** Lets time pass; each new minute of the game clock is a signal. */
  advanceClocks(seconds: number, context: EventConditionContext): void;
}

export function createEventScheduler(
  registry: GameEventRegistry,
  memory: EventMemory,
  { now, random, logger }: Pick<PetEnvironment, "now" | "random" | "logger">,
): EventScheduler {
  const { state } = memory;
  const warned = new Set<string>();

  const scheduler: EventScheduler = {
    emit(signal, context = {}) {
      const moment = momentOf(context);
      const { subject = "activePet", payload = {}, pet, offline } = context;
      const asked = {
        ...context,
        ...moment,
        signal,
        eventState: state,
        accountEventProgress: memory.accountProgress,
      };
      const queued = registry.listEventsForSignal(signal).map((event) => {
        if ((event.subject ?? "activePet") !== subject || !isDue(event, asked)) return null;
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
      const life = definition.presentation?.expiresAfterSeconds ?? null;
      const expiresAt = life === null ? null : nowMs + nonNegative(life) * 1000;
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

    /** A queued event whose definition has gone can never begin, so it must not keep others from it. */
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
      const gone = { id: instance.eventId, occurrence: { scope: instance.occurrenceScope } };
      recordCompletion(memory, registry.getEvent(instance.eventId) ?? gone, momentOf(context));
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
      const passed = nonNegative(seconds);
      const { isSleeping = false, _ageTimer = 0 } = context.pet ?? {};
      state.generationAgeSeconds += passed;
      state.lifetimeSeconds += passed;
      state.sleepDurationSeconds = isSleeping ? state.sleepDurationSeconds + passed : 0;
      const minute = minuteOfDay(nonNegative(_ageTimer));
      const previousMinute = state.lastClockMinute;
      if (minute === previousMinute) return;
      state.lastClockMinute = minute;
      if (previousMinute === null) return;
      scheduler.emit("simulation.minute", { ...context, payload: { minute, previousMinute } });
    },
  };

  /** Asks the event's condition; one that holds on is only due again after it has failed once. */
  function isDue(event: GameEventDefinition, context: EventConditionContext): boolean {
    const { edge, when } = event.activation ?? {};
    const held = state.activationStates[event.id] ?? false;
    const holds = holdsOrWarns(event.id, when, context);
    state.activationStates[event.id] = holds;
    return holds && (edge === "always" || !held);
  }

  /** What the player does must never fail because of an event that listens to it. */
  function holdsOrWarns(eventId: string, when: unknown, context: EventConditionContext): boolean {
    try {
      return evaluateCondition(when, context);
    } catch (error) {
      if (!warned.has(eventId)) logger.warn(`Game event '${eventId}' cannot be judged:`, errorMessage(error));
      warned.add(eventId);
      return false;
    }
  }

  function canSchedule(event: GameEventDefinition, moment: Moment): boolean {
    const chance = event.occurrence?.chance ?? null;
    if (isQueued(event.id) || !mayOccurAgain(memory, event, moment)) return false;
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
      (one, other) =>
        other.priority - one.priority ||
        one.createdAt - other.createdAt ||
        one.instanceId.localeCompare(other.instanceId),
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

/** An event begins only where its screen may give way to it. */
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
