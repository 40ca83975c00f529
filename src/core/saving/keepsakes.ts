import type { PetSaveRecord } from "../../data/save-record";

/**
 * Whether the pet was uploaded from an old save, or has absorbed such a pet. Its values cannot be verified, so it
 * opens and pays for nothing: neither eggs nor frames nor the battle forms of other pets.
 */
export function isKeepsake({ _serverCompetitiveIdentity: identity }: PetSaveRecord): boolean {
  return identity?.imported === true;
}
