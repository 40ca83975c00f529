/*
 * Keeps push subscriptions in the database and decides which endpoints may be used. `save` refuses
 * an endpoint outside the allowed hosts, and `list` applies the same check before the sender gets
 * the rows. The sender calls `remove` when a push service reports a subscription gone. With no
 * hosts, nothing can be saved or listed.
 */
import { CodedError } from "../../src/shared/errors";
import type { Database } from "../data/database";

export interface Subscription {
  endpoint: string;
  keys: { p256dh: string; auth: string };
}

interface SubscriptionRow {
  endpoint: string;
  p256dh: string;
  auth: string;
  wants_care_reminders: number;
}

const MAX_SUBSCRIPTIONS_PER_ACCOUNT = 10;

/** The browsers that each account receives notifications on. `hosts` also covers their subdomains. */
export function createSubscriptions(database: Database, hosts: readonly string[]) {
  /** The server sends requests to these endpoints, so a client must not be able to name any address. */
  function isAllowed(endpoint: string): boolean {
    // `new URL` throws on text that is no URL, so this has to come first.
    if (!URL.canParse(endpoint)) return false;
    const { protocol, host, username, password } = new URL(endpoint);
    // The dot matters: for "fcm.googleapis.com" it admits "a.fcm.googleapis.com" but not
    // "evilfcm.googleapis.com". `host` includes a port other than the default, so ":8443" matches
    // nothing.
    const isKnownHost = hosts.some((allowed) => host === allowed || host.endsWith(`.${allowed}`));
    return protocol === "https:" && isKnownHost && !username && !password;
  }

  return {
    /** A browser belongs to the account that subscribed on it last. */
    save(accountId: number, { endpoint, keys }: Subscription, wantsCareReminders: boolean): void {
      if (!isAllowed(endpoint)) {
        throw new CodedError("This push service is not supported", {
          status: 400,
          code: "PUSH_ENDPOINT_REFUSED",
        });
      }
      database.run(
        `REPLACE INTO push_subscriptions (account_id, endpoint, p256dh, auth, wants_care_reminders)
         VALUES (?, ?, ?, ?, ?)`,
        accountId,
        endpoint,
        keys.p256dh,
        keys.auth,
        Number(wantsCareReminders),
      );
      // Runs after the insert, so the new row counts. With 11 rows, the offset skips the ten
      // highest ids and the lowest is deleted. SQLite needs a LIMIT before OFFSET, and -1 means no
      // limit.
      database.run(
        `DELETE FROM push_subscriptions WHERE id IN
         (SELECT id FROM push_subscriptions WHERE account_id = ? ORDER BY id DESC LIMIT -1 OFFSET ?)`,
        accountId,
        MAX_SUBSCRIPTIONS_PER_ACCOUNT,
      );
    },

    remove(accountId: number, endpoint: string): void {
      database.run(
        "DELETE FROM push_subscriptions WHERE account_id = ? AND endpoint = ?",
        accountId,
        endpoint,
      );
    },

    list(accountId: number): (Subscription & { wantsCareReminders: boolean })[] {
      // Checked again because the allowed hosts can differ from those at the time of saving. Such
      // rows stay stored but receive nothing.
      return database
        .all<SubscriptionRow>("SELECT * FROM push_subscriptions WHERE account_id = ?", accountId)
        .filter(({ endpoint }) => isAllowed(endpoint))
        .map(({ endpoint, p256dh, auth, wants_care_reminders }) => ({
          endpoint,
          keys: { p256dh, auth },
          wantsCareReminders: wants_care_reminders === 1,
        }));
    },
  };
}
