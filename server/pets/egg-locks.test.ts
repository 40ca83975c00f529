/*
 * Runs the egg unlock rules end to end against one test server. Each test makes its own player,
 * gives that player pets or album entries through the server helpers, and then tries to hatch an
 * egg or record an unlock. A refusal is read with rejectionOf and mostly compared with LOCKED,
 * while a success is checked on the state of the new pet. The server lives for the whole run, so
 * tests are kept apart by their player names alone.
 */
import { afterAll, expect, it } from "vitest";
import { eggUnlockMarker } from "../../src/core/eggs/egg-options";
import { buildInitialSave, type EggChoice } from "../../src/core/saving/initial-save";
import { canonicalRosters } from "../../src/data/built-in/canonical-rosters";
import { encounteredMarker } from "../../src/events/scenes/discoveries";
import type { PetSeed } from "../seeding";
import { rejectionOf, testServer } from "../testing";

const server = testServer();
afterAll(server.close);

const LOCKED = { status: 409, code: "EGG_LOCKED" };
/**
 * Counts across all tests, so that what one player has earned cannot open an egg for another.
 */
let players = 0;

async function player() {
  players += 1;
  const client = await server.player(`player${players}`);
  // Hands back the promise without awaiting it, so a test can pass a refusal to rejectionOf or
  // await the hatched pet.
  const hatch = (rosterId: string, choice: EggChoice = {}) =>
    server.hatch(client, buildInitialSave(canonicalRosters, rosterId, choice, server.now()));
  return { client, hatch };
}

it.each<[string, string, EggChoice, PetSeed]>([
  ["wins", "fandu20-fula", {}, { wins: 50 }],
  ["wins, asked for through another roster", "bazok-v1", { eggRosterId: "fandu20-fula" }, { wins: 50 }],
  ["a quest", "qua20-fotu", {}, { questAdventureProgress: { "quac-the-net": [9, 9, 9, 9, 9, 9] } }],
  [
    "a story",
    "alien-crossover",
    { eggSpecies: "Hollix" },
    { rosterId: "alien-crossover", questStoryUnlocks: { "alien-crossover": ["origin:hollix"] } },
  ],
])(
  "an egg that needs %s hatches once a pet that was not uploaded has earned it",
  async (_, rosterId, choice, earned) => {
    const { client, hatch } = await player();
    // The same merits come twice: first on a pet marked as imported, which must not count, then on
    // one without the mark.
    await server.give(client, { ...earned, authority: { imported: true } });
    expect(await rejectionOf(hatch(rosterId, choice))).toEqual(LOCKED);
    await server.give(client, earned);
    // Gives a further plain pet last, so the merits have to be found among several pets and not
    // just on the latest.
    await server.give(client);
    expect((await hatch(rosterId, choice)).state).toMatchObject({ rosterId, stage: 0 });
  },
);

it("counts the species in all albums of the egg's device, and in no others", async () => {
  const { client, hatch } = await player();
  // Four species in bazok-v1 are one short. A fifth in quac-bvn changes nothing, while a fifth in
  // bazok-v2 opens the egg, because deviceOf gathers the rosters of one device.
  for (const name of ["A", "B", "C", "D"]) server.earnSpecies(client, "bazok-v1", name);
  server.earnSpecies(client, "quac-bvn", "E");
  expect(await rejectionOf(hatch("fandu20-foma"))).toEqual(LOCKED);
  server.earnSpecies(client, "bazok-v2", "E");
  expect((await hatch("fandu20-foma")).state).toMatchObject({ name: "Foma Egg" });
});

it("counts a species that a pet has met in battle, but not one that only the page has reported", async () => {
  const { client, hatch } = await player();
  const { id: petId } = await server.give(client, { name: "Torvanax" });
  for (const name of ["Tuffip", "Torvane", "Pyrrel"]) {
    // Sends both the plain name and its encounter marker. If these three counted, they would make
    // five together with the two earned below, the number that opened this egg in the test above.
    for (const entry of [name, encounteredMarker(name)]) await client.unlockAlbumSpecies("bazok-v1", entry);
  }
  // The battles below are against three species of the egg's device.
  for (const name of ["Fimmo", "Moggurn"]) server.earnSpecies(client, "bazok-v1", name);
  expect(await rejectionOf(hatch("fandu20-foma"))).toEqual(LOCKED);
  const adventure = { petId, adventureId: "bazok-zabro-island" };
  for (let encounterIndex = 0; encounterIndex < 4; encounterIndex += 1) {
    await client.startQuestBattle({ ...adventure, areaIndex: 1, encounterIndex });
  }
  await client.startQuestBattle({ ...adventure, areaIndex: 2, encounterIndex: 0 });
  // Two earned species and three met in battle now make five.
  expect((await hatch("fandu20-foma")).state).toMatchObject({ name: "Foma Egg" });
});

it("records an unlock only when it is earned, and keeps it after the pet has gone", async () => {
  const { client, hatch } = await player();
  const record = () => client.unlockAlbumSpecies("fandu20-fula", eggUnlockMarker("fandu20-fula"));
  // Goes through checkAlbumEntry: the marker opens the egg by itself later, so recording it asks
  // for the same proof as hatching.
  expect(await rejectionOf(record())).toEqual(LOCKED);
  const { id } = await server.give(client, { wins: 50 });
  await record();
  // With the pet its 50 wins are gone too, so the hatch below can only succeed through the
  // recorded marker.
  await client.deletePet(id);
  expect((await hatch("fandu20-fula")).state).toMatchObject({ name: "Fula Egg" });
});

it("refuses an egg under the rules of another device", async () => {
  const { hatch } = await player();
  // Asks for an egg of bazok-v1 under the roster zurgo. An egg is offered only to member rosters
  // of its own device.
  expect(await rejectionOf(hatch("zurgo", { eggRosterId: "bazok-v1" }))).toMatchObject({ status: 409 });
});

it("takes the egg's route from its species", async () => {
  const { hatch } = await player();
  // The request names the route vantor, but the stored route is the one that belongs to the egg
  // the server has found by species.
  const { state } = await hatch("wendal", { eggRouteId: "vantor" });
  expect(state).toMatchObject({ wendalEggRoute: "quorl-heart", wendalUnlockedEggs: ["quorl-heart"] });
});

it.each<[string, PetSeed, boolean]>([
  ["Hollix", { rosterId: "alien-crossover" }, false],
  ["Vantor Bovella", { rosterId: "wendal" }, false],
  ["Vantor Bovella", { rosterId: "wendal", wendalUnlockedEggs: ["vantor"] }, true],
])("a rebirth as %s from %o is allowed: %s", async (name, seed, isAllowed) => {
  const { client } = await player();
  const { id, state } = await server.give(client, { ...seed, isDead: true });
  // A refused rebirth rejects. The error is dropped here because the name stored afterwards tells
  // the outcome in both cases.
  await client.savePetState(id, { ...state, name }, { rebirth: true }).catch(() => null);
  expect((await client.getActivePet()).state.name).toBe(isAllowed ? name : state.name);
});
