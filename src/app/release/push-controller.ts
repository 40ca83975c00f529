/*
 * Connects the page to its service worker, to push notifications and to the server's presence
 * heartbeat. `init` starts the heartbeat, checks for a release and then works out the push status.
 * `requestInitialPermission` relies on that status, so it has to run after `init` has settled.
 * Enabling, disabling and initializing all pass through `transition`, which reports "loading"
 * first and then the outcome, while two storage keys carry earlier answers over to later visits.
 */
import { decodeBase64 } from "../../android-release-bootstrap/format/files";
import type { PushPayload, WorkerMessage } from "../../android-release-bootstrap/format/messages";
import type { CloudClient } from "../../cloud/client/cloud-client";
import { isSignedOutError } from "../../shared/errors";
import { lazy } from "../../shared/lazy";
import type { Logger } from "../../shared/logger";
import type { KeyValueStore } from "../../shared/storage";
import { type PushStatus, pushStatusLabel } from "./push-status";
import type { ReleaseUpdates } from "./release-updates";

export interface PushControllerDeps {
  cloudClient: Pick<
    CloudClient,
    | "isAuthenticated"
    | "getPushConfiguration"
    | "savePushSubscription"
    | "removePushSubscription"
    | "heartbeat"
  >;
  updates: Pick<ReleaseUpdates, "registration" | "check" | "handOverPackagedClient" | "reloadGuarded">;
  container: ServiceWorkerContainer | undefined;
  /** Absent where the browser has no push. */
  notifications: Pick<typeof Notification, "permission" | "requestPermission"> | undefined;
  storage: KeyValueStore;
  shouldSendHeartbeat(): boolean;
  /** The session has expired. */
  requireSignIn(): unknown;
  onStatusChange(status: PushStatus): void;
  onPushMessage(payload: PushPayload): void;
  onReleaseStaged(): void;
  logger: Logger;
}

const HEARTBEAT_INTERVAL_MS = 25_000;
const PROMPTED_KEY = "zelvo_push_permission_prompted";
const TURNED_OFF_KEY = "zelvo_push_turned_off";

/**
 * Turns the URL-safe alphabet into the ordinary one before decoding, for example `-_8` into `+/8`.
 */
function decodeBase64Url(text: string) {
  return decodeBase64(text.replaceAll("-", "+").replaceAll("_", "/"));
}

/** The page's side of the worker: the release check, the push subscription and the presence heartbeat. */
export function createPushController(deps: PushControllerDeps) {
  const { cloudClient, updates, container, storage, logger } = deps;
  // Without a worker container there can be no push, so this is undefined then too, and one check
  // covers both cases.
  const notifications = container && deps.notifications;
  const configuration = lazy(cloudClient.getPushConfiguration);
  let status: PushStatus = "loading";
  let heartbeat: ReturnType<typeof setInterval> | undefined;

  // The variable changes before the callback runs, so a listener that reads `label` already gets
  // the new text.
  function setStatus(next: PushStatus): PushStatus {
    status = next;
    deps.onStatusChange(next);
    return next;
  }

  /** Shows "loading" until the operation returns the new status. Never rejects. */
  function transition(name: string, operation: () => Promise<PushStatus>): Promise<PushStatus> {
    setStatus("loading");
    return operation().then(setStatus, (error) => {
      logger.warn(`Push notification ${name} failed:`, error);
      return setStatus("error");
    });
  }

  // Keeps an exception in a callback away from the caller. In `start` it would otherwise end the
  // whole initialization with "error".
  function notify(failure: string, callback: () => void): void {
    try {
      callback();
    } catch (error) {
      logger.warn(failure, error);
    }
  }

  function onWorkerMessage({ data }: MessageEvent<WorkerMessage | null>): void {
    if (data?.type === "ZELVO_RELEASE_RELOAD_REQUIRED") updates.reloadGuarded();
    if (data?.type === "ZELVO_PUSH") {
      notify("Push foreground refresh failed:", () => deps.onPushMessage(data.payload ?? {}));
    }
  }

  // Only an expired session has a consequence here. Other failures are dropped, and the next
  // interval tries again.
  function sendHeartbeat(): void {
    if (!deps.shouldSendHeartbeat()) return;
    cloudClient.heartbeat().catch((error) => isSignedOutError(error) && deps.requireSignIn());
  }

  async function start(): Promise<PushStatus> {
    // Comes before the checks for worker and push, so presence is also reported in browsers that
    // have neither. The test of `heartbeat` keeps a second `init` from starting a second interval.
    if (!heartbeat && cloudClient.isAuthenticated()) {
      heartbeat = setInterval(sendHeartbeat, HEARTBEAT_INTERVAL_MS);
      sendHeartbeat();
    }
    if (!container) return "unsupported";
    const check = await updates.check();
    // The page is being replaced, so the status stays at "loading".
    if (updates.handOverPackagedClient(check)) return "loading";
    // Reported before the push checks, so that a page without push or sign-in hears of a staged
    // release too.
    if (check.status === "staged") notify("Release staged callback failed:", deps.onReleaseStaged);
    if (!notifications) return "unsupported";
    if (!cloudClient.isAuthenticated()) return "disabled";
    const { configured, publicKey, subscribed } = await configuration();
    if (!configured || !publicKey) return "unconfigured";
    if (notifications.permission === "denied") return "denied";
    const subscription = await (await updates.registration()).pushManager.getSubscription();
    // The browser has a subscription that the server does not report, so it is sent again. This
    // also makes up for a save that failed in `subscribe`.
    if (subscription && !subscribed) await cloudClient.savePushSubscription(subscription.toJSON());
    return subscription ? "enabled" : "disabled";
  }

  async function subscribe(): Promise<PushStatus> {
    if (!notifications || !cloudClient.isAuthenticated()) return "unsupported";
    // The configuration is checked before the prompt, so the player is not asked for a permission
    // that this server could not use.
    const { configured, publicKey } = await configuration();
    if (!configured || !publicKey) return "unconfigured";
    const permission =
      notifications.permission === "granted" ? "granted" : await notifications.requestPermission();
    // A prompt closed without an answer gives "default", which counts as "disabled" and leaves
    // room for another try.
    if (permission !== "granted") return permission === "denied" ? "denied" : "disabled";
    const { pushManager } = await updates.registration();
    // An existing subscription is used again, and a new one is requested only if there is none.
    const subscription =
      (await pushManager.getSubscription()) ??
      (await pushManager.subscribe({
        userVisibleOnly: true,
        applicationServerKey: decodeBase64Url(publicKey),
      }));
    // "enabled" is returned only once the server has the subscription. If this call fails,
    // `transition` shows "error".
    await cloudClient.savePushSubscription(subscription.toJSON());
    return "enabled";
  }

  async function unsubscribe(): Promise<PushStatus> {
    if (!notifications) return "unsupported";
    // Not `updates.registration`, which waits for a worker that may never come and would block a sign-out.
    const subscription = await (await container?.getRegistration("/"))?.pushManager.getSubscription();
    try {
      // Signed out, the server cannot be told, and only the browser's own subscription is ended.
      if (subscription && cloudClient.isAuthenticated())
        await cloudClient.removePushSubscription(subscription.endpoint);
    } finally {
      // Even without the server, this browser must stop receiving the account's notifications.
      await subscription?.unsubscribe();
    }
    return "disabled";
  }

  const enable = () => transition("enable", subscribe);
  const disable = () => transition("disable", unsubscribe);

  // From the start, since the worker may ask for a reload while the game is still loading.
  container?.addEventListener("message", onWorkerMessage);

  return {
    init: () => transition("initialization", start),
    disable,

    /** The player's own choice, which later visits respect. */
    toggle(): Promise<PushStatus> {
      // Each status other than "enabled" counts as a wish to turn notifications on. The choice is
      // stored before the work starts, so it holds even if the server cannot be reached.
      if (status !== "enabled") {
        storage.remove(TURNED_OFF_KEY);
        return enable();
      }
      storage.set(TURNED_OFF_KEY, "true");
      return disable();
    },

    async requestInitialPermission(): Promise<PushStatus> {
      // A function, because the permission is read again after `enable`, when the player may have
      // answered.
      const isUndecided = () => notifications?.permission === "default";
      // Turning push off outweighs everything else. The earlier prompt counts only while the
      // permission is "default", as it is when the player has reset it in the browser after
      // answering.
      const isDeclined = storage.get(TURNED_OFF_KEY) || (isUndecided() && storage.get(PROMPTED_KEY));
      // "error" is included, so a failed initialization gets another try. While the status is
      // still "loading", nothing happens.
      const canSubscribe = cloudClient.isAuthenticated() && (status === "disabled" || status === "error");
      if (!notifications || !canSubscribe || isDeclined) return status;
      await enable();
      if (!isUndecided()) storage.set(PROMPTED_KEY, "true");
      return status;
    },

    stop(): void {
      clearInterval(heartbeat);
      // Without a handle, a later `init` can start the heartbeat again.
      heartbeat = undefined;
      container?.removeEventListener("message", onWorkerMessage);
    },

    get label() {
      return pushStatusLabel(status);
    },
  };
}
