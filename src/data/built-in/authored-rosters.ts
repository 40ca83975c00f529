import type { RosterRecord } from "../rosters";
import { COMMISSIONED_ROSTER } from "./bivvel-roster";
import { CROSSOVER_ROSTER } from "./crossover/roster";
import { type CustomRoster, validateCustomRoster } from "./custom-rosters";
import { VADDORIN_ROSTER } from "./vaddorin-roster";

/** Rosters written by hand, open to everybody. */
export const originalRosterList: readonly RosterRecord[] = [VADDORIN_ROSTER, CROSSOVER_ROSTER];

/** Rosters commissioned for one owner each. */
export const customRosterList: readonly CustomRoster[] = [validateCustomRoster(COMMISSIONED_ROSTER)];
