import type { PetFields } from "../../data/pet-fields";
import type { PetSaveRecord } from "../../data/save-record";
import { copyData } from "../../shared/records";

/** What a quest battle changes and the server keeps. */
const QUEST_RESULT_FIELDS = [
  "battles",
  "wins",
  "winRatio",
  "stageBattles",
  "stageWins",
  "stageBattleOpponents",
  "questAdventureProgress",
  "questAreaUnlocks",
  "gilovQuestWubo",
  "gilovQuestDailyKey",
  "gilovLevel",
  "gilovExperience",
  "gilovQuestStageSixDefeats",
  "gilovAreasClearedAs",
  "gilovUnlockedSpecies",
  "zurgoKelsitePoints",
  "wendalUsedForms",
  "wendalClearedWorlds",
] as const satisfies readonly (keyof PetFields)[];

/** Copies those fields. The page puts them over its own result, so that the two never add up. */
export function questProjectionOf(
  pet: Partial<Record<(typeof QUEST_RESULT_FIELDS)[number], unknown>>,
): PetSaveRecord {
  const known = QUEST_RESULT_FIELDS.filter((field) => pet[field] !== undefined);
  return copyData(Object.fromEntries(known.map((field) => [field, pet[field]])));
}
