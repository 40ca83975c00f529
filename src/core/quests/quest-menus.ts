/*
 * Moves a pet through the quest menus and starts the encounter it selects. The state lives on the
 * pet: screen names the menu, battleArea the area counted from 1, and questEnemyIndex the
 * encounter counted from 0. Entering a map or area selects its next uncleared encounter, and
 * changes of selection end by refreshing the battle preview. Starting an encounter checks the
 * lock, then form selection, then energy, before it hands over to a battle, event or scene.
 */
import type { Pet } from "../../data/pet";
import type { QuestEncounter } from "../../data/quests";
import { wrapIndex } from "../../shared/numbers";
import { openFormSelect } from "../battles/form-select";
import { refreshBattlePreview } from "../battles/opponent-preview";
import { isSelectedBattlePending } from "../battles/pending-starts";
import { hasActivityEnergy } from "../care/activity-energy";
import { startGameEvent } from "../game-events/event-engine";
import { startQuestEncounterScene } from "../game-events/quest-scenes";
import { showMenuFeedback } from "../presentation/screens";
import { areaEncounters, isNonBattleEncounter } from "./encounters";
import { cycleQuestArea, enterSelectedQuestMap, syncQuestMapIndex } from "./navigation";
import {
  currentEncounter,
  currentQuestArea,
  currentQuestFamily,
  ensureQuestState,
  isQuestAreaLocked,
  nextEncounterIndex,
} from "./quest-state";

/** Quest menu navigation: campaign, map, area, encounter. */

/** A campaign with a single map skips the map menu. */
export function enterSelectedCampaign(pet: Pet): void {
  // The map index is synced first because enterSelectedMap acts on the selected map without asking
  // the player when there is just one.
  syncQuestMapIndex(pet);
  const maps = currentQuestFamily(pet)?.adventures ?? [];
  if (maps.length > 1) pet.screen = "QUEST_MAP_SELECT";
  else enterSelectedMap(pet);
}

export function enterSelectedMap(pet: Pet): void {
  if (enterSelectedQuestMap(pet)) showEncounters(pet, "QUEST_STAGE_SELECT");
  else showMenuFeedback(pet, "LOCKED_BATTLE");
}

export function moveAreaSelection(pet: Pet, step: number): void {
  cycleQuestArea(pet, step);
  refreshBattlePreview(pet);
}

export function enterSelectedArea(pet: Pet): void {
  // Repairs battleArea and the unlock count before they are compared for the lock.
  ensureQuestState(pet);
  if (isQuestAreaLocked(pet)) showMenuFeedback(pet, "LOCKED_BATTLE");
  else showEncounters(pet, "ENEMY_SELECT");
}

export function moveEncounterSelection(pet: Pet, step: number): void {
  const encounters = areaEncounters(currentQuestArea(pet));
  pet.questEnemyIndex = wrapIndex(pet.questEnemyIndex + step, encounters.length);
  refreshBattlePreview(pet);
}

/** Selects the previous encounter, or returns to the area menu from the first one. */
export function stepBackFromEncounter(pet: Pet): void {
  if (pet.questEnemyIndex > 0) moveEncounterSelection(pet, -1);
  else pet.screen = "QUEST_STAGE_SELECT";
}

/** Starts the selected battle or scene. Encounters after the first uncleared one are locked. */
export function enterSelectedEncounter(pet: Pet): boolean {
  const encounter = currentEncounter(pet);
  // With 2 cleared, indexes 0 and 1 are replays, 2 is next and 3 is locked. A refusal still
  // returns true, since feedback was shown; false means that a non-battle encounter did not start.
  if (!encounter || pet.questEnemyIndex > clearedCount(pet)) {
    showMenuFeedback(pet, "LOCKED_BATTLE");
    return true;
  }
  const isBattle = !isNonBattleEncounter(encounter);
  const offersForms = isBattle && !pet._questBattleAuthorizationPending && !encounter.assistedBattle;
  // An opened form menu ends the call here, so energy is not checked and no battle starts yet.
  if (offersForms && openFormSelect(pet)) return true;
  if (costsEnergy(pet, encounter) && !hasActivityEnergy(pet)) showMenuFeedback(pet, "NO_ENERGY");
  else if (isBattle) pet.startBattle();
  else return startNonBattleEncounter(pet, encounter);
  return true;
}

/** Whether the selected encounter needs energy. The server charges a pending battle only once. */
export function costsEnergy(pet: Pet, encounter: QuestEncounter): boolean {
  if (!isNonBattleEncounter(encounter)) return !isSelectedBattlePending(pet);
  // Scenes and events are free unless they contain a story battle, and that battle is free on a
  // replay.
  return encounter.hasStoryBattle === true && !isReplay(pet, encounter);
}

function startNonBattleEncounter(pet: Pet, encounter: QuestEncounter): boolean {
  const { eventRef, scene, sceneLoader } = encounter;
  const returnScreen = "ENEMY_SELECT";
  // An event reference takes precedence over a scene on the same encounter.
  if (eventRef) {
    const mode = isReplay(pet, encounter) ? "replay" : "canonical";
    return startGameEvent(pet, eventRef, { mode, returnScreen, locals: { encounter } });
  }
  if (!scene && !sceneLoader) return false;
  return startQuestEncounterScene(pet, { encounter, completeQuest: true, returnScreen });
}

function isReplay(pet: Pet, { replayStoryUnlock }: QuestEncounter): boolean {
  // A story unlock, when named, decides alone, whatever the progress count says. Otherwise an
  // encounter is a replay once it lies below the cleared count.
  if (!replayStoryUnlock) return pet.questEnemyIndex < clearedCount(pet);
  return pet.questStoryUnlocks[pet.rosterId]?.includes(replayStoryUnlock) ?? false;
}

function clearedCount(pet: Pet): number {
  return pet.pathsProgress[pet.battleArea - 1] ?? 0;
}

function showEncounters(pet: Pet, screen: "QUEST_STAGE_SELECT" | "ENEMY_SELECT"): void {
  // The index is set before the refresh so that the preview shows the newly selected opponent.
  pet.screen = screen;
  pet.questEnemyIndex = nextEncounterIndex(pet);
  refreshBattlePreview(pet);
}
