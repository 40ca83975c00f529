import type { RequirementCheck } from "../../data/evolution";
import { FULL_HEARTS } from "../../data/pet-fields";

/** The catalogue's value for "no upper limit". */
const NO_MAX = 999;
const HEART_COUNTS = /^(?:CONDITION|EFFORT):/i;
const PERCENTAGES = /^WIN (?:%|CHANCE):/i;

/** Maps label prefixes to the chart's wording. */
const WORDINGS: readonly (readonly [RegExp, string])[] = [
  [/^CARE SCORE:\s*/i, "Care: "],
  [/^CARE MISTAKES:\s*/i, "Care mistakes: "],
  [/^TRAINING:\s*/i, "Training: "],
  [/^EFFORT:\s*/i, "Effort: "],
  [/^OVERFEEDS:\s*/i, "Overfeeds: "],
  [/^SLEEP DISTURB:\s*/i, "Sleep dist.: "],
  [/^STAGE BATTLES:\s*/i, "Stage battles: "],
  [/^BATTLES:\s*/i, "Battles: "],
  [/^WIN %:\s*/i, "Win rate: "],
  [/^WIN CHANCE:\s*/i, "Win chance: "],
  [/^WIN RATIO:\s*/i, "Win ratio: "],
  [/^CONDITION:\s*/i, "Condition: "],
  [/^CLEAR AREA\s+/i, "Clear area "],
  [/^QUEST\s+/i, "Quest "],
  [/^ROUTE PRIORITY$/i, "Lower priority"],
  [/^FALLBACK$/i, "Otherwise"],
  [/^AUTOMATIC$/i, "Automatic"],
  [/^KINVEX:\s+/i, "Kinvex: "],
];
const ALBUM_SLOT = /^SLOT( LOCKED)?:\s*(\d+)/i;

/** Formats a requirement check for the chart. */
export function requirementLabel(check: RequirementCheck): string {
  const label = check.label.trim();
  const range = requirementTargetText(check);
  const asked = range ? label.replace(/:.*$/s, `: ${range}`) : label;
  return WORDINGS.reduce((text, [beginning, words]) => text.replace(beginning, words), asked)
    .replace(ALBUM_SLOT, albumSlotText)
    .replace(/\s+STAGE\s+(\d+)/i, " Stage $1")
    .replace(/(\d+)-999\b/g, "$1+")
    .replace(/\s+/g, " ")
    .trim();
}

/** Slots are zero-based. */
function albumSlotText(_: string, locked: string | undefined, slot: string): string {
  const count = Number(slot) + 1;
  return locked
    ? `Have fewer than ${count} Ombrix unlocked from the roster`
    : `Unlock ${count} Ombrix from the roster`;
}

/** Returns "4+", "0-3" or "50-100%"; empty if the check has no range. */
function requirementTargetText({ label, targetValue: min, targetMax: max }: RequirementCheck): string {
  if (min === undefined || max === undefined) return "";
  const isOpen = max >= NO_MAX || (max === FULL_HEARTS && min > 0 && HEART_COUNTS.test(label));
  const text = isOpen ? `${min}+` : max === min ? String(min) : `${min}-${max}`;
  return PERCENTAGES.test(label) ? `${text}%` : text;
}
