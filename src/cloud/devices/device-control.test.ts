/*
 * Drives a page against a scripted server and checks who controls the pet after each kind of
 * heartbeat response. A test sets the server's next answer, sends a beat and reads the session
 * state; in between, the heartbeat raises a device-control event, and its handler mirrors, reloads
 * or switches the pet. The page's wall clock stands still at noon, while beats are timed by a
 * separate counter.
 */
import { expect, it, vi } from "vitest";
import { captureLivePresentation } from "../../core/saving/live-presentation";
import { TEST_NOON, testEnvironment, testPet, testRoster } from "../../core/testing";
import type { PetSaveRecord } from "../../data/save-record";
import { pause } from "../../shared/pause";
import { gamePage } from "../page-testing";
import { fakeServer, memoryStorage, PHONE, type SentRequest, tokenFor } from "../testing";

const BRINDLE: PetSaveRecord = {
  rosterId: "test-meadow",
  name: "Brindle",
  stage: 3,
  _serverStateRevision: 3,
};

/** A signed-in page with pet 7, and a server with configurable responses. */
async function setUp({ userAgent = "Browser", serverAheadMs = 0 } = {}) {
  // Both fields are read anew at each request, so a test can change them between beats.
  const server = { heartbeat: {} as object, active: { id: 7, state: BRINDLE } as object };
  const { fetch, sent } = fakeServer(({ path }: SentRequest) => {
    const headers = { "X-Zelvo-Server-Time": String(TEST_NOON + serverAheadMs) };
    const { heartbeat } = server;
    if (path.endsWith("/heartbeat")) {
      // A ready-made `Response` passes through as it is, which lets a test choose the status. A
      // plain object is wrapped, together with the header that tells the server's time.
      return heartbeat instanceof Response ? heartbeat : Response.json(heartbeat, { headers });
    }
    return path.startsWith("/api/pets/active") || path.endsWith("/mobile/pet") ? server.active : {};
  });
  const storage = memoryStorage({ quenor_token: tokenFor(9) });
  const page = gamePage({ rosters: [testRoster()], storage, fetch, userAgent, now: () => TEST_NOON });
  await page.loadServerPet({ id: 7, state: BRINDLE });
  let now = 0;
  async function beat(response: object): Promise<void> {
    server.heartbeat = response;
    // Moves on by a whole heartbeat interval; a beat sent any sooner would be skipped.
    now += 10_000;
    await page.heartbeat.sendDeviceHeartbeat(now);
    // The heartbeat does not wait for the handler of its event, so a reload may still be running
    // when it resolves. Saves and a short pause are waited out before the test looks at the state.
    await vi.waitUntil(() => !page.isSaving());
    await pause(5);
  }
  return { ...page, server, sent, beat };
}

it("sends the live state every ten seconds", async () => {
  const { heartbeat, sent } = await setUp();
  const before = sent.length;
  // Steps of 16 ms stand for frames. Beats go out at 0 and at 10,000 (625 steps); the next would
  // be due at 20,000, which the loop does not reach.
  for (let now = 0; now < 20_000; now += 16) await heartbeat.sendDeviceHeartbeat(now);
  const beats = sent.slice(before).filter(({ path }) => path.endsWith("/controller/heartbeat"));
  expect(beats).toHaveLength(2);
  expect(beats[0]?.body).toMatchObject({
    petId: 7,
    liveState: { petId: 7, livePresentation: { version: 1, presentation: { screen: "GAME" } } },
  });
});

it.each([
  { secondsAgo: 14, shown: "SICK" },
  { secondsAgo: 16, shown: "WALKING" },
])("mirrors another device's state from $secondsAgo s ago as $shown until control returns", async (other) => {
  const { beat, state, server } = await setUp();
  // Capturing under a clock set back makes the presentation 14 or 16 seconds old on arrival. The
  // younger one still shows its action, while the older one leaves the pet walking.
  const environment = testEnvironment({ now: TEST_NOON - other.secondsAgo * 1000 });
  const elsewhere = testPet("Brindle", { environment, state: { id: 7, cloudPetId: 7 } });
  elsewhere.playAction("SICK");
  const liveState = { petId: 7, livePresentation: captureLivePresentation(elsewhere) };
  await beat({ session: { accepted: false, inAnotherDevice: true, liveState } });
  expect(state).toMatchObject({ isPlayedElsewhere: true, pet: { currentAction: other.shown } });

  // The four wins exist only in the server's copy, so seeing them proves that regaining control
  // reloaded the pet.
  server.active = { id: 7, state: { ...BRINDLE, wins: 4, _serverStateRevision: 5 } };
  await beat({ session: { accepted: true } });
  expect(state).toMatchObject({ isPlayedElsewhere: false, pet: { wins: 4 } });
});

it("mirrors a device whose clock differs by a minute", async () => {
  const { beat, state } = await setUp({ serverAheadMs: -60_000 });
  // This beat teaches the page that the server is 60 seconds behind. Without that offset, the
  // presentation below would look a minute old and its action would not be shown.
  await beat({ session: { accepted: true } });
  // The other device has the server's time.
  const environment = testEnvironment({ now: TEST_NOON - 60_000 });
  const elsewhere = testPet("Brindle", { environment, state: { id: 7, cloudPetId: 7 } });
  elsewhere.playAction("SICK");
  const liveState = { petId: 7, livePresentation: captureLivePresentation(elsewhere) };
  await beat({ session: { accepted: false, inAnotherDevice: true, liveState } });
  expect(state.pet?.currentAction).toBe("SICK");
});

it("leaves a battle when another device takes over, before that device has reported", async () => {
  const { beat, state } = await setUp();
  if (state.pet) state.pet.screen = "BATTLE";
  // With no live state to mirror, the change back to the home screen can only come from the loss
  // of control itself.
  await beat({ session: { accepted: false, inAnotherDevice: true, liveState: null } });
  expect(state).toMatchObject({ isPlayedElsewhere: true, pet: { screen: "GAME" } });
});

it("follows the account's active pet to another pet, and to none", async () => {
  const { beat, server, state, session, notices } = await setUp();
  server.active = { id: 8, state: { ...BRINDLE, name: "Tufflet", stage: 2 } };
  await beat({ activePetId: 8, activePetRevision: 2, session: { accepted: true } });
  expect([state.pet?.name, state.isPlayedElsewhere, session.getCurrentPetId()]).toEqual([
    "Tufflet",
    false,
    8,
  ]);
  // Revision 1 is older than the 2 just followed, so this late answer must not bring pet 7 back.
  await beat({ activePetId: 7, activePetRevision: 1, session: { accepted: true } });
  expect(session.getCurrentPetId()).toBe(8);
  await beat({ activePetId: null, activePetRevision: 3 });
  expect([state.pet, session.getCurrentPetId(), notices]).toEqual([null, null, ["storage"]]);
});

it.each([
  { userAgent: PHONE, isElsewhere: true },
  { userAgent: "Browser", isElsewhere: false },
])("a 404 heartbeat locks only a phone ($userAgent)", async ({ userAgent, isElsewhere }) => {
  const { beat, state } = await setUp({ userAgent });
  // On a phone the heartbeat reports a 404 as "unlinked"; in a browser it raises no event, so
  // control stays.
  await beat(Response.json({ error: "No" }, { status: 404 }));
  expect(state.isPlayedElsewhere).toBe(isElsewhere);
});
