/*
 * Each player is a headless page with its own client, pet and battle code, and all pages of a test
 * talk to one server whose clock the test moves. No timer ever runs a poll: the pages only record
 * the delay they asked for, and a test polls by calling sync. An input performs an action on the
 * pet, starts the pending online action and waits for the network to fall quiet. Responses can be
 * held back or rewritten per page to play out slow servers and older protocols.
 */
import { afterEach, beforeAll, beforeEach, expect, it, vi } from "vitest";
import type { PetSeed } from "../../../server/seeding";
import { testServer } from "../../../server/testing";
import { createOnlineBattles } from "../../cloud/battles/online-battles";
import { gamePage } from "../../cloud/page-testing";
import {
  openInviteList,
  openRankedList,
  queueOnlineAction,
  requestOnlineActionWithForm,
} from "../../core/battles/online-menus";
import { loadRosterCatalogue } from "../../core/catalogue/roster-catalogue";
import type { VPet } from "../../core/vpet";
import type { RosterRecord } from "../../data/rosters";

/** Integration tests: online battles on headless pages, against the real server. */

let rosters: readonly RosterRecord[];
let server: ReturnType<typeof testServer>;
/**
 * Counts the requests of all pages together, so settled waits for every player and not just for
 * the one that acted.
 */
let requests = 0;

beforeAll(async () => {
  ({ rosters } = await loadRosterCatalogue({ logger: console }));
});
beforeEach(() => {
  server = testServer();
});
afterEach(async () => {
  // Requests still under way would otherwise reach a server that is already closed.
  await settled();
  server.close();
});

/** Waits until no request is in flight and none follows. */
async function settled(): Promise<void> {
  // Each pass gives the event loop one turn. Three turns in a row without a request end the wait,
  // and a request seen in between sets quiet back to 0, because a response often triggers the next
  // request.
  for (let quiet = 0; quiet < 3; quiet = requests === 0 ? quiet + 1 : 0) await new Promise(setImmediate);
}

/**
 * Registers an account, gives it a pet on the server and loads that pet into the page, in this
 * order, since each step needs the one before it. The returned object drives the page and exposes
 * what it sent, showed and scheduled.
 */
async function player(name: string, seed: PetSeed = { name: "Torvane" }) {
  const sent: string[] = [];
  /** While set, responses to requests other than saves and reads wait for it. */
  const network = { slowPosts: null as Promise<void> | null, rewrite: (text: string) => text };
  const page = gamePage({
    rosters,
    now: server.now,
    async fetch(path, init) {
      sent.push(
        `${init?.method ?? "GET"} ${path} ${init?.method === "POST" ? (init.body ?? "") : ""}`.trim(),
      );
      requests += 1;
      const response = await server.request(String(path), init);
      const text = network.rewrite(await response.text());
      // Lowered before the hold below. A held response therefore does not count as in flight, and
      // settled can return while the page is still waiting for its answer. By then the server has
      // already carried out the request.
      requests -= 1;
      if (init?.method === "POST") await network.slowPosts;
      // The body is null when there is no text, because a status such as 204 does not allow a
      // body, not even an empty one.
      return new Response(text || null, response);
    },
  });
  await page.cloudClient.register(name, `${name}@example.org`, "correct horse");
  await server.give(page.cloudClient, seed);
  await page.hydrateCloudSave();
  await page.loadGame();

  const notices: string[] = [];
  const pollDelays: number[] = [];
  function after(ms: number): () => void {
    // The callback is dropped, so only the requested delay is left to check.
    pollDelays.push(ms);
    return () => {};
  }
  // Every call builds new battle code around the same page and pet, so what a reopened page knows
  // comes from the pet and the server, not from the earlier watcher.
  const open = () =>
    createOnlineBattles({
      ...page,
      services: page,
      economy: { loadEconomy: async () => {}, syncEconomy: async () => {} },
      getPlayerTamer: () => null,
      focusGame() {},
      openLowEnergyPopup: () => notices.push("low energy"),
      showNotice: (text) => notices.push(text),
      scheduler: { after, whenIdle() {} },
      now: server.now,
      serverAheadMs: () => 0,
      monotonicNow: server.now,
      random: Math.random,
      logger: { warn: vi.fn(), error: console.error },
    });
  const online = open();
  const pet = () => page.state.pet as VPet;
  return {
    id: Number(page.cloudClient.userId),
    cloudClient: page.cloudClient,
    online,
    /** The online battles of a reloaded page. */
    reopen: open,
    pet,
    notices,
    pollDelays,
    network,
    sent: (pattern: RegExp) => sent.filter((request) => pattern.test(request)),
    /** Returns a function that lets the held responses through. */
    slowDown() {
      let release = () => {};
      // The executor runs at once, so release is already the real resolver when slowDown returns.
      // After the release the resolved promise stays in place, and later POST responses pass
      // without delay.
      network.slowPosts = new Promise((resolve) => {
        release = resolve;
      });
      return () => {
        release();
        return settled();
      };
    },
    async input(action: (pet: VPet) => unknown): Promise<void> {
      action(pet());
      // Not awaited, because with held responses it may not finish until the test releases them,
      // which happens only after this input returns.
      void online.runPendingOnlineAction();
      await settled();
    },
    sync: () => online.watcher.refresh().then(settled),
  };
}

type Player = Awaited<ReturnType<typeof player>>;
const pressB = (pet: VPet) => pet.handleButtonB();
const pressC = (pet: VPet) => pet.handleButtonC();
/**
 * Queues the action directly on the pet, without going through the popout or its buttons.
 */
const accept = (invitationId: number | string) => (pet: VPet) =>
  queueOnlineAction(pet, { type: "accept-invite", invitationId });

async function pair(): Promise<[Player, Player]> {
  // The players register one after the other, so ada gets user id 1 and bob 2. The recipient id
  // "2" expected below depends on this order.
  return [await player("ada"), await player("bob", { name: "Pyrrel" })];
}

it("sends one invitation for two presses on a slow server, and keeps it", async () => {
  const [ada] = await pair();
  await ada.input(openInviteList);
  const release = ada.slowDown();
  await ada.input(pressB);
  // The first invitation exists on the server, but its answer is held, so this press comes while
  // the page is still waiting. Only one POST may go out.
  await ada.input(pressB);
  await release();
  expect(ada.sent(/^POST \/api\/battle/)).toEqual(['POST /api/battle/invitations {"recipientUserId":"2"}']);

  // With the answer in, another press must leave the invitation pending rather than cancel it or
  // send a second one.
  await ada.input(pressB);
  expect(ada.pet().onlineBattle).toMatchObject({ status: "INVITE PENDING", loading: false });
});

it("cancels exactly the invitation that was in flight when the list was left", async () => {
  const [ada, bob] = await pair();
  await ada.input(openInviteList);
  const release = ada.slowDown();
  await ada.input(pressB);
  // The list is left before the page has received the id of its invitation. The cancel for
  // invitation 1 can therefore only follow once the response is released.
  await ada.input(pressC);
  await release();
  expect(ada.sent(/respond/)).toEqual(['POST /api/battle/invitations/1/respond {"action":"cancel"}']);
  await bob.sync();
  expect(bob.pet().liveInvitePopout).toBeNull();
});

it("does not save for a search", async () => {
  const [ada] = await pair();
  await ada.input(openInviteList);
  await ada.input((pet) =>
    queueOnlineAction(Object.assign(pet, { _needsSave: false }), { type: "refresh-invite", isSearch: true }),
  );
  // The counts cover everything since the page was created. Opening the list and searching each
  // ask for battle targets, which makes 2, while the state has been saved just once.
  expect([ada.sent(/^PATCH .*state/).length, ada.sent(/battle-targets/).length]).toEqual([1, 2]);
});

it("plays an accepted invitation once on each page, each with its own pet on the player's side", async () => {
  const [ada, bob] = await pair();
  const { id } = await ada.cloudClient.createBattleInvitation(bob.id);
  await bob.sync();
  expect(bob.pet().liveInvitePopout).toMatchObject({ invitation: { requester: { name: "ada" } } });
  await bob.input(accept(id));
  expect([bob.pet().liveInvitePopout, bob.notices]).toEqual([null, ["WAITING FOR RIVAL"]]);
  // The requester has to learn of the acceptance first; bob, who is waiting for his rival, can
  // start on the sync after that.
  await ada.sync();
  await bob.sync();

  const battle = {
    screen: "BATTLE",
    battles: 1,
    battleBannerHold: false,
    onlineBattleState: { battleType: "casual" },
  };
  expect(ada.pet()).toMatchObject({ ...battle, battlePlayerSide: "attacker", opponent: { name: "Pyrrel" } });
  expect(bob.pet()).toMatchObject({ ...battle, battlePlayerSide: "defender", opponent: { name: "Torvane" } });
  // Both pages must arrive at the same outcome, although each shows its own pet on the player's
  // side.
  expect(bob.pet().battleStrategicResult).toEqual(ada.pet().battleStrategicResult);
  // Runs the battle to its end in game time. The battle count was already 1 at the start and must
  // not rise again when it finishes.
  while (bob.pet().screen === "BATTLE") bob.pet().update(5);
  expect(bob.pet()).toMatchObject({ battles: 1, onlineBattleState: null });

  bob.pet()._lastBattleEndedAtMs = 0;
  const reloaded = bob.reopen();
  // The new watcher has no memory of the battle, yet a refresh must leave the pet on its normal
  // screen.
  await reloaded.watcher.refresh();
  expect(bob.pet().screen).toBe("GAME");
  const { invitations } = await reloaded.watcher.loadInvitationSnapshot();
  // Asking for the battle directly does replay it, and the count stays at 1, so a replay is not
  // counted as another battle.
  await Promise.all(invitations.map(reloaded.battles.play));
  expect(bob.pet()).toMatchObject({ screen: "BATTLE", battles: 1, battlePlayerSnapshot: { name: "Pyrrel" } });
});

it("accepts in the form that the player chooses, and charges for it", async () => {
  const ada = await player("ada");
  const bob = await player("bob", { rosterId: "wendal", name: "Crestel", wendalFriends: ["Drumbler"] });
  const { id } = await ada.cloudClient.createBattleInvitation(bob.id);
  // A pet with several forms must not accept at once: the action waits on the form screen until
  // the two presses below have made the choice.
  await bob.input((pet) => requestOnlineActionWithForm(pet, { type: "accept-invite", invitationId: id }));
  await bob.sync();
  expect(bob.pet()).toMatchObject({ screen: "WENDAL_FORM_SELECT", liveInvitePopout: null });
  await bob.input((pet) => pet.handleButtonA());
  await bob.input(pressB);
  await ada.sync();
  await bob.sync();

  expect([ada.pet().opponent?.name, bob.pet().name]).toEqual(["Crestel X2", "Crestel X2"]);
  // The chosen form is used for the battle only. The saved pet is still named Crestel, while the
  // used form is recorded and the energy is down to 18.
  expect((await bob.cloudClient.getActivePet()).state).toMatchObject({
    name: "Crestel",
    energy: 18,
    wendalUsedForms: ["Crestel X2"],
  });
});

it("holds the banner of a first-protocol invitation for the handshake", async () => {
  const [ada, bob] = await pair();
  // Only what ada's page reads is changed, so the server and bob go on with protocol 2.
  ada.network.rewrite = (text) => text.replaceAll('"protocolVersion":2', '"protocolVersion":1');
  await bob.input(accept((await ada.cloudClient.createBattleInvitation(bob.id)).id));
  await ada.sync();
  expect(ada.pet()).toMatchObject({ battleBannerHold: true, onlineBattleHandshake: { status: "synced" } });
});

it("polls quickly only while an invitation is open", async () => {
  const [ada, bob] = await pair();
  // Busy, so that no battle starts.
  bob.pet().screen = "PLAY";
  // Several rounds show that finished invitations do not keep the quick polling alive. In each
  // round the delay goes from 12,000 ms for an open invitation to 2000 ms after accepting, and
  // with nothing open it ends at 60,000 ms.
  for (let round = 0; round < 4; round += 1) {
    const { id } = await ada.cloudClient.createBattleInvitation(bob.id);
    await bob.sync();
    expect(bob.pollDelays.at(-1)).toBe(12_000);
    await bob.online.watcher.respond(id, "accept").then(settled);
    expect(bob.pollDelays.at(-1)).toBe(2000);
    await ada.cloudClient.markBattleInvitationReady(id);
  }
  await bob.sync();
  expect(bob.pollDelays.at(-1)).toBe(60_000);
});

it("does not start a battle that is older than the page", async () => {
  const [ada, bob] = await pair();
  await bob.input(accept((await ada.cloudClient.createBattleInvitation(bob.id)).id));
  await ada.sync();
  // The clock moves between the acceptance and the reopening, so the new page starts later than
  // the battle it finds.
  server.pass(6);
  await bob.reopen().watcher.refresh();
  expect(bob.pet().screen).toBe("GAME");
});

it("plays a decided ranked battle after a newer action, and leaves the absent opponent alone", async () => {
  const [ada, bob] = await pair();
  // Bob joins first and so stands above ada on the ladder, which makes him the opponent she can
  // challenge.
  for (const { cloudClient } of [bob, ada]) await cloudClient.updateRankedBattleParticipation(true);
  server.pass(60);
  await ada.input((pet) => openRankedList(Object.assign(pet, { screen: "ONLINE_RANKED_LIST" })));
  expect(ada.pet().onlineBattle).toMatchObject({ selection: 1, status: "UPDATED" });
  const release = ada.slowDown();
  await ada.input(pressB);
  // Opening another list is the newer action. The server has already decided the challenge, so its
  // result must still be played when the held answer arrives.
  await ada.input(openInviteList);
  await release();
  expect(ada.pet()).toMatchObject({ screen: "BATTLE", battleBackground: "common/RankedBattle.png" });
  // Bob was challenged without being there, and a sync must not pull him into the battle.
  await bob.sync();
  expect(bob.pet().screen).toBe("GAME");
});

it("updates an open ladder after a battle that the player did not see", async () => {
  const [ada, bob] = await pair();
  for (const { cloudClient } of [bob, ada]) await cloudClient.updateRankedBattleParticipation(true);
  await bob.input((pet) => openRankedList(Object.assign(pet, { screen: "ONLINE_RANKED_LIST" })));
  expect(bob.pet().onlineBattle?.rankedState?.me).toMatchObject({ rank: 1, losses: 0 });
  server.pass(60);
  await ada.cloudClient.createRankedBattleChallenge(null);
  await bob.sync();
  // An input that does nothing still starts the pending action, so a reload left on the pet by the
  // sync can run before the check.
  await bob.input(() => {});
  expect(bob.pet()).toMatchObject({
    screen: "ONLINE_RANKED_LIST",
    onlineBattle: { loading: false, rankedState: { me: { rank: 2, losses: 1 } } },
  });
});

it("shows why an action failed", async () => {
  const [ada, bob] = await pair();
  const { id } = await ada.cloudClient.createBattleInvitation(bob.id);
  // Enough time passes for the invitation to lapse on the server while bob still tries to accept
  // it.
  server.pass(300);
  await bob.input(accept(id));
  expect(bob.notices).toEqual(["INVITE EXPIRED"]);

  await ada.input(openInviteList);
  // The energy is taken away after the list was opened, so the refusal reaches both the open list
  // and the low energy popup.
  server.setEconomy(ada.cloudClient, { energy: 0 });
  await ada.input(pressB);
  expect([ada.pet().onlineBattle?.error, ada.notices]).toEqual(["NOT ENOUGH ENERGY", ["low energy"]]);
});
