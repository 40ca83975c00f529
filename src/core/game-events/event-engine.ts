/*
 * Connects a pet to its event runtime and to the server. Local events are queued and begun at
 * once, while server-authoritative ones wait for an instance from the server, which the runtime
 * then adopts. Each update passes on the result of a closed scene before the runtime advances. The
 * pet and the runtime share the event state and the account progress, so both must be replaced
 * together.
 */
import type { EventRuntimeContext, EventRuntimeStatus, GameEventRuntime } from "../../data/event-runtime";
import type { GameEventInstance } from "../../data/events";
import type { GameEventStart, Pet } from "../../data/pet";
import { normalizeAccountEventProgress } from "../../events/engine/state";
import { createGameEventRuntime } from "../../events/runtime";
import { eventPresenters } from "../../events/scenes/displays";
import { captureEventPresentationState, displayedWait } from "../../events/scenes/presentation-state";
import { errorMessage } from "../../shared/errors";
import { checkTimedEncounter } from "../device-lines/crossover-device";
import { pickRandomEncounterEvent } from "../device-lines/roll-encounters";
import { acceptFusionEvent, promptFusionEvent } from "../fusion/device-events";
import { startEventBattle } from "./event-battles";
import { EVENT_CONDITION_CALLS } from "./event-conditions";
import { emitGameEvent } from "./game-events";

export const EVENT_PET_RULES = {
  pickRandomEncounterEvent,
  checkTimedEncounter,
  promptFusionEvent,
  acceptFusionEvent,
};

/** Creates a fresh event runtime. Needed whenever the pet is constructed, loaded, evolved or reborn. */
export function restoreGameEventRuntime(pet: Pet, { emitLoaded = false } = {}): GameEventRuntime {
  const runtime = createGameEventRuntime(pet, {
    rules: EVENT_PET_RULES,
    context: eventContext(pet),
  });
  // These fields must be set before the signal below, because emitting reads the runtime from the
  // pet.
  pet.gameEventRuntime = runtime;
  pet.gameEventState = runtime.state;
  pet.accountEventProgress = runtime.accountProgress;
  if (emitLoaded) emitGameEvent(pet, "pet.loaded");
  return runtime;
}

/** Advances the pet's events. Call it with `dt` 0 to start a newly queued event immediately. */
export function updateGameEventRuntime(pet: Pet, dt = 0): EventRuntimeStatus {
  const { gameEventRuntime: runtime } = pet;
  if (!runtime) return "idle";
  captureEventPresentationState(pet);
  // Comes before the update so that the player's answer moves the event on in this same tick.
  resolveDisplayWait(pet, runtime);
  const status = runtime.update(dt);
  captureEventPresentationState(pet);
  return status;
}

/** Starts an event by id. A server-authoritative event is authorized by the server first. */
export function startGameEvent(pet: Pet, eventId: string, options: GameEventStart = {}): boolean {
  const { gameEventRuntime: runtime } = pet;
  if (!runtime?.registry.getEvent(eventId)) return false;
  // True from this path means that a request is under way, not that the event has begun.
  if (runtime.registry.eventRequiresServerAuthority(eventId)) return authorizeEvent(pet, eventId, options);
  const { mode, returnScreen = pet.screen, locals } = options;
  const subjectPetId = pet.cloudPetId ?? pet.id;
  if (!runtime.enqueue(eventId, { mode, returnScreen, locals, subjectPetId })) return false;
  beginQueuedEvent(pet);
  return true;
}

/**
 * Ticks once with no elapsed time, so the first command runs without waiting for the next frame.
 */
function beginQueuedEvent(pet: Pet): void {
  updateGameEventRuntime(pet);
  pet._needsSave = true;
}

/** Passes the result of a closed scene or prompt to the event that is waiting for it. */
function resolveDisplayWait(pet: Pet, runtime: GameEventRuntime): void {
  const { _questEncounterSceneResult: result } = pet;
  const wait = displayedWait(pet);
  // While the scene is still open, or nothing waits for it, the result is left in place for a
  // later update.
  if (!wait || !result || pet.questEncounterScene || pet.screen === "QUEST_ENCOUNTER") return;
  // A bare string is only a status: "done" becomes that status with the value true.
  const { status, value } = typeof result === "string" ? { status: result, value: true } : result;
  // Cleared before it is delivered, so that a following scene cannot receive the same answer.
  pet._questEncounterSceneResult = null;
  if (status === "cancelled") runtime.cancel("scene-cancelled");
  else runtime.resolveWait(wait.type, value);
}

/** The context that events run in. Hooks are read through getters because they may be installed later. */
function eventContext(pet: Pet): EventRuntimeContext {
  return {
    pet,
    ...eventPresenters(pet),
    startBattle: (command, instance) => startEventBattle(pet, command, instance),
    conditionCalls: EVENT_CONDITION_CALLS,
    // A plain property would keep the hook as it was when the runtime was created.
    get invokeServerCall() {
      return pet.invokeGameEventServerCall ?? undefined;
    },
    get saveCheckpoint() {
      return pet.checkpointGameEvent ?? undefined;
    },
    onEventCompleted: (instance) => releaseServerEventAuthorization(pet, instance, "completed"),
    onEventCancelled: (instance) => releaseServerEventAuthorization(pet, instance, "cancelled"),
  };
}

function releaseServerEventAuthorization(
  pet: Pet,
  instance: GameEventInstance,
  status: "completed" | "cancelled",
): void {
  // The ending needs saving for local events too, so this precedes the check for server authority.
  pet._needsSave = true;
  const { completeGameEventAuthorization: complete, gameEventRuntime: runtime } = pet;
  if (!complete || !runtime?.registry.eventRequiresServerAuthority(instance.eventId)) return;
  void runServerRequest(pet, async () => applyAccountProgress(pet, await complete(instance, status)));
}

function authorizeEvent(pet: Pet, eventId: string, options: GameEventStart): boolean {
  const { authorizeGameEvent: authorize } = pet;
  if (!authorize) return false;
  // Ids of the requests in flight. They live on the pet, outside the runtime, so they outlast its
  // replacement.
  pet._authorizingGameEvents ??= new Set();
  const inFlight = pet._authorizingGameEvents;
  if (inFlight.has(eventId)) return true;
  inFlight.add(eventId);
  void runServerRequest(pet, async () => {
    // The runtime is read from the pet only after the wait, since a load or evolution may have
    // replaced it meanwhile.
    const response = await authorize(eventId, options);
    // If the event was queued in the meantime, its progress has already been applied.
    if (!pet.gameEventRuntime?.adopt(response.instance)) return;
    applyAccountProgress(pet, response);
    // The id is released after success and failure alike, so the event can be requested again.
    beginQueuedEvent(pet);
  }).finally(() => inFlight.delete(eventId));
  return true;
}

/**
 * Keeps the pet and its runtime on one progress object. A response without progress changes
 * nothing.
 */
export function applyAccountProgress(
  pet: Pet,
  response: { eventProgress?: unknown } | null | undefined,
): void {
  if (!response?.eventProgress || !pet.gameEventRuntime) return;
  pet.accountEventProgress = normalizeAccountEventProgress(response.eventProgress);
  pet.gameEventRuntime.accountProgress = pet.accountEventProgress;
}

/** Logs a failed request; it is not retried automatically. */
async function runServerRequest(pet: Pet, request: () => Promise<void>): Promise<void> {
  // Catching here lets callers drop the promise without causing an unhandled rejection.
  try {
    await request();
  } catch (error) {
    pet.environment.logger.warn(`Game event request failed: ${errorMessage(error)}`);
  }
}
