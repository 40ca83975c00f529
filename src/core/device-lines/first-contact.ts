import type { Pet } from "../../data/pet";
import { startEncounterScene } from "../../events/scenes/encounter-scene";
import { ALIEN_CROSSOVER_ROSTER, FIRST_CONTACT_RECORD } from "./alien-lineage";

/**
 * The crossover roster's first egg hatches in a scene, which queues the evolution itself. Returns false if the pet
 * should evolve normally.
 */
export function startFirstContact(pet: Pet, target: string): boolean {
  const isLeap = pet.rosterId === ALIEN_CROSSOVER_ROSTER && pet.name === "Lunnoch" && target === "Nilvask";
  const scene = pet.rosterSettings.story?.scenes?.firstContactLeap;
  if (!isLeap || !scene || pet.questStoryRecords[FIRST_CONTACT_RECORD]?.completed) return false;
  return startEncounterScene(pet, {
    encounter: { name: "FIRST CONTACT", scene },
    mode: "canonical",
    cancelable: false,
  });
}
