/*
 * Runs the push controller against a simulated browser whose storage, permission and subscription
 * outlast a single page. Each `visit` builds a new controller, initializes it and makes the
 * automatic permission request, as one page load would. The tests compare what later visits show,
 * how often the player is prompted and what reaches the account client.
 */
import { afterEach, expect, it, vi } from "vitest";
import { memoryStorage } from "../../cloud/testing";
import { CodedError } from "../../shared/errors";
import { createPushController } from "./push-controller";

afterEach(() => void vi.useRealTimers());

/** One browser; each `visit` is a new page in it. */
function browser({ answer = "granted" as NotificationPermission, publicKey = "-_8" } = {}) {
  vi.useFakeTimers();
  const storage = memoryStorage();
  let subscription: object | null = null;
  const pushManager = {
    getSubscription: async () => subscription,
    subscribe: vi.fn(async (_options: object) => {
      // Clears the shared variable, so a later `getSubscription` finds nothing, on this page or
      // the next.
      const unsubscribe = async () => (subscription = null);
      subscription = { endpoint: "endpoint", toJSON: () => ({}), unsubscribe };
      return subscription;
    }),
  };
  const registration = async () => ({ pushManager }) as unknown as ServiceWorkerRegistration;
  const notifications = {
    permission: "default" as NotificationPermission,
    requestPermission: vi.fn(async () => (notifications.permission = answer)),
  };
  const cloudClient = {
    isAuthenticated: () => true,
    getPushConfiguration: async () => ({ configured: true, publicKey }),
    savePushSubscription: vi.fn(async () => ({})),
    removePushSubscription: vi.fn(async () => ({})),
    heartbeat: vi.fn(async () => ({})),
  };
  const ignore = () => {};
  const requireSignIn = vi.fn();

  async function visit() {
    const push = createPushController({
      cloudClient,
      notifications,
      storage,
      container: Object.assign(new EventTarget(), {
        getRegistration: registration,
      }) as unknown as ServiceWorkerContainer,
      updates: {
        registration,
        // A failed check and no handover let initialization go on to the push part.
        check: async () => ({ ok: false }),
        handOverPackagedClient: () => false,
        reloadGuarded: ignore,
      },
      shouldSendHeartbeat: () => true,
      requireSignIn,
      onStatusChange: ignore,
      onPushMessage: ignore,
      onReleaseStaged: ignore,
      logger: { warn: ignore, error: ignore },
    });
    await push.init();
    await push.requestInitialPermission();
    return push;
  }
  return { visit, cloudClient, pushManager, notifications, requireSignIn };
}

it("offers the sign-in when the session has ended, also without a pet", async () => {
  const { visit, cloudClient, requireSignIn } = browser();
  // Only the first heartbeat fails. Initialization sends it before it looks at push at all.
  cloudClient.heartbeat.mockRejectedValueOnce(new CodedError("Login required", { status: 401 }));
  await visit();
  expect(requireSignIn).toHaveBeenCalledOnce();
});

// A dismissed prompt leaves the permission at "default", so the second visit asks again. After
// "granted" or "denied" it does not, and without a public key the player is never asked.
it.each([
  [{ answer: "granted" }, "ON", 1],
  [{ answer: "denied" }, "BLOCKED", 1],
  [{ answer: "default" }, "OFF", 2],
  [{ publicKey: "" }, "N/A", 0],
] as const)("two visits with %j end %s after %i prompts", async (options, label, prompts) => {
  const { visit, notifications } = browser(options);
  await visit();
  expect((await visit()).label).toBe(label);
  expect(notifications.requestPermission).toHaveBeenCalledTimes(prompts);
});

it("stays off once the player has turned it off, but returns after a sign-out", async () => {
  const { visit, pushManager } = browser();
  // `disable` leaves no record of a choice, so the second visit subscribes again by itself.
  // `toggle` does record one, so the third visit stays off until the player toggles again.
  await (await visit()).disable();
  const second = await visit();
  expect(second.label).toBe("ON");
  await second.toggle();
  const third = await visit();
  expect(third.label).toBe("OFF");
  expect(await third.toggle()).toBe("enabled");
  // The default key `-_8` is first turned into `+/8`, which decodes to the bytes 251 and 255.
  expect(pushManager.subscribe.mock.lastCall).toEqual([
    { userVisibleOnly: true, applicationServerKey: Uint8Array.of(251, 255) },
  ]);
});

it("unsubscribes the browser even if the server cannot be told", async () => {
  const { visit, cloudClient, pushManager } = browser();
  cloudClient.removePushSubscription.mockRejectedValue(new Error("offline"));
  // The failed server call ends in the status "error" and not in a rejection, so this line does
  // not throw.
  await (await visit()).disable();
  expect(await pushManager.getSubscription()).toBeNull();
});

it("sends a heartbeat every 25 seconds until it is stopped", async () => {
  const { visit, cloudClient } = browser();
  const push = await visit();
  vi.advanceTimersByTime(50_000);
  push.stop();
  vi.advanceTimersByTime(50_000);
  // One heartbeat goes out at once, then one at 25 and one at 50 seconds. The 50 seconds after
  // `stop` add none.
  expect(cloudClient.heartbeat).toHaveBeenCalledTimes(3);
});
