/*
 * Keeps a battle request in storage until it is cleared, so that a later page can read it back for
 * the same pet. Both markers share one implementation and differ in key, log label and normalizer.
 * A failed write, read or removal is logged and does not stop the caller.
 */
import {
  normalizePendingEventBattleStart,
  normalizePendingQuestBattleStart,
} from "../../battle/pending-starts";
import type { Logger } from "../../shared/logger";
import { isRecord } from "../../shared/records";
import type { KeyValueStore } from "../../shared/storage";

/** The pending battle requests in the device's storage, which outlive a page that closes before it has saved. */
export function createStartMarkers(storage: KeyValueStore, logger: Logger) {
  function marker<Request extends object>(
    key: string,
    label: string,
    normalize: (stored: unknown) => Request | null,
  ) {
    return {
      write(petId: number, request: Request): void {
        // The id is stored as text and `read` compares both sides as text, so 7 matches "7".
        if (!storage.setJson(key, { petId: String(petId), ...request })) {
          logger.warn(`${label} could not be persisted locally:`, key);
        }
      },
      /** Returns null for another pet's marker. */
      read(petId: number): Request | null {
        const stored = storage.getJson(key);
        if (isRecord(stored)) return String(stored.petId) === String(petId) ? normalize(stored) : null;
        // An absent key is the ordinary case and stays silent; only a stored value that is no
        // record gets the warning.
        if (storage.get(key) !== null) logger.warn(`${label} could not be restored:`, key);
        return null;
      },
      clear(): void {
        if (!storage.remove(key)) logger.warn(`${label} could not be cleared locally:`, key);
      },
    };
  }

  return {
    quest: marker(
      "zelvo_pending_quest_battle_start_v1",
      "Pending Quest battle marker",
      normalizePendingQuestBattleStart,
    ),
    event: marker(
      "zelvo_pending_event_battle_start_v1",
      "Pending Event Battle marker",
      normalizePendingEventBattleStart,
    ),
  };
}
