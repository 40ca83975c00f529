import { expect, it, vi } from "vitest";
import { captureLivePresentation } from "../../core/saving/live-presentation";
import { TEST_NOON, testEnvironment, testPet, testRoster } from "../../core/testing";
import type { PetSaveRecord } from "../../data/save-record";
import { gamePage } from "../page-testing";
import { fakeServer, memoryStorage, PHONE, type SentRequest, tokenFor } from "../testing";

const BRINDLE: PetSaveRecord = {
  rosterId: "test-meadow",
  name: "Brindle",
  stage: 3,
  _serverStateRevision: 3,
};

/** A signed-in player's page with creature 7, and a server whose word on it can be set. */
async function setUp({ userAgent = "Browser" } = {}) {
  const server = { heartbeat: {} as object, active: { id: 7, state: BRINDLE } as object };
  const { fetch, sent } = fakeServer(({ path }: SentRequest) => {
    if (path.endsWith("/heartbeat")) return server.heartbeat;
    return path.startsWith("/api/pets/active") || path.endsWith("/mobile/pet") ? server.active : {};
  });
  const storage = memoryStorage({ quenor_token: tokenFor(9) });
  const page = gamePage({ rosters: [testRoster()], storage, fetch, userAgent, now: () => TEST_NOON });
  await page.playPet({ id: 7, state: BRINDLE });
  let now = 0;
  async function beat(answer: object): Promise<void> {
    server.heartbeat = answer;
    now += 10_000;
    await page.heartbeat.sendWhenDue(now);
    await vi.waitUntil(() => !page.isSaving());
    await new Promise((resolve) => setTimeout(resolve, 5));
  }
  return { ...page, server, sent, beat };
}

it("tells every ten seconds what the creature is showing", async () => {
  const { heartbeat, sent } = await setUp();
  const before = sent.length;
  for (let now = 0; now < 20_000; now += 16) await heartbeat.sendWhenDue(now);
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
])("mirrors what another device showed $secondsAgo s ago as $shown, until it plays again", async (other) => {
  const { beat, play, server } = await setUp();
  const environment = testEnvironment({ now: TEST_NOON - other.secondsAgo * 1000 });
  const elsewhere = testPet("Brindle", { environment, state: { id: 7, cloudPetId: 7 } });
  elsewhere.playAction("SICK");
  const liveState = { petId: 7, livePresentation: captureLivePresentation(elsewhere) };
  await beat({ session: { accepted: false, inAnotherDevice: true, liveState } });
  expect(play).toMatchObject({ isPlayedElsewhere: true, pet: { currentAction: other.shown } });

  server.active = { id: 7, state: { ...BRINDLE, wins: 4, _serverStateRevision: 5 } };
  await beat({ session: { accepted: true } });
  expect(play).toMatchObject({ isPlayedElsewhere: false, pet: { wins: 4 } });
});

it("follows the account to another creature, and to none", async () => {
  const { beat, server, play, session, told } = await setUp();
  server.active = { id: 8, state: { ...BRINDLE, name: "Tufflet", stage: 2 } };
  await beat({ activePetId: 8, activePetRevision: 2, session: { accepted: true } });
  expect([play.pet?.name, play.isPlayedElsewhere, session.getCurrentPetId()]).toEqual(["Tufflet", false, 8]);
  await beat({ activePetId: 7, activePetRevision: 1, session: { accepted: true } });
  expect(session.getCurrentPetId()).toBe(8);
  await beat({ activePetId: null, activePetRevision: 3 });
  expect([play.pet, session.getCurrentPetId(), told]).toEqual([null, null, ["storage"]]);
});

it.each([
  { userAgent: PHONE, isElsewhere: true },
  { userAgent: "Browser", isElsewhere: false },
])("an unknown link stops only a phone ($userAgent)", async ({ userAgent, isElsewhere }) => {
  const { beat, play } = await setUp({ userAgent });
  await beat(Response.json({ error: "No" }, { status: 404 }));
  expect(play.isPlayedElsewhere).toBe(isElsewhere);
});
