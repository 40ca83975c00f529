import type { Stage } from "../rosters";

/** What the screens call each stage. */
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
