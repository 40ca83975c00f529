/*
 * Runs the real services against a scripted server to check which pet the game starts with and
 * what happens to the save it did not use. `setUp` signs the player in, and tests about guests log
 * out before loading. Responses are looked up by method and path, so the recorded requests show
 * both what was asked and what was deliberately not sent. Later tests cover reloading a pet over a
 * running one, time spent away and repeated creation.
 */
import { describe, expect, it, vi } from "vitest";
import { SLEEP_AUTHORITY_VERSION } from "../../core/sleep/sleep";
import { TEST_NOON, testRoster } from "../../core/testing";
import type { PetSaveRecord } from "../../data/save-record";
import { type GamePageOptions, gamePage } from "../page-testing";
import { fakeServer, memoryStorage, PHONE, type SentRequest, tokenFor } from "../testing";

const BRINDLE: PetSaveRecord = { rosterId: "test-meadow", name: "Brindle", stage: 3, hunger: 4 };
/**
 * The revision is part of the state here. Tests that load a newer server copy raise it to 4.
 */
const ACTIVE = { id: 7, state: { ...BRINDLE, _serverStateRevision: 3 } };

type Responses = Record<string, object | Error>;

const rejection = (status: number, code = "NO") => Response.json({ error: "No", code }, { status });
const LIST = "GET /api/pets";
const READ = "GET /api/pets/active?catchUp=1";
const CREATE = "POST /api/pets";

/** A signed-in page before hydration, optionally with a guest save on the device. */
function setUp(responses: Responses, options: Partial<GamePageOptions> & { save?: PetSaveRecord } = {}) {
  // What is left in `device` is spread last into the page options, so a test can replace any
  // default, such as the clock.
  const { save, ...device } = options;
  const storage = memoryStorage({
    quenor_token: tokenFor(9),
    ...(save && { kebbro_save_single: JSON.stringify(save) }),
  });
  const reply = ({ method, path }: SentRequest) => {
    // A request that is not listed succeeds with an empty object, so an unexpected one fails no
    // test by itself; `requests` has to be checked. The table is read on each request, so a test
    // may change an answer midway.
    const response = responses[`${method} ${path}`] ?? {};
    // A response body can be read only once, and the same entry may answer several requests.
    return response instanceof Response ? response.clone() : response;
  };
  const { fetch, sent } = fakeServer(reply);
  const page = gamePage({ rosters: [testRoster()], storage, fetch, now: () => TEST_NOON, ...device });
  const requests = () => sent.map(({ method, path }) => `${method} ${path}`);
  return { ...page, storage, sent, requests };
}

describe("the game starts with", () => {
  it("the account's active pet", async () => {
    const responses = { [LIST]: { pets: [{ id: 7, isActive: true }] }, [READ]: ACTIVE };
    const { hydrateCloudSave, loadGame, state, requests, cloudClient } = setUp(responses);
    expect(await hydrateCloudSave()).toMatchObject({ source: "active-cloud-pet", pet: ACTIVE });
    expect(await loadGame()).toBe(true);
    expect(state.pet).toMatchObject({ name: "Brindle", hunger: 4, cloudPetId: 7 });
    // Only the first two requests are compared, as more may follow. The server's numeric id 7 is
    // held as the text "7".
    expect([requests().slice(0, 2), cloudClient.activePetId]).toEqual([[LIST, READ], "7"]);
  });

  it("the storage list if no pet is active", async () => {
    const { hydrateCloudSave, cloudClient } = setUp({ [LIST]: { pets: [{ id: 7, isActive: false }] } });
    // Puts an id in place that the list no longer confirms, so that the null below shows it was
    // cleared and not merely never set.
    cloudClient.setActivePetId(7);
    expect(await hydrateCloudSave()).toEqual({ source: "stored-cloud-pets", pet: null });
    expect(cloudClient.activePetId).toBeNull();
  });

  // A 404 for the list is treated like an account without pets, so in both cases the guest save
  // may become its first one.
  it.each([
    { account: "that is empty", list: { pets: [] } },
    { account: "whose pet list is a 404", list: rejection(404) },
  ])("the uploaded guest save for an account $account", async ({ list }) => {
    const { hydrateCloudSave, sent, storage } = setUp({ [LIST]: list, [CREATE]: ACTIVE }, { save: BRINDLE });
    expect(await hydrateCloudSave()).toMatchObject({ source: "legacy-local-save", pet: { id: 7 } });
    expect(sent.at(-1)?.body).toMatchObject({ rosterId: "test-meadow", state: { name: "Brindle" } });
    // The local save is gone only because the upload succeeded; the rejected upload in the next
    // test leaves a backup.
    expect(storage.get("kebbro_save_single")).toBeNull();
  });

  it("nothing if the server rejects the guest save, which is backed up", async () => {
    const { hydrateCloudSave, loadGame, notices, storage } = setUp(
      { [LIST]: {}, [CREATE]: rejection(409) },
      { save: BRINDLE },
    );
    expect(await hydrateCloudSave()).toEqual({ source: "none", pet: null });
    expect([await loadGame(), notices]).toEqual([false, ["cannot show Brindle"]]);
    expect(storage.getJson("kebbro_save_single_backup")).toEqual(BRINDLE);
  });

  // Unlike a 404, these failures do not say whether the account has pets. Uploading the guest save
  // now could add a pet to an account that has one, so the list must remain the only request.
  it.each([
    { why: "no connection", list: new TypeError("lost") },
    { why: "503", list: rejection(503) },
  ])("a retry offer if the pet list fails to load ($why)", async ({ list }) => {
    const { hydrateCloudSave, requests, storage } = setUp({ [LIST]: list }, { save: BRINDLE });
    expect(await hydrateCloudSave()).toMatchObject({ source: "unreachable", pet: null });
    expect(requests()).toEqual([LIST]);
    expect(storage.get("kebbro_save_single")).not.toBeNull();
  });

  it("the offline snapshot, without any request", async () => {
    const snapshot = { petId: 7, state: BRINDLE, lease: { petId: 7 } };
    // Only `loadSnapshot` is replaced; the lease client supplies the rest of the offline methods.
    const offline = { loadSnapshot: async () => snapshot };
    const { hydrateCloudSave, requests } = setUp({}, { offline });
    expect(await hydrateCloudSave()).toMatchObject({ source: "offline-snapshot", pet: { id: 7 } });
    expect(requests()).toEqual([]);
  });
});

describe("a phone", () => {
  const MOBILE = "GET /api/device-sessions/mobile/pet";
  const CLAIM = "POST /api/device-sessions/mobile/claim";
  const account = { [LIST]: { pets: [{ id: 7, isActive: true }] }, [READ]: ACTIVE };

  // The account's active pet is 7. A link to 7 needs no claim, while a link to 8 or no link at all
  // needs exactly one.
  it.each([
    { link: "the pet", held: ACTIVE, claims: 0 },
    { link: "another pet", held: { ...ACTIVE, id: 8 }, claims: 1 },
    { link: "none", held: rejection(404), claims: 1 },
  ])("linked to $link sends $claims claims", async ({ held, claims }) => {
    const responses = { ...account, [MOBILE]: held, [CLAIM]: ACTIVE };
    const { hydrateCloudSave, requests } = setUp(responses, { userAgent: PHONE });
    expect((await hydrateCloudSave()).source).toBe("active-cloud-pet");
    expect(requests().filter((request) => request === CLAIM)).toHaveLength(claims);
  });

  it("that cannot claim the pet lets the player choose another", async () => {
    const responses = {
      ...account,
      [MOBILE]: rejection(404),
      [CLAIM]: rejection(409, "MOBILE_LINK_REVOKED"),
    };
    const { hydrateCloudSave, cloudClient } = setUp(responses, { userAgent: PHONE });
    // The exact comparison matters: the conflicting pet is named for the player, yet it must not
    // remain active.
    expect(await hydrateCloudSave()).toEqual({
      source: "stored-cloud-pets",
      pet: null,
      linkConflictPetId: 7,
    });
    expect(cloudClient.activePetId).toBeNull();
  });
});

it("a battle goes on when the server's pet is loaded, and what this page alone has counted is dropped", async () => {
  const { loadServerPet, state } = setUp({});
  await loadServerPet(ACTIVE);
  // Hunger 3 exists only on this page, and the next load brings 4. Had no pet been loaded, the
  // values would go to a stray object and the identity check below would fail.
  const pet = Object.assign(state.pet ?? {}, { screen: "BATTLE", hunger: 3 });
  await loadServerPet({ id: 7, state: { ...ACTIVE.state, weight: 30, _serverStateRevision: 4 } });
  expect(state.pet).toBe(pet);
  expect(pet).toMatchObject({ screen: "BATTLE", hunger: 4, weight: 30 });
});

it("an egg that has stood still over midnight is no day older", async () => {
  const { loadServerPet, state } = setUp({});
  const egg = { rosterId: "test-meadow", name: "Mossegg", stage: 0, _serverStateRevision: 3 };
  await loadServerPet({ id: 7, state: { ...egg, lastPlayed: TEST_NOON } });
  // Adding 86,400,000 ms crosses midnight exactly once.
  const nextNoon = TEST_NOON + 24 * 3_600_000;
  await loadServerPet({ id: 7, state: { ...egg, lastPlayed: nextNoon } });
  // Synchronizing at the very time of `lastPlayed` leaves no time to live through, so any age
  // above 0 would come from the change of date alone.
  state.pet?.syncGameClock(nextNoon);
  expect(state.pet).toMatchObject({ lastPlayed: nextNoon, age: 0 });
});

describe("a pet that cannot be loaded", () => {
  it.each([
    { lacks: "its species", state: { ...BRINDLE, name: "Novelty" } },
    { lacks: "its roster", state: { ...BRINDLE, rosterId: "elsewhere" } },
  ])("because the catalogue lacks $lacks is left untouched, locally and on the server", async ({ state }) => {
    const player = setUp({});
    await player.loadServerPet({ id: 7, state });
    // The empty request list shows that nothing was sent that could overwrite the server's copy.
    expect([player.notices, player.state.pet, player.requests()]).toEqual([
      [`cannot show ${state.name}`],
      null,
      [],
    ]);

    const guest = setUp({}, { save: state });
    // Logging out turns the signed-in page into a guest's, so the load below uses the local save.
    guest.cloudClient.logout();
    expect(await guest.loadGame()).toBe(false);
    // Both the save and its backup must equal the original, including the name or roster that
    // could not be found.
    const stored = ["kebbro_save_single", "kebbro_save_single_backup"].map(guest.storage.getJson);
    expect(stored).toEqual([state, state]);
  });
});

it("a guest's pet lives on while the page is closed", async () => {
  const nap = {
    isSleeping: true,
    lightsOn: false,
    _sleepKind: "nap",
    _sleepAuthorityVersion: SLEEP_AUTHORITY_VERSION,
  } as const;
  // The nap began with energy 2 and the page was closed for three hours, or 10,800,000 ms.
  const save = { ...BRINDLE, ...nap, energy: 2, lastPlayed: TEST_NOON - 3 * 3_600_000 };
  const { cloudClient, loadGame, lifecycle, state, storage } = setUp({}, { save });
  cloudClient.logout();
  await loadGame();
  await lifecycle.liveTimeAway();
  expect(state.pet?.energy).toBeGreaterThan(2);
  // The save may be written after `liveTimeAway` resolves, hence the polling. The original save
  // holds a time three hours earlier, so finding noon in the text proves that a new one was
  // stored.
  await vi.waitUntil(() => JSON.stringify(storage.getJson("kebbro_save_single")).includes(`${TEST_NOON}`));
});

describe("creating an egg", () => {
  // The time played marks which call an egg came from: 1, 2 or 3.
  const egg = (lastPlayed: number): PetSaveRecord => ({
    rosterId: "test-meadow",
    name: "Mossegg",
    stage: 0,
    lastPlayed,
  });

  it("repeats the same request after a lost response, even across a reload", async () => {
    const responses: Responses = { [CREATE]: new TypeError("lost") };
    const first = setUp(responses);
    await expect(first.createCloudPetFromState(egg(1))).rejects.toThrow("lost");
    responses[CREATE] = { id: 9, state: egg(1) };
    // A second page on the same storage plays the part of a reload.
    const again = setUp(responses, { storage: first.storage });
    expect((await again.createCloudPetFromState(egg(2))).id).toBe(9);
    const sent = [...first.sent, ...again.sent].map(({ headers, body }) => [
      headers.get("Idempotency-Key"),
      body,
    ]);
    // The second call asked for egg 2, yet key and body must equal those of egg 1: the unanswered
    // request is repeated as it was, not rebuilt.
    expect(sent[1]).toEqual(sent[0]);
    // Once a creation has been answered, the next one must get a new key, or the server could take
    // it for a repeat.
    await again.createCloudPetFromState(egg(3));
    expect(again.sent.at(-1)?.headers.get("Idempotency-Key")).not.toBe(sent[0]?.[0]);
  });

  it("succeeds even if refreshing the account fails", async () => {
    const { createCloudPetFromState, loadGame, state, page } = setUp({ [CREATE]: { id: 9, state: egg(1) } });
    // Throws directly instead of returning a rejected promise, so the creation has to withstand
    // that form of failure too.
    page.refreshAccount = () => {
      throw new Error("No frames");
    };
    await createCloudPetFromState(egg(1));
    await loadGame();
    expect(state.pet?.name).toBe("Mossegg");
  });
});
