import type { FusionPartner } from "../../data/evolution";
import type { Pet } from "../../data/pet";
import { ALWAYS_PASS, findFusionEvolution } from "../evolution/choice";
import { getRequirementState, speciesEntryOfPet } from "../evolution/clock";

/** The species that the pet becomes by fusing with this partner, or null. The player chooses, so chance plays no part. */
export function pairFusionTarget(pet: Pet, partner: FusionPartner): string | null {
  if (pet.isDead) return null;
  return findFusionEvolution(getRequirementState(pet), speciesEntryOfPet(pet), partner, ALWAYS_PASS);
}
