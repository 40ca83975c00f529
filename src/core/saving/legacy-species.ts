import type { RosterRecord, SpeciesEntry } from "../../data/rosters";
import type { PetSaveRecord } from "../../data/save-record";
import { alphanumericKey } from "../../shared/names";
import { folderInAssets } from "../catalogue/roster-assets";

export interface LegacyAttachment {
  rosterData: RosterRecord;
  state: PetSaveRecord;
  /** Whether the species was restored from the archive. */
  legacySpecies: boolean;
}

/** Keeps a pet playable after its species was removed from its roster. The restored species cannot evolve. */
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

/** Images of archived species are stored separately, under legacy/. */
function legacyAssetPath({ assetsPath = "" }: RosterRecord, asset = ""): string {
  return `legacy/${folderInAssets(assetsPath)}${asset}`;
}
