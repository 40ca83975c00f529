import legacy from "../generated/legacy-rosters";
import type { RosterRecord } from "../rosters";
import { applySheetMap } from "../sheet-map";
import { customRosterList, originalRosterList } from "./authored-rosters";

/** The second source of rosters, loaded only when the first cannot be used: in the order in which they are offered. */
export const LEGACY_ROSTER_CATALOG: readonly RosterRecord[] = [
  ...applySheetMap(legacy.rosters, legacy.sheetMap),
  ...originalRosterList,
  ...customRosterList,
];
