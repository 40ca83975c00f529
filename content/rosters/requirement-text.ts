import type { CounterRequirementKey, EvolutionRequirement } from "../../src/data/rosters";

/** In the order in which a formatted requirement lists them. */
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
const NO_MAX = 999;
const WIN_RATIO = "80%+ Win Ratio";
const WIN_RATIO_NOTE = " (See FAQ for details on lower Win Ratios)";
const ONE_OF = "Choose one:";
const NO_REQUIREMENTS = "No requirements";

const COUNTER_CLAUSE = /^(\d+)(?:\+|-(\d+)) (.+)$/;
const FUSION_CLAUSE = /^Kinvex with (.+ from .+)$/;
const AREA_CLAUSE = /^Clear Area (\w+)$/;

function parseClause(clause: string): EvolutionRequirement {
  if (clause === WIN_RATIO) return { winRatioChance: true };
  const partner = FUSION_CLAUSE.exec(clause)?.[1];
  if (partner) return { kinvex: { with: partner } };
  const area = AREA_CLAUSE.exec(clause)?.[1];
  if (area) return { clearArea: area };
  const [, min, max, words] = COUNTER_CLAUSE.exec(clause) ?? [];
  const counter = COUNTERS.find(([, name]) => name === words)?.[0];
  if (!counter) throw new Error(`Invalid requirement: ${clause}`);
  return { [counter]: [Number(min), Number(max ?? NO_MAX)] };
}

/** Parses a requirement from the chart tables, such as "0-3 Care Mistakes, 32+ Training". */
export function parseRequirement(text: string): EvolutionRequirement {
  if (text === "" || text === NO_REQUIREMENTS) return {};
  if (text.startsWith(ONE_OF)) {
    const [, ...alternatives] = text.split(" | ");
    return { anyOf: alternatives.map(parseRequirement) };
  }
  return Object.assign({}, ...text.split(", ").map(parseClause));
}

function formatCounters(requirement: EvolutionRequirement): string[] {
  return COUNTERS.flatMap(([counter, words]) => {
    const range = requirement[counter];
    if (!Array.isArray(range)) return [];
    const [min, max] = range;
    return `${min}${max >= NO_MAX ? "+" : `-${max}`} ${words}`;
  });
}

/** Formats a requirement as the human-readable `sourceText` of its route. */
export function formatRequirement(requirement: EvolutionRequirement): string {
  const { anyOf, kinvex, clearArea, winRatioChance } = requirement;
  if (anyOf) return [ONE_OF, ...anyOf.map(formatRequirement)].join(" | ");
  if (kinvex) return `Kinvex with ${(kinvex as { with: string }).with}`;
  if (clearArea) return `Clear Area ${clearArea}`;
  const clauses = formatCounters(requirement);
  if (winRatioChance) clauses.push(WIN_RATIO + WIN_RATIO_NOTE);
  return clauses.join(", ") || NO_REQUIREMENTS;
}
