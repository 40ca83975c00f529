/*
 * Moves, confirms and dismisses the prompt that an event has opened in the pet's quest scene. The
 * prompt lives on the scene itself: moving or adjusting changes it in place, while confirming or
 * cancelling ends the whole scene through `closePrompt` and leaves a result on the pet. Each
 * handler returns false and changes nothing when its kind of prompt is not open.
 */
import type { Pet } from "../../data/pet";
import type { EncounterSceneResult } from "../../data/quest-fields";
import { clamp, wrapIndex } from "../../shared/numbers";

/** Input handlers for an event's choice or number prompt; each returns whether it acted. */

export function moveEventChoice(pet: Pet, delta: number): boolean {
  const choice = pet.questEncounterScene?.eventChoice;
  if (!choice?.options.length) return false;
  // Wraps at both ends: with three options, -1 becomes 2 and 3 becomes 0.
  choice.selectedIndex = wrapIndex(choice.selectedIndex + delta, choice.options.length);
  pet.queueSound("Cursor");
  return true;
}

/** Confirms the option at `index`, or the selected one by default. */
export function selectEventChoice(pet: Pet, index?: number): boolean {
  const choice = pet.questEncounterScene?.eventChoice;
  if (!choice?.options.length) return false;
  // A passed index is wrapped too, so it need not be within the list.
  const chosenIndex = wrapIndex(index ?? choice.selectedIndex, choice.options.length);
  const option = choice.options[chosenIndex];
  // `??` skips only null and undefined, so an option value of 0, false or an empty string is still
  // returned as it is.
  closePrompt(pet, {
    status: "completed",
    type: "choice",
    value: option?.value ?? option?.id ?? chosenIndex,
  });
  pet.queueSound("Decision");
  return true;
}

export function cancelEventChoice(pet: Pet): boolean {
  const scene = pet.questEncounterScene;
  if (!scene?.eventChoice || !scene.cancelable) return false;
  closePrompt(pet, { status: "cancelled", type: "choice", value: null });
  return true;
}

export function adjustEventNumber(pet: Pet, delta: number): boolean {
  const input = pet.questEncounterScene?.eventNumberInput;
  if (!input) return false;
  // Only the sign of `delta` counts, and a step below 1 is raised to 1. A delta of 0 keeps a value
  // that is in range but still queues the sound and returns true.
  const step = Math.sign(delta) * Math.max(1, input.step);
  // If `max` is below `min`, the upper bound becomes `min`, so the range is never inverted: min 5
  // and max 2 give 5.
  input.value = clamp(input.value + step, input.min, Math.max(input.min, input.max));
  pet.queueSound("Cursor");
  return true;
}

export function selectEventNumber(pet: Pet): boolean {
  const input = pet.questEncounterScene?.eventNumberInput;
  if (!input) return false;
  closePrompt(pet, { status: "completed", type: "number", value: input.value });
  pet.queueSound("Decision");
  return true;
}

export function cancelEventNumber(pet: Pet): boolean {
  const scene = pet.questEncounterScene;
  if (!scene?.eventNumberInput || !scene.cancelable) return false;
  closePrompt(pet, { status: "cancelled", type: "number", value: null });
  return true;
}

/** Closes the scene; the event reads the result in its next step. */
function closePrompt(pet: Pet, result: EncounterSceneResult): void {
  // Taken before the scene is cleared below, since the background and the screen to return to are
  // stored on it.
  const scene = pet.questEncounterScene;
  pet.battleBackground = scene?.previousBattleBackground ?? null;
  pet.screen = scene?.returnScreen ?? "GAME";
  pet.questEncounterScene = null;
  pet._questEncounterSceneResult = result;
}
