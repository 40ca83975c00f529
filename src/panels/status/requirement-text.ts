import type { RequirementCheck } from "../../data/evolution";
import { FULL_HEARTS } from "../../data/pet-fields";

/** The catalogue's way of writing an open top. */
const OPEN_TOP = 999;
const HEART_COUNTS = /^(?:CONDITION|EFFORT):/i;
const PERCENTAGES = /^WIN (?:%|CHANCE):/i;

/** How the beginning of a label reads on the chart. */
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

/** What a check asks for, in the words of the chart. */
export function requirementLabel(check: RequirementCheck): string {
  const label = check.label.trim();
  const range = requirementRangeText(check);
  const asked = range ? label.replace(/:.*$/s, `: ${range}`) : label;
  return WORDINGS.reduce((text, [beginning, words]) => text.replace(beginning, words), asked)
    .replace(ALBUM_SLOT, albumSlotText)
    .replace(/\s+STAGE\s+(\d+)/i, " Stage $1")
    .replace(/(\d+)-999\b/g, "$1+")
    .replace(/\s+/g, " ")
    .trim();
}

/** Slots are counted from 0. */
function albumSlotText(_: string, locked: string | undefined, slot: string): string {
  const count = Number(slot) + 1;
  return locked
    ? `Have fewer than ${count} Ombrix unlocked from the roster`
    : `Unlock ${count} Ombrix from the roster`;
}

/** "4+", "0-3" or "50-100%"; empty for a check that asks for no range. */
function requirementRangeText({ label, targetValue: least, targetMax: most }: RequirementCheck): string {
  if (least === undefined || most === undefined) return "";
  const isOpen = most >= OPEN_TOP || (most === FULL_HEARTS && least > 0 && HEART_COUNTS.test(label));
  const text = isOpen ? `${least}+` : most === least ? String(least) : `${least}-${most}`;
  return PERCENTAGES.test(label) ? `${text}%` : text;
}
