import { memoryInventory } from "../../src/battle/memory-records";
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

export interface FormTerms {
  /** What the whole battle costs. */
  energyCost: number;
  /** The pet is imported, or its form draws on an imported one, as a partner or as a memory. */
  isImported: boolean;
}

/** Ends the battle form. Using it opens others and evolutions, unless only an imported partner made it possible. */
export function leaveBattleForm(
  { authority }: StoredPet,
  vpet: VPet,
  { isImported }: Pick<FormTerms, "isImported">,
): void {
  if (!isImported || authority.imported) recordActiveForm(vpet);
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
   * and its account's other pets can take that form.
   */
  return function applyBattleForm(pet: StoredPet, vpet: VPet, key: string | null | undefined): FormTerms {
    const { imported = false } = pet.authority;
    if (!key) return { energyCost: BATTLE_ENERGY, isImported: imported };
    const others = pets.list(pet.accountId).filter(({ id }) => id !== pet.id);
    // The world of the selected area opens forms, and a save can select any area.
    vpet.battleArea = Math.min(vpet.battleArea, maxUnlockedArea(vpet));
    vpet.ombriQuorlRosters = rosters;
    vpet.ombriQuorlStorageMaterials = others.flatMap(materialOf);
    const form = findForm(vpet, key);
    const partners = others.filter(({ id }) => form?.componentRefs.some(({ petId }) => petId === id));
    if (form) enterForm(vpet, withPowerBonuses(form, partners));
    const memory = memoryInventory(vpet).memories.find(({ id }) => id === form?.memoryId);
    return {
      energyCost: BATTLE_ENERGY + (form?.energyCost ?? 0),
      isImported:
        imported || memory?.imported === true || partners.some(({ authority }) => authority.imported),
    };
  };
}
