import type { RosterRecord, SpeciesEntry } from "../../data/rosters";
import type { PetSaveRecord } from "../../data/save-record";
import { alphanumericKey } from "../../shared/names";
import { folderInAssets } from "../catalogue/roster-assets";

export interface LegacyAttachment {
  rosterData: RosterRecord;
  state: PetSaveRecord;
  /** Whether the species had to come from the archive. */
  legacySpecies: boolean;
}

/** Lets a creature live on whose species its roster no longer lists. It stays what it is, for it has no routes. */
export function attachLegacySpecies(
  roster: RosterRecord,
  state: PetSaveRecord,
  archive: readonly RosterRecord[],
): LegacyAttachment {
  const key = alphanumericKey(state.name || state.ombrixName);
  const source = key && !findSpecies(roster, key) ? archive.find((old) => findSpecies(old, key)) : undefined;
  const archived = source && findSpecies(source, key);
  if (!archived) return { rosterData: roster, state, legacySpecies: false };

  const asset = legacyAssetPath(source, archived.asset);
  const species = { ...archived, asset, nextEvolutions: [] };
  return {
    rosterData: { ...roster, ombrixData: [...roster.ombrixData, species] },
    state: { ...state, asset },
    legacySpecies: true,
  };
}

function findSpecies({ ombrixData }: RosterRecord, key: string): SpeciesEntry | undefined {
  return ombrixData.find(({ name }) => alphanumericKey(name) === key);
}

/** Pictures of archived species lie apart from those of the catalogue. */
function legacyAssetPath({ assetsPath = "" }: RosterRecord, asset = ""): string {
  return `legacy/${folderInAssets(assetsPath)}${asset}`;
}
