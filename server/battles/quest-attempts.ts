import type { QuestReward } from "../../src/core/quests/rewards";
import { localDayKey } from "../../src/shared/time";
import { accountRecords } from "../data/account-records";
import type { Database } from "../data/database";
import type { StoredPet } from "../pets/pets";

/** Only the newest attempt can be waiting for its reward on one device; the rest is a margin for others. */
const ATTEMPTS_PER_PET = 20;

export interface QuestAttempt {
  /** See `questEncounterKey`. */
  encounter: string;
  /** The pet's life and form at the time of the battle. */
  life: number;
  identityChangedAt: string;
  /** Null after a loss, and for a keepsake. */
  reward: QuestReward | null;
  /** The species that this win lets the pet evolve into. */
  evolutionTarget: string | null;
  /** Whether the encounter's reward was paid for this attempt. */
  isPaid?: boolean;
}

interface DailyPayments {
  /** The local date, as in "2026-03-04". */
  day: string;
  encounters: string[];
}

export function createQuestAttempts(database: Database, now: () => number) {
  const payments = accountRecords<DailyPayments>(database, "quest-payments");

  return {
    /** Returns the attempt's id. */
    add(petId: number, attempt: QuestAttempt): string {
      const { lastInsertRowid } = database.run(
        "INSERT INTO quest_battles (pet_id, attempt) VALUES (?, ?)",
        petId,
        JSON.stringify(attempt),
      );
      database.run(
        `DELETE FROM quest_battles
         WHERE id IN (SELECT id FROM quest_battles WHERE pet_id = ? ORDER BY id DESC LIMIT -1 OFFSET ?)`,
        petId,
        ATTEMPTS_PER_PET,
      );
      // Without an attempt from a life, none of its rewards can be claimed again.
      database.run(
        `DELETE FROM quest_rewards WHERE pet_id = ? AND life <
         (SELECT min(attempt ->> 'life') FROM quest_battles WHERE pet_id = ?)`,
        petId,
        petId,
      );
      return String(lastInsertRowid);
    },

    find(petId: number, attemptId: string): QuestAttempt | null {
      const row = database.get<{ attempt: string }>(
        "SELECT attempt FROM quest_battles WHERE id = ? AND pet_id = ?",
        attemptId,
        petId,
      );
      return row ? JSON.parse(row.attempt) : null;
    },

    /** Returns false if the encounter has already paid the account today, or the pet in that life. */
    markPaid({ id: petId, accountId }: StoredPet, attemptId: string, attempt: QuestAttempt): boolean {
      const day = localDayKey(now());
      const last = payments.read(accountId);
      const encounters = last?.day === day ? last.encounters : [];
      if (encounters.includes(attempt.encounter)) return false;
      const insert = "INSERT OR IGNORE INTO quest_rewards (pet_id, life, encounter) VALUES (?, ?, ?)";
      if (database.run(insert, petId, attempt.life, attempt.encounter).changes === 0) return false;
      payments.write(accountId, { day, encounters: [...encounters, attempt.encounter] });
      const paid = JSON.stringify({ ...attempt, isPaid: true });
      database.run("UPDATE quest_battles SET attempt = ? WHERE id = ?", paid, attemptId);
      return true;
    },
  };
}
