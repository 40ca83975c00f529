import type { EventPresentationState } from "../../data/events";
import type { Pet } from "../../data/pet";
import { clamp } from "../../shared/numbers";
import { nonNegative } from "../../shared/stored-values";
import { showBeatBackground } from "./encounter-scene";

/** The waits that end on the scene screen. */
const DISPLAYED_WAITS: ReadonlySet<string> = new Set([
  "scene",
  "message",
  "choice",
  "number",
  "petSelect",
  "storageSelect",
]);

/** The wait of the running event that the player sees, or has just left. */
export function displayedWait({ gameEventRuntime }: Pet) {
  const wait = gameEventRuntime?.state.activeInstance?.waitMode;
  return wait && DISPLAYED_WAITS.has(wait.type) ? wait : null;
}

/** Keeps how far the display has come with the event, so that it goes on there after a reload. */
export function capturePresentation(pet: Pet): void {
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

export function restorePresentation(pet: Pet, kept: EventPresentationState | undefined): void {
  const { questEncounterScene: scene } = pet;
  if (!scene || !kept) return;
  scene.timer = nonNegative(kept.timer);
  scene.beatIndex = clamp(
    nonNegative(kept.beatIndex),
    0,
    Math.max(0, (scene.definition.beats?.length ?? 0) - 1),
  );
  scene.animationTimer = nonNegative(kept.animationTimer);
  scene.dialogueChars = nonNegative(kept.dialogueChars);
  scene.dialoguePage = nonNegative(kept.dialoguePage);
  showBeatBackground(pet, scene);
  const { eventChoice: choice, eventNumberInput: input } = scene;
  if (choice)
    choice.selectedIndex = clamp(nonNegative(kept.choiceSelectedIndex), 0, choice.options.length - 1);
  if (input && kept.numberValue !== null) input.value = clamp(kept.numberValue, input.min, input.max);
}
