/*
 * Raises pets through named forms against a test server and compares the page's pet with the
 * stored one each time a form is reached. newPlayer registers a player on a headless game and adds
 * raise, hatch and fuse, which carry those comparisons. The server and the list of refusals are
 * replaced before each test, while time, random numbers and ids come from controlled sources, so
 * that a life unfolds the same way on each run.
 */
import { afterEach, beforeAll, beforeEach, expect, it, vi } from "vitest";
import { PASSWORD, testServer } from "../../server/testing";
import { loadRosterCatalogue } from "../core/catalogue/roster-catalogue";
import { earnedLibrarySlots } from "../core/evolution/unlocks";
import { PROGRESSION_COUNTERS } from "../core/queues/progression-counters";
import { buildInitialSave } from "../core/saving/initial-save";
import type { EvolutionMode } from "../data/pet-fields";
import type { RosterRecord } from "../data/rosters";
import { mulberry32 } from "../shared/random";
import { headlessGame, settled } from "./testing/headless-game";
import { createPlayer } from "./testing/player";

/** Whole lives, played on a headless page against the real server. */

vi.setConfig({ testTimeout: 180_000 });

/**
 * The page and the server must agree on these after each form. A difference in a field that is not
 * listed here goes unnoticed by that comparison.
 */
const SHARED_FIELDS = [
  ...PROGRESSION_COUNTERS,
  ...(["name", "stage", "hunger", "strength", "weight", "energy", "questAdventureProgress"] as const),
  ...(["gilovLevel", "gilovExperience", "zurgoKelsitePoints", "wendalFriends"] as const),
];

let rosters: readonly RosterRecord[];
let server: ReturnType<typeof testServer>;
/** Every request that the server refused. An honest player meets none. */
let refusals: string[];

beforeAll(async () => {
  ({ rosters } = await loadRosterCatalogue({ logger: console }));
});
// The server has to exist before Date.now is mocked, because the mock is the server's own clock.
// Page code then measures time as the server does.
beforeEach(() => {
  server = testServer();
  refusals = [];
  let ids = 0;
  vi.spyOn(Date, "now").mockImplementation(server.now);
  vi.spyOn(Math, "random").mockImplementation(mulberry32(1));
  // The draws of a care action are seeded by its id.
  vi.spyOn(crypto, "randomUUID").mockImplementation(() => `0-0-0-0-${++ids}`);
});
// The waiting comes first: work still under way after the next two steps would meet a closed
// server, the real clock and real random numbers.
afterEach(async () => {
  await settled();
  server.close();
  vi.restoreAllMocks();
});

async function newPlayer(mode: EvolutionMode) {
  const game = headlessGame({
    server,
    rosters,
    async intercept({ path }, send) {
      const response = await send();
      // A response body can be read only once, so the text comes from a clone and the game can
      // still read the response itself.
      if (!response.ok) refusals.push(`${path} ${await response.clone().text()}`);
      return response;
    },
  });
  const { pet, cloudClient } = game;
  const player = createPlayer(game);
  await cloudClient.register("ada", "ada@example.org", PASSWORD);
  await game.settings.persist(mode);

  async function expectAgreement(): Promise<void> {
    const sharedOf = (record: object) =>
      Object.fromEntries(SHARED_FIELDS.map((field) => [field, Reflect.get(record, field)]));
    // Taken before saving, so that it holds what the player saw even if the save changes the pet.
    // The clone is deep because questAdventureProgress is an object that could be changed in
    // place.
    const shown = structuredClone(sharedOf(pet()));
    await game.ensureSaved();
    expect(sharedOf(await game.stored())).toEqual(shown);
    expect((await cloudClient.getEconomy()).economy).toMatchObject({ bits: game.economy.economy().bits });
    // splice returns the refusals and empties the list, so each check covers just the requests
    // since the one before.
    expect(refusals.splice(0)).toEqual([]);
  }

  // Takes forms joined by " > " and reaches them in order. "Sipsy > Noodlisk" means two calls of
  // the player's own raise, each followed by a check of the name and of the stored pet.
  async function raise(path: string): Promise<void> {
    for (const name of path.split(" > ")) {
      await player.raise(name);
      expect(pet().name).toBe(name);
      await expectAgreement();
    }
  }

  // The order matters: raise comes after the spread of player and replaces its method of the same
  // name, so tests get the version that checks every form.
  return {
    ...game,
    ...player,
    raise,
    async hatch(rosterId: string, path: string): Promise<void> {
      await game.createCloudPetFromState(buildInitialSave(rosters, rosterId, {}, server.now()));
      await game.load();
      await raise(path);
    },
    // The partner is looked up by name in the pet storage, so it must be there before the call.
    // Fusing uses it up, which the last check confirms by its id.
    async fuse(partnerName: string, result: string): Promise<void> {
      const partner = (await game.petStorage.list()).find(({ name }) => name === partnerName);
      await game.storageFusion.fuse(partner);
      expect(pet().name).toBe(result);
      await expectAgreement();
      expect((await game.petStorage.list()).map(({ id }) => id)).not.toContain(partner?.id);
    },
  };
}

it.each<[string, EvolutionMode, string]>([
  ["xckd-bamu", "automatic", "Sipsy > Noodlisk > Phialisk > Rattlebane > Alembrix > Elixarch"],
  ["xczf-fadu", "manual", "Inkip > Flopsel > Lopkin > Crescare > Marchgrim > Eclipsare"],
  ["xczf-25th", "automatic", "Wobblan > Bunlet > Pawnik > Rookard > Castlemate > Grandmarch"],
  ["gilov-xa", "manual", "Potto > Crocklet > Kilnik > Slagget > Amphorak > Furnadon > Porcelorn"],
  ["vaddorin", "automatic", "Pebbrin > Gubblet > Dolvane > Orkarn > Cetarion > Tidemperor > Vaddormaris"],
  ["quac-bvn", "automatic", "Lillub > Puttlo > Tinderkit"],
  ["bivvel", "automatic", "Mippo > Bivlet > Bivvel > Bivarok > Bivatek > Bivagoth"],
])("%s, with %s evolution: %s", async (rosterId, mode, path) => {
  await (await newPlayer(mode)).hatch(rosterId, path);
});

it("Quavel Color pets, which refuse meat when full, grow by training, fighting and effort instead", async () => {
  const player = await newPlayer("manual");
  // One player takes all the rows in turn. Each pet is given to the account in its starting form
  // and must be loaded before the page can raise it.
  for (const [rosterId, name, target] of [
    ["quac-bvn", "Puttlo", "Trudlin"],
    ["quac-gln", "Helmop", "Prismel"],
    ["quac-vnt", "Cogpip", "Slubbin"],
    ["quac-wrd", "Lianip", "Slubbin"],
    ["quac-zlm", "Nimbop", "Prismel"],
    ["quac-kdt", "Tadrel", "Korallin"],
    ["quac-qmr", "Saurnel", "Fernjaw"],
    ["quac-fwn", "Posykin", "Mothurn"],
  ] as const) {
    await server.give(player.cloudClient, { rosterId, name });
    await player.load();
    await player.raise(target);
  }
});

it.each([
  ["gilov-xb", "Rimepup"],
  ["gilov-xc", "Cobbear"],
  ["gilov-xd", "Corvip"],
  ["gilov-xf", "Sawlet"],
])("%s: %s clears the first area of its quest before it grows up", async (rosterId, name) => {
  const player = await newPlayer("automatic");
  await server.give(player.cloudClient, { rosterId, name });
  await player.load();
  await player.quest(() => player.pet().maxPathUnlocked > 1);
  // Evolution is automatic here, so an unchanged name shows that the pet did not grow up during
  // the quest.
  expect(player.pet().name).toBe(name);
});

it("a Color pet fuses with a partner from another version, and its album opens an anniversary egg", async () => {
  const player = await newPlayer("automatic");
  // Both partners are given before the first egg hatches, since fuse later looks for them in the
  // storage.
  await server.give(player.cloudClient, { rosterId: "bazok-v2", name: "Heliorax" });
  await server.give(player.cloudClient, { rosterId: "fandu20-bedo", name: "Permafroth" });
  await player.hatch("bazok-v1", "Fimmo > Tuffip > Pyrrel > Torvane > Metal Torvane (Virus) > Torvanax");
  await player.fuse("Heliorax", "Aurothane");
  await player.hatch("fandu20-foma", "Sorbit > Whiskel > Tuskel > Woollorn > Mammolith > Titanusk");
  await player.fuse("Permafroth", "Eonfrost");
});

it("a Quavel pet opens an anniversary egg, and the two fuse", async () => {
  const player = await newPlayer("automatic");
  await player.hatch("quac-gln", "Tinnock > Helmop > Pagelin > Gallanth > Paladorn > Regalith");
  await player.hatch("qua20-g20", "Shadlet > Snickit > Gargit > Gravloft > Cryptane > Spectarch");
  // Regalith was the player's active pet until the second egg was hatched. By now it must be found
  // in the storage, as the partner of Spectarch.
  await player.fuse("Regalith", "Gorlunar");
});

it("a Quavel pet evolves as soon as it has cleared the sky of Qasseth", async () => {
  const player = await newPlayer("automatic");
  await server.give(player.cloudClient, { rosterId: "quac-qmr", name: "Titanusk" });
  await player.load();
  player.chooseMap("quac-qasseth-sky");
  await player.quest(() => player.pet()._quacAreaFImmediateTarget);
  const clearedAt = server.now();
  await player.raise("Quenmarok");
  // Measured on the server's clock, not in real time: less than a minute may pass between the end
  // of the quest and the new form.
  expect(server.now() - clearedAt).toBeLessThan(60_000);
});

it("a wave pet earns a library slot for the next generation, which grows by a fusion", async () => {
  const player = await newPlayer("manual");
  await server.give(player.cloudClient, { rosterId: "quaz-bvn", name: "Korallin" });
  await player.hatch("quaz-bvn", "Pebbrin > Frillip > Ottrin > Riverel > Lutravane > Lakemorn > Bolvarion");
  await player.quest(() => earnedLibrarySlots(player.pet()).includes(8));
  await player.neglect();
  await player.rebirth();
  // The second generation shares the first two forms with its parent, then turns to Lopkin instead
  // of Ottrin. Korallin, given at the start, is still waiting as its partner.
  await player.raise("Pebbrin > Frillip > Lopkin > Crescare");
  await player.fuse("Korallin", "Bosunk");
});

it("a wave pet that loses a replay in the last area keeps its library slots", async () => {
  const player = await newPlayer("manual");
  // Ten areas with a progress of 9 each, all unlocked. Losing sets the last entry back to 0, yet
  // the ten slots must remain, both on the page and after loading the save again.
  const questAdventureProgress = { "quac-bvn": Array(10).fill(9) };
  const questAreaUnlocks = { "quac-bvn": 10 };
  await server.give(player.cloudClient, {
    rosterId: "quaz-bvn",
    name: "Lopkin",
    questAdventureId: "quac-bvn",
    questAdventureProgress,
    questAreaUnlocks,
  });
  await player.load();
  player.chooseMap("quac-bvn");
  const slots = earnedLibrarySlots(player.pet());
  // Battles exceed wins as soon as one battle is not won, which is the loss that this test needs.
  await player.quest(() => player.pet().battles > player.pet().wins);
  expect(player.pet().questAdventureProgress["quac-bvn"]?.at(-1)).toBe(0);
  expect([slots.length, earnedLibrarySlots(player.pet())]).toEqual([10, slots]);
  await player.load();
  expect(earnedLibrarySlots(player.pet())).toEqual(slots);
});

it("a fusion-device pet recruits Friends, fights fused and wins the last event", async () => {
  const player = await newPlayer("manual");
  await player.hatch("wendal", "Quorlet > Pennik > Crestel > Blazonel > Heraldrake");
  expect((await player.stored()).wendalUsedForms).toContain("Crestel X5B");
});

it("a giant grows on Kelsites, and its fragment takes the next one to the last stage", async () => {
  const player = await newPlayer("manual");
  const path = "Pebbrin > Kelsip > Tholkin > Tholgar > Tholmaur > Tholgrath";
  await player.hatch("zurgo", path);
  // The draw stays at 0 until the save is done, so that both the neglect and its saving run under
  // it. Only then is it set back to null.
  server.luck.draw = 0;
  await player.neglect();
  await player.ensureSaved();
  server.luck.draw = null;
  expect(player.pet().zurgoEggTrait).toBe("traited");
  // Few deaths leave a fragment.
  const lucky = server.changePet(player.cloudClient, Number(player.pet().id), { zurgoEggTrait: "fragment" });
  await player.loadServerPet(lucky, { force: true });
  await player.rebirth();
  await player.raise(`${path} > Tholgrath Zenith`);
});
