import { setImmediate as nextTurn } from "node:timers/promises";
import { AWAY_AFTER_MS } from "../../src/core/care/time-away";
import { singleFlight } from "../../src/shared/flight";
import { DAY_SECONDS, MINUTE_MS } from "../../src/shared/time";
import type { Database } from "../data/database";
import type { Pets } from "../pets/pets";
import type { ForecastCall } from "../pets/time-away";
import type { Push } from "./push";

export interface CareReminderDeps {
  database: Database;
  pets: Pick<Pets, "load">;
  forecastCall: ForecastCall;
  push: Pick<Push, "sendCareReminder">;
  now(): number;
}

/** Well within the ten minutes that a player has to answer a call. */
export const CARE_CHECK_INTERVAL_MS = 2 * MINUTE_MS;
const MIN_REMINDER_GAP_MS = 240 * MINUTE_MS;
/** A player who has been gone this long is left in peace. */
const MAX_ABSENCE_MS = 3 * DAY_SECONDS * 1000;

/** A player whose next call is due or not known yet. */
interface Absence {
  accountId: number;
  petId: number;
  savedAt: number;
  /** Changes with everything that can change the pet's next call. */
  key: string;
  sentAt: number;
  /** The next call, as planned for the absence with the key `plannedFor`. */
  plannedFor: string | null;
  callAt: number | null;
  message: string | null;
}

const DUE_ABSENCES = `
  SELECT * FROM (
    SELECT accounts.id AS accountId, pets.id AS petId, saved_at AS savedAt,
      concat_ws(':', pets.id, pets.revision, saved_at, expires_at) AS key,
      coalesce(sent_at, 0) AS sentAt, planned_for AS plannedFor, call_at AS callAt, message
    FROM accounts
    JOIN pets ON pets.id = active_pet_id
    LEFT JOIN offline_leases AS lease ON lease.account_id = accounts.id AND lease.pet_id = pets.id
    LEFT JOIN care_reminders AS reminder ON reminder.account_id = accounts.id
    WHERE accounts.id IN (SELECT account_id FROM push_subscriptions WHERE wants_care_reminders)
      AND saved_at BETWEEN ? AND ?
  ) WHERE (plannedFor IS NOT key OR callAt <= ?)`;

/**
 * Returns the check that notifies absent players whose pet is calling. It never changes a pet. Living through the
 * future takes a while, so that happens once for each absence and reminder, and the next call is stored.
 */
export function createCareReminders({ database, pets, forecastCall, push, now }: CareReminderDeps) {
  function nextCall({ accountId, petId, savedAt }: Absence, from: number) {
    const call = forecastCall(pets.load(accountId, petId), from, savedAt + MAX_ABSENCE_MS);
    return call && { at: call.at, message: `${call.petName} ${call.isHungry ? "is hungry" : "needs you"}!` };
  }

  function remind(absence: Absence): void {
    const { accountId, key, plannedFor, callAt, message } = absence;
    let { sentAt } = absence;
    let call =
      key === plannedFor && callAt !== null && message !== null
        ? { at: callAt, message }
        : nextCall(absence, Math.max(now(), sentAt + MIN_REMINDER_GAP_MS));
    if (call && call.at <= now()) {
      push.sendCareReminder(accountId, call.message);
      sentAt = now();
      call = nextCall(absence, sentAt + MIN_REMINDER_GAP_MS);
    }
    database.run(
      "REPLACE INTO care_reminders (account_id, sent_at, planned_for, call_at, message) VALUES (?, ?, ?, ?, ?)",
      accountId,
      sentAt,
      key,
      call?.at ?? null,
      call?.message ?? null,
    );
  }

  return singleFlight(async (): Promise<void> => {
    const limits = () => [now() - MAX_ABSENCE_MS, now() - AWAY_AFTER_MS, now()];
    for (const { accountId } of database.all<Absence>(DUE_ABSENCES, ...limits())) {
      // The player may have returned since the list was read.
      const absence = database.get<Absence>(`${DUE_ABSENCES} AND accountId = ?`, ...limits(), accountId);
      if (absence) remind(absence);
      // Let requests through between accounts.
      await nextTurn();
    }
  });
}
