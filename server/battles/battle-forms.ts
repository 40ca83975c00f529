import {
  BATTLE_ENERGY,
  enterForm,
  findForm,
  recordActiveForm,
  restoreBaseForm,
} from "../../src/core/battles/battle-forms";
import { maxUnlockedArea } from "../../src/core/quests/quest-state";
import type { VPet } from "../../src/core/vpet";
import type { BattleForm, FusionMaterial } from "../../src/data/battle-forms";
import type { RosterRecord } from "../../src/data/rosters";
import { trimmedText } from "../../src/shared/stored-values";
import type { PetFactory } from "../pets/pet-factory";
import type { LoadedPet, Pets, StoredPet } from "../pets/pets";

export interface BattleFormsDeps {
  rosters: readonly RosterRecord[];
  pets: Pets;
  petFactory: PetFactory;
}

/** Ends the battle form. Using it opens others and evolutions. */
export function leaveBattleForm(vpet: VPet): void {
  recordActiveForm(vpet);
  restoreBaseForm(vpet);
}

export type ApplyBattleForm = ReturnType<typeof createBattleForms>;

export function createBattleForms({ rosters, pets, petFactory }: BattleFormsDeps) {
  function materialOf({ id: petId, state, authority }: LoadedPet): FusionMaterial[] {
    const species = petFactory.speciesOf(state, authority.identity.speciesName);
    return species && !state.isDead
      ? [{ petId, name: species.name, rosterId: trimmedText(state.rosterId) }]
      : [];
  }

  /** Loading a pet takes long, so only the form's own partners are. */
  function withPowerBonuses(form: BattleForm, partners: readonly LoadedPet[]): BattleForm {
    const componentRefs = form.componentRefs.map((component) => {
      const partner = partners.find(({ id }) => id === component.petId);
      const vpet = partner && petFactory.loadPet(partner.state, partner.authority.identity.speciesName);
      return vpet ? { ...component, powerBonus: vpet.powerBreakdown.totalBonus } : component;
    });
    return { ...form, componentRefs };
  }

  /**
   * Puts an opened pet into the form that a request names, if any. Throws unless the stored pet
   * and its account's other pets can take that form. Returns what the whole battle costs.
   */
  return function applyBattleForm(pet: StoredPet, vpet: VPet, key: string | null | undefined): number {
    if (!key) return BATTLE_ENERGY;
    const others = pets.listWithoutKeepsakes(pet.accountId).filter(({ id }) => id !== pet.id);
    // The world of the selected area opens forms, and a save can select any area.
    vpet.battleArea = Math.min(vpet.battleArea, maxUnlockedArea(vpet));
    vpet.ombriQuorlRosters = rosters;
    vpet.ombriQuorlStorageMaterials = others.flatMap(materialOf);
    const form = findForm(vpet, key);
    const partners = others.filter(({ id }) => form?.componentRefs.some(({ petId }) => petId === id));
    if (form) enterForm(vpet, withPowerBonuses(form, partners));
    return BATTLE_ENERGY + (form?.energyCost ?? 0);
  };
}
