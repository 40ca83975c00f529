/*
 * Rewrites a record saved under a battle form's name as the species behind it. The form's bases
 * are narrowed to raiseable species in the player's album, and only a single remaining match
 * changes the record; otherwise the same state object is returned.
 */
import type { RosterRecord, SpeciesEntry } from "../../data/rosters";
import type { PetSaveRecord } from "../../data/save-record";
import { alphanumericKey } from "../../shared/names";

/**
 * Older versions could save a fusion-device pet in its temporary battle form. Restores the base species if
 * only one is possible.
 */
export function recoverBattleFormBase(state: PetSaveRecord, roster: RosterRecord): PetSaveRecord {
  const key = alphanumericKey(state.name || state.ombrixName);
  const forms = [...(roster.ombriquorl ?? []), ...(roster.modeChanges ?? [])];
  const form = forms.find(({ name }) => alphanumericKey(name) === key);
  if (!form) return state;

  // Without any album unlocks this set is empty, so no base qualifies and the record stays as it
  // is.
  const unlocked = new Set(state.wendalAlbumUnlocks?.map(alphanumericKey));
  const baseKeys = new Set(form.bases?.map(alphanumericKey).filter((base) => unlocked.has(base)));
  const bases = roster.ombrixData.filter(
    ({ name, raiseable }) => raiseable !== false && baseKeys.has(alphanumericKey(name)),
  );
  // A second match makes the choice ambiguous: with Brindle and Fenwick both unlocked, the pet
  // keeps its form.
  const [base, other] = bases;
  return base && !other ? { ...state, ...identityOf(base), _wendalRecoveredBattleForm: form.name } : state;
}

/**
 * Fields that the species lacks come back as undefined and still overwrite the form's values when
 * spread.
 */
function identityOf(species: SpeciesEntry): PetSaveRecord {
  const { name, canonicalRosterId, entryId, speciesId, stage, asset, attribute, type, basePower, skill } =
    species;
  return {
    name,
    ombrixName: name,
    canonicalRosterId,
    entryId,
    speciesId,
    stage,
    asset,
    attribute,
    type,
    basePower,
    skill,
  };
}
