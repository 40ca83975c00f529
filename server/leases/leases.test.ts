import { afterEach, beforeEach, expect, it } from "vitest";
import { PHONE } from "../../src/cloud/testing";
import { OFFLINE_CONTRACT } from "../../src/data/offline-contract";
import type { PetSaveRecord } from "../../src/data/save-record";
import { PASSWORD, rejectionOf, testServer } from "../testing";

const HOUR = 3600;

let server: ReturnType<typeof testServer>;
beforeEach(() => {
  server = testServer();
});
afterEach(() => server.close());

async function leasedPet() {
  const browser = await server.player("mira");
  const [phone, otherPhone] = [server.page(PHONE), server.page(PHONE)];
  for (const client of [phone, otherPhone]) await client.login("mira", PASSWORD);
  const stored = await server.give(browser);
  const pet = await server.give(phone, { name: "Tuffip", hunger: 4 });
  server.setEconomy(browser, { bits: 9000, energy: 2 });
  const { lease } = await phone.acquireOfflineLease(pet.id, OFFLINE_CONTRACT);
  const credentials = { id: lease?.id ?? "", token: lease?.token ?? "" };
  phone.setOfflineLeaseCredentials(credentials);
  const held = [pet.id, credentials.id, credentials.token] as const;
  return {
    ...{ browser, phone, otherPhone, pet, stored, held },
    sync: (batchId: string, fields: PetSaveRecord = {}, contract = OFFLINE_CONTRACT) =>
      phone.syncOfflineLease(...held, { ...contract, batchId, state: { ...pet.state, ...fields } }),
    renew: () => phone.renewOfflineLease(...held, OFFLINE_CONTRACT),
  };
}
type Leased = Awaited<ReturnType<typeof leasedPet>>;

const trainings = (count: number) =>
  Array.from({ length: count }, (_, index) => ({
    id: `training-${index}`,
    sequence: index + 1,
    type: "training.completed" as const,
    occurredAt: server.now(),
    payload: { success: true, difficulty: 0 },
  }));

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
  server.restart();
  server.pass(71 * HOUR);
  expect(await browser.getActivePet({ catchUp: true })).toMatchObject({ stateRevision: pet.stateRevision });
  expect((await browser.heartbeatDeviceController(pet.id, null)).session?.inAnotherDevice).toBe(true);
  server.pass(HOUR + 300);
  const { state, stateRevision } = await browser.getActivePet({ catchUp: true });
  expect(stateRevision).not.toBe(pet.stateRevision);
  expect(state.hunger).toBe(4);
});

it("counts each training once, and only as many as there was energy for", async () => {
  const { sync, browser } = await leasedPet();
  const first = await sync("a", { _pendingProgressionEvents: trainings(1) });
  const repeated = await sync("a", { _pendingProgressionEvents: trainings(1) });
  expect(repeated.pet?.stateRevision).toBe(first.pet?.stateRevision);
  expect(repeated.progressionReceipt?.acceptedEventIds).toEqual(["training-0"]);

  const next = await sync("b", { _pendingProgressionEvents: trainings(3) });
  expect(next.progressionReceipt).toMatchObject({
    duplicateEventIds: ["training-0"],
    acceptedEventIds: ["training-1"],
    rejectedEventIds: ["training-2"],
  });
  expect(next.pet?.state.trainingMastery).toBeGreaterThan(first.pet?.state.trainingMastery ?? 0);
  expect((await browser.getEconomy()).economy).toMatchObject({ energy: 0 });
});

it("renews an expired lease unless the pet was played elsewhere", async () => {
  const { sync, renew, browser } = await leasedPet();
  server.pass(73 * HOUR);
  expect((await rejectionOf(sync("a"))).code).toBe("OFFLINE_LEASE_EXPIRED");
  await renew();
  expect((await sync("a", { hunger: 1 })).pet?.state.hunger).toBe(1);

  server.pass(73 * HOUR);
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
  const { id, state } = await leased.browser.getActivePet({ catchUp: true });
  expect((await leased.browser.savePetState(id, { ...state, hunger: 2 })).state?.hunger).toBe(2);
});

it("stores the secret only as a hash", async () => {
  const { held } = await leasedPet();
  const rows = server.game().database.all("SELECT * FROM offline_leases");
  expect(JSON.stringify(rows)).toContain(held[1]);
  expect(JSON.stringify(rows)).not.toContain(held[2]);
});
