/*
 * Checks that the server opens eggs and evolutions for what a player's pets have achieved, not for
 * what a save claims, and that a lost replay takes nothing back. The quest tests typically clear
 * areas with a strong pet, hand its progress to a young one and ask for the evolution. They share
 * one server and move its clock forward, so each case uses a player name of its own and saves take
 * their times from server.now().
 */
import { afterAll, expect, it } from "vitest";
import type { CloudClient } from "../../src/cloud/client/cloud-client";
import { buildInitialSave } from "../../src/core/saving/initial-save";
import { canonicalRosters } from "../../src/data/built-in/canonical-rosters";
import { rejectionOf, testServer } from "../testing";

const server = testServer();
afterAll(server.close);

const HOUR = 3600;
/**
 * For the pets that fight their way through quests; those that have to lose a replay go without
 * it.
 */
const WELL_RAISED = { trainingMastery: 200, effort: 4, strength: 4, stageBattles: 50, stageWins: 50 };
const NOT_READY = { code: "PET_EVOLUTION_REQUIREMENTS_CONFLICT" };

/** Waits out the pet's evolution timer, then asks for this species. */
async function evolve(client: CloudClient, targetName: string, seconds = HOUR) {
  // The pet is read after the wait, so that the attempt names the revision and the identity time
  // that the server holds by then.
  server.pass(seconds);
  const { id, state, stateRevision = 0 } = await client.getActivePet();
  const { speciesName: sourceName = "", changedAt: identityChangedAt = "" } =
    state._serverCompetitiveIdentity ?? {};
  const attempt = { sourceName, targetName, identityChangedAt, stateRevision, trigger: "automatic" } as const;
  return client.startEvolutionAttempt(id, attempt);
}

/** Fights the next open battle of a quest until its first areas are cleared. */
async function clear(client: CloudClient, petId: number, adventureId: string, areaCount: number) {
  // Ends once the area after the last wanted one is unlocked: for an areaCount of 4, that is area
  // 5. Progress is read again on each pass, because the server decides what a battle has opened.
  for (;;) {
    const { questAreaUnlocks, questAdventureProgress } = (await client.getActivePet()).state;
    const areaIndex = questAreaUnlocks?.[adventureId] ?? 1;
    if (areaIndex > areaCount) return;
    // Areas count from 1 and this list from 0, so area 4 is at index 3. Without an entry, the
    // area's first encounter is next.
    const encounterIndex = questAdventureProgress?.[adventureId]?.[areaIndex - 1] ?? 0;
    // Set before each battle, so that a long run doesn't depend on the energy left over.
    server.setEconomy(client, { energy: 1 });
    await client.startQuestBattle({ petId, adventureId, areaIndex, encounterIndex });
  }
}

/** The active pet's quest progress, to give to another pet. */
async function questProgressOf(client: CloudClient) {
  // Reads whichever pet is active, so the one that did the fighting has to be active when this is
  // called.
  const { questAdventureProgress, questAreaUnlocks, questAdventureId, maxPathUnlocked } = (
    await client.getActivePet()
  ).state;
  return { questAdventureProgress, questAreaUnlocks, questAdventureId, maxPathUnlocked };
}

/** Lets the pet die and hatches its next generation as far as stage 2. */
async function raiseNextGeneration(client: CloudClient, [egg, baby, secondBaby]: [string, string, string]) {
  const { id, state } = await client.getActivePet();
  await client.savePetState(id, { ...state, isDead: true, lastPlayed: server.now() });
  // Reads the pet again so that the egg is built on what the server kept of the save, not on what
  // was sent.
  const dead = await client.getActivePet();
  await client.savePetState(
    id,
    { ...dead.state, name: egg, stage: 0, isDead: false, lastPlayed: server.now() },
    { rebirth: true },
  );
  await evolve(client, baby, 5);
  await evolve(client, secondBaby, 600);
}

it.each([
  { isFought: true, outcome: { targetName: "Waddlo" } },
  { isFought: false, outcome: NOT_READY },
])(
  "opens library slot 6 to later generations only if area 6 was cleared: $isFought",
  async ({ isFought, outcome }) => {
    const client = await server.player(`slots${isFought}`);
    const { id: petId, state } = await server.give(client, {
      rosterId: "quaz-bvn",
      name: "Bolvarion",
      ...WELL_RAISED,
    });
    if (isFought) await clear(client, petId, "quac-bvn", 6);
    else {
      // Claims slot 6 and a count of 9 in each of ten areas without a single battle. The expected
      // outcome is that this opens nothing.
      const forged = { unlockedSlots: [6], questAdventureProgress: { "quac-bvn": Array(10).fill(9) } };
      await client.savePetState(petId, { ...state, ...forged, lastPlayed: server.now() });
    }
    await raiseNextGeneration(client, ["Pebbrin Egg", "Pebbrin", "Frillip"]);
    server.changePet(client, petId, { careMistakes: 2 });
    // A rejection becomes a value here, so one check serves both cases: the attempt's targetName
    // or the error's code.
    expect(await evolve(client, "Waddlo").catch((error) => error)).toMatchObject(outcome);
  },
);

it("opens an X route with an area of the roster's own quest, not with the same area of another", async () => {
  const client = await server.player("areas");
  const { id: petId } = await server.give(client, {
    rosterId: "gilov-xc",
    name: "Aurorsteed",
    ...WELL_RAISED,
  });
  // Clears as many areas as the successful attempt further down, so that the rejection is about
  // which quest it was, not about too little progress.
  await clear(client, petId, "bazok-zabro-island", 4);
  const young = { rosterId: "gilov-xc", name: "Snortlet", effort: 4 };
  await server.give(client, { ...young, ...(await questProgressOf(client)) });
  expect(await rejectionOf(evolve(client, "Jungrel"))).toMatchObject(NOT_READY);

  // The young pet is active since give(), while clear() and questProgressOf() work on the active
  // pet, so the fighter has to return first.
  await client.activatePet(petId);
  await clear(client, petId, "gilov-xc-quest", 4);
  expect((await client.getActivePet()).state.gilovLevel).toBeGreaterThan(1);
  await server.give(client, { ...young, ...(await questProgressOf(client)) });
  expect(await evolve(client, "Jungrel")).toMatchObject({ targetName: "Jungrel" });
});

it("opens a giant's route with area 7 of its own quest only, and pays Kelsites for it", async () => {
  const client = await server.player("giants");
  const { id: petId } = await server.give(client, {
    rosterId: "zurgo",
    name: "Tholgrath Zenith",
    ...WELL_RAISED,
  });
  const giveNeglectedBaby = async () => {
    const progress = await questProgressOf(client);
    await server.give(client, { rosterId: "zurgo", name: "Kelsip", careMistakes: 5, ...progress });
  };
  await clear(client, petId, "bazok-zabro-island", 7);
  await giveNeglectedBaby();
  expect(await rejectionOf(evolve(client, "Buoyle"))).toMatchObject(NOT_READY);

  await client.activatePet(petId);
  // Starts from zero, so that a positive amount afterwards comes from the quest cleared next.
  server.changePet(client, petId, { zurgoKelsitePoints: 0 });
  await clear(client, petId, "zurgo-tholgrath-70th", 7);
  expect((await client.getActivePet()).state.zurgoKelsitePoints).toBeGreaterThan(0);
  await giveNeglectedBaby();
  expect(await evolve(client, "Buoyle")).toMatchObject({ targetName: "Buoyle" });
});

// The last case replays the highest unlocked area, so its unlock stands at 31 and not beyond the
// area. In the other two it stands at 10, past areas 8 and 7.
it.each([
  {
    loser: { rosterId: "quaz-bvn", name: "Lopkin" },
    quest: { adventureId: "quac-bvn", areaCount: 10, areaIndex: 8 },
    next: { name: "Frillip", effort: 1 },
    target: "Lopkin",
  },
  {
    loser: { rosterId: "zurgo", name: "Buoyle" },
    quest: { adventureId: "zurgo-tholgrath-70th", areaCount: 10, areaIndex: 7 },
    next: { name: "Kelsip", careMistakes: 5 },
    target: "Buoyle",
  },
  {
    loser: { rosterId: "gilov-xa", name: "Kilnik" },
    quest: { adventureId: "gilov-xa-quest", areaCount: 31, areaIndex: 31 },
    next: { name: "Avarigor", gilovLevel: 10, gilovQuestStageSixDefeats: 5 },
    target: "Sovereyn",
  },
])(
  "keeps what area $quest.areaIndex has opened on $loser.rosterId when a replay is lost",
  async ({ loser, quest, next, target }) => {
    const { adventureId, areaCount, areaIndex } = quest;
    const client = await server.player(`replay-${loser.rosterId}`);
    const { id: petId } = await server.give(client, {
      ...loser,
      questAdventureId: adventureId,
      questAdventureProgress: { [adventureId]: Array(areaCount).fill(9) },
      questAreaUnlocks: { [adventureId]: areaCount },
    });
    const battle = { petId, adventureId, areaIndex, encounterIndex: 2 };
    expect((await client.startQuestBattle(battle)).result).toMatchObject({ attackerWon: false });
    const progress = await questProgressOf(client);
    // The loss has put the area's count back from 9 to 0 (area 8 is at index 7), yet the evolution
    // below must still be allowed.
    expect(progress.questAdventureProgress?.[adventureId]?.[areaIndex - 1]).toBe(0);
    await server.give(client, { rosterId: loser.rosterId, ...next, ...progress });
    expect(await evolve(client, target, 48 * HOUR)).toMatchObject({ targetName: target });
  },
);

// Two anniversary eggs have the same name, and Pebbrin hatches in several rosters.
it.each([
  ["fandu20-fula", "Halolo"],
  ["qua20-fula", "Orblet"],
  ["zurgo", "Pebbrin"],
  ["xckd-zov", "Curlo"],
])("hatches the egg of %s into %s", async (rosterId, targetName) => {
  const client = await server.player(rosterId);
  // Unlocks both anniversary eggs.
  await server.give(client, { wins: 50 });
  for (let species = 0; species < 35; species += 1) server.earnSpecies(client, "quac-bvn", `S${species}`);
  const { id } = await server.hatch(client, buildInitialSave(canonicalRosters, rosterId, {}, server.now()));
  expect((await client.activatePet(id)).state.rosterId).toBe(rosterId);
  expect(await evolve(client, targetName, 10)).toMatchObject({ targetName });
});

it("opens an anniversary route by a quest battle against the species that it names", async () => {
  const client = await server.player("rivals");
  // With 48 hours already on evolvedTime, waiting one more second is enough. The first rejection
  // is therefore not about the timer, and the same call succeeds after the battle.
  const seed = { rosterId: "qua20-binu", name: "Zephyrmane", ...WELL_RAISED };
  const { id: petId } = await server.give(client, { ...seed, evolvedTime: 48 * HOUR });
  expect(await rejectionOf(evolve(client, "Allwindor", 1))).toMatchObject(NOT_READY);

  const adventureId = "quac-the-net";
  // Area 6 has one encounter done, so the one at index 1 is next and can be fought.
  const progress = {
    questAreaUnlocks: { [adventureId]: 6 },
    questAdventureProgress: { [adventureId]: [3, 3, 3, 3, 3, 1] },
  };
  server.changePet(client, petId, progress);
  await client.startQuestBattle({ petId, adventureId, areaIndex: 6, encounterIndex: 1 });
  expect(await evolve(client, "Allwindor", 1)).toMatchObject({ targetName: "Allwindor" });
});
