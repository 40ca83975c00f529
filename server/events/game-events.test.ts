/*
 * Tests account-changing events from the client's side against a test server, with four events of
 * its own added to the built-in content. Each test gets a new server, player and pet, and most go
 * through `start`, which authorizes an event and returns helpers to make its call and end the run.
 * The last test instead runs an event in a whole game page whose requests go to the same server.
 */
import { afterAll, afterEach, beforeAll, beforeEach, expect, it, vi } from "vitest";
import type { CloudClient } from "../../src/cloud/client/cloud-client";
import { gamePage } from "../../src/cloud/page-testing";
import { installEventHooks } from "../../src/cloud/pets/event-hooks";
import { buildRosterCatalog } from "../../src/core/catalogue/roster-catalogue";
import { startGameEvent, updateGameEventRuntime } from "../../src/core/game-events/event-engine";
import { canonicalRosters } from "../../src/data/built-in/canonical-rosters";
import { SKU } from "../../src/data/economy";
import type { GameEventDefinition } from "../../src/data/events";
import { BUILT_IN_CONTENT } from "../../src/events/built-in/built-in-content";
import { PASSWORD, rejectionOf, testServer } from "../testing";

/**
 * The first three events share this call and differ in how often they may occur, so the Bits show
 * how many times it was really made.
 */
const pay = { type: "call", id: "pay", name: "economy.grantBits", args: { amount: 100 } };
/**
 * One event limited per account, one per life of a pet, one by a cooldown alone, and one with a
 * condition and three calls that depend on the server.
 */
const EVENTS: GameEventDefinition[] = [
  { id: "gift", occurrence: { scope: "account" }, commands: [pay] },
  { id: "birthday", occurrence: { scope: "generation" }, commands: [pay] },
  { id: "pocket-money", occurrence: { scope: "unlimited", cooldownSeconds: 60 }, commands: [pay] },
  {
    id: "trade",
    activation: {
      listen: "manual",
      when: { call: "storage.count", args: { species: "Tuffip" }, op: "gte", value: 1 },
    },
    commands: [
      { type: "call", id: "give", name: "storage.consumeSpecies", args: { species: "Tuffip" } },
      { type: "call", id: "tire", name: "economy.spendEnergy", args: { amount: 2 } },
      { type: "call", id: "get", name: "inventory.grantItem", args: { sku: "battery", quantity: 3 } },
    ],
  },
];

// No built-in event has a call with server authority.
const content = BUILT_IN_CONTENT as (typeof BUILT_IN_CONTENT)[number][];
// The list belongs to the imported module, so the entry is taken off again after the tests.
beforeAll(() => void content.push(() => ({ events: EVENTS })));
afterAll(() => void content.pop());

let server: ReturnType<typeof testServer>;
let client: CloudClient;
/**
 * `start` reads this when it is called, so a test can assign another pet to it and go on.
 */
let subjectPetId: number;

beforeEach(async () => {
  server = testServer();
  client = await server.player("ada");
  subjectPetId = (await server.give(client)).id;
});
afterEach(() => server.close());

async function start(eventId: string) {
  const { instance } = await client.authorizeGameEvent({ eventId, subjectPetId, returnScreen: "GAME" });
  const run = { eventId, subjectPetId, instanceId: instance?.instanceId ?? "" };
  return {
    ...run,
    // Sends an amount far above the defined 100, so that a server that used the client's arguments
    // would be noticed.
    call: (commandId = "pay", caller = client) =>
      caller.executeGameEventCall({
        ...run,
        commandId,
        callName: "economy.grantBits",
        args: { amount: 999_999 },
      }),
    end: (status: "completed" | "cancelled") => client.completeGameEvent({ ...run, status }),
  };
}

it("makes a call once, with the arguments of its own definition", async () => {
  const run = await start("gift");
  await run.call();
  // The run is still open, so starting again resumes it.
  expect((await start("gift")).instanceId).toBe(run.instanceId);
  // The second call returns the stored result: the account has 100 Bits and not 200.
  expect(await run.call()).toMatchObject({ result: { amount: 100 }, economy: { bits: 100 } });
  expect(await rejectionOf(run.call("other"))).toEqual({ status: 404, code: "UNKNOWN_EVENT_CALL" });
  // Another account cannot use the run, even with the right ids.
  expect(await rejectionOf(run.call("pay", await server.player("eve")))).toMatchObject({ status: 404 });
  expect(await run.end("completed")).toMatchObject({ eventProgress: { completions: { gift: { runs: 1 } } } });
});

it("a cancelled run uses up the event only if it has made a call", async () => {
  const unused = await start("gift");
  await unused.end("cancelled");
  // A run cancelled before any call is deleted, so its id is no longer known.
  expect(await rejectionOf(unused.call())).toMatchObject({ code: "UNKNOWN_EVENT_INSTANCE" });
  const paid = await start("gift");
  await paid.call();
  await paid.end("cancelled");
  // A different pet does not help, as the event's limit covers the account.
  subjectPetId = (await server.give(client)).id;
  expect(await rejectionOf(start("gift"))).toMatchObject({ code: "EVENT_ALREADY_COMPLETED" });
});

it("a generation is the server's own count, and its runs go with the pet", async () => {
  const first = await start("birthday");
  await first.call();
  const { state } = await client.getActivePet();
  // The save claims a new generation, yet the same open run comes back, because the server goes by
  // the life in its own authority record.
  const gameEventState = { ...state.gameEventState!, generationId: "next" };
  await client.savePetState(subjectPetId, { ...state, gameEventState });
  expect((await start("birthday")).instanceId).toBe(first.instanceId);
  await first.end("completed");
  expect(await rejectionOf(start("birthday"))).toMatchObject({ code: "EVENT_ALREADY_COMPLETED" });

  server.changePet(client, subjectPetId, { authority: { life: 1 } });
  // In life 1 the completed run of life 0 no longer counts, and adding the new run deletes the old
  // row, which leaves one.
  await start("birthday");
  const runs = () => server.database().all("SELECT * FROM event_runs");
  expect(runs()).toHaveLength(1);
  await client.deletePet(subjectPetId);
  expect(runs()).toEqual([]);
});

it("repeats an event after its cooldown", async () => {
  // The second round can start only once the cooldown is over, and its total of 200 shows that a
  // new run pays again.
  for (const bits of [100, 200]) {
    const run = await start("pocket-money");
    expect(await run.call()).toMatchObject({ economy: { bits } });
    await run.end("completed");
    expect(await rejectionOf(start("pocket-money"))).toMatchObject({ code: "EVENT_ALREADY_COMPLETED" });
    server.pass(60);
  }
});

it("refuses an unknown event and one whose conditions are not met", async () => {
  expect(await rejectionOf(start("nothing"))).toMatchObject({ code: "UNKNOWN_EVENT" });
  expect(await rejectionOf(start("trade"))).toMatchObject({ code: "EVENT_CONDITIONS_NOT_MET" });
});

it("a pet's event sees the storage and runs its calls through the server", async () => {
  const stored = await server.give(client, { name: "Tuffip" });
  // The active pet is left out of storage, so the subject has to be the active one for the Tuffip
  // to count as stored.
  await client.activatePet(subjectPetId);
  const { rosters } = buildRosterCatalog({ canonicalRosters, legacyRosters: [] });
  const page = gamePage({
    rosters,
    now: server.now,
    // The page's requests go straight into the test server, without a network.
    fetch: async (path, init) => server.request(String(path), init),
  });
  await page.cloudClient.login("ada", PASSWORD);
  await page.hydrateCloudSave();
  await Promise.all([page.loadGame(), page.petStorage.list()]);
  const pet = page.state.pet!;
  const applyEconomy = vi.fn();
  const completed = vi.spyOn(page.cloudClient, "completeGameEvent");
  installEventHooks(pet, { ...page, ...page.session, storedPets: page.petStorage.storedPets, applyEconomy });

  expect(pet.getEventSelectionOptions?.("storage", { type: "storage.select" })).toEqual([
    { id: String(stored.id), value: stored.id, label: "Tuffip" },
  ]);
  // Names match whatever their case or hyphens, and a stage may be given as text. The last two
  // queries fit no stored pet.
  const queries = [
    "tuf-fip",
    { name: "Tuffip", stage: String(stored.state.stage) },
    { stage: 0 },
    { rosterId: "other" },
  ];
  expect(queries.map((query) => pet.countEventStorageSpecies?.(query))).toEqual([1, 1, 0, 0]);

  startGameEvent(pet, "trade");
  // Each poll also moves the event on, because the update is part of the condition. Waiting for
  // the completion request to succeed makes sure the calls before it have been answered.
  await vi.waitUntil(
    () => updateGameEventRuntime(pet) && completed.mock.settledResults[0]?.type === "fulfilled",
  );
  // Energy falls from 20 to 18 by the event's second call, and the third brings the batteries.
  expect(applyEconomy.mock.lastCall?.[0].economy).toMatchObject({
    energy: 18,
    inventory: { [SKU.BATTERY]: 3 },
  });
  // The Tuffip has been consumed on the server, and one pet remains.
  expect(await page.petStorage.list()).toHaveLength(1);
});
