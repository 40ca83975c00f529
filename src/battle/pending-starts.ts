import type { EventBattleRequest, QuestBattleRequest } from "../data/battle";
import type { BattleFields } from "../data/battle-fields";
import { finiteOr, toInteger } from "../shared/numbers";
import { isRecord } from "../shared/records";
import { trimmedText } from "../shared/stored-values";

const MAX_FORM_LENGTH = 100;
const MAX_REQUEST_KEY_LENGTH = 160;

const EVENT_KIND = /^[a-z][a-z0-9-]{1,31}$/;
export const EVENT_ID = /^[a-z0-9][a-z0-9-]{0,99}$/i;

/** Whether a battle start request is pending. While it is, the pet must not be replaced by another copy. */
export function hasBattleStart(
  pet: Pick<BattleFields, "pendingQuestBattleStart" | "pendingEventBattleStart">,
): boolean {
  return Boolean(pet.pendingQuestBattleStart || pet.pendingEventBattleStart);
}

/** Whether the server has been asked for a battle and has not answered yet. */
export function isWaitingForBattle(
  pet: Pick<BattleFields, "_questBattleAuthorizationPending" | "_eventBattleAuthorizationPending">,
): boolean {
  return Boolean(pet._questBattleAuthorizationPending || pet._eventBattleAuthorizationPending);
}

/** Validates a saved quest battle request that has had no response; null if invalid. */
export function normalizePendingQuestBattleStart(stored: unknown): QuestBattleRequest | null {
  if (!isRecord(stored)) return null;
  const adventureId = trimmedText(stored.adventureId);
  const areaIndex = toInteger(stored.areaIndex);
  const encounterIndex = toInteger(finiteOr(stored.encounterIndex, -1));
  if (!adventureId || areaIndex < 1 || encounterIndex < 0) return null;
  return { adventureId, areaIndex, encounterIndex, ...optionalFields(stored, "battle:") };
}

/** Validates a saved event battle request that has had no response; null if invalid. */
export function normalizePendingEventBattleStart(stored: unknown): EventBattleRequest | null {
  if (!isRecord(stored)) return null;
  const kind = trimmedText(stored.kind).toLowerCase();
  const eventId = trimmedText(stored.eventId);
  if (!EVENT_KIND.test(kind) || !EVENT_ID.test(eventId)) return null;
  return { kind, eventId, ...optionalFields(stored, "battle:event:") };
}

function optionalFields(
  stored: Record<string, unknown>,
  keyPrefix: string,
): Pick<QuestBattleRequest, "battleForm" | "requestKey" | "askedAt"> {
  const battleForm = trimmedText(stored.battleForm);
  const requestKey = trimmedText(stored.requestKey);
  const askedAt = finiteOr(stored.askedAt, null);
  return {
    ...(battleForm && battleForm.length <= MAX_FORM_LENGTH ? { battleForm } : {}),
    ...(requestKey.startsWith(keyPrefix) && requestKey.length <= MAX_REQUEST_KEY_LENGTH
      ? { requestKey }
      : {}),
    ...(askedAt !== null && { askedAt }),
  };
}
