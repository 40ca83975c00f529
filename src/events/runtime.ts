import type { EventRuntimeContext, GameEventRuntime } from "../data/event-runtime";
import type { GameEventInstance } from "../data/events";
import type { Pet } from "../data/pet";
import type { EventPetRules } from "./built-in/built-in-calls";
import type { EventRun, InterpreterContext } from "./engine/contracts";
import { beginRun, continueRun, resolveWait } from "./engine/interpreter";
import { createEventMemory, recordAction, switchesOf, variablesOf } from "./engine/memory";
import { cancelRun, failInstance } from "./engine/run";
import { createEventScheduler } from "./engine/scheduler";
import { normalizeAccountEventProgress, normalizeGameEventState } from "./engine/state";
import { buildEventRegistry } from "./pet-registry";

interface EventRuntimeDeps {
  rules: EventPetRules;
  /** Read on every use, so the caller may change it. */
  context: EventRuntimeContext;
}

/** Each new runtime starts a new event session. */
export function createGameEventRuntime(pet: Pet, { rules, context }: EventRuntimeDeps): GameEventRuntime {
  const { environment } = pet;
  const registry = buildEventRegistry(pet, rules);
  const memory = createEventMemory(
    normalizeGameEventState(pet.gameEventState, { nowMs: environment.now(), random: environment.random }),
    normalizeAccountEventProgress(pet.accountEventProgress),
  );
  const { state } = memory;
  const scheduler = createEventScheduler(registry, memory, environment);
  /** The instance that this runtime started. Any other active instance came from a save and must be resumed. */
  let startedId: string | null = null;

  /** Extends the pet's context with the runtime's own state and operations. */
  function buildContext(): InterpreterContext {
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

  /** The context is built lazily, because a waiting event is updated every frame without needing it. */
  function runOf(instance: GameEventInstance): EventRun {
    return {
      registry,
      instance,
      get context() {
        return buildContext();
      },
    };
  }

  function activeRun(): EventRun | null {
    const { activeInstance: instance } = state;
    return instance?.status === "running" && instance.instanceId === startedId ? runOf(instance) : null;
  }

  /** Removes a failed event, without recording a completion, so that others can start. */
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
      // Otherwise the event's next scene, or one restored from a save, would open over the battle.
      if (state.activeInstance && pet.screen === "BATTLE") return "waiting";
      const instance = scheduler.tryStartNext(context);
      if (!instance) return "idle";
      const run = runOf(instance);
      if (instance.instanceId !== startedId) {
        startedId = instance.instanceId;
        beginRun(run);
      }
      return continueRun(run, seconds);
    },
    resolveWait(type, value) {
      const run = activeRun();
      return run !== null && resolveWait(run, type, value);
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
