import { finiteOr } from "../../shared/numbers";
import { isRecord } from "../../shared/records";

/** The first progression version that includes competitive counters. */
export const COMPETITIVE_VERSION = 3;

/** The counters that the server keeps for evolutions. */
export const PROGRESSION_COUNTERS = [
  "trainingCount",
  "trainingMastery",
  "trainingPowerMastery",
  "trainingShootMastery",
  "trainingReflexMastery",
  "effort",
  "_effortTrainingCounter",
  "careMistakes",
  "conditionHearts",
  "overfeedCount",
  "sleepDisturbances",
  "battles",
  "wins",
  "stageBattles",
  "stageWins",
  "winRatio",
  "gilovLevel",
  "gilovExperience",
  "gilovQuestStageSixDefeats",
] as const;

type ProgressionCounter = (typeof PROGRESSION_COUNTERS)[number];

/** Counters that have a different name on the server. */
const SERVER_NAMES: Partial<Record<ProgressionCounter, string>> = {
  _effortTrainingCounter: "effortTrainingCounter",
};

/** Reads the server's progression counters, keyed by the pet's field names. */
export function readProgressionCounters(stored: unknown): Partial<Record<ProgressionCounter, number>> {
  const source = isRecord(stored) ? stored : {};
  const counters: Partial<Record<ProgressionCounter, number>> = {};
  for (const counter of PROGRESSION_COUNTERS) {
    const count = finiteOr(source[counter] ?? source[SERVER_NAMES[counter] ?? ""], null);
    if (count !== null) counters[counter] = count;
  }
  return counters;
}

/** A state's counters under the names that receipts use. */
export function writeProgressionCounters(state: Readonly<Record<string, unknown>>): Record<string, number> {
  const counters: Record<string, number> = {};
  for (const counter of PROGRESSION_COUNTERS) {
    const count = state[counter];
    if (typeof count === "number") counters[SERVER_NAMES[counter] ?? counter] = count;
  }
  return counters;
}
