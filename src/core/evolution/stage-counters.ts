/*
 * Puts a pet back at the start of a stage by overwriting its training, battle and care fields in
 * place.
 */
import type { PetFields } from "../../data/pet-fields";

/** Resets the per-stage counters that routes check; lifetime totals are kept. */
export function resetStageCounters(pet: PetFields): void {
  // The arrays and maps are created anew on each call, so no two pets share one. Care score and
  // condition hearts restart at 50 and 4, not at zero.
  Object.assign(pet, {
    _quacAreaFImmediateTarget: null,
    stageBattles: 0,
    stageWins: 0,
    stageBattleOpponents: [],
    tagBattleCounts: {},
    gilovQuestStageSixDefeats: 0,
    trainingCount: 0,
    trainingMastery: 0,
    trainingPowerMastery: 0,
    trainingShootMastery: 0,
    trainingReflexMastery: 0,
    overfeedCount: 0,
    sleepDisturbances: 0,
    injuryCount: 0,
    proteinOverdose: 0,
    careMistakes: 0,
    careScore: 50,
    conditionHearts: 4,
    isCalling: false,
    _callTimer: 0,
    _callReasons: {},
    _callTimers: {},
    _callCooldowns: {},
    _sleepCallHandled: false,
    effort: 0,
    _effortTrainingCounter: 0,
  } satisfies Partial<PetFields>);
}
