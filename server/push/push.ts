import { generateRequestDetails, generateVAPIDKeys, type VapidKeys } from "web-push";
import {
  BATTLE_INVITE_EVENT_TYPE,
  type PushPayload,
} from "../../src/android-release-bootstrap/format/messages";
import { errorMessage } from "../../src/shared/errors";
import type { Database } from "../data/database";
import type { PushSettings } from "../settings";
import { createSubscriptions, type Subscription } from "./subscriptions";

export interface PushDeps {
  database: Database;
  settings: PushSettings;
}

export interface InvitationNotice {
  /** The player to notify. */
  accountId: number;
  invitationId: number | string;
  /** The player who sent or accepted the invitation. */
  opponentName: string;
  event: "invited" | "accepted";
}

export type Push = ReturnType<typeof createPush>;

const REQUEST_TIMEOUT_MS = 10_000;
/** How long a push service keeps a message for a device that is off. */
const INVITATION_TTL_SECONDS = 300;
const CARE_REMINDER_TTL_SECONDS = 3600;
/** The browser has dropped the subscription. */
const GONE_STATUSES = [404, 410];

/** Sends notifications. A failure is logged and never reaches the caller. */
export function createPush({ database, settings }: PushDeps) {
  const subscriptions = createSubscriptions(database, settings.hosts);
  const isConfigured = settings.hosts.length > 0;

  async function deliver(accountId: number, to: Subscription, payload: PushPayload, TTL: number) {
    try {
      const vapidDetails = { subject: settings.contact, ...readVapidKeys(database) };
      const { headers, body } = generateRequestDetails(to, JSON.stringify(payload), { vapidDetails, TTL });
      const response = await fetch(to.endpoint, {
        method: "POST",
        headers,
        body: new Uint8Array(body),
        redirect: "error",
        signal: AbortSignal.timeout(REQUEST_TIMEOUT_MS),
      });
      await response.body?.cancel();
      if (GONE_STATUSES.includes(response.status)) subscriptions.remove(accountId, to.endpoint);
      else if (!response.ok) throw new Error(`status ${response.status}`);
    } catch (error) {
      // The endpoint's path is a secret.
      console.warn(`Push through ${new URL(to.endpoint).host} failed: ${errorMessage(error)}`);
    }
  }

  /** Deferred, so that a caller inside a transaction sends nothing before its commit. */
  function send(accountId: number, targets: readonly Subscription[], payload: PushPayload, ttl: number) {
    for (const target of targets) setImmediate(deliver, accountId, target, payload, ttl);
  }

  return {
    subscriptions,
    isConfigured,
    publicKey: () => readVapidKeys(database).publicKey,

    /** Call it last in a command, once nothing can fail any more. */
    sendInvitation({ accountId, invitationId, opponentName, event }: InvitationNotice): void {
      const url = `/?${new URLSearchParams({ battleInvite: String(invitationId) })}`;
      const payload = {
        title: event === "invited" ? "Battle invitation" : "Invitation accepted",
        body: event === "invited" ? `${opponentName} challenges you!` : `${opponentName} is ready to battle!`,
        tag: `battle-invite-${invitationId}`,
        renotify: true,
        data: { url, eventType: BATTLE_INVITE_EVENT_TYPE, invitationId },
      };
      send(accountId, subscriptions.list(accountId), payload, INVITATION_TTL_SECONDS);
    },

    sendCareReminder(accountId: number, body: string): void {
      const targets = subscriptions.list(accountId).filter((target) => target.wantsCareReminders);
      send(accountId, targets, { body, tag: "care", renotify: true }, CARE_REMINDER_TTL_SECONDS);
    },
  };
}

/** The server's identity towards push services, created on first use. */
function readVapidKeys(database: Database): VapidKeys {
  const row = database.get<{ value: Uint8Array }>("SELECT value FROM secrets WHERE name = 'push'");
  if (row) return JSON.parse(Buffer.from(row.value).toString());
  const keys = generateVAPIDKeys();
  database.run("INSERT INTO secrets (name, value) VALUES ('push', ?)", Buffer.from(JSON.stringify(keys)));
  return keys;
}
