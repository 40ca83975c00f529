import { BATTLE_ENERGY, enterForm, findForm } from "../../src/core/battles/battle-forms";
import type { VPet } from "../../src/core/vpet";
import type { FusionMaterial } from "../../src/data/battle-forms";
import type { RosterRecord } from "../../src/data/rosters";
import type { PetFactory } from "../pets/pet-factory";
import type { Pets, StoredPet } from "../pets/pets";

export interface BattleFormsDeps {
  rosters: readonly RosterRecord[];
  pets: Pets;
  petFactory: PetFactory;
}

export type ApplyBattleForm = ReturnType<typeof createBattleForms>;

export function createBattleForms({ rosters, pets, petFactory }: BattleFormsDeps) {
  function materialsFor({ id, accountId }: StoredPet): FusionMaterial[] {
    return pets.list(accountId).flatMap(({ id: petId, state, authority }) => {
      const other = petId !== id && petFactory.loadPet(state, authority.identity.speciesName);
      if (!other || other.isDead) return [];
      return {
        petId,
        name: other.name,
        rosterId: other.rosterId,
        powerBonus: other.powerBreakdown.totalBonus,
      };
    });
  }

  /**
   * Puts an opened pet into the form that a request names, if any, and returns the energy that the battle costs.
   * Throws unless the stored pet and its account's other pets can take that form.
   */
  return function applyBattleForm(pet: StoredPet, vpet: VPet, key: string | null | undefined): number {
    if (!key) return BATTLE_ENERGY;
    vpet.ombriQuorlRosters = rosters;
    vpet.ombriQuorlStorageMaterials = materialsFor(pet);
    const form = findForm(vpet, key);
    if (form) enterForm(vpet, form);
    return BATTLE_ENERGY + (form?.energyCost ?? 0);
  };
}
