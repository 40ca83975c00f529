/*
 * Tests online battles from the client's side: who can be found, how invitations run, how stored
 * defenders fight and how the ladder moves. Each test starts a new server and acts through
 * logged-in clients, while the server helper changes pets, energy and time directly. Time moves
 * only by the seconds given to `server.pass`, which makes the exact limits for presence, expiry
 * and rematches testable. The results are read back through the same client calls, mostly as error
 * codes, battle records and the order of names.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import type { CloudClient } from "../../src/cloud/client/cloud-client";
import { PHONE } from "../../src/cloud/testing";
import { SKU } from "../../src/data/economy";
import { OFFLINE_CONTRACT } from "../../src/data/offline-contract";
import { errorCode } from "../../src/shared/errors";
import type { PetSeed } from "../seeding";
import { PASSWORD, rejectionOf, testServer } from "../testing";

/**
 * The expected results rest on this pair: STRONG beats WEAK whether it challenges or is
 * challenged.
 */
const WEAK: PetSeed = { name: "Pyrrel" };
const STRONG: PetSeed = { name: "Aurothane" };

let server: ReturnType<typeof testServer>;
beforeEach(() => {
  server = testServer();
});
afterEach(() => server.close());

/**
 * A new player counts as online. After 60 seconds without a sign of life the player is offline,
 * which the tests use to get absent opponents.
 */
async function player(name: string, seed: PetSeed = WEAK): Promise<CloudClient> {
  const client = await server.player(name);
  await server.give(client, seed);
  return client;
}
const idOf = (client: CloudClient) => Number(client.userId);
const invite = (from: CloudClient, to: CloudClient) => from.createBattleInvitation(idOf(to));
const latest = async (client: CloudClient) => (await client.listBattleInvitations()).invitations?.[0];
const codeOf = async (response: Promise<unknown>) => (await rejectionOf(response)).code;
const namesOf = (rows: { player?: { name?: string } }[] = []) => rows.map((row) => row.player?.name);

/**
 * Reads the counters of the active pet, so after a switch of pets it reports on the new one.
 */
async function record(client: CloudClient) {
  const { battles, wins, energy } = (await client.getActivePet()).state;
  return { battles, wins, energy };
}

/**
 * Puts the active pet into Offline Play from a second page that logs in for itself. That is why it
 * takes a name and not the client the test already holds.
 */
async function lease(name: string): Promise<void> {
  const phone = server.page(PHONE);
  await phone.login(name, PASSWORD);
  const { id } = await phone.activatePet((await phone.getActivePet()).id);
  const { lease } = await phone.acquireOfflineLease(id, OFFLINE_CONTRACT);
  await phone.renewOfflineLease(id, lease?.id ?? "", lease?.token ?? "", OFFLINE_CONTRACT);
}

describe("players", () => {
  it("lists only other players who are online and can battle, without private data", async () => {
    const away = await player("away");
    server.pass(60);
    const [ada, bob] = [await player("ada"), await player("bob")];
    await player("egg", {});
    await player("late", { ...WEAK, isDead: true });
    await player("stuffed", { ...WEAK, zurgoLastEncounterKey: "x".repeat(40_000) });

    const { users } = await ada.listBattleTargets();
    // An array in `toMatchObject` must also match in length, so this fails if Ada herself, the
    // egg, the dead pet, the pet with the 40,000 character field or the absent player is listed.
    expect(users).toMatchObject([{ userId: idOf(bob), activeOmbrix: { name: "Pyrrel", stage: 3 } }]);
    expect(JSON.stringify(users)).not.toMatch(/example\.org|hunger/);
    // One heartbeat is enough to be listed again.
    await away.heartbeat();
    expect(namesOf((await ada.listBattleTargets()).users)).toEqual(["away", "bob"]);
  });

  // The rows cover a match that ignores case and finds an offline player, a match on the name of
  // the pet, and a percent sign taken literally. As a wildcard, "a%" would find "away".
  it.each([
    ["AWA", ["away"]],
    ["torv", ["bob"]],
    ["a%", []],
  ])("searches for %s", async (query, expected) => {
    await player("away");
    server.pass(60);
    await player("bob", { name: query === "torv" ? "Torvane" : "Fimmo" });
    const ada = await player("ada");
    expect(namesOf((await ada.searchUsers(query)).users)).toEqual(expected);
  });
});

describe("invitations", () => {
  let ada: CloudClient;
  let bob: CloudClient;
  // Ada sends the invitations in these tests and has the stronger pet, so a battle that takes
  // place is a win for her.
  beforeEach(async () => {
    [ada, bob] = [await player("ada", STRONG), await player("bob")];
  });

  // Being ready means something only after the acceptance, and only the requester's call starts
  // the battle: Bob's returns no challenge. A repeated call by Ada returns the stored challenge,
  // so both end with 19 of 20 energy and one battle, not two.
  it("fights once when the requester is ready, and charges and counts both", async () => {
    const { id } = await invite(ada, bob);
    expect(await codeOf(ada.markBattleInvitationReady(id))).toBe("INVITATION_CLOSED");
    expect(await bob.respondBattleInvitation(id, "accept")).toMatchObject({ phase: "waiting_ready" });
    expect((await bob.markBattleInvitationReady(id)).challenge).toBeNull();

    const { challenge, handshake } = await ada.markBattleInvitationReady(id);
    expect(handshake).toMatchObject({ synced: true });
    expect((await ada.markBattleInvitationReady(id)).challenge).toEqual(challenge);
    expect(await latest(bob)).toMatchObject({ status: "accepted", phase: "completed", challenge });
    expect(await record(ada)).toEqual({ battles: 1, wins: 1, energy: 19 });
    expect(await record(bob)).toEqual({ battles: 1, wins: 0, energy: 19 });
    expect(await codeOf(ada.respondBattleInvitation(id, "cancel"))).toBe("INVITATION_CLOSED");
  });

  // The two players of the invitation get 403 for an action that belongs to the other side. An
  // outsider gets 404, which does not reveal that the invitation exists.
  it("lets only the right player answer, and hides the invitation from others", async () => {
    const eve = await player("eve");
    const { id } = await invite(ada, bob);
    const attempts = [
      [ada, "accept", 403],
      [ada, "decline", 403],
      [bob, "cancel", 403],
      [eve, "accept", 404],
      [eve, "cancel", 404],
    ] as const;
    for (const [client, action, status] of attempts) {
      expect(await rejectionOf(client.respondBattleInvitation(id, action))).toMatchObject({ status });
    }
    expect(await codeOf(eve.markBattleInvitationReady(id))).toBe("INVITATION_NOT_FOUND");
    expect(await latest(eve)).toBeUndefined();
  });

  // Sending again in the same direction returns the open invitation, while the opposite direction
  // is refused. Once it has been declined, the pair is free and Bob's own invitation gets a new
  // id.
  it("keeps one open per pair", async () => {
    const { id } = await invite(ada, bob);
    expect((await invite(ada, bob)).id).toBe(id);
    expect(await codeOf(invite(bob, ada))).toBe("INVITATION_OPEN");
    await bob.respondBattleInvitation(id, "decline");
    expect(await codeOf(bob.respondBattleInvitation(id, "accept"))).toBe("INVITATION_CLOSED");
    expect((await invite(bob, ada)).id).not.toBe(id);
  });

  it("notifies a player at most once in five minutes of the same sender, however often cancelled", async () => {
    // The server looks up a player's push subscriptions to notify them, so counting these calls by
    // account id shows the notifications without a real subscription.
    const notify = vi.spyOn(server.game().push.subscriptions, "list");
    const notified = (client: CloudClient) => notify.mock.calls.filter(([id]) => id === idOf(client)).length;
    for (let count = 0; count < 3; count += 1) {
      await ada.respondBattleInvitation((await invite(ada, bob)).id, "cancel");
      server.pass(99);
    }
    // The three invitations were sent at 0, 99 and 198 seconds, and the clock now stands at 297.
    // Only the first one notified Bob.
    expect(notified(bob)).toBe(1);
    // The limit is per sender, so Eve's invitation gets through while Ada's would not.
    await invite(await player("eve"), bob);
    expect(notified(bob)).toBe(2);
    // This makes 300 seconds since Ada's first invitation. The later ones, which did not notify,
    // have not extended the wait.
    server.pass(3);
    await invite(ada, bob);
    expect(notified(bob)).toBe(3);
  });

  // Forty newer invitations that have ended must not push out the open one, although a list holds
  // only 20. After 300 more seconds Ada's has expired too, so it loses its precedence and a newer
  // cancelled one comes first.
  it("lists open invitations before ended ones", async () => {
    const { id } = await invite(ada, bob);
    for (const name of ["eve", "mallory"]) {
      const stranger = await player(name);
      for (let count = 0; count < 20; count += 1) {
        server.pass(1);
        await stranger.respondBattleInvitation((await invite(stranger, bob)).id, "cancel");
      }
    }
    expect(await latest(bob)).toMatchObject({ id, status: "pending" });
    server.pass(300);
    expect(await latest(bob)).toMatchObject({ status: "cancelled" });
  });

  // An unanswered invitation lasts 300 seconds and an accepted one 120. One second earlier the
  // feed still answers 304, and at the exact second it is sent again as expired. Nothing is
  // written in between, so the etag has to depend on the time as well as on stored changes.
  it.each([
    ["pending", 300],
    ["accepted", 120],
  ])("expires when %s for %i s, which alone changes the feed", async (status, seconds) => {
    const { id } = await invite(ada, bob);
    if (status === "accepted") await bob.respondBattleInvitation(id, "accept");
    const { etag } = await bob.listBattleInvitationChanges();
    server.pass(seconds - 1);
    expect(await bob.listBattleInvitationChanges({ etag })).toMatchObject({ status: 304 });
    server.pass(1);
    expect(await bob.listBattleInvitationChanges({ etag })).toMatchObject({
      invitations: [{ status: "expired" }],
    });
    expect(await codeOf(bob.respondBattleInvitation(id, "accept"))).toBe("INVITATION_EXPIRED");
    expect(await codeOf(ada.markBattleInvitationReady(id))).toBe("INVITATION_EXPIRED");
  });

  it("checks energy on sending and accepting", async () => {
    const { id } = await invite(ada, bob);
    for (const client of [ada, bob]) server.setEconomy(client, { energy: 0 });
    // Ada's invitation is still open and sending again would normally return it, so this shows
    // that energy is checked first.
    expect(await codeOf(invite(ada, bob))).toBe("NOT_ENOUGH_ENERGY");
    expect(await codeOf(bob.respondBattleInvitation(id, "accept"))).toBe("NOT_ENOUGH_ENERGY");
  });

  // The changes are functions because `ada` and `bob` are assigned only in `beforeEach`, after
  // this table has been built.
  it.each([
    ["the recipient has spent the energy", "declined", () => server.setEconomy(bob, { energy: 0 })],
    ["the recipient has gone into Offline Play", "declined", () => lease("bob")],
    ["the requester has switched pets", "cancelled", () => server.give(ada, STRONG)],
  ])("calls the battle off if %s", async (_, status, change) => {
    const { id } = await invite(ada, bob);
    await bob.respondBattleInvitation(id, "accept");
    await change();
    // Acceptance is no guarantee: both sides are checked again when the battle is about to start.
    // The status tells whose side failed, "declined" for the recipient and "cancelled" for the
    // requester, and nobody pays for a battle that did not happen.
    expect(await ada.markBattleInvitationReady(id)).toMatchObject({ status, challenge: null });
    expect(await record(ada)).toEqual({ battles: 0, wins: 0, energy: 20 });
  });

  // The open invitation is the oldest of 26. The list is cut to 20, which leaves room for it and
  // 19 of the 25 cancelled ones.
  it("keeps a bounded number, and never drops an open one", async () => {
    const open = await invite(ada, await player("eve"));
    for (let round = 0; round < 25; round += 1) {
      await ada.respondBattleInvitation((await invite(ada, bob)).id, "cancel");
    }
    const { invitations = [] } = await ada.listBattleInvitations();
    expect(invitations).toHaveLength(20);
    expect(invitations[0]).toMatchObject({ id: open.id, status: "pending" });
  });
});

describe("defenders", () => {
  it("fights the stored snapshot and leaves its owner's pet and energy alone", async () => {
    const [ada, bob] = [await player("ada", STRONG), await player("bob")];
    // The name and power sent here must have no effect. The server takes the snapshot from the
    // stored pet, which is why a Pyrrel is fought below.
    await bob.publishDefender({ name: "Forged", basePower: 9999 });
    expect((await bob.listOpponents()).opponents).toEqual([]);
    // A player's own defender is treated as if it did not exist, both in the list and as a target.
    expect(await codeOf(bob.createChallenge(idOf(bob)))).toBe("DEFENDER_NOT_FOUND");

    const [defender] = (await ada.listOpponents()).opponents ?? [];
    expect(await ada.createChallenge(defender?.id ?? 0)).toMatchObject({
      defenderSnapshot: { name: "Pyrrel" },
      result: { attackerWon: true },
    });
    expect(await record(ada)).toEqual({ battles: 1, wins: 1, energy: 19 });
    // The defeat shows up in Bob's ranking score below, but not on his pet, which took no part.
    expect(await record(bob)).toEqual({ battles: 0, wins: 0, energy: 20 });
    expect((await ada.listChallenges()).challenges).toMatchObject([{ result: { attackerHits: 3 } }]);
    // Ada is ranked for her win but has published no defender, so she cannot be challenged from
    // the ranking.
    expect((await ada.listBattleRanking()).ranking).toMatchObject([
      { player: { name: "ada" }, wins: 1, battleable: false },
      { player: { name: "bob" }, losses: 1, battleable: true, defenderId: defender?.id },
    ]);
  });

  // The saved state selects area 5 in both rows, and only the unlocks given by the server differ.
  // With 5 areas open the form is allowed, with 1 it is refused, so a client cannot open a world
  // by saving a higher number.
  it.each([
    [5, "Clarionel: Final Superior Mode"],
    [1, "BAD_BATTLE_FORM"],
  ])("are fought in the form of a world that is open up to area %d as %s", async (openAreas, expected) => {
    const adventureId = "quorl-loader-map-4";
    const opened = { questAreaUnlocks: { [adventureId]: openAreas } };
    const [ada, bob] = [
      await player("ada", { rosterId: "wendal", name: "Clarionel", strength: 4, ...opened }),
      await player("bob"),
    ];
    await bob.publishDefender({});
    const { id, state } = await ada.getActivePet();
    const selected = { questAdventureId: adventureId, battleArea: 5, maxPathUnlocked: 5 };
    await ada.savePetState(id, { ...state, ...selected });
    const challenge = ada.createChallenge(idOf(bob), "Clarionel: Final Superior Mode");
    // Turns success into the name of the form and failure into the error code, so that one
    // expectation fits both rows.
    expect(await challenge.then(({ attackerSnapshot }) => attackerSnapshot?.name, errorCode)).toBe(expected);
  });

  // The same pet is fought twice. As a stored defender it has no items, while in an accepted
  // invitation, where Bob takes part himself, it brings its guard patch.
  it("fight without items, which an absent player would never use up", async () => {
    const [ada, bob] = [
      await player("ada"),
      await player("bob", { ...WEAK, battleItemLoadout: ["guard-patch"] }),
    ];
    server.setEconomy(bob, { inventory: { [SKU.BATTLE_ITEM_GUARD]: 1 } });
    await bob.publishDefender({});
    expect((await ada.createChallenge(idOf(bob))).defenderSnapshot?.items).toEqual([]);
    const { id } = await invite(ada, bob);
    await bob.respondBattleInvitation(id, "accept");
    const { challenge } = await ada.markBattleInvitationReady(id);
    expect(challenge?.defenderSnapshot?.items).toEqual(["guard-patch"]);
  });

  it("each pair of players counts once a day for the ranking", async () => {
    const [ada, bob] = [await player("ada", STRONG), await player("bob")];
    for (const client of [ada, bob]) await client.publishDefender({});
    const winsOfAda = async () => (await ada.listBattleRanking()).ranking?.[0]?.wins;
    // Ada wins both battles, once as challenger and once as the one challenged. Two battles still
    // add only one win, so the direction does not matter for the daily limit. After 86,400 seconds
    // the pair counts again.
    const fight = async () => {
      await ada.createChallenge(idOf(bob));
      await bob.createChallenge(idOf(ada));
      return winsOfAda();
    };
    expect([await fight(), await fight()]).toEqual([1, 1]);
    server.pass(86_400);
    expect(await fight()).toBe(2);
  });

  // The `imported` authority makes a pet a keepsake. Ada beats it and pays the energy, but gains
  // no battle, win, ranking place or album entry, so imported pets cannot be used to collect them.
  it("a keepsake's battles count for itself, but not for its opponent or the ranking", async () => {
    const [ada, bob] = [
      await player("ada", STRONG),
      await player("bob", { authority: { imported: true }, ...WEAK }),
    ];
    const { id } = await invite(bob, ada);
    await ada.respondBattleInvitation(id, "accept");
    expect((await bob.markBattleInvitationReady(id)).challenge?.result).toMatchObject({ attackerWon: false });
    expect([await record(ada), await record(bob)]).toEqual([
      { battles: 0, wins: 0, energy: 19 },
      { battles: 1, wins: 0, energy: 19 },
    ]);
    expect((await ada.listBattleRanking()).ranking).toEqual([]);
    expect((await ada.getAlbum("bazok-v1")).earned).toEqual({});
  });

  // Publishing a defender and joining the ladder must refuse the same pets with the same codes.
  it.each<[string, PetSeed, string]>([
    ["a keepsake", { ...WEAK, authority: { imported: true } }, "PET_IMPORTED"],
    ["an egg", {}, "PET_CANNOT_BATTLE"],
  ])("refuses %s, as does the ladder", async (_, seed, code) => {
    const ada = await player("ada", seed);
    expect(await codeOf(ada.publishDefender({}))).toBe(code);
    expect(await codeOf(ada.updateRankedBattleParticipation(true))).toBe(code);
  });
});

describe("the ladder", () => {
  // Joins one player after another because a new place is the highest position plus one. The first
  // seed therefore becomes tamer1 at the top, and the last one stands at the bottom.
  async function ladderOf(...seeds: PetSeed[]): Promise<CloudClient[]> {
    const clients = [];
    for (const [index, seed] of seeds.entries()) {
      const client = await player(`tamer${index + 1}`, seed);
      await client.updateRankedBattleParticipation(true);
      clients.push(client);
    }
    return clients;
  }
  const order = async (client: CloudClient) => namesOf((await client.getRankedBattleState()).ranking);

  it.each([false, true])(
    "takes a form or a fusion from another pet unless it is a keepsake: %s",
    async (imported) => {
      // The second place is needed, since the player at the top has nobody to challenge.
      const [, ada] = (await ladderOf(WEAK, WEAK)) as [CloudClient, CloudClient];
      const authority = { imported };
      const dead = await server.give(ada, { ...STRONG, isDead: true, authority });
      const memory = (await ada.archiveOmbriMemory(dead.id, {})).ombriMemoryInventory?.memories[0];
      const partner = await server.give(ada, { rosterId: "bazok-v2", name: "Heliorax", authority });
      // Given last, so this is the active pet. The memory and the stored partner are only sources
      // for its battle forms.
      const { id } = await server.give(ada, { name: "Torvanax" });
      const refusalOf = (form?: string) =>
        ada.createRankedBattleChallenge(id, form).then(() => null, errorCode);

      // Both forms are tried before the real fusion below: first the archived memory, then the
      // fusion the stored partner would allow.
      const refusals = [await refusalOf(`ombrimemory:${memory?.id}`), await refusalOf("Aurothane")];
      // After this the active pet is itself the fusion. If the partner was a keepsake, the result
      // counts as one too, and even a challenge without a form is refused.
      await ada.completeKinvex(id, { storedPetId: partner.id, targetName: "Aurothane", state: {} });
      const expected = imported
        ? ["BAD_OMBRI_MEMORY", "BAD_BATTLE_FORM", "PET_IMPORTED"]
        : Array(3).fill(null);
      expect([...refusals, await refusalOf()]).toEqual(expected);
    },
  );

  // The fusion happens after the challenge was accepted. A challenger has to fight in person, so
  // the battle is cancelled. A holder's place is still defended by the last snapshot, so Torvanax
  // fights and not the new Aurothane.
  it.each([
    ["challenger", { phase: "cancelled" }],
    ["holder", { phase: "completed", challenge: { defenderSnapshot: { name: "Torvanax" } } }],
  ])("a %s cannot fight as a fusion with a keepsake made since", async (side, expected) => {
    const clients = (await ladderOf({ name: "Torvanax" }, { name: "Torvanax" })) as [
      CloudClient,
      CloudClient,
    ];
    const [top, next] = clients;
    const { id } = await next.createRankedBattleChallenge();
    await top.respondBattleInvitation(id, "accept");

    const fuser = side === "holder" ? top : next;
    const { id: petId } = await fuser.getActivePet();
    const partner = { rosterId: "bazok-v2", name: "Heliorax", authority: { imported: true } };
    const { id: storedPetId } = await server.give(fuser, partner);
    // Giving the partner made it the active pet, so the earlier one has to be activated again
    // before it can fuse.
    await fuser.activatePet(petId);
    await fuser.completeKinvex(petId, { storedPetId, targetName: "Aurothane", state: {} });
    expect(await next.markBattleInvitationReady(id)).toMatchObject(expected);
  });

  it("counts each pair once a day, so that two accounts cannot trade wins", async () => {
    const [top, next] = (await ladderOf(WEAK, STRONG)) as [CloudClient, CloudClient];
    const standings = async () =>
      (await next.getRankedBattleState()).ranking?.map(({ wins, losses }) => [wins, losses]);
    server.pass(60);
    await next.createRankedBattleChallenge();
    // Joining again only replaces the pet and its snapshot. The place and the score stay, as the
    // next expectation shows.
    await next.updateRankedBattleParticipation(true);
    expect(await standings()).toEqual([
      [1, 0],
      [0, 1],
    ]);
    await server.give(next, WEAK);
    // Reading the standing renews the snapshot that holds the place. Without it the strong pet
    // would still defend, and tamer1 could not win the place back.
    await next.getRankedBattleState();
    await server.give(top, STRONG);
    server.pass(60);
    await top.createRankedBattleChallenge();
    // The second battle of the day still swaps the places, but the score of each player stays as
    // it was: tamer1 is first again with no wins and one loss.
    expect(namesOf((await top.getRankedBattleState()).ranking)).toEqual(["tamer1", "tamer2"]);
    expect(await standings()).toEqual([
      [0, 1],
      [1, 0],
    ]);
  });

  it("gives a lone player rank 1 and nobody to challenge", async () => {
    const [ada] = (await ladderOf(WEAK)) as [CloudClient];
    expect(await ada.getRankedBattleState()).toMatchObject({ me: { rank: 1 }, canChallenge: false });
    expect(await codeOf(ada.createRankedBattleChallenge())).toBe("RANKED_AT_TOP");
  });

  // An online opponent is invited first, so there is no challenge in the answer until the
  // requester is ready. The second row shows that a defeat leaves the order alone.
  it.each([
    [
      [WEAK, STRONG],
      ["tamer2", "tamer1"],
    ],
    [
      [STRONG, WEAK],
      ["tamer1", "tamer2"],
    ],
  ])("invites an online opponent and swaps only on a win", async (seeds, expected) => {
    const [top, next] = (await ladderOf(...seeds)) as [CloudClient, CloudClient];
    const { id, challenge } = await next.createRankedBattleChallenge();
    expect(challenge).toBeNull();
    await top.respondBattleInvitation(id, "accept");
    await next.markBattleInvitationReady(id);
    expect(await order(top)).toEqual(expected);
  });

  // In all three cases the first challenge is an invitation, because the opponent is online at
  // that moment. The second is fought against the snapshot, so the opponent's pet and energy stay
  // untouched.
  it.each(["is offline", "declined", "ignored"])("fights at once an opponent who %s", async (reason) => {
    const [top, next] = (await ladderOf(WEAK, STRONG)) as [CloudClient, CloudClient];
    const { id } = await next.createRankedBattleChallenge();
    if (reason === "declined") await top.respondBattleInvitation(id, "decline");
    else server.pass(reason === "ignored" ? 300 : 60);
    // Brings the opponent back online, so that the expired invitation and not absence is the
    // reason for fighting at once.
    if (reason === "ignored") await top.heartbeat();

    expect(await next.createRankedBattleChallenge()).toMatchObject({
      autoAccepted: true,
      phase: "completed",
    });
    expect(await order(next)).toEqual(["tamer2", "tamer1"]);
    expect(await record(top)).toEqual({ battles: 0, wins: 0, energy: 20 });
    // After 60 seconds the first invitation would still be open, so the second challenge has to
    // close it.
    expect((await top.listBattleInvitations()).invitations).not.toContainEqual(
      expect.objectContaining({ status: "pending" }),
    );
  });

  it("a beaten challenger waits five minutes for the rematch", async () => {
    const [top, next] = (await ladderOf(STRONG, WEAK)) as [CloudClient, CloudClient];
    server.pass(60);
    expect((await next.createRankedBattleChallenge()).challenge?.result?.attackerWon).toBe(false);
    const { message } = await next.createRankedBattleChallenge().catch((error) => error);
    // No time has passed since the defeat, so the full 300 seconds remain, which round up to 5
    // minutes. The refused attempt costs nothing: the energy stays at 19.
    expect(message).toBe("Rematch in 5 min");
    expect(await record(next)).toMatchObject({ energy: 19 });
    // At exactly 300 seconds the remaining wait is 0, and only a wait above 0 is refused.
    server.pass(300);
    expect(await next.createRankedBattleChallenge()).toMatchObject({ phase: "completed" });
    expect(await order(top)).toEqual(["tamer1", "tamer2"]);
  });

  it("a beaten player drops one place at most, even if the challenger has left and rejoined", async () => {
    const [top, next] = (await ladderOf(WEAK, STRONG, WEAK, WEAK)) as [CloudClient, CloudClient];
    const { id } = await next.createRankedBattleChallenge();
    await top.respondBattleInvitation(id, "accept");
    // Leaving frees position 2, and rejoining takes the highest position plus one, 4 + 1 = 5. The
    // place above the challenger now belongs to tamer4 and not to tamer1, so the win moves nobody.
    // A plain swap would have thrown tamer1 to the bottom.
    for (const participating of [false, true]) await next.updateRankedBattleParticipation(participating);
    expect((await next.markBattleInvitationReady(id)).challenge?.result?.attackerWon).toBe(true);
    expect(await order(top)).toEqual(["tamer1", "tamer3", "tamer4", "tamer2"]);
  });

  it("two friends cannot keep a challenger out by trading places", async () => {
    const [top, second, next] = (await ladderOf(WEAK, STRONG, STRONG)) as [
      CloudClient,
      CloudClient,
      CloudClient,
    ];
    const { id } = await next.createRankedBattleChallenge();
    await second.respondBattleInvitation(id, "accept");
    // The decline lets tamer2 fight tamer1 at once and move up while the accepted challenge from
    // tamer3 is still waiting.
    await top.respondBattleInvitation((await second.createRankedBattleChallenge()).id, "decline");
    await second.createRankedBattleChallenge();
    expect(await order(next)).toEqual(["tamer2", "tamer1", "tamer3"]);

    // Tamer1 now stands directly above tamer3, so the battle against tamer2 changes no places,
    // whoever wins it.
    await next.markBattleInvitationReady(id);
    expect(await order(next)).toEqual(["tamer2", "tamer1", "tamer3"]);
    // After a battle that moved nobody, the next challenge is fought at once, although tamer1 is
    // online and has not answered tamer3.
    expect(await next.createRankedBattleChallenge()).toMatchObject({ autoAccepted: true });
    expect(await order(next)).toEqual(["tamer2", "tamer3", "tamer1"]);
  });

  /** Pads the stored pet until not even one more character fits. */
  function fillSave(client: CloudClient, petId: number): void {
    let length = 0;
    // Tries the powers of two from large to small and keeps those that fit. With room for 5
    // characters, 4 fits, 4 + 2 does not and 4 + 1 does. The last change that fits stays stored.
    for (let step = 2 ** 20; step >= 1; step /= 2) {
      try {
        server.changePet(client, petId, { zurgoLastEncounterKey: "x".repeat(length + step) });
        length += step;
      } catch (error) {
        // Only the size limit may stop a step. Another error fails the test instead of passing for
        // a full save.
        expect(errorCode(error)).toBe("TOO_LARGE");
      }
    }
  }

  type Dodge = (holder: CloudClient, challenger: CloudClient, petId: number) => unknown;
  // A pair can have only one open invitation, so a casual one sent by the holder could block the
  // challenge. The later dodges would make a casual battle impossible once it has been accepted.
  it.each<[when: "before the challenge" | "after accepting it", what: string, dodge: Dodge]>([
    ["before the challenge", "a casual invitation", (holder, challenger) => invite(holder, challenger)],
    [
      "before the challenge",
      "an accepted casual invitation",
      async (holder, challenger) =>
        challenger.respondBattleInvitation((await invite(holder, challenger)).id, "accept"),
    ],
    ["after accepting it", "a full save", (holder, _, petId) => fillSave(holder, petId)],
    ["after accepting it", "no energy", (holder) => server.setEconomy(holder, { energy: 0 })],
    ["after accepting it", "another pet", (holder) => server.give(holder)],
    ["after accepting it", "no pet", (holder, _, petId) => holder.deletePet(petId)],
    ["after accepting it", "Offline Play", () => lease("tamer1")],
  ])("a holder cannot escape a challenger %s with %s", async (when, _, dodge) => {
    // With 9 battles, one more makes the count two digits long, a character that a full save has
    // no room for.
    const [top, next] = (await ladderOf({ ...WEAK, battles: 9 }, STRONG)) as [CloudClient, CloudClient];
    const { id: petId } = await top.getActivePet();
    if (when === "before the challenge") await dodge(top, next, petId);
    const { id } = await next.createRankedBattleChallenge();
    await top.respondBattleInvitation(id, "accept");
    if (when === "after accepting it") await dodge(top, next, petId);
    // A casual battle would be called off here. A ranked one is completed all the same, and the
    // holder loses the place.
    expect(await next.markBattleInvitationReady(id)).toMatchObject({ phase: "completed", isRanked: true });
    expect(await order(next)).toEqual(["tamer2", "tamer1"]);
  });

  it("has no gaps or doubles after simultaneous challenges and a departure", async () => {
    const seeds = ["Pyrrel", "Moggurn", "Torvane", "Mirehold", "Torvanax", "Aurothane"].map((name) => ({
      name,
    }));
    const clients = await ladderOf(...seeds);
    for (let round = 0; round < 3; round += 1) {
      server.pass(60);
      // Players with odd and even indexes take turns by round, so neighbours on the ladder can
      // challenge and be challenged at the same time.
      const challengers = clients.filter((_, index) => (index + round) % 2 === 1);
      // Some challenges may be refused, for example at the top or during a rematch wait, and that
      // must not end the round.
      await Promise.allSettled(challengers.map((client) => client.createRankedBattleChallenge()));
    }
    const { ranking = [] } = (await clients[2]?.updateRankedBattleParticipation(false)) ?? {};
    // Ranks are counted from the rows up to a position, so the gap left by tamer3 does not show.
    expect(ranking.map(({ rank }) => rank)).toEqual([1, 2, 3, 4, 5]);
    // Makes sure that the battles moved somebody. With an unchanged order the other checks would
    // prove little.
    expect(namesOf(ranking)).not.toEqual(namesOf(ranking).toSorted());
    expect(namesOf(ranking).toSorted()).toEqual(["tamer1", "tamer2", "tamer4", "tamer5", "tamer6"]);
  });

  it("lists the top twenty and the places just above the player", async () => {
    const clients = await ladderOf(...Array.from({ length: 26 }, () => WEAK));
    const { ranking = [], nextOpponent } = (await clients[25]?.getRankedBattleState()) ?? {};
    // Rank 26 is listed with the three places above it, 23 to 25, after the top twenty. Ranks 21
    // and 22 are left out.
    expect(ranking.slice(18).map(({ rank }) => rank)).toEqual([19, 20, 23, 24, 25, 26]);
    expect(nextOpponent).toMatchObject({ rank: 25, player: { name: "tamer25" } });
  });
});
