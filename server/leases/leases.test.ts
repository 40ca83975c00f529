/*
 * Tests Offline Play through the client calls of a browser and two phones that share one account
 * on a fresh test server. Most tests start from leasedPet, which gives the phone an active pet,
 * takes out a lease and usually begins it by using its secret. They then sync batches, move the
 * clock or act from another device, and check the answer or the error code. The numbers build on
 * that setup: the account has 2 energy, the pet's hunger is 4 unless a test gives another seed,
 * and a lease lasts 72 hours.
 */
import { afterEach, beforeEach, describe, expect, it } from "vitest";
import { PHONE } from "../../src/cloud/testing";
import { TRAINING_RULES_VERSION } from "../../src/core/training/constants";
import { OFFLINE_CONTRACT } from "../../src/data/offline-contract";
import type { PetSaveRecord } from "../../src/data/save-record";
import type { PetSeed } from "../seeding";
import { PASSWORD, rejectionOf, testServer } from "../testing";

/**
 * In seconds, the unit that server.pass takes.
 */
const HOUR = 3600;

/**
 * Replaced before each test. Helpers and table rows therefore have to read it when they run, not
 * when the file loads, which is why the rows below hold functions.
 */
let server: ReturnType<typeof testServer>;
beforeEach(() => {
  server = testServer();
});
afterEach(() => server.close());

/** Without `isBegun`, the phone has asked for the lease but not used it yet. */
async function leasedPet(seed: PetSeed = { name: "Tuffip", hunger: 4 }, { isBegun = true } = {}) {
  const browser = await server.player("mira");
  // Both phones and the browser log in to the same account, so what tells them apart is the device
  // and the lease secret, not the player.
  const [phone, otherPhone] = [server.page(PHONE), server.page(PHONE)];
  for (const client of [phone, otherPhone]) await client.login("mira", PASSWORD);
  // Given before the pet under test, which has to end up as the active one: acquiring a lease for
  // any other pet is refused. Tests use this one as the pet to wake instead.
  const stored = await server.give(browser);
  const pet = await server.give(phone, seed);
  // The 2 energy set the limits in later tests: a batch of three trainings or five battles can be
  // paid only in part.
  server.setEconomy(browser, { bits: 9000, energy: 2 });
  const { lease } = await phone.acquireOfflineLease(pet.id, OFFLINE_CONTRACT);
  const credentials = { id: lease?.id ?? "", token: lease?.token ?? "" };
  // One array that renew and sync spread at each call. A test that replaces its entries thereby
  // switches both to a new lease.
  const held = [pet.id, credentials.id, credentials.token] as const;
  const renew = () => phone.renewOfflineLease(...held, OFFLINE_CONTRACT);
  if (isBegun) {
    // From here on the phone sends the secret with its requests. The renewal is then the first
    // request to carry it, which turns the offer into a lease.
    phone.setOfflineLeaseCredentials(credentials);
    await renew();
  }
  return {
    browser,
    phone,
    otherPhone,
    pet,
    stored,
    held,
    // Sends the pet's state from before the lease with the given fields laid over it, so a test
    // names only what the phone changed.
    sync: (batchId: string, fields: PetSaveRecord = {}, contract = OFFLINE_CONTRACT) =>
      phone.syncOfflineLease(...held, { ...contract, batchId, state: { ...pet.state, ...fields } }),
    renew,
  };
}
type Leased = Awaited<ReturnType<typeof leasedPet>>;

/**
 * The ids depend only on prefix and index. Two calls with the same prefix overlap, as a phone's
 * resent events do: trainings(1) gives training-0, and trainings(3) gives training-0 to
 * training-2.
 */
const trainings = (count: number, prefix = "training") =>
  Array.from({ length: count }, (_, index) => ({
    id: `${prefix}-${index}`,
    sequence: index + 1,
    type: "training.completed" as const,
    occurredAt: server.now(),
    payload: { success: true, difficulty: 0 },
  }));

// One row for each kind of change from outside: saving, moving or releasing the pet, waking or
// hatching another, the economy, and the phone link.
it.each<[string, (leased: Leased) => Promise<unknown>]>([
  ["save", ({ browser, pet }) => browser.savePetState(pet.id, pet.state)],
  ["store the pet", ({ browser, pet }) => browser.storePet(pet.id)],
  ["release the pet", ({ browser, pet }) => browser.deletePet(pet.id)],
  ["wake another pet", ({ browser, stored }) => browser.activatePet(stored.id)],
  ["hatch", ({ browser }) => server.hatch(browser)],
  ["spend energy", ({ browser }) => browser.spendEnergy(1)],
  ["claim a reward", ({ browser }) => browser.claimDailyReward()],
  ["take over the link", ({ otherPhone, pet }) => otherPhone.reclaimMobilePet(pet.id)],
])("another device cannot %s", async (_, change) => {
  expect(await rejectionOf(change(await leasedPet()))).toEqual({ status: 409, code: "PET_OFFLINE_LEASED" });
});

it("another device only watches, and the pet stands still until the lease ends", async () => {
  const { browser, pet } = await leasedPet();
  // The lease must survive a restart, so it has to come from the database and not from the lock's
  // memory.
  server.restart();
  // One hour short of the 72. Even a read that asks for catch-up must leave the revision alone, or
  // the phone's next sync would be refused.
  server.pass(71 * HOUR);
  expect(await browser.getActivePet({ catchUp: true })).toMatchObject({ stateRevision: pet.stateRevision });
  expect((await browser.heartbeatDeviceController(pet.id, null)).session?.inAnotherDevice).toBe(true);
  // Now 72 hours and 5 minutes have passed. The catch-up writes the pet, so the revision moves,
  // but hunger stays 4 because the leased time does not count; 72 hours of ordinary time would
  // have lowered it.
  server.pass(HOUR + 300);
  const { state, stateRevision } = await browser.getActivePet({ catchUp: true });
  expect(stateRevision).not.toBe(pet.stateRevision);
  expect(state.hunger).toBe(4);
});

describe("a lease whose secret may not have arrived", () => {
  const offeredPet = () => leasedPet(undefined, { isBegun: false });

  it("binds nobody, and the pet lives on", async () => {
    const { phone, browser, pet } = await offeredPet();
    expect((await phone.heartbeatMobilePet(pet.id)).session?.inAnotherDevice).toBe(false);
    await phone.savePetState(pet.id, pet.state);
    // Without a lease in force, time passes as usual: six hours bring hunger below 4, and the
    // browser may save and spend.
    server.pass(6 * HOUR);
    const { id, state } = await browser.getActivePet({ catchUp: true });
    expect(state.hunger).toBeLessThan(4);
    await browser.savePetState(id, state);
    await browser.spendEnergy(1);
  });

  it("begins with the first request that has the secret, even after a save from the phone", async () => {
    const { phone, browser, pet, held, sync } = await offeredPet();
    // This save raises the pet's revision. An offer begins only if its revision equals the pet's,
    // so the lock has to move the offer along with writes from the phone that asked for it.
    await phone.savePetState(pet.id, { ...pet.state, hunger: 3 });
    phone.setOfflineLeaseCredentials({ id: held[1], token: held[2] });
    // Any request with the secret will do; a heartbeat is enough to lock the browser out.
    await phone.heartbeatMobilePet(pet.id);
    expect((await rejectionOf(browser.spendEnergy(1))).code).toBe("PET_OFFLINE_LEASED");
    expect((await sync("a", { hunger: 2 })).pet?.state.hunger).toBe(2);
  });

  // The two conditions of an offer: the pet's revision must be unchanged, and the pet must still
  // be the active one. Each row breaks one of them.
  it.each<[string, (leased: Leased) => Promise<unknown>]>([
    [
      "played the pet",
      async ({ browser, pet }) =>
        browser.savePetState(pet.id, (await browser.getActivePet({ catchUp: true })).state),
    ],
    ["woken another pet", ({ browser, stored }) => browser.activatePet(stored.id)],
  ])("never begins once another device has %s", async (_, play) => {
    const leased = await offeredPet();
    const { phone, browser, pet, held, renew } = leased;
    await play(leased);
    phone.setOfflineLeaseCredentials({ id: held[1], token: held[2] });
    await phone.heartbeatMobilePet(pet.id);
    // Succeeds because the heartbeat with the outdated secret has started nothing.
    await browser.spendEnergy(1);
    expect((await rejectionOf(renew())).code).toBe("OFFLINE_LEASE_NOT_FOUND");
  });

  it("does not begin once its phone has been unlinked", async () => {
    const { browser, pet, renew } = await offeredPet();
    await browser.unlinkMobilePet(pet.id);
    expect((await rejectionOf(renew())).code).toBe("OFFLINE_LEASE_NOT_FOUND");
  });

  it("ends no lease that the phone holds", async () => {
    const { phone, browser, pet, sync } = await leasedPet();
    // The phone forgets its secret and asks again, as after a lost response. The new offer must
    // not push out the lease that is running.
    phone.setOfflineLeaseCredentials(null);
    await phone.acquireOfflineLease(pet.id, OFFLINE_CONTRACT);
    // Even the phone that holds the lease is locked out without the secret, since the lock goes by
    // the secret and not by the device. The sync below passes the first secret and still works.
    expect((await rejectionOf(phone.savePetState(pet.id, pet.state))).code).toBe("PET_OFFLINE_LEASED");
    expect((await rejectionOf(browser.spendEnergy(1))).code).toBe("PET_OFFLINE_LEASED");
    expect((await sync("a", { hunger: 2 })).pet?.state.hunger).toBe(2);
  });
});

it("counts each training once, and only as many as there was energy for", async () => {
  const { sync, browser } = await leasedPet();
  const first = await sync("a", { _pendingProgressionEvents: trainings(1) });
  // The same batch id returns the stored receipt: training-0 is again listed as accepted, not as a
  // duplicate, and the revision stays put.
  const repeated = await sync("a", { _pendingProgressionEvents: trainings(1) });
  expect(repeated.pet?.stateRevision).toBe(first.pet?.stateRevision);
  expect(repeated.progressionReceipt?.acceptedEventIds).toEqual(["training-0"]);

  // A new batch that resends training-0. Of the 2 energy, one went to training-0 and one pays for
  // training-1, so nothing is left for training-2.
  const next = await sync("b", { _pendingProgressionEvents: trainings(3) });
  expect(next.progressionReceipt).toMatchObject({
    duplicateEventIds: ["training-0"],
    acceptedEventIds: ["training-1"],
    rejectedEventIds: ["training-2"],
  });
  expect(next.pet?.state.trainingMastery).toBeGreaterThan(first.pet?.state.trainingMastery ?? 0);
  expect((await browser.getEconomy()).economy).toMatchObject({ energy: 0 });
});

it("ignores an older batch that arrives after a newer one, also once the server has changed the pet", async () => {
  const { phone, pet, sync } = await leasedPet();
  server.setEconomy(phone, { energy: 9 });
  const [older, newer] = [1, 2].map((count) => ({
    lastPlayed: count,
    hunger: count,
    _pendingProgressionEvents: trainings(count),
  }));
  // A phone's clock can be set to anything.
  await sync("oldest", { lastPlayed: -1e300 });
  const { pet: synced } = await sync("newer", newer);
  // The older batch has lastPlayed 1 and comes after 2, so it changes nothing and the answer shows
  // the pet as the newer batch left it.
  expect((await sync("older", older)).pet).toEqual(synced);

  const training = { mode: "easy", difficulty: 0, rulesVersion: TRAINING_RULES_VERSION } as const;
  const { id = "" } = await phone.issueTrainingChallenge(pet.id, training);
  server.pass(60);
  // A training completed online under the lease changes the pet on the server. The late batch must
  // neither undo it nor fail because of the new revision.
  const { pet: trained } = await phone.completeTrainingChallenge(pet.id, id, { events: [] });
  expect((await sync("older", older)).pet).toEqual(trained);
});

// Starting from 20 points, the three results give +2, -2 and +4.
it.each([
  ["fails the power game after the shots", { mode: 0, success: false }, 22],
  ["misses too many shots", { mode: 1, success: false }, 18],
  ["passes both games", { mode: 0, success: true }, 24],
])("scores the two-phase training of a pet that %s", async (_, result, zurgoKelsitePoints) => {
  const { sync } = await leasedPet({ rosterId: "zurgo", name: "Buoyle", zurgoKelsitePoints: 20 });
  const payload = { difficulty: 1, ...result };
  const _pendingProgressionEvents = trainings(1).map((training) => ({ ...training, payload }));
  expect((await sync("a", { _pendingProgressionEvents })).pet?.state).toMatchObject({ zurgoKelsitePoints });
});

it.each<[string, PetSaveRecord, (leased: Leased) => unknown]>([
  ["a night's sleep", { _sleepEnergyTotalPoints: 20 }, () => server.pass(6 * HOUR)],
  ["a night's sleep on an older page", {}, () => server.pass(6 * HOUR)],
  ["a night's sleep and less energy than none", { energy: -1000 }, () => server.pass(6 * HOUR)],
  [
    "a refill",
    { _sleepEnergyTotalPoints: 0 },
    ({ browser }) => [0, 20].map((energy) => server.setEconomy(browser, { energy })),
  ],
])("pays for trainings with %s only once", async (_, reported, gainEnergy) => {
  // Each row gives the phone energy in its own way, then sends two batches of 99 trainings, far
  // more than it can pay for.
  const leased = await leasedPet();
  gainEnergy(leased);
  const train = async (batchId: string) => {
    const batch = {
      lastPlayed: 0,
      energy: 0,
      _sleepEnergyTotalPoints: undefined,
      ...reported,
      _pendingProgressionEvents: trainings(99, batchId),
    };
    return (await leased.sync(batchId, batch)).progressionReceipt?.acceptedEventIds?.length;
  };
  expect(await train("a")).toBeGreaterThanOrEqual(20);
  expect(await train("b")).toBe(0);
});

it.each([
  ["a save and a batch report", true],
  ["a batch alone reports", false],
])("pays with one night from before the lease, if %s it", async (_, isSaved) => {
  const { phone, pet, sync, held } = await leasedPet();
  // Ends the first lease so that the 60 hours pass as ordinary time, before a second lease is
  // taken out.
  await phone.releaseOfflineLease(...held);
  phone.setOfflineLeaseCredentials(null);
  server.pass(60 * HOUR);
  if (isSaved) {
    const save = { ...pet.state, energy: 20, lastPlayed: 1, _sleepEnergyTotalPoints: undefined };
    expect((await phone.savePetState(pet.id, save)).economy).toMatchObject({ energy: 20 });
  }
  const { lease } = await phone.acquireOfflineLease(pet.id, OFFLINE_CONTRACT);
  // Overwrites the shared array in place, so that sync uses the second lease.
  Object.assign(held, [pet.id, lease?.id, lease?.token]);
  phone.setOfflineLeaseCredentials({ id: held[1], token: held[2] });
  const batch = { _sleepEnergyTotalPoints: undefined, _pendingProgressionEvents: trainings(99) };
  // Exactly 22 in both cases: a night that the save has already reported must not be paid out
  // again by the batch.
  expect((await sync("a", batch)).progressionReceipt?.acceptedEventIds).toHaveLength(22);
});

it("charges a training once when one batch brings its payment and the next its result", async () => {
  const { sync } = await leasedPet();
  // Reports that energy fell from 2 to 1 without saying what for. The training in the next batch
  // is matched to that payment, so energy stays at 1.
  await sync("a", { energy: 1 });
  const first = await sync("b", { energy: 1, _pendingProgressionEvents: trainings(1) });
  expect([first.pet?.state.energy, first.progressionReceipt?.acceptedEventIds]).toEqual([1, ["training-0"]]);
  await sync("c", { energy: 0 });
  // Batch c paid for one more training. Of the three sent here, training-0 was counted before,
  // training-1 uses that payment, and training-2 finds no energy.
  const last = await sync("d", { energy: 0, _pendingProgressionEvents: trainings(3) });
  expect([last.pet?.state.energy, last.progressionReceipt?.acceptedEventIds]).toEqual([0, ["training-1"]]);
});

it("counts event battles fought offline, as far as the energy goes", async () => {
  const { sync, browser } = await leasedPet({ rosterId: "gilov-xa", name: "Slagget" });
  const gains = { battles: 5, wins: 5, gilovSpecialEncounterCleared: true };
  // Five battles are claimed but 2 energy pay for two, so battles and wins are both cut to 2 while
  // the cleared encounter is kept.
  expect((await sync("a", gains)).pet?.state).toMatchObject({ ...gains, battles: 2, wins: 2 });
  expect((await browser.getEconomy()).economy).toMatchObject({ energy: 0 });
});

it("accepts a batch from a phone that went offline before its pet's species was renamed", async () => {
  const { sync } = await leasedPet({ rosterId: "quac-bvn", name: "Tinderkit" });
  // A former species name has to be recognised, while an unrelated one is refused with
  // OFFLINE_IDENTITY_CHANGE, as tested further down.
  const former = { name: "Vulprin", ombrixName: "Vulprin", hunger: 1 };
  expect((await sync("a", former)).pet?.state).toMatchObject({ name: "Tinderkit", hunger: 1 });
});

it("takes none of the server's values from a batch", async () => {
  const { sync, pet } = await leasedPet();
  const forged = { stage: 7, basePower: 9999, wins: 500, trainingMastery: 64, maxSlotUnlocked: 9 };
  const { state = {} } = (await sync("a", forged)).pet ?? {};
  // Compares with the state from before the lease, so each forged field must have kept its old
  // value.
  for (const field of Object.keys(forged)) expect(state).toHaveProperty(field, Reflect.get(pet.state, field));
});

it("renews an expired lease unless the pet was played elsewhere", async () => {
  const { sync, renew, browser } = await leasedPet();
  // One hour past the end. The sync is refused, but the lease can still be renewed because the
  // pet's revision has not moved.
  server.pass(73 * HOUR);
  expect((await rejectionOf(sync("a"))).code).toBe("OFFLINE_LEASE_EXPIRED");
  await renew();
  expect((await sync("a", { hunger: 1 })).pet?.state.hunger).toBe(1);

  server.pass(73 * HOUR);
  // Reading with catch-up is enough to count as playing: it writes the pet, and an expired lease
  // no longer follows such writes.
  await browser.getActivePet({ catchUp: true });
  expect((await rejectionOf(renew())).code).toBe("OFFLINE_BASE_REVISION_CHANGED");
});

it.each<[string, (leased: Leased) => Promise<unknown>]>([
  ["OFFLINE_IDENTITY_CHANGE", ({ sync }) => sync("a", { name: "Brindle" })],
  [
    "OFFLINE_RULES_VERSION_MISMATCH",
    ({ sync }) => sync("a", {}, { ...OFFLINE_CONTRACT, rulesVersion: "v1" }),
  ],
  [
    "OFFLINE_CONTENT_VERSION_MISMATCH",
    ({ sync }) => sync("a", {}, { ...OFFLINE_CONTRACT, contentVersion: "v1" }),
  ],
  [
    "OFFLINE_LEASE_FORBIDDEN",
    ({ browser, held: [pet, id] }) => browser.releaseOfflineLease(pet, id, "guess"),
  ],
  [
    "OFFLINE_LINK_REQUIRED",
    ({ otherPhone, pet }) => otherPhone.acquireOfflineLease(pet.id, OFFLINE_CONTRACT),
  ],
  ["OFFLINE_LEASE_NOT_FOUND", ({ browser, pet, renew }) => browser.unlinkMobilePet(pet.id).then(renew)],
])("refuses with %s", async (code, request) => {
  expect((await rejectionOf(request(await leasedPet()))).code).toBe(code);
});

it.each<[string, (leased: Leased) => Promise<unknown>]>([
  ["released", ({ phone, held }) => phone.releaseOfflineLease(...held)],
  ["unlinked", ({ browser, pet }) => browser.unlinkMobilePet(pet.id)],
])("frees the pet once it is %s", async (_, end) => {
  const leased = await leasedPet();
  await end(leased);
  // Reads the pet first, so that the save builds on the current state and not on the one from
  // before the lease.
  const { id, state } = await leased.browser.getActivePet({ catchUp: true });
  expect((await leased.browser.savePetState(id, { ...state, hunger: 2 })).state?.hunger).toBe(2);
});

it("keeps the pet free after an unlink although the server's clock is set back", async () => {
  const { browser, pet } = await leasedPet();
  await browser.unlinkMobilePet(pet.id);
  // The lease's end now lies in the future again. Only the erased secret hash keeps it from
  // locking the browser out.
  server.pass(-HOUR);
  await browser.spendEnergy(1);
});

it("stores the secret only as a hash", async () => {
  const { held } = await leasedPet();
  const rows = server.game().database.all("SELECT * FROM offline_leases");
  // Finding the lease id proves that the row exists; otherwise the check for the missing secret
  // would pass on an empty table.
  expect(JSON.stringify(rows)).toContain(held[1]);
  expect(JSON.stringify(rows)).not.toContain(held[2]);
});
