/*
 * Checks that one player cannot touch another player's pets, leases, links or orders, and that API
 * routes need a sign-in unless listed as public. The tests share one server, and the owner, the
 * thief and their pets are created while the module loads. Nearly all requests from the thief are
 * well-formed calls by a signed-in player, so what should stop them is ownership. Afterwards the
 * real owner's view is read to show that nothing changed.
 */
import { afterAll, expect, it } from "vitest";
import { PHONE } from "../src/cloud/testing";
import { TRAINING_RULES_VERSION } from "../src/core/training/constants";
import { OFFLINE_CONTRACT } from "../src/data/offline-contract";
import { PASSWORD, rejectionOf, testServer } from "./testing";

const server = testServer({ env: { ZELVO_PAYMENTS: "test", ZELVO_ADS: "test" } });
afterAll(server.close);

const owner = await server.player("owner");
const pet = await server.give(owner, { name: "Tuffip", stage: 2 });
const thief = await server.player("thief");
/**
 * A second session of the thief's account, for the calls that a phone makes.
 */
const thiefPhone = server.page(PHONE);
await thiefPhone.login("thief", PASSWORD);
/**
 * Fusions and hosts take two pets. With one of their own, the thief can put the foreign pet in
 * either place.
 */
const own = await server.give(thief);
/**
 * The ids here and below are made up. The expected answer is still PET_NOT_FOUND, so ownership has
 * to be decided before they are looked up.
 */
const quest = { petId: pet.id, adventureId: "a", areaIndex: 1, encounterIndex: 0 };
const event = { eventId: "e", subjectPetId: pet.id, instanceId: "i" };

/**
 * The pet is at revision 1, not 9. A route that compared revisions before owners would answer with
 * something other than the expected 404 and fail the test.
 */
const attempt = {
  sourceName: "Tuffip",
  targetName: "Pyrrel",
  identityChangedAt: String(pet.state._serverCompetitiveIdentity?.changedAt),
  stateRevision: 9,
  trigger: "manual" as const,
};
const training = { mode: "easy" as const, difficulty: 1, rulesVersion: TRAINING_RULES_VERSION };
const story = { adventureId: "a", areaIndex: 1, encounterIndex: 0, encounterId: "e", choices: [] };

// Each row holds a function, so its request is sent only when its own test runs.
it.each([
  ["activated", () => thief.activatePet(pet.id)],
  ["stored", () => thief.storePet(pet.id)],
  ["deleted", () => thief.deletePet(pet.id)],
  ["saved", () => thief.savePetState(pet.id, pet.state)],
  ["saved on exit", () => thief.releaseDeviceController(pet.id, pet.state)],
  ["evolved", () => thief.startEvolutionAttempt(pet.id, attempt)],
  ["trained", () => thief.issueTrainingChallenge(pet.id, training)],
  ["scored in training", () => thief.completeTrainingChallenge(pet.id, "1", { events: [] })],
  ["given an item", () => thief.useItem("battery", pet.id, { stateRevision: 9 })],
  [
    "advanced in a story",
    () => thief.resolveQuestStoryEncounter({ petId: pet.id, stateRevision: 9, ...story }),
  ],
  ["sent on a quest", () => thief.startQuestBattle({ ...quest, requestKey: "battle:quest:1" })],
  ["paid a quest reward", () => thief.claimQuestBattleReward({ ...quest, attemptId: "1" })],
  [
    "sent to an event battle",
    () =>
      thief.startEventBattle({ petId: pet.id, kind: "wendal", eventId: "e", requestKey: "battle:event:1" }),
  ],
  ["entered in an event", () => thief.authorizeGameEvent({ ...event, returnScreen: "GAME" })],
  [
    "used for an event's call",
    () => thief.executeGameEventCall({ ...event, commandId: "c", callName: "n", args: {} }),
  ],
  ["taken out of an event", () => thief.completeGameEvent({ ...event, status: "cancelled" })],
  ["fused", () => thief.completeKinvex(pet.id, { storedPetId: own.id, targetName: "X", state: {} })],
  [
    "used up in a fusion",
    () => thief.completeKinvex(own.id, { storedPetId: pet.id, targetName: "X", state: {} }),
  ],
  ["given a host", () => thief.consumeStoredHost(pet.id, { storedPetId: own.id })],
  ["used up as a host", () => thief.consumeStoredHost(own.id, { storedPetId: pet.id })],
  ["archived", () => thief.archiveOmbriMemory(pet.id)],
  ["used to erase a memory", () => thief.eraseOmbriMemory(pet.id, "m")],
  ["watched", () => thief.getPetLiveState(pet.id)],
  ["claimed by a phone", () => thiefPhone.claimMobilePet(pet.id)],
  ["reclaimed by a phone", () => thiefPhone.reclaimMobilePet(pet.id)],
  ["leased", () => thiefPhone.acquireOfflineLease(pet.id, OFFLINE_CONTRACT)],
])("another account's pet cannot be %s", async (_, send) => {
  expect(await rejectionOf(send())).toEqual({ status: 404, code: "PET_NOT_FOUND" });
  // An unchanged revision shows that the refused call wrote nothing, and that the pet is still the
  // owner's active one.
  expect((await owner.getActivePet()).stateRevision).toBe(1);
});

it("hides another account's lease, link and order, even from someone who has their ids", async () => {
  const browser = await server.player("holder");
  // Object() allows reading the id even if the checkout is null by its type.
  const orderId = Object((await browser.checkout("bits_pack")).checkout).id;
  const phone = server.page(PHONE);
  await phone.login("holder", PASSWORD);
  const { id, state } = await server.give(phone);
  const { lease } = await phone.acquireOfflineLease(id, OFFLINE_CONTRACT);
  // The tuple type lets these three values be spread as the leading arguments of the lease calls.
  const held = [id, lease?.id ?? "", lease?.token ?? ""] as const;

  // The lease calls carry the real id and token, so only the account behind them is wrong.
  for (const send of [
    () => thiefPhone.renewOfflineLease(...held, OFFLINE_CONTRACT),
    () => thiefPhone.syncOfflineLease(...held, { ...OFFLINE_CONTRACT, batchId: "b", state }),
    () => thiefPhone.releaseOfflineLease(...held),
    () => thiefPhone.heartbeatMobilePet(id),
    () => thief.unlinkMobilePet(id),
    () => thief.getCheckout(orderId),
  ]) {
    // The function's source text is the failure message, which shows which call got through.
    expect(await rejectionOf(send()), String(send)).toMatchObject({ status: 404 });
  }
  // The holder can still use the lease and the order, so the refused release and unlink had no
  // effect.
  await phone.renewOfflineLease(...held, OFFLINE_CONTRACT);
  expect(await browser.getCheckout(orderId)).toMatchObject({ checkout: { status: "open" } });
});

/**
 * Patterns for the method and path together, such as "GET /api/site". The third one opens
 * everything below its prefixes, while the others end at an exact path. A new public route must be
 * added here or the test below fails.
 */
const PUBLIC_ROUTES = [
  /^POST \/api\/auth\/(?:register|login|password-reset\/.+|email-verification\/confirm|imported-email\/confirm)$/,
  /^POST \/api\/(?:game-access|store\/webhook)$/,
  /^GET \/api\/(?:content|tamers|v1|field-guide|web-releases|dev|game-announcements)\//,
  /^GET \/api\/(?:site|banner-ad|avatar\/catalog|store\/payment-configuration|rewarded-ad\/test-tag\.js)$/,
];

it("requires a sign-in on every API route that is not listed as public", async () => {
  // Taken from the app's own route table, so a new route is checked without editing this test.
  const guarded = server
    .game()
    .app.routes.filter(({ method, path }) => method !== "ALL" && path.startsWith("/api/"))
    .filter(({ method, path }) => !PUBLIC_ROUTES.some((route) => route.test(`${method} ${path}`)));
  // With an empty list the loop would check nothing and the test would still pass.
  expect(guarded).not.toEqual([]);
  for (const { method, path } of guarded) {
    // Fills in the parameters, so "/api/pets/:id/state" is requested as "/api/pets/1/state". The
    // request has no token or body, so the 401 must come before either the pet or the body is
    // examined.
    const { status } = await server.request(path.replace(/:\w+/g, "1"), { method });
    expect(status, `${method} ${path}`).toBe(401);
  }
});
