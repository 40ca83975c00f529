import { alphanumericKey } from "../shared/names";
import type { RosterRecord, SpeciesEntry } from "./rosters";

/** Roster id, exact species name, and the complete path of the shared sheet that shows it. */
export type SheetMap = Readonly<Record<string, Readonly<Record<string, string>>>>;

const OWN_PICTURE = /^(?:rosters|common)\//;
const MOVING_PICTURE = /\.gif$/i;

function showOnSheet(species: SpeciesEntry, sheets: Readonly<Record<string, string>>): SpeciesEntry {
  const { name, asset = "" } = species;
  const sheet = OWN_PICTURE.test(asset) ? undefined : sheets[name];
  const still = MOVING_PICTURE.test(asset) ? `${alphanumericKey(name)}.png` : species.asset;
  const shown = sheet || still;
  return shown === species.asset ? species : { ...species, asset: shown };
}

/** Gives species the sheets they share; those with a picture of their own folder keep it. */
export function applySheetMap(rosters: readonly RosterRecord[], sheetMap: SheetMap): RosterRecord[] {
  return rosters.map((roster) => {
    const sheets = sheetMap[roster.id] ?? {};
    return { ...roster, ombrixData: roster.ombrixData.map((species) => showOnSheet(species, sheets)) };
  });
}
