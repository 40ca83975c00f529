/*
 * Condenses a pet's save record into a flat summary, where absent fields fall back to related ones
 * and then to defaults. It also decides whether a stored pet may be used up in a fusion, for which
 * ids count only once they convert to positive integers.
 */
import type { CloudPetSummary, PetSaveRecord } from "../../data/save-record";
import { resolveRosterId } from "../catalogue/roster-ids";

export function cloudPetSummary(state: PetSaveRecord): CloudPetSummary {
  const { rosterSettings: roster } = state;
  // An empty id falls through too, because of `||`. The result is also the last resort for the
  // egg's roster and the canonical id.
  const rosterId = state.rosterId || roster?.id;
  return {
    rosterId: resolveRosterId(rosterId),
    eggRosterId: resolveRosterId(state.eggRosterId || roster?.eggRosterId || rosterId),
    eggRouteId: state.eggRouteId || state.wendalEggRoute || state.eggRosterId || null,
    name: state.name || state.ombrixName,
    canonicalRosterId: state.canonicalRosterId || rosterId || null,
    entryId: state.entryId || state.speciesId || null,
    speciesId: state.speciesId || state.entryId || null,
    stage: state.stage ?? 0,
    asset: state.asset || null,
    spriteVariantId: state.spriteVariantId || null,
    attribute: state.attribute || "Free",
    basePower: state.basePower ?? 0,
    age: state.age ?? 0,
    isDead: state.isDead === true,
    battles: state.battles ?? 0,
    wins: state.wins ?? 0,
    winRatio: state.winRatio ?? 0,
  };
}

/** An entry of the server's list of the account's pets. */
interface StoredPet {
  id?: unknown;
  isActive?: unknown;
  mobileSession?: unknown;
  stage?: number | null;
  summary?: { stage?: number } | null;
}

/** Whether a stored pet can be consumed in a fusion with the active pet. */
export function isEligibleStoredPet(activeId: unknown, pet: StoredPet): boolean {
  // Ids are compared as numbers, so 7 and "7" are the same pet.
  const areDistinct = isServerPetId(activeId) && isServerPetId(pet.id) && Number(activeId) !== Number(pet.id);
  if (!areDistinct || pet.isActive || pet.mobileSession) return false;
  // A stage of 0 is final: only null or undefined falls through to the summary.
  return (pet.stage ?? pet.summary?.stage ?? 0) > 0;
}

/** Server pet ids are positive integers. */
function isServerPetId(id: unknown): boolean {
  return Number.isSafeInteger(Number(id)) && Number(id) > 0;
}
