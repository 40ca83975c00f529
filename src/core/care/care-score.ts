import type { VitalFields } from "../../data/pet-fields";
import { clamp } from "../../shared/numbers";

/** Changes the care score, keeping it within 0 to 100. */
export function addCareScore(pet: VitalFields, delta: number): void {
  pet.careScore = clamp(pet.careScore + delta, 0, 100);
}
