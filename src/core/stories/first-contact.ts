import {
  ALIEN_CROSSOVER_ROSTER,
  FIRST_CONTACT_COMPLETION,
  FIRST_CONTACT_RECORD,
} from "../../data/built-in/crossover/names";
import type { Pet } from "../../data/pet";
import type { PetFields } from "../../data/pet-fields";
import type { EventScene } from "../../data/scenes";
import { startEncounterScene } from "../../events/scenes/encounter-scene";
import { addStoryUnlock, completeStoryRecord } from "../../events/scenes/story-progress";

export const VECTOR_UNLOCK = "first-contact-vector";

export function hadFirstContact({
  questStoryRecords,
}: Partial<Pick<PetFields, "questStoryRecords">>): boolean {
  return Boolean(questStoryRecords?.[FIRST_CONTACT_RECORD]?.completed);
}

/** Plays a scene of the life cycle, outside any quest. Returns false without a scene. */
export function startLifeScene(pet: Pet, name: string, scene: EventScene | undefined): boolean {
  return startEncounterScene(pet, { encounter: { name, type: "Story", scene }, mode: "canonical" });
}

/**
 * The crossover roster's first egg hatches in a scene, which queues the evolution itself. Returns false if the pet
 * should evolve normally.
 */
export function startFirstContact(pet: Pet, target: string): boolean {
  const isLeap = pet.rosterId === ALIEN_CROSSOVER_ROSTER && pet.name === "Lunnoch" && target === "Nilvask";
  const scene = pet.rosterSettings.story?.scenes?.firstContactLeap;
  return isLeap && !hadFirstContact(pet) && startLifeScene(pet, "FIRST CONTACT", scene);
}

/**
 * Gives an evolved pet what the scene of that evolution unlocks. The server commits an evolution before the page has
 * played its scene, and the page may be closed during it.
 */
export function recordStoryEvolution(next: Pet, old: Pet): void {
  if (old.rosterId !== ALIEN_CROSSOVER_ROSTER || hadFirstContact(next)) return;
  if (old.name === "Lunnoch") addStoryUnlock(next, ALIEN_CROSSOVER_ROSTER, VECTOR_UNLOCK);
  if (old.name !== "Nilvask") return;
  addStoryUnlock(next, ALIEN_CROSSOVER_ROSTER, "first-cycle-complete");
  completeStoryRecord(next, FIRST_CONTACT_COMPLETION);
}
