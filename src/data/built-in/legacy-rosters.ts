import legacy from "../generated/legacy-rosters";
import type { RosterRecord } from "../rosters";
import { applySheetMap } from "../sheet-map";
import { customRosterList, originalRosterList } from "./authored-rosters";

/** The fallback roster source, loaded only if the canonical one is unusable. In display order. */
export const LEGACY_ROSTER_CATALOG: readonly RosterRecord[] = [
  ...applySheetMap(legacy.rosters, legacy.sheetMap),
  ...originalRosterList,
  ...customRosterList,
];
