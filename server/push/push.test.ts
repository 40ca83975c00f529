/*
 * Tests push subscriptions, invitations and care reminders against a new server for each test,
 * with `fetch` replaced so that no request leaves. Sends are deferred, so a test has to wait for
 * `deferredSends` before it counts the calls. Time moves only by `server.pass`, after which the
 * reminder check is run by hand. That is either the server's own check or one from `checkWith`,
 * whose forecast the test controls.
 */
import { createECDH, randomBytes } from "node:crypto";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import type { PetSeed } from "../seeding";
import { rejectionOf, testServer } from "../testing";
import { createCareReminders } from "./care-reminders";

const ENDPOINT = "https://fcm.googleapis.com/send/1";
/**
 * A real P-256 public key and 16 random bytes, because the payload is really encrypted for them
 * and made-up text would fail there.
 */
const keys = {
  p256dh: createECDH("prime256v1").generateKeys("base64url"),
  auth: randomBytes(16).toString("base64url"),
};

let server: ReturnType<typeof testServer>;
const pushService = vi.fn<typeof fetch>();
beforeEach(() => {
  server = testServer();
  // The reset also drops the answers and calls of the previous test. 201 stands for a message that
  // the push service accepted.
  vi.stubGlobal(
    "fetch",
    pushService.mockReset().mockImplementation(async () => new Response(null, { status: 201 })),
  );
});
afterEach(() => {
  server.close();
  vi.unstubAllGlobals();
});

/**
 * Runs after the sends that were queued before it. A delivery reaches `fetch` without waiting for
 * anything, so the calls can be counted then, but the answers may not have been handled yet.
 */
const deferredSends = () => new Promise((resolve) => setImmediate(resolve));

// These fail on the protocol, an unknown host, an allowed name that is only the start, one without
// a dot before it, a port that counts as part of the host, and text that is no URL.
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
  // Theo subscribed last, so the browser is his. Removal goes by account as well as endpoint, and
  // Mira's request leaves his row alone.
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
  // Nothing may be sent before the caller's own work is done, so the call has only been queued
  // here.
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
  // The subscription is removed after the 410 answer has been handled, which is later than the
  // call to `fetch`; hence the polling.
  await expect.poll(async () => (await mira.getPushConfiguration()).subscribed).toBe(false);
});

const HOUR_SECONDS = 3600;
const HUNGRY = { name: "Tuffip", hunger: 0, gameClockMode: "manual", _ageTimer: 10 * HOUR_SECONDS } as const;

/** Gives a subscribed player this pet. The returned function lets time pass and counts the reminders so far. */
async function absentPlayer(pet: PetSeed, preferences = { simulation: true }) {
  const mira = await server.player("mira");
  const { id } = await server.give(mira, { ...HUNGRY, ...pet });
  await mira.savePushSubscription({ endpoint: ENDPOINT, keys }, preferences);
  const storedPet = () => server.game().database.get("SELECT * FROM pets WHERE id = ?", id);
  return async (seconds: number) => {
    const before = storedPet();
    server.pass(seconds);
    await server.game().sendCareReminders();
    await deferredSends();
    // Compares the whole row, as a forecast must not leave any trace in the stored pet.
    expect(storedPet()).toEqual(before);
    return pushService.mock.calls.length;
  };
}

it("reminds an absent player of a calling pet, at most once in four hours", async () => {
  const remindersAfter = await absentPlayer({});
  expect(await remindersAfter(180)).toBe(0);
  // The planned call and the time of the last reminder are in the database, so a restart must
  // neither lose nor repeat a reminder.
  server.restart();
  expect(await remindersAfter(120)).toBe(1);
  expect(await remindersAfter(120)).toBe(1);
  server.pass(4 * HOUR_SECONDS);
  // A pet rests between its calls.
  for (let check = 0; check < 60; check += 1) await remindersAfter(120);
  // The 60 checks cover 7,200 seconds, or two hours. The four-hour gap has passed before them, but
  // a second one cannot, so they add exactly one reminder.
  expect(pushService).toHaveBeenCalledTimes(2);
});

/** The check of the reminders, with this forecast for every pet. */
const checkWith = (forecastCall: () => null) =>
  createCareReminders({
    database: server.database(),
    pets: { load: vi.fn() },
    forecastCall,
    push: { sendCareReminder: vi.fn() },
    now: server.now,
  });

it("foresees the next call once for each absence", async () => {
  const mira = await server.player("mira");
  const { id } = await server.give(mira, HUNGRY);
  await mira.savePushSubscription({ endpoint: ENDPOINT, keys });
  // No call is foreseen. That answer is stored too, with the absence's key, so later checks skip
  // the account until the key changes.
  const forecastCall = vi.fn(() => null);
  const check = checkWith(forecastCall);
  async function stayAway(): Promise<void> {
    for (let time = 0; time < 3; time += 1) {
      server.pass(300);
      await check();
    }
  }
  await stayAway();
  expect(forecastCall).toHaveBeenCalledTimes(1);
  server.changePet(mira, id, { hunger: 2 });
  await stayAway();
  expect(forecastCall).toHaveBeenCalledTimes(2);
});

it("passes over a pet that is released during the check", async () => {
  for (const name of ["mira", "theo"]) {
    const client = await server.player(name);
    await server.give(client, HUNGRY);
    await client.savePushSubscription({ endpoint: ENDPOINT + name, keys });
  }
  server.pass(300);
  // The first forecast deletes both pets while the second account is still on the list. Its
  // absence is read again before its turn and no longer found, so there is no second forecast.
  const forecastCall = vi.fn(() => {
    server.database().run("DELETE FROM pets");
    return null;
  });
  await checkWith(forecastCall)();
  expect(forecastCall).toHaveBeenCalledOnce();
});

it.each<[string, PetSeed, boolean]>([
  ["is content", { hunger: 4, strength: 4 }, true],
  ["sleeps", { _ageTimer: HOUR_SECONDS, isSleeping: true }, true],
  ["is paused", { authority: { paused: true } }, true],
  ["has a player who wants no reminders", {}, false],
])("sends no reminder for a pet that %s", async (_, pet, simulation) => {
  // 600 seconds is twice the time after which the plain hungry pet has brought a reminder.
  expect(await (await absentPlayer(pet, { simulation }))(600)).toBe(0);
});
