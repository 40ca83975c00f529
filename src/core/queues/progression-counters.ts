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

/** The server knows one of them under another name. */
const SENT_NAMES: Partial<Record<ProgressionCounter, string>> = {
  _effortTrainingCounter: "effortTrainingCounter",
};

/** What a record of the server's progression counts, under the names of the creature's fields. */
export function readProgressionCounters(stored: unknown): Partial<Record<ProgressionCounter, number>> {
  const source = isRecord(stored) ? stored : {};
  const counters: Partial<Record<ProgressionCounter, number>> = {};
  for (const counter of PROGRESSION_COUNTERS) {
    const count = finiteOr(source[counter] ?? source[SENT_NAMES[counter] ?? ""], null);
    if (count !== null) counters[counter] = count;
  }
  return counters;
}
