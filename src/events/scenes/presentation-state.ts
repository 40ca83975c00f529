import type { EventPresentationState } from "../../data/events";
import type { Pet } from "../../data/pet";
import { clamp } from "../../shared/numbers";
import { nonNegative } from "../../shared/stored-values";
import { applyBeatBackground } from "./encounter-scene";

/** Wait types that are displayed on the scene screen. */
const DISPLAYED_WAITS: ReadonlySet<string> = new Set([
  "scene",
  "message",
  "choice",
  "number",
  "petSelect",
  "storageSelect",
]);

/** The running event's wait, if it is a displayed one. Its scene may just have closed. */
export function displayedWait({ gameEventRuntime }: Pet) {
  const wait = gameEventRuntime?.state.activeInstance?.waitMode;
  return wait && DISPLAYED_WAITS.has(wait.type) ? wait : null;
}

/** Saves the scene's progress on the event's wait, so that it resumes there after a reload. */
export function captureEventPresentationState(pet: Pet): void {
  const { questEncounterScene: scene } = pet;
  const wait = displayedWait(pet);
  if (!scene || !wait) return;
  const { timer, beatIndex, animationTimer, dialogueChars, dialoguePage, eventChoice, eventNumberInput } =
    scene;
  wait.presentationState = {
    timer,
    beatIndex,
    animationTimer,
    dialogueChars,
    dialoguePage,
    choiceSelectedIndex: eventChoice?.selectedIndex ?? null,
    numberValue: eventNumberInput?.value ?? null,
  };
}

export function restoreEventPresentationState(pet: Pet, saved: EventPresentationState | undefined): void {
  const { questEncounterScene: scene } = pet;
  if (!scene || !saved) return;
  scene.timer = nonNegative(saved.timer);
  scene.beatIndex = clamp(
    nonNegative(saved.beatIndex),
    0,
    Math.max(0, (scene.definition.beats?.length ?? 0) - 1),
  );
  scene.animationTimer = nonNegative(saved.animationTimer);
  scene.dialogueChars = nonNegative(saved.dialogueChars);
  scene.dialoguePage = nonNegative(saved.dialoguePage);
  applyBeatBackground(pet, scene);
  const { eventChoice: choice, eventNumberInput: input } = scene;
  if (choice)
    choice.selectedIndex = clamp(nonNegative(saved.choiceSelectedIndex), 0, choice.options.length - 1);
  if (input && saved.numberValue !== null) input.value = clamp(saved.numberValue, input.min, input.max);
}
