import type { EventBattleRequest, QuestBattleRequest } from "../data/battle";
import type { BattleFields } from "../data/battle-fields";
import { finiteOr, wholePart } from "../shared/numbers";
import { isRecord } from "../shared/records";
import { trimmedText } from "../shared/stored-values";

const LONGEST_FORM = 100;
const LONGEST_REQUEST_KEY = 160;

const EVENT_KIND = /^[a-z][a-z0-9-]{1,31}$/;
const EVENT_ID = /^[a-z0-9][a-z0-9-]{0,99}$/i;

/** Whether the creature has asked the server for a battle that is not over: another copy must not take its place. */
export function hasBattleStart(
  pet: Pick<BattleFields, "pendingQuestBattleStart" | "pendingEventBattleStart">,
): boolean {
  return Boolean(pet.pendingQuestBattleStart || pet.pendingEventBattleStart);
}

/** Reads the stored start of a quest battle that the server has not answered; null when it names no battle. */
export function normalizePendingQuestBattleStart(stored: unknown): QuestBattleRequest | null {
  if (!isRecord(stored)) return null;
  const adventureId = trimmedText(stored.adventureId);
  const areaIndex = wholePart(stored.areaIndex);
  const encounterIndex = wholePart(finiteOr(stored.encounterIndex, -1));
  if (!adventureId || areaIndex < 1 || encounterIndex < 0) return null;
  return { adventureId, areaIndex, encounterIndex, ...extrasOf(stored, "battle:") };
}

/** Reads the stored start of an event battle that the server has not answered; null when it names no event. */
export function normalizePendingEventBattleStart(stored: unknown): EventBattleRequest | null {
  if (!isRecord(stored)) return null;
  const kind = trimmedText(stored.kind).toLowerCase();
  const eventId = trimmedText(stored.eventId);
  if (!EVENT_KIND.test(kind) || !EVENT_ID.test(eventId)) return null;
  return { kind, eventId, ...extrasOf(stored, "battle:event:") };
}

function extrasOf(
  stored: Record<string, unknown>,
  keyStart: string,
): { battleForm?: string; requestKey?: string } {
  const battleForm = trimmedText(stored.battleForm);
  const requestKey = trimmedText(stored.requestKey);
  return {
    ...(battleForm && battleForm.length <= LONGEST_FORM ? { battleForm } : {}),
    ...(requestKey.startsWith(keyStart) && requestKey.length <= LONGEST_REQUEST_KEY ? { requestKey } : {}),
  };
}
