import { createECDH, randomBytes } from "node:crypto";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { rejectionOf, testServer } from "../testing";

const ENDPOINT = "https://fcm.googleapis.com/send/1";
const keys = {
  p256dh: createECDH("prime256v1").generateKeys("base64url"),
  auth: randomBytes(16).toString("base64url"),
};

let server: ReturnType<typeof testServer>;
const pushService = vi.fn<typeof fetch>();
beforeEach(() => {
  server = testServer();
  vi.stubGlobal(
    "fetch",
    pushService.mockReset().mockImplementation(async () => new Response(null, { status: 201 })),
  );
});
afterEach(() => {
  server.close();
  vi.unstubAllGlobals();
});

const deferredSends = () => new Promise((resolve) => setImmediate(resolve));

it.each([
  "http://fcm.googleapis.com/x",
  "https://localhost/x",
  "https://fcm.googleapis.com.evil.test/x",
  "https://evilfcm.googleapis.com/x",
  "https://fcm.googleapis.com:8443/x",
  "nonsense",
])("refuses the endpoint %s", async (endpoint) => {
  const mira = await server.player("mira");
  expect(await rejectionOf(mira.savePushSubscription({ endpoint, keys }))).toMatchObject({ status: 400 });
});

it("keeps a browser for the account that subscribed last, and its key across restarts", async () => {
  const [mira, theo] = [await server.player("mira"), await server.player("theo")];
  const { publicKey } = await mira.getPushConfiguration();
  for (const player of [mira, theo]) await player.savePushSubscription({ endpoint: ENDPOINT, keys });
  await mira.removePushSubscription(ENDPOINT);
  server.restart();
  expect(await mira.getPushConfiguration()).toEqual({ configured: true, publicKey, subscribed: false });
  expect((await theo.getPushConfiguration()).subscribed).toBe(true);
});

it("sends an invitation signed and encrypted, and forgets a subscription that is gone", async () => {
  const mira = await server.player("mira");
  await mira.savePushSubscription({ endpoint: ENDPOINT, keys });
  pushService.mockResolvedValue(new Response(null, { status: 410 }));
  server
    .game()
    .push.sendInvitation({ accountId: 1, invitationId: 4, opponentName: "theo", event: "invited" });
  expect(pushService).not.toHaveBeenCalled();
  await deferredSends();
  const { publicKey } = await mira.getPushConfiguration();
  expect(pushService).toHaveBeenCalledExactlyOnceWith(
    ENDPOINT,
    expect.objectContaining({
      redirect: "error",
      headers: expect.objectContaining({
        "Content-Encoding": "aes128gcm",
        Authorization: expect.stringContaining(`k=${publicKey}`),
      }),
    }),
  );
  await expect.poll(async () => (await mira.getPushConfiguration()).subscribed).toBe(false);
});
