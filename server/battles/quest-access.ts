/*
 * Puts a pet at a requested quest position and returns the encounter there, or throws if it
 * doesn't exist, is of the wrong kind or isn't open yet. The later checks read the pet after the
 * selection has changed it, so it stays altered when they throw.
 */
import { questAdventuresOf } from "../../src/core/quests/adventures";
import { areaEncounters, isNonBattleEncounter } from "../../src/core/quests/encounters";
import { questFamilyOf } from "../../src/core/quests/families";
import { isQuestMapLocked } from "../../src/core/quests/map-locks";
import { type QuestPosition, selectQuestEncounter } from "../../src/core/quests/positions";
import { currentQuestArea } from "../../src/core/quests/quest-state";
import type { VPet } from "../../src/core/vpet";
import type { QuestEncounter } from "../../src/data/quests";
import { CodedError } from "../../src/shared/errors";
import { conflict } from "../errors";

/** Selects a battle on the pet and returns its encounter. Throws unless the pet's own progress has opened it. */
export function selectOpenBattle(vpet: VPet, position: QuestPosition): QuestEncounter {
  return selectOpenEncounter(vpet, position, (encounter) => !isNonBattleEncounter(encounter), "battle");
}

export function selectOpenEncounter(
  vpet: VPet,
  position: QuestPosition,
  isExpected: (encounter: QuestEncounter) => boolean,
  kind: "battle" | "story",
): QuestEncounter {
  const { adventureId, areaIndex, encounterIndex } = position;
  const adventure = questAdventuresOf(vpet).find(({ id }) => id === adventureId);
  // areaIndex counts from 1, so 0 or a number past the last area finds nothing.
  if (!adventure?.areas[areaIndex - 1]) throw unknownEncounter(kind);
  // A save chooses the campaign, and under another one the map would have no predecessor to wait for.
  vpet.questAdventureFamily = questFamilyOf(adventure);
  // Has to come before the checks below, since currentQuestArea() takes the area from the pet.
  selectQuestEncounter(vpet, position);
  const encounter = areaEncounters(currentQuestArea(vpet))[encounterIndex];
  if (!encounter || !isExpected(encounter)) throw unknownEncounter(kind);
  if (isQuestMapLocked(vpet, adventure)) throw conflict("QUEST_LOCKED", "This quest is locked");

  // With maxPathUnlocked 3 and progress 9, 9, 2, encounter 2 of area 3 passes and encounter 3 is
  // locked. A request for area 5 is refused, naming area 3 and encounter 2 as next. Earlier areas
  // stay open for replays up to their own count.
  const nextAreaIndex = Math.min(areaIndex, vpet.maxPathUnlocked);
  const nextEncounterIndex = vpet.pathsProgress[nextAreaIndex - 1] ?? 0;
  if (areaIndex > nextAreaIndex || encounterIndex > nextEncounterIndex) {
    throw conflict("BAD_QUEST_BATTLE_REWARD", `This ${kind} is locked`, {
      nextAreaIndex,
      nextEncounterIndex,
    });
  }
  return encounter;
}

export function unknownEncounter(kind: string): CodedError {
  return new CodedError(`This quest has no such ${kind}`, { status: 422, code: "UNKNOWN_ENCOUNTER" });
}
