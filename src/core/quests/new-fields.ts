/*
 * Builds the quest fields of a pet that has cleared nothing, standing at the first encounter of
 * the first area. Without a default adventure the roster's first one is chosen, or else the
 * roster's own id.
 */
import type { QuestFields } from "../../data/quest-fields";
import type { RosterRecord } from "../../data/rosters";

const QUEST_AREAS = 15;

export function newQuestFields(roster: Partial<RosterRecord>): QuestFields {
  return {
    battleArea: 1,
    maxPathUnlocked: 1,
    pathsProgress: Array.from({ length: QUEST_AREAS }, () => 0),
    questAdventureId:
      roster.defaultQuestAdventureId || roster.questAdventures?.[0]?.id || roster.id || "default",
    questAdventureIndex: 0,
    questAdventureFamily: roster.defaultQuestFamily ?? "",
    questAdventureMapIndex: 0,
    questAdventureProgress: {},
    questAreaUnlocks: {},
    questStoryUnlocks: {},
    questStoryRecords: {},
    questEnemyIndex: 0,
    questEncounterScene: null,
    _questEncounterSceneResult: null,
    _pendingQuestStoryResolution: null,
  };
}
