import { alphanumericKey } from "../shared/names";
import type { RosterRecord, SpeciesEntry } from "./rosters";

/** The full path of a shared sheet, by roster id and exact species name. */
export type SheetMap = Readonly<Record<string, Readonly<Record<string, string>>>>;

const OWN_IMAGE = /^(?:rosters|common)\//;
const ANIMATED_IMAGE = /\.gif$/i;

function withSheet(species: SpeciesEntry, sheets: Readonly<Record<string, string>>): SpeciesEntry {
  const { name, asset = "" } = species;
  const sheet = OWN_IMAGE.test(asset) ? undefined : sheets[name];
  const still = ANIMATED_IMAGE.test(asset) ? `${alphanumericKey(name)}.png` : species.asset;
  const mapped = sheet || still;
  return mapped === species.asset ? species : { ...species, asset: mapped };
}

/** Points species at their shared sheets, except those whose image is under "rosters/" or "common/". */
export function applySheetMap(rosters: readonly RosterRecord[], sheetMap: SheetMap): RosterRecord[] {
  return rosters.map((roster) => {
    const sheets = sheetMap[roster.id] ?? {};
    return { ...roster, ombrixData: roster.ombrixData.map((species) => withSheet(species, sheets)) };
  });
}
