import { finiteOr } from "../../shared/numbers";
import { isRecord } from "../../shared/records";

/** The counters that the server keeps for evolutions. */
const PROGRESSION_COUNTERS = [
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
