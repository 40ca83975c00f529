/*
 * Tests pair fusions, battle forms, event battles and egg routes through a real client and one
 * shared server. `tamer` sets up a fresh account with a stored and an active pet and returns short
 * actions for them. Many tests send a save with forged or outdated fields and then act, to show
 * that the server decides from its own records.
 */
import { afterAll, describe, expect, it } from "vitest";
import type { CloudClient } from "../../src/cloud/client/cloud-client";
import { PHONE } from "../../src/cloud/testing";
import type { PetSaveRecord } from "../../src/data/save-record";
import { errorCode } from "../../src/shared/errors";
import type { PetSeed } from "../seeding";
import { PASSWORD, rejectionOf, testServer } from "../testing";

const server = testServer();
afterAll(server.close);

/**
 * Together with `PARTNER` this makes a valid pair whose result is `RESULT`. The refusal cases
 * change one part of it at a time.
 */
const LEAD = { name: "Torvanax" };
const PARTNER = { rosterId: "bazok-v2", name: "Heliorax" };
const RESULT = "Aurothane";
const CRESTEL = { rosterId: "wendal", name: "Crestel" };

/**
 * Makes each account name unique. The phone test also reads it, to log in to the account that
 * `tamer` made last.
 */
let count = 0;
/**
 * The active pet is given last, which makes it the selected one. Lists of names therefore show the
 * stored pet first.
 */
async function tamer(active: PetSeed, other: PetSeed = {}) {
  count += 1;
  const client = await server.player(`fuser${count}`);
  const { id: storedPetId } = await server.give(client, other);
  const { id: petId } = await server.give(client, active);
  const first = { petId, adventureId: "quorl-loader-map-1", areaIndex: 1, encounterIndex: 0, requestKey: "" };
  return {
    client,
    petId,
    storedPetId,
    // `changes` comes last, so a test can replace the partner, the target or the sent state.
    fuse: (changes = {}) =>
      client.completeKinvex(petId, { storedPetId, targetName: RESULT, state: {}, ...changes }),
    quest: (battleForm: string) => client.startQuestBattle({ ...first, battleForm }),
    event: (eventId: string, requestKey = "") =>
      client.startEventBattle({ petId, kind: "wendal", eventId, requestKey }),
    stored: async () => (await client.getActivePet()).state,
    names: async () => (await client.listPets()).pets?.map(({ name }) => name),
  };
}

describe("a pair fusion", () => {
  it("evolves the stored pet, not the sent one, and uses the partner up once", async () => {
    const { fuse, names } = await tamer(LEAD, PARTNER);
    // The sent state claims 500 wins, but the result has 0, as the stored pet does.
    const response = await fuse({ state: { name: RESULT, basePower: 9999, wins: 500 } });
    expect(response).toMatchObject({
      activePet: { state: { name: RESULT, wins: 0 } },
      economy: { usedStorageSlots: 1 },
    });
    // The names are read after the server went down, so the fusion must already have been stored.
    server.kill();
    expect(await names()).toEqual([RESULT]);
    // The partner is gone, so the repeated request fails while loading it.
    expect((await rejectionOf(fuse())).status).toBe(404);
  });

  // The rows break one condition each: a partner that does not fit, a result the pair does not
  // make, and a lead that is dead.
  it.each<[string, PetSeed, PetSeed, object]>([
    ["the wrong partner", LEAD, { name: "Torvane" }, {}],
    ["another result", LEAD, PARTNER, { targetName: "Torvane" }],
    ["a dead pet", { ...LEAD, isDead: true }, PARTNER, {}],
  ])("keeps both after %s", async (_, active, other, changes) => {
    const { fuse, names } = await tamer(active, other);
    expect((await rejectionOf(fuse(changes))).code).toBe("BAD_KINVEX");
    expect(await names()).toEqual([other.name, active.name]);
  });

  it("keeps a partner that is on a phone", async () => {
    const { client, petId, storedPetId, fuse, names } = await tamer(LEAD, PARTNER);
    const phone = server.page(PHONE);
    await phone.login(`fuser${count}`, PASSWORD);
    await phone.activatePet(storedPetId);
    // Fusing an inactive pet is refused with the same code. Selecting the lead again leaves the
    // partner's phone session as the reason.
    await client.activatePet(petId);
    expect((await rejectionOf(fuse())).code).toBe("BAD_KINVEX");
    expect(await names()).toEqual([PARTNER.name, LEAD.name]);
  });

  it("does not take another account's pet", async () => {
    const [owner, thief] = [await tamer(LEAD, PARTNER), await tamer(LEAD)];
    // Pets are loaded by account, so another owner's id looks like one that does not exist.
    expect((await rejectionOf(thief.fuse({ storedPetId: owner.storedPetId }))).status).toBe(404);
  });
});

describe("a battle form", () => {
  it("costs one energy more, is remembered, and leaves the stored species as it is", async () => {
    // The friend is what opens the form: without it, the forged save below is refused. Energy goes
    // from 20 to 18, one for the battle and one for the form.
    const { quest, stored } = await tamer({ ...CRESTEL, wendalFriends: ["Drumbler"] });
    expect(await quest("Crestel X2")).toMatchObject({
      attackerSnapshot: { name: "Crestel X2", basePower: 20, battleForm: { baseName: "Crestel" } },
      economy: { energy: 18 },
    });
    expect(await stored()).toMatchObject({ name: "Crestel", battles: 1, wendalUsedForms: ["Crestel X2"] });
  });

  it("shares the bonus of a stored partner, which is kept and must be alive and no keepsake", async () => {
    // Raises the partner's care and training values and nothing else, so a larger bonus must come
    // from them.
    const trained = { trainingMastery: 64, effort: 4, strength: 4, hunger: 4, careScore: 100 };
    // Each call makes a new account, so the two partners are measured independently. A missing
    // bonus counts as 0.
    const bonusWith = async (partner: PetSeed) =>
      (await (await tamer(LEAD, partner)).quest(RESULT)).attackerSnapshot?.battleForm?.developmentBonus ?? 0;
    expect(await bonusWith({ ...PARTNER, ...trained })).toBeGreaterThan(await bonusWith(PARTNER));
    for (const unfit of [{ isDead: true }, { authority: { imported: true } }]) {
      expect((await rejectionOf(bonusWith({ ...PARTNER, ...unfit }))).code).toBe("BAD_BATTLE_FORM");
    }
  });

  it("cannot be earned through a save", async () => {
    const { client, petId, quest, stored } = await tamer(CRESTEL);
    const forged = {
      wendalFriends: ["Drumbler"],
      wendalUsedForms: ["Drumbler"],
      wendalAlbumUnlocks: ["Drumbler"],
    };
    // Takes the stored state and adds just the forged fields, so nothing else in the save can
    // cause the refusal.
    await client.savePetState(petId, { ...(await stored()), ...forged });
    expect((await rejectionOf(quest("Crestel X2"))).code).toBe("BAD_BATTLE_FORM");
    // Still full, so the refused form was not charged.
    expect((await stored()).energy).toBe(20);
  });
});

describe("a form made from a species in the album", () => {
  const BLAZONEL = { rosterId: "wendal", name: "Blazonel" };
  const MISSING = "Vantorvane";
  const FORM = "Crestel DX";

  /** Raises and releases a pet of the missing species. */
  async function raise(client: CloudClient, authority = {}) {
    const { id, state } = await server.give(client, { rosterId: "wendal", name: "Clarionel", authority });
    // Prepares the evolution on the server, so that the save below may change the species.
    server.changePet(client, id, { _pendingStoryEvolution: MISSING });
    // `state` was read before the server changed the pet, so the save names the newer revision
    // itself.
    await client.savePetState(id, { ...state, name: MISSING, _serverStateRevision: 2 });
    // The pet is released so that the album entry has to outlast it.
    await client.deletePet(id);
  }

  it.each<[boolean, string, (client: CloudClient) => Promise<unknown>]>([
    [true, "a pet that was released", (client) => raise(client)],
    [false, "a keepsake", (client) => raise(client, { imported: true })],
    [false, "only a page", (client) => client.unlockAlbumSpecies("wendal", MISSING)],
  ])("is open: %s if %s has registered it", async (isOpen, _, register) => {
    const { client, petId, quest } = await tamer(BLAZONEL);
    await register(client);
    // Registering may have made another pet active, so the fighter is selected again.
    const { state } = await client.activatePet(petId);
    // The save claims the opposite of the truth: an empty album when the species was registered,
    // and the species when it was not. The outcome must follow the server's record.
    await client.savePetState(petId, { ...state, wendalAlbumUnlocks: isOpen ? [] : [MISSING] });
    // A refusal is turned into its code, so one variable holds either the form's name or the
    // error.
    const name = await quest(FORM).then(({ attackerSnapshot }) => attackerSnapshot?.name, errorCode);
    expect(name).toBe(isOpen ? FORM : "BAD_BATTLE_FORM");
  });
});

describe("an event battle", () => {
  it("recruits once, however often the request is repeated, and is then withdrawn", async () => {
    const { event, stored } = await tamer({ ...CRESTEL, name: "Crestel Regal" });
    const first = await event("drumbler", "battle:event:1");
    expect(first).toMatchObject({
      defenderSnapshot: { name: "Drumbler", power: 2 },
      outcome: { won: true, joined: true },
      projection: { wins: 1, wendalFriends: ["Drumbler"] },
    });
    // The same request key returns the first result instead of fighting again.
    expect((await event("drumbler", "battle:event:1")).result).toEqual(first.result);
    // A new request finds the event completed. Its refusal carries the current progress, with the
    // one win.
    await expect(event("drumbler")).rejects.toMatchObject({
      status: 409,
      details: { projection: { wins: 1 } },
    });
    // One battle and one energy in total, so the repeat cost nothing.
    expect(await stored()).toMatchObject({ battles: 1, energy: 19, wendalCompletedEvents: ["drumbler"] });
  });

  it("is offered again three battles after it was declined, whatever a save says", async () => {
    const waiting = { ...CRESTEL, wendalPendingEventId: "drumbler" };
    const { client, petId, event, quest, stored } = await tamer(waiting);
    const save = async (changes: PetSaveRecord) =>
      client.savePetState(petId, { ...(await stored()), ...changes });
    // Clearing the pending event is how a page declines it.
    await save({ wendalPendingEventId: null });
    for (let left = 3; left > 0; left -= 1) {
      // Each round claims that the wait is over, yet the event stays refused until three quest
      // battles have been fought.
      await save({ wendalEventCooldownActions: 0 });
      expect((await rejectionOf(event("drumbler"))).code).toBe("BAD_EVENT_BATTLE");
      await quest(CRESTEL.name);
    }
    expect(await event("drumbler")).toMatchObject({ outcome: { eventId: "drumbler" } });
  });

  // The statuses separate a malformed id and an unsuitable roster (400) from an event that is not
  // on offer (409), even when the pet's record names it as pending.
  it.each<[string, PetSeed, number]>([
    ["no such id", CRESTEL, 400],
    ["drumbler", LEAD, 400],
    ["heraldrake", { ...CRESTEL, wendalPendingEventId: "heraldrake" }, 409],
  ])("refuses %s to %j", async (eventId, seed, status) => {
    expect(await rejectionOf((await tamer(seed)).event(eventId))).toEqual({
      status,
      code: "BAD_EVENT_BATTLE",
    });
  });
});

it("keeps the route of the chosen egg, and takes the next egg's at a rebirth", async () => {
  const client = await server.player("hatcher");
  server.earnSpecies(client, "wendal", "Metal Torvane (2010)");
  const egg = { rosterId: "wendal", eggRosterId: "wendal", name: "Vantor Bovella", eggRouteId: "vantor" };
  const { id, state } = await server.hatch(client, egg);
  expect(state).toMatchObject({ name: "Vantor Bovella", wendalEggRoute: "vantor" });
  // The sent state still has the first egg's route, so the new one must come from the egg taken at
  // the rebirth.
  const reborn = await client.savePetState(id, { ...state, name: "Quorl Heart Bovella" }, { rebirth: true });
  expect(reborn.state?.wendalEggRoute).toBe("quorl-heart");
});
