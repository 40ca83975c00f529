import type { Pet } from "../../data/pet";
import type { PetFields } from "../../data/pet-fields";
import { finiteOr, toInteger } from "../../shared/numbers";
import { refreshBattlePreview } from "../battles/opponent-preview";
import { ensureQuestState, storeQuestProgress } from "./quest-state";
import { questEncounterKey } from "./rewards";

/** `areaIndex` is 1-based, `encounterIndex` is 0-based. */
export interface QuestPosition {
  adventureId: string;
  areaIndex: number;
  encounterIndex: number;
}

/** Moves the quest menus' cursors to an encounter. */
export function selectQuestEncounter(
  pet: PetFields,
  { adventureId, areaIndex, encounterIndex }: QuestPosition,
): void {
  if (pet.questAdventureId !== adventureId) {
    pet.questAdventureId = adventureId;
    // Makes `ensureQuestState` select the adventure's own campaign.
    pet.questAdventureFamily = "";
  }
  pet.battleArea = areaIndex;
  pet.questEnemyIndex = encounterIndex;
  ensureQuestState(pet);
}

/**
 * Sets the adventure's progress back to the next open encounter that the server names after refusing one, and selects
 * it. Returns that encounter's key, or null if it is not in the current adventure.
 */
export function recoverQuestBattleProgress(
  pet: Pet,
  refused: Pick<QuestPosition, "adventureId" | "areaIndex">,
  { nextAreaIndex, nextEncounterIndex }: Record<string, unknown>,
): string | null {
  const { adventureId } = refused;
  const areaIndex = toInteger(nextAreaIndex);
  const encounterIndex = toInteger(finiteOr(nextEncounterIndex, -1));
  const { id, areas } = ensureQuestState(pet);
  if (id !== adventureId || areaIndex < 1 || areaIndex > areas.length || encounterIndex < 0) return null;

  pet.pathsProgress[areaIndex - 1] = encounterIndex;
  if (areaIndex < refused.areaIndex) {
    pet.pathsProgress.fill(0, areaIndex);
    pet.maxPathUnlocked = areaIndex;
  }
  storeQuestProgress(pet);
  selectQuestEncounter(pet, { adventureId, areaIndex, encounterIndex });
  pet.screen = "ENEMY_SELECT";
  refreshBattlePreview(pet);
  return questEncounterKey(adventureId, areaIndex, encounterIndex);
}
