import { describe, expect, it, vi } from "vitest";
import { SLEEP_VERSION } from "../../core/sleep/sleep";
import { TEST_NOON, testRoster } from "../../core/testing";
import type { PetSaveRecord } from "../../data/save-record";
import { noOfflinePlay } from "../offline/offline-play";
import { type GamePageOptions, gamePage } from "../page-testing";
import { fakeServer, memoryStorage, PHONE, type SentRequest, tokenFor } from "../testing";

const BRINDLE: PetSaveRecord = { rosterId: "test-meadow", name: "Brindle", stage: 3, hunger: 4 };
const ACTIVE = { id: 7, state: { ...BRINDLE, _serverStateRevision: 3 } };

type Answers = Record<string, object | Error>;

const refusal = (status: number, code = "NO") => Response.json({ error: "No", code }, { status });
const LIST = "GET /api/pets";
const READ = "GET /api/pets/active?catchUp=1";
const CREATE = "POST /api/pets";

/** The start of a signed-in player, with a guest's save on the device if one is given. */
function setUp(answers: Answers, options: Partial<GamePageOptions> & { save?: PetSaveRecord } = {}) {
  const { save, ...device } = options;
  const storage = memoryStorage({
    quenor_token: tokenFor(9),
    ...(save && { kebbro_save_single: JSON.stringify(save) }),
  });
  const reply = ({ method, path }: SentRequest) => {
    const answer = answers[`${method} ${path}`] ?? {};
    return answer instanceof Response ? answer.clone() : answer;
  };
  const { fetch, sent } = fakeServer(reply);
  const page = gamePage({ rosters: [testRoster()], storage, fetch, now: () => TEST_NOON, ...device });
  const requests = () => sent.map(({ method, path }) => `${method} ${path}`);
  return { ...page, storage, sent, requests };
}

describe("the game starts with", () => {
  it("the creature that the account plays", async () => {
    const answers = { [LIST]: { pets: [{ id: 7, isActive: true }] }, [READ]: ACTIVE };
    const { hydrate, loadGame, play, requests, client } = setUp(answers);
    expect(await hydrate()).toEqual({ source: "active-cloud-pet", pet: ACTIVE });
    expect(await loadGame()).toBe(true);
    expect(play.pet).toMatchObject({ name: "Brindle", hunger: 4, cloudPetId: 7 });
    expect([requests().slice(0, 2), client.activePetId]).toEqual([[LIST, READ], "7"]);
  });

  it("the choice among stored creatures, when none is played", async () => {
    const { hydrate, client } = setUp({ [LIST]: { pets: [{ id: 7, isActive: false }] } });
    client.setActivePetId(7);
    expect(await hydrate()).toEqual({ source: "stored-cloud-pets", pet: null });
    expect(client.activePetId).toBeNull();
  });

  it.each([
    { account: "that is empty", list: { pets: [] } },
    { account: "that the server has no creatures of", list: refusal(404) },
  ])("what lived on the device without an account, in an account $account", async ({ list }) => {
    const { hydrate, sent, storage } = setUp({ [LIST]: list, [CREATE]: ACTIVE }, { save: BRINDLE });
    expect(await hydrate()).toMatchObject({ source: "legacy-local-save", pet: { id: 7 } });
    expect(sent.at(-1)?.body).toMatchObject({ rosterId: "test-meadow", state: { name: "Brindle" } });
    expect(storage.get("kebbro_save_single")).toBeNull();
  });

  it("nothing, when the server refuses what lived on the device, of which a copy stays there", async () => {
    const { hydrate, loadGame, told, storage } = setUp(
      { [LIST]: {}, [CREATE]: refusal(409) },
      { save: BRINDLE },
    );
    expect(await hydrate()).toEqual({ source: "none", pet: null });
    expect([await loadGame(), told]).toEqual([false, ["cannot show Brindle"]]);
    expect(storage.getJson("kebbro_save_single_backup")).toEqual(BRINDLE);
  });

  it.each([
    { why: "no connection", list: new TypeError("lost") },
    { why: "503", list: refusal(503) },
  ])("the offer to try again, when nothing is known of the account ($why)", async ({ list }) => {
    const { hydrate, requests, storage } = setUp({ [LIST]: list }, { save: BRINDLE });
    expect(await hydrate()).toMatchObject({ source: "unreachable", pet: null });
    expect(requests()).toEqual([LIST]);
    expect(storage.get("kebbro_save_single")).not.toBeNull();
  });

  it("what was played without connection, and asks the server for nothing", async () => {
    const snapshot = { petId: 7, state: BRINDLE, lease: { petId: 7 } };
    const offline = { ...noOfflinePlay, loadSnapshot: async () => snapshot };
    const { hydrate, requests } = setUp({}, { offline });
    expect(await hydrate()).toMatchObject({ source: "offline-snapshot", pet: { id: 7 } });
    expect(requests()).toEqual([]);
  });
});

describe("a phone", () => {
  const MOBILE = "GET /api/device-sessions/mobile/pet";
  const CLAIM = "POST /api/device-sessions/mobile/claim";
  const account = { [LIST]: { pets: [{ id: 7, isActive: true }] }, [READ]: ACTIVE };

  it.each([
    { link: "the creature", held: ACTIVE, claims: 0 },
    { link: "another creature", held: { ...ACTIVE, id: 8 }, claims: 1 },
    { link: "none", held: refusal(404), claims: 1 },
  ])("that holds $link claims it $claims times", async ({ held, claims }) => {
    const answers = { ...account, [MOBILE]: held, [CLAIM]: ACTIVE };
    const { hydrate, requests } = setUp(answers, { userAgent: PHONE });
    expect((await hydrate()).source).toBe("active-cloud-pet");
    expect(requests().filter((request) => request === CLAIM)).toHaveLength(claims);
  });

  it("that may not hold the creature lets the player choose another", async () => {
    const answers = { ...account, [MOBILE]: refusal(404), [CLAIM]: refusal(409, "MOBILE_LINK_REVOKED") };
    const { hydrate, client } = setUp(answers, { userAgent: PHONE });
    expect(await hydrate()).toEqual({ source: "stored-cloud-pets", pet: null, linkConflictPetId: 7 });
    expect(client.activePetId).toBeNull();
  });
});

describe("a creature that cannot be shown", () => {
  it.each([
    { lacks: "its species", state: { ...BRINDLE, name: "Novelty" } },
    { lacks: "its roster", state: { ...BRINDLE, rosterId: "elsewhere" } },
  ])("because the catalogue lacks $lacks stays as it is, here and on the server", async ({ state }) => {
    const player = setUp({});
    await player.playPet({ id: 7, state });
    expect([player.told, player.play.pet, player.requests()]).toEqual([
      [`cannot show ${state.name}`],
      null,
      [],
    ]);

    const guest = setUp({}, { save: state });
    guest.client.logout();
    expect(await guest.loadGame()).toBe(false);
    const stored = ["kebbro_save_single", "kebbro_save_single_backup"].map(guest.storage.getJson);
    expect(stored).toEqual([state, state]);
  });
});

it("a guest's creature sleeps on while the page is closed", async () => {
  const nap = {
    isSleeping: true,
    lightsOn: false,
    _sleepKind: "nap",
    _sleepAuthorityVersion: SLEEP_VERSION,
  } as const;
  const save = { ...BRINDLE, ...nap, energy: 2, lastPlayed: TEST_NOON - 3 * 3_600_000 };
  const { client, loadGame, play, storage } = setUp({}, { save });
  client.logout();
  await loadGame();
  expect(play.pet?.energy).toBeGreaterThan(2);
  await vi.waitUntil(() => JSON.stringify(storage.getJson("kebbro_save_single")).includes(`${TEST_NOON}`));
});

describe("an egg that is laid", () => {
  const egg = (lastPlayed: number): PetSaveRecord => ({
    rosterId: "test-meadow",
    name: "Mossegg",
    stage: 0,
    lastPlayed,
  });

  it("is the same request when its answer was lost, also after a reload", async () => {
    const answers: Answers = { [CREATE]: new TypeError("lost") };
    const first = setUp(answers);
    await expect(first.createCloudPet(egg(1))).rejects.toThrow("lost");
    answers[CREATE] = { id: 9, state: egg(1) };
    const again = setUp(answers, { storage: first.storage });
    expect((await again.createCloudPet(egg(2))).id).toBe(9);
    const sent = [...first.sent, ...again.sent].map(({ headers, body }) => [
      headers.get("Idempotency-Key"),
      body,
    ]);
    expect(sent[1]).toEqual(sent[0]);
    await again.createCloudPet(egg(3));
    expect(again.sent.at(-1)?.headers.get("Idempotency-Key")).not.toBe(sent[0]?.[0]);
  });

  it("exists, whatever fails after it", async () => {
    const { createCloudPet, loadGame, play, page } = setUp({ [CREATE]: { id: 9, state: egg(1) } });
    page.refreshAccount = () => {
      throw new Error("No frames");
    };
    await createCloudPet(egg(1));
    await loadGame();
    expect(play.pet?.name).toBe("Mossegg");
  });
});
