/*
 * Translates evolution requirements between the wording of the tables and their structured form.
 * parseRequirement splits a text into clauses and merges what parseClause makes of them;
 * wordRequirement goes the other way. Both directions share the COUNTERS list and the phrases
 * below it, so a changed phrase affects reading and writing alike.
 */
import type { CounterRequirementKey, EvolutionRequirement } from "../../src/data/rosters";

/** In the order in which a route names them. */
const COUNTERS: readonly (readonly [CounterRequirementKey, string])[] = [
  ["careMistakes", "Care Mistakes"],
  ["trainingCount", "Training"],
  ["overfeedCount", "Overfeed"],
  ["sleepDisturbances", "Sleep Disturbances"],
  ["currentStageBattles", "Battles"],
  ["careScore", "Care Score"],
  ["battles", "Fights"],
  ["winRatio", "Win Rate"],
];
/**
 * "32+ Training" is read as [32, 999], and a top of 999 or more is worded with a plus again.
 */
const OPEN_TOP = 999;
const WIN_RATIO = "80%+ Win Ratio";
const WIN_RATIO_NOTE = " (See FAQ for details on lower Win Ratios)";
const ONE_OF = "Choose one:";
const NOTHING = "No requirements";

const COUNTER_CLAUSE = /^(\d+)(?:\+|-(\d+)) (.+)$/;
const FUSION_CLAUSE = /^Kinvex with (.+ from .+)$/;
const AREA_CLAUSE = /^Clear Area (\w+)$/;

function parseClause(clause: string): EvolutionRequirement {
  if (clause === WIN_RATIO) return { winRatioChance: true };
  const partner = FUSION_CLAUSE.exec(clause)?.[1];
  if (partner) return { kinvex: { with: partner } };
  const area = AREA_CLAUSE.exec(clause)?.[1];
  if (area) return { clearArea: area };
  const [, least, most, words] = COUNTER_CLAUSE.exec(clause) ?? [];
  const counter = COUNTERS.find(([, name]) => name === words)?.[0];
  // Throwing here keeps a misspelt counter from turning into a route without that condition.
  if (!counter) throw new Error(`Unreadable requirement: ${clause}`);
  return { [counter]: [Number(least), Number(most ?? OPEN_TOP)] };
}

/** Reads a route's requirement as the tables word it, such as "0-3 Care Mistakes, 32+ Training". */
export function parseRequirement(text: string): EvolutionRequirement {
  if (text === "" || text === NOTHING) return {};
  if (text.startsWith(ONE_OF)) {
    // The part before the first bar is the heading and is dropped; the others are read as
    // requirements of their own.
    const [, ...alternatives] = text.split(" | ");
    return { anyOf: alternatives.map(parseRequirement) };
  }
  // The clauses merge into one object, so a counter that is named twice keeps its last range.
  return Object.assign({}, ...text.split(", ").map(parseClause));
}

function wordCounters(requirement: EvolutionRequirement): string[] {
  return COUNTERS.flatMap(([counter, words]) => {
    const range = requirement[counter];
    if (!Array.isArray(range)) return [];
    const [least, most] = range;
    return `${least}${most >= OPEN_TOP ? "+" : `-${most}`} ${words}`;
  });
}

/** The full wording that a route carries for readers. */
export function wordRequirement(requirement: EvolutionRequirement): string {
  const { anyOf, kinvex, clearArea, winRatioChance } = requirement;
  // The first of these three forms that is set decides the whole text; counters beside it are not
  // worded.
  if (anyOf) return [ONE_OF, ...anyOf.map(wordRequirement)].join(" | ");
  if (kinvex) return `Kinvex with ${(kinvex as { with: string }).with}`;
  if (clearArea) return `Clear Area ${clearArea}`;
  const clauses = wordCounters(requirement);
  // The note is for readers: parseClause knows the win ratio clause without it.
  if (winRatioChance) clauses.push(WIN_RATIO + WIN_RATIO_NOTE);
  return clauses.join(", ") || NOTHING;
}
