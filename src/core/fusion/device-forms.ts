import type { BattleForm } from "../../data/battle-forms";
import { FUSION_RECIPES } from "../../data/built-in/fusion-recipes";
import { isFusionDevicePet } from "../../data/device-lines";
import type { Pet } from "../../data/pet";
import { FULL_HEARTS } from "../../data/pet-fields";
import type { BattleFormRecipe } from "../../data/rosters";
import { findSpeciesInRoster } from "../device-lines/device-encounters";
import { hasName } from "../evolution/unlocks";
import { currentWorld } from "./device-state";
import {
  FIRST_FUSION_STAGE,
  FORM_ENERGY,
  type FusionSources,
  formOf,
  getAvailableForms,
} from "./form-resolver";
import { resolveSpecies } from "./species-lookup";

/** A pet that can take this form can also take its mode changes. */
const MODE_CHANGE_FORM = "Crestel X7";

/** The pet's own roster, then the rest of the catalogue. */
export function formRostersOf(pet: Pet): FusionSources["rosters"] {
  const { rosterId: id, rosterSettings, ombrixData, ombriQuorlRosters = [] } = pet;
  return [{ ...rosterSettings, id, ombrixData }, ...ombriQuorlRosters.filter((roster) => roster.id !== id)];
}

/** The pet's normal form, its fused forms and its mode changes. A pet that is too young to fight has none. */
export function fusionDeviceFormsOf(pet: Pet): BattleForm[] {
  const { name, stage } = pet._wendalBaseForm ?? pet;
  const rosters = formRostersOf(pet);
  const base = stage >= FIRST_FUSION_STAGE && resolveSpecies(rosters, name, [pet.rosterId]);
  if (!base) return [];
  const fused = getAvailableForms(name, {
    rosters,
    recipes: FUSION_RECIPES,
    storageMaterials: pet.ombriQuorlStorageMaterials ?? [],
    collectionNames: [name, ...getCollectionNames(pet)],
  });
  const bases = fused.some((form) => form.name === MODE_CHANGE_FORM) ? [name, MODE_CHANGE_FORM] : [name];
  const rules = (isFusionDevicePet(pet) && pet.rosterSettings.modeChanges) || [];
  const modeChanges = rules
    .filter((rule) => canChangeMode(pet, rule, bases))
    .flatMap((rule) => resolveSpecies(rosters, rule.name, [pet.rosterId]) ?? [])
    .map((mode): BattleForm => {
      const kind = "mode-change";
      return { ...formOf(mode), kind, source: kind, energyCost: FORM_ENERGY, componentRefs: [] };
    });
  return [
    { ...formOf(base), kind: "normal", source: "roster", energyCost: 0, componentRefs: [] },
    ...fused,
    ...modeChanges,
  ];
}

/** A page can put any name into its album, so a Friend only counts once it has been recruited. */
function getCollectionNames(pet: Pet): string[] {
  const { wendalAlbumUnlocks = [], wendalFriends = [], wendalUsedForms = [] } = pet;
  const album = wendalAlbumUnlocks.flatMap((name) => {
    const species = findSpeciesInRoster(pet, name);
    return species && species.role !== "friend" ? species.name : [];
  });
  return [...album, ...wendalFriends, ...wendalUsedForms];
}

function canChangeMode(pet: Pet, rule: BattleFormRecipe, bases: readonly string[]): boolean {
  const { strengthRequired, onlyWorld, excludedWorld } = rule;
  const world = currentWorld(pet);
  return (
    bases.some((base) => hasName(rule.bases, base)) &&
    pet.strength >= (strengthRequired || FULL_HEARTS) &&
    (!onlyWorld || onlyWorld.toUpperCase() === world) &&
    (!excludedWorld || excludedWorld.toUpperCase() !== world)
  );
}
