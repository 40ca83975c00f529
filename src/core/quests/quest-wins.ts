import type { QuestWin } from "../../battle/outcome";
import type { Pet } from "../../data/pet";
import type { PetFields } from "../../data/pet-fields";
import type { PetScreen } from "../../data/screens";
import { refreshBattlePreview } from "../battles/opponent-preview";
import { areaEncounters, requiredEncounterCount } from "./encounters";
import {
  clampEncounterIndex,
  currentQuestArea,
  ensureQuestState,
  nextEncounterIndex,
  storeQuestProgress,
} from "./quest-state";

/** Records a win over the selected encounter. Only the first uncleared encounter advances progress. */
export function recordQuestWin(pet: PetFields): QuestWin {
  const { areas } = ensureQuestState(pet);
  const index = pet.battleArea - 1;
  const cleared = pet.pathsProgress[index] ?? 0;
  if (pet.questEnemyIndex !== cleared) return { pathProgressed: false, pathUnlocked: false };

  pet.pathsProgress[index] = cleared + 1;
  const area = currentQuestArea(pet);
  const required = area ? requiredEncounterCount(area) : 0;
  const isCleared = required > 0 && cleared + 1 >= required;
  const pathUnlocked =
    isCleared && pet.battleArea === pet.maxPathUnlocked && pet.maxPathUnlocked < areas.length;
  if (pathUnlocked) pet.maxPathUnlocked += 1;
  storeQuestProgress(pet);
  return { pathProgressed: true, pathUnlocked };
}

export interface QuestAdvance {
  completedEncounterIndex: number;
  /** False after a lost battle, so that the same encounter stays selected. */
  advancePastCompleted: boolean;
}

/** After an encounter, moves to a newly unlocked area, or else to the next encounter in this one. */
export function advanceAfterQuestBattle(pet: Pet, win: QuestWin, advance: QuestAdvance): PetScreen {
  const { areas } = ensureQuestState(pet);
  if (win.pathUnlocked && pet.battleArea < areas.length) {
    pet.battleArea += 1;
    pet.questEnemyIndex = nextEncounterIndex(pet);
    pet.screen = "QUEST_STAGE_SELECT";
  } else {
    const { completedEncounterIndex: completed, advancePastCompleted } = advance;
    const cleared = pet.pathsProgress[pet.battleArea - 1] ?? 0;
    const next = advancePastCompleted ? Math.max(completed + 1, cleared) : completed;
    pet.questEnemyIndex = clampEncounterIndex(next, areaEncounters(currentQuestArea(pet)));
    pet.screen = "ENEMY_SELECT";
  }
  refreshBattlePreview(pet);
  return pet.screen;
}

/** Completes a non-battle encounter like a won battle. Returns whether progress advanced. */
export function completeQuestEncounter(pet: Pet): boolean {
  const completedEncounterIndex = pet.questEnemyIndex;
  const win = recordQuestWin(pet);
  advanceAfterQuestBattle(pet, win, { completedEncounterIndex, advancePastCompleted: true });
  if (win.pathProgressed) pet._needsSave = true;
  return win.pathProgressed;
}
