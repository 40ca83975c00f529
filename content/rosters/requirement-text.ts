/*
 * Translates the wording of the roster tables into requirement objects. parseRequirement first
 * separates alternatives at " | ", then conditions at ", ", and hands each condition to the clause
 * table, where the first matching pattern builds its part. The parts are merged into one object.
 * Wording that no clause knows and conditions that would overwrite each other throw, so a typing
 * mistake in a table stops the parse instead of changing a route. sourceTextOf produces the text
 * for display and is not meant to be parsed again.
 */
import type { CounterRequirementKey, EvolutionRequirement, KelsiteColor } from "../../src/data/rosters";

/**
 * The upper end of an open range such as "4+". reachability.ts caps counters that have no maximum
 * of their own one below it.
 */
export const NO_MAX = 999;
const MAX_HEARTS = 4;
const WIN_RATIO = "80%+ Win Ratio";
const WIN_RATIO_NOTE = " (See FAQ for details on lower Win Ratios)";
const ONE_OF = "Choose one: | ";
const NO_REQUIREMENTS = "No requirements";
const PARTNER_STAGES = ["Child", "Adult", "Perfect", "Ultimate"];
/**
 * Added to the position in PARTNER_STAGES, so "Child" becomes stage 3 and "Ultimate" stage 6.
 */
const FIRST_PARTNER_STAGE = 3;

/** "3", "0-2" or "4+". */
const RANGE = String.raw`(\d+(?:\+|-\d+)?)`;
/**
 * The group does not capture; a capturing one would shift the arguments that the Kinvex clause
 * receives.
 */
const ATTRIBUTE = "(?:Vaccine|Data|Virus|Free)";

type Clause = readonly [pattern: RegExp, read: (...groups: string[]) => EvolutionRequirement];

/**
 * The anchors make a clause match the whole condition. A pattern with alternatives at its top
 * level needs a group around them, or each anchor would bind to one alternative only.
 */
const clause = (pattern: string, read: Clause[1]): Clause => [new RegExp(`^${pattern}$`), read];

function parseRange(text: string, top = NO_MAX): [number, number] {
  // "4+" becomes "4-999" and gives [4, 999], "0-2" gives [0, 2], and "3" has no second number, so
  // max takes the value of min: [3, 3]. With a top of 4, "2+" gives [2, 4].
  const [min = 0, max = min] = text.replace("+", `-${top}`).split("-").map(Number);
  return [min, max];
}

/** `#` in the wording stands for the range. */
function counter(wording: string, key: CounterRequirementKey, top?: number): Clause {
  // The wording goes into the pattern unescaped, so special characters in it would act as regular
  // expression syntax.
  return clause(wording.replace("#", RANGE), (range) => ({ [key]: parseRange(range, top) }));
}

/** The first match wins. */
const CLAUSES: readonly Clause[] = [
  counter("# Care Mistakes", "careMistakes"),
  counter("# Training", "trainingCount"),
  counter("# Overfeed", "overfeedCount"),
  counter("# Sleep Disturbances", "sleepDisturbances"),
  counter("# Effort", "effort", MAX_HEARTS),
  counter("# Condition Hearts", "conditionHearts", MAX_HEARTS),
  counter("# Care Score", "careScore"),
  counter("# Battles", "currentStageBattles"),
  counter("# Victories", "currentStageWins"),
  counter("# Fights", "battles"),
  counter("# Win Rate", "winRatio"),
  counter("Level #", "level"),
  counter("Defeat # Stage VI Ombrix in Quest Mode", "gilovQuestStageSixDefeats"),
  clause(WIN_RATIO.replace("+", "\\+"), () => ({ winRatioChance: true })),
  clause(String.raw`Wait (\d+) [Mm]inutes`, (minutes) => ({ waitMinutes: Number(minutes) })),
  clause(String.raw`(\d+)% Chance`, (percent) => ({ randomChance: Number(percent) / 100 })),
  clause("Other conditions not met", () => ({ fallback: true })),

  clause("Clear Area ([A-Z])", (area) => ({ clearArea: area })),
  clause(String.raw`Area (\d+) cleared`, (area) => ({ clearArea: Number(area) })),
  clause(String.raw`Area (\d+) not cleared`, (area) => ({ areaNotCleared: Number(area) })),
  clause(String.raw`World (\w+) cleared`, (world) => ({ worldCleared: world })),
  clause(String.raw`Library slot (\d+) unlocked`, (slot) => ({ slotUnlocked: Number(slot) })),
  clause(String.raw`Library slot (\d+) not unlocked`, (slot) => ({ slotLocked: Number(slot) })),
  clause(String.raw`Library slots ([\d/]+) not unlocked`, (slots) => ({
    slotsLocked: slots.split("/").map(Number),
  })),

  clause(`Kinvex with (${ATTRIBUTE}(?: or ${ATTRIBUTE})*) (${PARTNER_STAGES.join("|")})`, (names, stage) => ({
    kinvex: { attributes: names.split(" or "), stage: FIRST_PARTNER_STAGE + PARTNER_STAGES.indexOf(stage) },
  })),
  clause("Kinvex with (.+)", (partner) => ({ kinvex: { with: partner } })),
  clause(String.raw`(\d+) Tag Battles with (.+)`, (count, partner) => ({
    tagBattles: { count: Number(count), with: partner },
  })),
  clause("Battle against (.+)", (name) => ({ battleAgainst: name })),

  clause(`${RANGE} (Blue|Yellow|Red) Kelsites`, (range, color) => {
    // The range is the same as for counters but is stored as min and max: "3+ Blue Kelsites" gives
    // color "blue", min 3 and max 999.
    const [min, max] = parseRange(range);
    return { zurgoKelsites: { color: color.toLowerCase() as KelsiteColor, min, max } };
  }),
  clause("(With|Without) Fragment", (word) => ({ zurgoFragmentActive: word === "With" })),
  clause("Hatched from (.+)", (eggRoute) => ({ eggRoute })),
  clause("(.+) not in album", (name) => ({ albumSpeciesMissing: [name] })),
  clause("(.+) in album", (name) => ({ albumSpecies: [name] })),
  clause("Event won as (.+)", (name) => ({ eventWonAs: name })),
];

function parseClause(text: string): EvolutionRequirement {
  for (const [pattern, read] of CLAUSES) {
    const match = pattern.exec(text);
    // The full match is dropped, so `read` receives just the captured groups, in the order of the
    // pattern.
    if (match) return read(...match.slice(1));
  }
  throw new Error(`Invalid requirement: ${text}`);
}

/** Parses a requirement from the roster tables, such as "0-3 Care Mistakes, 32+ Training". */
export function parseRequirement(text: string): EvolutionRequirement {
  if (text === "" || text === NO_REQUIREMENTS) return {};
  // Alternatives have to be split off before the commas, because each may hold several conditions
  // of its own: "Choose one: | 3+ Effort | 0-2 Care Mistakes, 5+ Training" gives two entries in
  // anyOf, the second with two keys.
  if (text.startsWith(ONE_OF)) return { anyOf: text.slice(ONE_OF.length).split(" | ").map(parseRequirement) };
  // A name that contains a comma and a space would be cut in two here.
  const clauses = text.split(", ").map(parseClause);
  const requirement: EvolutionRequirement = Object.assign({}, ...clauses);
  // Each clause yields exactly one key, so fewer keys than clauses means that one overwrote
  // another. Two different "in album" conditions also count as a repeat, since both write
  // albumSpecies.
  if (Object.keys(requirement).length < clauses.length) throw new Error(`Repeated condition: ${text}`);
  return requirement;
}

/** The `sourceText` of a route that a table words like this. */
export function sourceTextOf(text: string): string {
  // The added note makes the win ratio wording unreadable for parseRequirement, so parse the
  // table's text and not this result.
  return text.replaceAll(WIN_RATIO, WIN_RATIO + WIN_RATIO_NOTE) || NO_REQUIREMENTS;
}
