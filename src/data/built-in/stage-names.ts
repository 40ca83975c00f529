import type { Stage } from "../rosters";

/** Display names by stage. */
export const STAGE_NAMES: Readonly<Record<Stage, string>> = [
  "EGG",
  "BABY I",
  "BABY II",
  "CHILD",
  "ADULT",
  "PERFECT",
  "ULTIMATE",
  "SUPER ULTIMATE",
  "PLUS ULTRA",
];
