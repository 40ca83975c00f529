import { setImmediate as nextTurn } from "node:timers/promises";
import { DAY_SECONDS, MINUTE_MS } from "../../src/shared/time";
import type { Database } from "../data/database";
import type { Pets } from "../pets/pets";
import type { PreviewTimeAway } from "../pets/time-away";
import type { Push } from "./push";

export interface CareReminderDeps {
  database: Database;
  pets: Pick<Pets, "selection" | "load">;
  previewTimeAway: PreviewTimeAway;
  push: Pick<Push, "sendCareReminder">;
  now(): number;
}

/** Well within the ten minutes that a player has to answer a call. */
export const CARE_CHECK_INTERVAL_MS = 2 * MINUTE_MS;
const MIN_REMINDER_GAP_MS = 240 * MINUTE_MS;
/** A player who has been gone this long is left in peace. */
const MAX_ABSENCE_MS = 3 * DAY_SECONDS * 1000;

/** Returns the check that notifies absent players whose pet is calling. It never changes a pet. */
export function createCareReminders({ database, pets, previewTimeAway, push, now }: CareReminderDeps) {
  function remind(accountId: number): void {
    const { activePetId } = pets.selection(accountId);
    const stored = activePetId === null ? null : pets.load(accountId, activePetId);
    const pet = stored && now() - stored.savedAt < MAX_ABSENCE_MS ? previewTimeAway(stored) : null;
    if (!pet?.isCalling || pet.isSleeping) return;
    database.run("REPLACE INTO care_reminders (account_id, sent_at) VALUES (?, ?)", accountId, now());
    push.sendCareReminder(accountId, `${pet.name} ${pet.hunger <= 0 ? "is hungry" : "needs you"}!`);
  }

  return async function sendCareReminders(): Promise<void> {
    const due = database.all<{ account_id: number }>(
      `SELECT DISTINCT account_id FROM push_subscriptions LEFT JOIN care_reminders USING (account_id)
       WHERE wants_care_reminders AND COALESCE(sent_at, 0) <= ?`,
      now() - MIN_REMINDER_GAP_MS,
    );
    for (const { account_id } of due) {
      remind(account_id);
      // Let requests through between accounts.
      await nextTurn();
    }
  };
}
