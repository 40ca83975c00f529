import type { TrainingJournalEntry } from "../../data/training";
import { finiteOr } from "../../shared/numbers";
import { isRecord } from "../../shared/records";
import type { KeyValueStore } from "../../shared/storage";
import { trimmedText } from "../../shared/stored-values";

const STORE_VERSION = 1;

/** The required fields of each kind of entry. */
const REQUIRED_FIELDS = {
  issue: ["request"],
  issued: ["request", "challenge"],
  completion: ["challenge", "transcript"],
};

interface ChallengeStoreDeps {
  storage: KeyValueStore;
  /** Nothing is stored for a player who is not signed in. */
  getUserId(): unknown;
}

/** Persists the training in progress, per player and pet. */
export interface TrainingChallengeStore {
  read(petId: number | string): TrainingJournalEntry | null;
  /** Returns false if the entry was not stored, e.g. because storage is full; the training continues regardless. */
  write(entry: TrainingJournalEntry): boolean;
  clear(petId: number | string): void;
}

export function createTrainingChallengeStore({
  storage,
  getUserId,
}: ChallengeStoreDeps): TrainingChallengeStore {
  const keyOf = (petId: number | string) => {
    const parts = [getUserId(), petId].map((part) => encodeURIComponent(trimmedText(part)));
    return parts.every(Boolean) ? `zelvo_training_v1:${parts.join(":")}` : null;
  };
  return {
    read(petId) {
      const key = keyOf(petId);
      const stored = key && storage.getJson(key);
      return isEntryOf(stored, petId) ? { ...stored, petId: Number(stored.petId) } : null;
    },
    write(entry) {
      const key = keyOf(entry.petId);
      return key !== null && storage.setJson(key, { version: STORE_VERSION, ...entry });
    },
    clear(petId) {
      const key = keyOf(petId);
      if (key) storage.remove(key);
    },
  };
}

function isEntryOf(stored: unknown, petId: number | string): stored is TrainingJournalEntry {
  if (!isRecord(stored) || stored.version !== STORE_VERSION) return false;
  const parts = Object.entries(REQUIRED_FIELDS).find(([kind]) => kind === stored.kind)?.[1];
  const isComplete = parts?.every((part) => isRecord(stored[part])) ?? false;
  return isComplete && finiteOr(stored.petId, null) === finiteOr(petId, undefined);
}
