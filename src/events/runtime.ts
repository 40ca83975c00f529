import type { EventRuntimeContext, PetEventRuntime } from "../data/event-runtime";
import type { GameEventInstance } from "../data/events";
import type { Pet } from "../data/pet";
import type { EventCreatureRules } from "./built-in/built-in-calls";
import { buildEventRegistry } from "./creature-registry";
import type { EventRun, InterpreterContext } from "./engine/contracts";
import { answerWait, beginRun, continueRun } from "./engine/interpreter";
import { createEventMemory, recordAction, switchesOf, variablesOf } from "./engine/memory";
import { cancelRun, failInstance } from "./engine/run";
import { createEventScheduler } from "./engine/scheduler";
import { normalizeAccountEventProgress, normalizeGameEventState } from "./engine/state";

interface EventRuntimeParts {
  rules: EventCreatureRules;
  /** Read whenever an event runs, so that it may change. */
  context: EventRuntimeContext;
}

/** Makes the event engine of a creature; a new one begins a new session of its events. */
export function createGameEventRuntime(pet: Pet, { rules, context }: EventRuntimeParts): PetEventRuntime {
  const { environment } = pet;
  const registry = buildEventRegistry(pet, rules);
  const memory = createEventMemory(
    normalizeGameEventState(pet.gameEventState, { nowMs: environment.now(), random: environment.random }),
    normalizeAccountEventProgress(pet.accountEventProgress),
  );
  const { state } = memory;
  const scheduler = createEventScheduler(registry, memory, environment);
  /** The event that this runtime has begun; any other active one comes from a save and must show itself again. */
  let begunId: string | null = null;

  /** Adds the engine's own records and operations to what the creature lends. */
  function reach(): InterpreterContext {
    const nowMs = context.nowMs ?? environment.now();
    return {
      ...context,
      pet,
      nowMs,
      eventState: state,
      accountEventProgress: memory.accountProgress,
      getVariableContainer: (scope) => variablesOf(memory, scope),
      getSwitchContainer: (scope) => switchesOf(memory, scope),
      enqueueEvent: (eventId, { locals }, { subjectPetId, returnScreen }) =>
        scheduler.enqueue(eventId, { nowMs, subjectPetId, returnScreen, locals }),
      rescheduleEvent: (command, instance) => scheduler.reschedule(instance, command, context),
      onEventCompleted(instance) {
        scheduler.complete(instance, context);
        context.onEventCompleted?.(instance);
      },
      onEventCancelled(instance, reason) {
        scheduler.remove(instance);
        context.onEventCancelled?.(instance, reason);
      },
    };
  }

  /** What an event can reach is gathered for a command only: a waiting event is asked in every frame. */
  function runOf(instance: GameEventInstance): EventRun {
    return {
      registry,
      instance,
      get context() {
        return reach();
      },
    };
  }

  /** The event that is under way. */
  function activeRun(): EventRun | null {
    const { activeInstance: instance } = state;
    return instance?.status === "running" && instance.instanceId === begunId ? runOf(instance) : null;
  }

  /** A failed event leaves here, so that others can begin; nothing is booked for it. */
  function dropEnded(): void {
    const { activeInstance: instance } = state;
    if (!instance || instance.status === "running" || instance.status === "pending") return;
    if (instance.error) environment.logger.warn(`Game event '${instance.eventId}' failed:`, instance.error);
    scheduler.remove(instance);
  }

  return {
    registry,
    state,
    get accountProgress() {
      return memory.accountProgress;
    },
    set accountProgress(progress) {
      memory.accountProgress = progress;
    },
    emit: (signal, signalContext) =>
      scheduler.emit(signal, { conditionCalls: context.conditionCalls, ...signalContext, pet }),
    enqueue: scheduler.enqueue,
    adopt: scheduler.adopt,
    hasExclusiveGroup: scheduler.hasExclusiveGroup,
    recordAction: (signal) => recordAction(memory, signal),
    update(seconds) {
      scheduler.advanceClocks(seconds, context);
      dropEnded();
      const instance = scheduler.tryStartNext(context);
      if (!instance) return "idle";
      const run = runOf(instance);
      if (instance.instanceId !== begunId) {
        begunId = instance.instanceId;
        beginRun(run);
      }
      return continueRun(run, seconds);
    },
    resolveWait(type, value) {
      const run = activeRun();
      return run !== null && answerWait(run, type, value);
    },
    cancel(reason = "cancelled") {
      const run = activeRun();
      if (run) cancelRun(run, reason);
      return run !== null;
    },
    fail({ instanceId }, message) {
      const { activeInstance: instance } = state;
      if (instance?.instanceId === instanceId && instance.status === "running")
        failInstance(instance, message);
    },
    snapshot: () => normalizeGameEventState(state),
  };
}
