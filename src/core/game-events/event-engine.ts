import type { EventRuntimeContext, EventRuntimeStatus, PetEventRuntime } from "../../data/event-runtime";
import type { GameEventInstance } from "../../data/events";
import type { GameEventStart, Pet } from "../../data/pet";
import { normalizeAccountEventProgress } from "../../events/engine/state";
import { createGameEventRuntime } from "../../events/runtime";
import { eventPresenters } from "../../events/scenes/displays";
import { capturePresentation, displayedWait } from "../../events/scenes/presentation-state";
import { errorMessage } from "../../shared/errors";
import { checkTimedEncounter } from "../device-lines/crossover-device";
import { pickRandomEncounterEvent } from "../device-lines/roll-encounters";
import { startEventBattle } from "./event-battles";
import { EVENT_CONDITION_CALLS } from "./event-conditions";
import { emitGameEvent } from "./game-events";

/** Gives the creature its event engine anew, as whenever it was built, loaded, evolved or reborn. */
export function restoreGameEventRuntime(pet: Pet, { emitLoaded = false } = {}): PetEventRuntime {
  const runtime = createGameEventRuntime(pet, {
    rules: { pickRandomEncounterEvent, checkTimedEncounter },
    context: eventContext(pet),
  });
  pet.gameEventRuntime = runtime;
  pet.gameEventState = runtime.state;
  pet.accountEventProgress = runtime.accountProgress;
  if (emitLoaded) emitGameEvent(pet, "pet.loaded");
  return runtime;
}

/** Lets the creature's events go on; with no time passed, one that has just been queued may begin at once. */
export function updateGameEvents(pet: Pet, dt = 0): EventRuntimeStatus {
  const { gameEventRuntime: runtime } = pet;
  if (!runtime) return "idle";
  capturePresentation(pet);
  answerDisplay(pet, runtime);
  const status = runtime.update(dt);
  capturePresentation(pet);
  return status;
}

/** Starts an event by its name; one that only the server can settle is asked of it first. */
export function startGameEvent(pet: Pet, eventId: string, options: GameEventStart = {}): boolean {
  const { gameEventRuntime: runtime } = pet;
  if (!runtime?.registry.getEvent(eventId)) return false;
  if (runtime.registry.eventRequiresServerAuthority(eventId)) return authorizeEvent(pet, eventId, options);
  const { mode, returnScreen = pet.screen, locals } = options;
  const subjectPetId = pet.cloudPetId ?? pet.id;
  if (!runtime.enqueue(eventId, { mode, returnScreen, locals, subjectPetId })) return false;
  beginQueuedEvent(pet);
  return true;
}

function beginQueuedEvent(pet: Pet): void {
  updateGameEvents(pet);
  pet._needsSave = true;
}

/** Hands over how the player left what the running event displayed. */
function answerDisplay(pet: Pet, runtime: PetEventRuntime): void {
  const { _questEncounterSceneResult: result } = pet;
  const wait = displayedWait(pet);
  if (!wait || !result || pet.questEncounterScene || pet.screen === "QUEST_ENCOUNTER") return;
  const { status, value } = typeof result === "string" ? { status: result, value: true } : result;
  pet._questEncounterSceneResult = null;
  if (status === "cancelled") runtime.cancel("scene-cancelled");
  else runtime.resolveWait(wait.type, value);
}

/** What the creature lends to its events; what others install on it may come later. */
function eventContext(pet: Pet): EventRuntimeContext {
  return {
    pet,
    ...eventPresenters(pet),
    startBattle: (command, instance) => startEventBattle(pet, command, instance),
    conditionCalls: EVENT_CONDITION_CALLS,
    get invokeServerCall() {
      return pet.invokeGameEventServerCall ?? undefined;
    },
    get saveCheckpoint() {
      return pet.checkpointGameEvent ?? undefined;
    },
    onEventCompleted: (instance) => reportEnd(pet, instance, "completed"),
    onEventCancelled: (instance) => reportEnd(pet, instance, "cancelled"),
  };
}

function reportEnd(pet: Pet, instance: GameEventInstance, status: "completed" | "cancelled"): void {
  pet._needsSave = true;
  const { completeGameEventAuthorization: complete, gameEventRuntime: runtime } = pet;
  if (!complete || !runtime?.registry.eventRequiresServerAuthority(instance.eventId)) return;
  void askServer(pet, async () => takeAccountProgress(pet, await complete(instance, status)));
}

function authorizeEvent(pet: Pet, eventId: string, options: GameEventStart): boolean {
  const { authorizeGameEvent: authorize } = pet;
  if (!authorize) return false;
  pet._authorizingGameEvents ??= new Set();
  const inFlight = pet._authorizingGameEvents;
  if (inFlight.has(eventId)) return true;
  inFlight.add(eventId);
  void askServer(pet, async () => {
    const answer = await authorize(eventId, options);
    // An event that was queued meanwhile has brought its progress with it.
    if (!pet.gameEventRuntime?.adopt(answer.instance)) return;
    takeAccountProgress(pet, answer);
    beginQueuedEvent(pet);
  }).finally(() => inFlight.delete(eventId));
  return true;
}

function takeAccountProgress(pet: Pet, answer: { eventProgress?: unknown } | null | undefined): void {
  if (!answer?.eventProgress || !pet.gameEventRuntime) return;
  pet.accountEventProgress = normalizeAccountEventProgress(answer.eventProgress);
  pet.gameEventRuntime.accountProgress = pet.accountEventProgress;
}

/** An event that the server does not answer for is not tried again by itself. */
async function askServer(pet: Pet, ask: () => Promise<void>): Promise<void> {
  try {
    await ask();
  } catch (error) {
    pet._gameEventAuthorizationError = errorMessage(error);
  }
}
