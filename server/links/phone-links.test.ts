/*
 * Runs the phone links end to end: a browser client and a phone client share the account "ada",
 * and the tests check which of them holds or controls a pet. Setup gives each test its own server
 * and one pet hatched by the browser, so no phone is linked at the start. The tests then claim,
 * wake, unlink or follow pets and read the result from the pet list or from the status of a
 * refused request.
 */
import { afterEach, beforeEach, expect, it } from "vitest";
import type { CloudClient } from "../../src/cloud/client/cloud-client";
import { PASSWORD, rejectionOf, testServer } from "../testing";

let server: ReturnType<typeof testServer>;
let browser: CloudClient;
let phone: CloudClient;
let petId: number;

/**
 * Signs in to an account that must already exist, so `server.player` has to run first.
 */
async function newPhone(username = "ada"): Promise<CloudClient> {
  const client = server.page("ZelvoAndroid/20");
  await client.login(username, PASSWORD);
  return client;
}

const sessionsSeenBy = async (client: CloudClient) =>
  (await client.listPets()).pets?.map(({ mobileSession }) => mobileSession);

beforeEach(async () => {
  server = testServer();
  browser = await server.player("ada");
  phone = await newPhone();
  petId = (await server.hatch(browser)).id;
});
afterEach(() => server.close());

it("a claimed pet is live while its phone sends heartbeats and has control", async () => {
  expect(await rejectionOf(phone.getMobilePet())).toMatchObject({ status: 404 });
  await phone.claimMobilePet(petId);
  await phone.heartbeatMobilePet(petId);
  expect(await sessionsSeenBy(phone)).toEqual([{ live: true, mobileOnline: true, ownedByDevice: true }]);
  expect((await browser.getPetLiveState(petId)).session?.live).toBe(true);
  // Waking the pet in the browser takes control but leaves the link, so the phone stays online
  // without being live.
  await browser.activatePet(petId);
  expect(await sessionsSeenBy(browser)).toEqual([{ live: false, mobileOnline: true, ownedByDevice: false }]);
  expect((await phone.heartbeatMobilePet(petId)).session?.accepted).toBe(false);
  // A phone counts as online for less than 25 seconds after its last heartbeat, so exactly 25 is
  // already too late. The link itself outlasts both the silence and the restart.
  server.pass(25);
  server.restart();
  expect(await sessionsSeenBy(browser)).toMatchObject([{ mobileOnline: false }]);
  expect((await phone.getMobilePet()).id).toBe(petId);
});

it("a phone holds one pet: the one it last hatched, woke or followed", async () => {
  // One flag per pet, in list order: true if some phone is linked to it.
  const held = async () => (await sessionsSeenBy(browser))?.map(Boolean);
  const { id: second } = await server.hatch(phone);
  expect(await held()).toEqual([false, true]);
  await phone.activatePet(petId);
  expect(await held()).toEqual([true, false]);
  // The phone is linked to the first pet, which is also the active one, so a heartbeat for the
  // second may not move the link.
  expect(await rejectionOf(phone.heartbeatMobilePet(second))).toMatchObject({ status: 404 });
  await browser.activatePet(second);
  // The heartbeat for the old pet still succeeds and names the new active pet. The next heartbeat,
  // for that pet, takes the link along.
  expect((await phone.heartbeatMobilePet(petId)).activePetId).toBe(second);
  await phone.heartbeatMobilePet(second);
  expect(await held()).toEqual([false, true]);
  await browser.deletePet(second);
  expect(await rejectionOf(phone.getMobilePet())).toMatchObject({ status: 404 });
});

it("another phone must reclaim a pet rather than claim it", async () => {
  const other = await newPhone();
  await phone.claimMobilePet(petId);
  expect(await rejectionOf(other.claimMobilePet(petId))).toEqual({
    status: 409,
    code: "DEVICE_CONTROL_CONFLICT",
  });
  expect((await other.reclaimMobilePet(petId)).state.name).toBeTruthy();
  expect(await rejectionOf(phone.heartbeatMobilePet(petId))).toMatchObject({ status: 404 });
});

it("an unlinked phone loses control and cannot claim the pet until it wakes it", async () => {
  await phone.claimMobilePet(petId);
  await browser.unlinkMobilePet(petId);
  expect((await browser.heartbeatDeviceController(petId)).session?.accepted).toBe(true);
  expect(await rejectionOf(phone.heartbeatMobilePet(petId))).toMatchObject({ status: 404 });
  expect(await rejectionOf(phone.claimMobilePet(petId))).toEqual({
    status: 409,
    code: "MOBILE_LINK_REVOKED",
  });
  await phone.activatePet(petId);
  expect((await phone.claimMobilePet(petId)).id).toBe(petId);
});

it("a pet remembers only the latest phones that were unlinked from it", async () => {
  for (let count = 0; count < 15; count += 1) {
    phone = await newPhone();
    await phone.reclaimMobilePet(petId);
    await browser.unlinkMobilePet(petId);
    // Gives each link its own heartbeat time, by which the oldest are dropped.
    server.pass(1);
  }
  expect(await rejectionOf(phone.claimMobilePet(petId))).toMatchObject({ code: "MOBILE_LINK_REVOKED" });
  // 15 phones were unlinked and 10 are kept. The refused claim above added no row.
  expect(server.database().all("SELECT * FROM phone_links")).toHaveLength(10);
});

it("neither a browser nor another account can take a link", async () => {
  await phone.claimMobilePet(petId);
  await server.player("eve");
  const thief = await newPhone("eve");
  // The methods are called detached from their client, so they must work without `this`.
  for (const request of [
    thief.claimMobilePet,
    thief.reclaimMobilePet,
    thief.unlinkMobilePet,
    thief.getPetLiveState,
  ]) {
    expect(await rejectionOf(request(petId))).toMatchObject({ status: 404 });
  }
  // The browser owns the pet, so it gets a 403 instead of the 404 that hides the pet from another
  // account.
  expect(await rejectionOf(browser.reclaimMobilePet(petId))).toMatchObject({ status: 403 });
  expect((await phone.getMobilePet()).id).toBe(petId);
});
