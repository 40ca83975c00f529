/*
 * Tests saving a pet through the cloud client against a test server: which fields a save may
 * change, how queued entries are settled, how sleep restores energy, and how control and
 * generations pass on. One server and its clock serve the whole suite, so each test uses a player
 * name of its own and moves time on with `server.pass`. Most go through `playing`, a small page
 * that sends its full state with each save and normally adopts the state in the response.
 */
import { afterAll, describe, expect, it } from "vitest";
import type { CloudClient } from "../../src/cloud/client/cloud-client";
import type { PetSaveRecord } from "../../src/data/save-record";
import { PASSWORD, rejectionOf, testServer } from "../testing";

const server = testServer();
afterAll(server.close);

/**
 * Compared with `toEqual`, so both the status and the code must match. The two conflicts share
 * status 409, and only the code tells outdated state from lost control.
 */
const STALE = { status: 409, code: "STALE_PET_STATE" };
const ELSEWHERE = { status: 409, code: "DEVICE_CONTROL_CONFLICT" };

/** A minimal client that holds a pet, saves it and applies the response. */
async function playing(client: CloudClient) {
  let { id, state } = await client.getActivePet({ catchUp: true });
  return {
    id,
    // A getter, because `save` replaces `state`; a plain property would keep showing the state
    // from the first load.
    get state() {
      return state;
    },
    async save(changes: PetSaveRecord = {}, { getsResponse = true, rebirth = false } = {}) {
      // `changes` override the page's state field by field, but `lastPlayed` comes last and is
      // always the server's present time.
      const sent = { ...state, ...changes, lastPlayed: server.now() };
      const response = await client.savePetState(id, sent, { rebirth });
      // Without the response the page keeps what it sent, including its old revision and its
      // queued entries. The caller still gets the response to check. A refused save throws before
      // this line and leaves `state` as it was.
      state = getsResponse && response.state ? response.state : sent;
      return response;
    },
  };
}

describe("a save", () => {
  it("survives a server crash", async () => {
    const client = await server.player("mira");
    const egg = await server.give(client);
    const page = await playing(client);
    const saved = await page.save({ hunger: 3 });
    expect(saved).toMatchObject({
      id: egg.id,
      stateRevision: 2,
      state: { hunger: 3, _serverStateRevision: 2 },
    });
    // The save has been answered by now, so its revision and state must both be found again after
    // the kill.
    server.kill();
    const loaded = await client.getActivePet({ catchUp: true });
    expect(loaded).toMatchObject({ id: egg.id, stateRevision: 2, state: saved.state });
  });

  it("settles each queued action once", async () => {
    const client = await server.player("carer");
    await server.give(client);
    const page = await playing(client);
    const fed = { id: "a1", sequence: 1, type: "feed-meat" as const, occurredAt: 1, payload: {} };
    const cleaned = { ...fed, id: "a2", sequence: 2, type: "clean" as const };
    // Shares sequence 1 with `fed`, but travels in the other queue. Its type is not one of the
    // progression event types.
    const won = { ...fed, id: "e1", type: "battle-win" };
    const first = await page.save({ _pendingCareActions: [fed] }, { getsResponse: false });
    expect(first.careReceipt).toMatchObject({ acceptedActionIds: ["a1"], lastSequence: 1 });

    const queues = { _pendingCareActions: [fed, cleaned], _pendingProgressionEvents: [won] };
    // The round trip through JSON gives an untyped value, which lets the unknown event type past
    // the compiler.
    const second = await page.save(JSON.parse(JSON.stringify(queues)));
    expect(second.careReceipt).toMatchObject({ acceptedActionIds: ["a2"], duplicateActionIds: ["a1"] });
    const { acceptedEventIds = [], rejectedEventIds = [] } = second.progressionReceipt ?? {};
    // Either verdict will do, but the id must get exactly one, or the client would keep the entry
    // queued.
    expect([...acceptedEventIds, ...rejectedEventIds]).toEqual(["e1"]);
    expect(second.state).toMatchObject({ _pendingCareActions: [], _pendingProgressionEvents: [] });

    // Another tab counts its own sequence, so `b2` repeats sequence 2. It must still be accepted,
    // since entries are told apart by id.
    const inOtherTab = { ...cleaned, id: "b2" };
    const third = await page.save({ _pendingCareActions: [inOtherTab] });
    expect(third.careReceipt).toMatchObject({ acceptedActionIds: ["b2"], duplicateActionIds: [] });
  });

  it("cannot change server-owned fields", async () => {
    const client = await server.player("cheater");
    await server.give(client);
    await client.spendEnergy(15);
    server.pass(60);
    const page = await playing(client);
    const { _serverCompetitiveIdentity: identity } = page.state;
    const forged = {
      energy: 20,
      maxEnergy: 99,
      _serverCompetitiveIdentity: identity && { ...identity, evolutionReadyAt: "2000-01-01T00:00:00.000Z" },
    };
    const { state, economy } = await page.save(forged);
    expect(state).toMatchObject({
      maxEnergy: 20,
      _serverStateRevision: 2,
      _serverCompetitiveIdentity: identity,
    });
    // Spending 15 of at most 20 leaves 5 or less, and the bound of 6 allows for a point regained
    // in the minute that passed. The sent 20 must not count.
    expect(state?.energy).toBeLessThanOrEqual(6);
    expect(economy).toMatchObject({ energy: state?.energy, maxEnergy: 20, bits: 0 });
    // The revision is current, so it is the changed species that is refused. Unlike the forged
    // fields above, it is not silently dropped.
    const grown = await rejectionOf(page.save({ name: "Torvanax", _serverStateRevision: 2 }));
    expect(grown).toEqual({ status: 409, code: "PET_EVOLUTION_AUTHORIZATION_REQUIRED" });
  });

  it("may come from a page that was opened before the pet's species was renamed", async () => {
    const client = await server.player("renamed");
    await server.give(client, { rosterId: "quac-bvn", name: "Tinderkit" });
    const page = await playing(client);
    // The old name must be taken for the same species: the save passes, and the state keeps the
    // present name.
    const { state } = await page.save({ name: "Vulprin", ombrixName: "Vulprin" });
    expect(state).toMatchObject({ name: "Tinderkit" });
    const { unlocks } = await client.unlockAlbumSpecies("quac-bvn", "Vulprin");
    expect(unlocks).toContain("Tinderkit");
    const identityChangedAt = state?._serverCompetitiveIdentity?.changedAt ?? "";
    const attempt = {
      sourceName: "Vulprin",
      targetName: "Pyrrel",
      identityChangedAt,
      trigger: "manual",
    } as const;
    const refused = await rejectionOf(
      client.startEvolutionAttempt(page.id, { ...attempt, stateRevision: 2 }),
    );
    // The refusal concerns the time, not the outdated source name.
    expect(refused).toMatchObject({ code: "PET_EVOLUTION_TOO_EARLY" });
  });

  it("adds the energy that sleep has restored, once, and never lowers or refunds any", async () => {
    const client = await server.player("sleeper");
    await server.give(client);
    server.setEconomy(client, { energy: 2 });
    const page = await playing(client);
    const save = async (points: number, energy = 0) => {
      // The sent energy is 0 unless a call says otherwise, so each result also shows that a low
      // value takes nothing away.
      const saved = await page.save({ energy, _sleepEnergyTotalPoints: points }, { getsResponse: false });
      return saved.economy;
    };
    server.pass(6 * 3600);
    // 2 plus the 15 points of sleep makes 17.
    expect(await save(15)).toMatchObject({ energy: 17, sleepEnergyTotalPoints: 15 });
    // Leaves 7. The total of 15 has already been added, so repeating it or sending a lower one
    // must not bring the spent energy back.
    await client.spendEnergy(10);
    // Repeated, outdated and forged.
    for (const points of [15, 3, 15]) expect(await save(points, 20)).toMatchObject({ energy: 7 });
    // Adds 6 points to the 7, not the 984 between 15 and 999, so an excessive total is cut down.
    expect(await save(999)).toMatchObject({ energy: 13 });
  });

  it("from an older page adds what sleep could have restored", async () => {
    const client = await server.player("veteran");
    await server.give(client);
    server.setEconomy(client, { energy: 2 });
    const page = await playing(client);
    // The undefined total overrides one held in the page's state, as if the page did not know the
    // field. The server then has only `energy` to go by.
    const save = async (energy: number) =>
      (await page.save({ energy, _sleepEnergyTotalPoints: undefined }, { getsResponse: false })).economy;
    server.pass(6 * 3600);
    expect(await save(20)).toMatchObject({ energy: 20 });
    expect(await save(5)).toMatchObject({ energy: 20 });
    await client.spendEnergy(15);
    // 5 are left after spending 15, and the sent 20 adds just 2 more, because sleep has already
    // been credited above.
    expect(await save(20)).toMatchObject({ energy: 7 });
  });

  it("is accepted after a lost response, but never overwrites newer state", async () => {
    const client = await server.player("traveller");
    await server.give(client);
    const page = await playing(client);
    // Loaded before any save, so this tab stays at the first revision while the other moves on.
    const otherTab = await playing(client);
    await page.save({ hunger: 3 }, { getsResponse: false });
    server.pass(5);
    // The page never learned of revision 2, yet its save is taken and becomes revision 3.
    expect(await page.save({ hunger: 4 })).toMatchObject({ stateRevision: 3, state: { hunger: 4 } });
    await page.save();
    expect(await rejectionOf(otherTab.save({ hunger: 0 }))).toEqual(STALE);
  });
});

describe("two devices", () => {
  it("take turns, and the one without control cannot save", async () => {
    const computer = await server.player("twice");
    const { id } = await server.give(computer);
    const atComputer = await playing(computer);
    const laptop = server.page();
    await laptop.login("twice", PASSWORD);
    const atLaptop = await playing(laptop);
    const live = { petId: id, livePresentation: { screen: "STATUS" } };
    await laptop.request("/api/device-sessions/controller/heartbeat", {
      method: "POST",
      body: { petId: id, liveState: live },
    });

    expect(await rejectionOf(atComputer.save({ hunger: 0 }))).toEqual(ELSEWHERE);
    // The refused heartbeat still returns the live state that the laptop sent, so the computer can
    // show it.
    expect(await computer.heartbeatDeviceController(id)).toMatchObject({
      session: { accepted: false, inAnotherDevice: true, liveState: live },
      activePetId: id,
    });

    // Releasing control also stores a last state, which the computer loads below with hunger 4.
    await laptop.releaseDeviceController(id, { ...atLaptop.state, hunger: 4 });
    expect((await computer.heartbeatDeviceController(id)).session).toMatchObject({ accepted: true });
    expect((await computer.getActivePet()).state).toMatchObject({ hunger: 4 });
  });

  it("hand over control after missed heartbeats", async () => {
    const computer = await server.player("asleep");
    const { id } = await server.give(computer);
    const phone = server.page();
    await phone.login("asleep", PASSWORD);
    expect((await phone.heartbeatDeviceController(id)).session).toMatchObject({ accepted: false });
    // The computer sends no heartbeat in this minute, so the phone's next one wins control.
    server.pass(60);
    expect((await phone.heartbeatDeviceController(id)).session).toMatchObject({ accepted: true });
  });
});

describe("a new generation", () => {
  it("must start with an egg", async () => {
    const client = await server.player("elder");
    await server.give(client, { name: "Tuffip", stage: 2 });
    const page = await playing(client);
    const before = page.state._serverCompetitiveIdentity?.changedAt;
    // Time has to move, or the egg's `changedAt` could equal the earlier one.
    server.pass(10);
    // The rebirth flag does not open a way to a grown species.
    const grown = await rejectionOf(page.save({ name: "Pyrrel" }, { rebirth: true }));
    expect(grown).toEqual({ status: 409, code: "PET_SPECIES_TRANSITION_CONFLICT" });
    const { state } = await page.save({ name: "Fimmo Egg", stage: 0 }, { rebirth: true });
    expect(state?._serverCompetitiveIdentity?.speciesName).toBe("Fimmo Egg");
    expect(state?._serverCompetitiveIdentity?.changedAt).not.toBe(before);
  });
});
