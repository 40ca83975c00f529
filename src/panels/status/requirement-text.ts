/*
 * Turns a requirement check into a short chart label. The numeric range, if there is one, first
 * replaces what follows the label's colon; the wording table then rewrites known phrases, and the
 * last steps fix case, open ranges and spacing. The wording rules run in order on each other's
 * output, so specific patterns must stand before general ones, such as QUEST STAGE VI before
 * QUEST.
 */
import type { RequirementCheck } from "../../data/evolution";
import { FULL_HEARTS } from "../../data/pet-fields";

/** The catalogue's value for "no upper limit". */
const NO_MAX = 999;
const HEART_COUNTS = /^(?:CONDITION|EFFORT):/i;
const PERCENTAGES = /^WIN (?:%|CHANCE):/i;

/** The chart's wording of labels that would otherwise be unclear or too long. */
const WORDINGS: readonly (readonly [RegExp, string])[] = [
  [/^CARE SCORE:/, "Care:"],
  [/^SLEEP DISTURB:/, "Sleep dist.:"],
  [/^WIN %:/, "Win rate:"],
  [/^QUEST STAGE VI:/, "Stage VI quest wins:"],
  [/^QUEST /, "Clear quest area "],
  [/^CLEAR AREA (\S+) OF /, "Clear area $1 of "],
  [/^CLEAR AREA /, "Clear area "],
  [/^AREA (\S+) OF (.+) NOT CLEARED$/, "Area $1 of $2 not cleared"],
  [/^AREAS (\S+) OF (.+) NOT CLEARED$/, "Areas $1 of $2 not cleared"],
  [/^AREA (\S+) NOT CLEARED$/, "Area $1 not cleared"],
  [/^CLEAR QASSETH STAGE F WITH THIS OMBRIX$/, "Clear Qasseth stage F with this Ombrix"],
  [/^ALBUM:/, "In album:"],
  [/^ALBUM MISSING:/, "Not in album:"],
  [/ WHEN GROWN, FOR THE NEXT LIFE$/, " when grown, for the next life"],
  [/^BATTLE AGAINST: (\S+) IN AREA (\S+) OF /, "Battle against $1 in area $2 of "],
  [/^BATTLE AGAINST:/, "Battle against"],
  [/^EVENT AS:/, "Win the last event as"],
  [/^HOST RECORDS: (\d+)/, "Unlock $1 hosts"],
  [/^RECORD: HOST:/, "Unlock host "],
  [/^RECORD: (\w+)-(\w+)$/, "Complete $1 $2"],
  [/^ROYAL LINEAGE$/, "Royal lineage"],
  [/^KELSITE FRAGMENT$/, "With fragment"],
  [/^NO KELSITE FRAGMENT$/, "Without fragment"],
  [/^ROUTE PRIORITY$/, "Lower priority"],
  [/^FALLBACK$/, "Otherwise"],
  [/^AUTOMATIC$/, "Automatic"],
];
/** What a label counts or names, as in "STAGE WINS: 3/5". */
const SUBJECT = /^[A-Z][A-Z ]+:/;

/** Formats a requirement check for the chart. */
export function requirementLabel(check: RequirementCheck): string {
  const label = check.label.trim();
  const range = requirementTargetText(check);
  // A label without a colon stays as it is, even if the check has a range.
  const asked = range ? label.replace(/:.*$/s, `: ${range}`) : label;
  // "WIN %: 50" with limits 50 and 100 becomes "WIN %: 50-100%" and then "Win rate: 50-100%".
  return WORDINGS.reduce((text, [beginning, words]) => text.replace(beginning, words), asked)
    .replace(SUBJECT, (subject) => subject.charAt(0) + subject.slice(1).toLowerCase())
    .replace(/\s+STAGE\s+(\d+)/i, " Stage $1")
    .replace(/(\d+)-999\b/g, "$1+")
    .replace(/\s+/g, " ")
    .trim();
}

/** Returns "4+", "0-3" or "50-100%"; empty if the check has no range. */
function requirementTargetText({ label, targetValue: min, targetMax: max }: RequirementCheck): string {
  if (min === undefined || max === undefined) return "";
  // A heart count that may go up to full hearts has no real upper limit, so a minimum of 3 reads
  // "3+", while a minimum of 0 keeps its range. This is decided before the equal case, so full to
  // full also reads as open.
  const isOpen = max >= NO_MAX || (max === FULL_HEARTS && min > 0 && HEART_COUNTS.test(label));
  const text = isOpen ? `${min}+` : max === min ? String(min) : `${min}-${max}`;
  return PERCENTAGES.test(label) ? `${text}%` : text;
}
