import type { VitalFields } from "../../data/pet-fields";
import { clamp } from "../../shared/numbers";

/** How well the creature is kept, 0 to 100. */
export function addCareScore(pet: VitalFields, delta: number): void {
  pet.careScore = clamp(pet.careScore + delta, 0, 100);
}
