import type { GameEventInstance } from "../../data/events";
import type { Pet } from "../../data/pet";
import type { QuestStoryResolution } from "../../data/quest-fields";
import { isRecord } from "../../shared/records";
import { trimmedText } from "../../shared/stored-values";

/** The local in which an event keeps the request key of its story battle. */
export const STORY_BATTLE_KEY = "_questStoryBattleRequestKey";

/** Builds the server report for the selected quest encounter. */
export function questStoryResolution(
  pet: Pet,
  encounterId: string,
  eventId: string,
  choices: Record<string, unknown> = {},
): QuestStoryResolution {
  const areaIndex = Math.max(1, pet.battleArea);
  return {
    rosterId: pet.rosterId,
    adventureId: pet.questAdventureId,
    areaId: `area-${areaIndex}`,
    areaIndex,
    encounterIndex: pet.questEnemyIndex,
    encounterId,
    eventId,
    choices: Object.entries(choices).map(([choiceId, option]) => ({ choiceId, optionId: String(option) })),
  };
}

/** Builds the report for the encounter that started an event. */
export function eventStoryResolution(
  pet: Pet,
  { eventId, locals, choices }: GameEventInstance,
): QuestStoryResolution {
  const encounterId = isRecord(locals.encounter) ? trimmedText(locals.encounter.id) : "";
  return questStoryResolution(pet, encounterId, eventId, choices);
}
