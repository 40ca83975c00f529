/*
 * Checks how far a page can influence a pet that the server keeps. Saves, hatches, uploads and
 * absences run against one test server, and the stored state is compared with the earlier one or
 * with a fresh pet. Most tests start from owner, whose save sends the latest stored state with a
 * few changes on top, and event builds the entries of the queues. Clock and chance draws are
 * shared, so a test that sets a draw puts it back to null.
 */
import { afterAll, describe, expect, it } from "vitest";
import { catalogueMoves } from "../../src/battle/skill-catalogue";
import { QUEUE_LIMIT } from "../../src/core/queues/server-queue";
import { cloudPetSummary } from "../../src/core/saving/pet-summary";
import { TRAINING_RULES_VERSION } from "../../src/core/training/constants";
import type { PetSeed } from "../seeding";
import { rejectionOf, testServer } from "../testing";

const server = testServer();
afterAll(server.close);

let players = 0;
/**
 * Never starts again, because a save counts an event id only once and a repeated one would be
 * passed over.
 */
let events = 0;

/** A player with a grown pet, who saves the server's latest state with any changes. */
async function owner(seed: PetSeed = {}) {
  players += 1;
  const client = await server.player(`player${players}`);
  const { id, state } = await server.give(client, { name: "Tuffip", ...seed });
  // Read anew for each save, so that a test can save several times without becoming stale.
  const stored = async () => (await client.getActivePet()).state;
  // The changes come last and may therefore replace even lastPlayed or the revision.
  const save = async (changes: object, options = {}) =>
    client.savePetState(id, { ...(await stored()), lastPlayed: server.now(), ...changes }, options);
  return { client, id, before: state, stored, save };
}

/**
 * The sequence is the same for all events; it is the id that tells them apart.
 */
function event(type: string, payload = {}) {
  events += 1;
  return { id: `e${events}`, sequence: 1, type, occurredAt: server.now(), payload };
}

/**
 * The keys double as the list of fields that pick compares, so a field added here is checked as
 * well. Having no care mistakes and four hearts is how a pet starts out, which is why the first
 * test gives its pet two of each: otherwise an accepted claim would look like no change.
 */
const FORGED = {
  speciesId: "torvanax",
  rosterId: "nowhere",
  stage: 7,
  basePower: 9999,
  attribute: "Forged",
  skill: 77,
  wins: 500,
  battles: 500,
  trainingMastery: 64,
  effort: 4,
  gilovLevel: 10,
  zurgoKelsitePoints: 400,
  zurgoTraitActive: true,
  careMistakes: 0,
  conditionHearts: 4,
  maxSlotUnlocked: 9,
  maxPathUnlocked: 15,
  questAreaUnlocks: { any: 15 },
  _pendingStoryEvolution: "Torvanax",
  wendalActiveBattleForm: { developmentBonus: 9999 },
};

/** Converting it to a string or a number throws. */
const UNPRINTABLE = { toString: 1, valueOf: 1 };

/**
 * Pairs of name and value, so that a failed comparison shows which field differs. A field that the
 * state lacks appears as undefined.
 */
const pick = (state: object) => Object.keys(FORGED).map((field) => [field, Reflect.get(state, field)]);

describe("a save", () => {
  it.each(["while playing", "on leaving"])("%s cannot set what the server owns", async (when) => {
    const { client, id, before, stored, save } = await owner({ careMistakes: 2, conditionHearts: 2 });
    // These two are partly the page's to report, so they are limited instead of ignored: hunger 99
    // ends as 4, and evolvedTime 1e8 ends as the pet's timeToEvolve.
    const forged: object = { ...FORGED, hunger: 99, evolvedTime: 1e8 };
    // Giving up control carries a last state along, a second way into the stored pet that has to
    // obey the same limits.
    if (when === "on leaving") await client.releaseDeviceController(id, { ...before, ...forged });
    else await save(forged);
    const state = await stored();
    expect(pick(state)).toEqual(pick(before));
    expect(state).toMatchObject({ hunger: 4, evolvedTime: before.timeToEvolve });
  });

  it("cannot count the same hours again by claiming to be old", async () => {
    const { save } = await owner();
    server.pass(86_400);
    // Each save claims that nothing has been counted since time 0. The day that has passed may be
    // added by the first one, but the second must end with the same evolvedTime.
    const forge = async () => (await save({ lastPlayed: 0, evolvedTime: 1e8 })).state?.evolvedTime;
    expect(await forge()).toBe(await forge());
  });

  it("clears a special encounter only with a won battle that was paid for", async () => {
    const { client, save } = await owner({ rosterId: "gilov-xa", name: "Slagget" });
    const cleared = {
      gilovCompletedEvents: ["xa-special-random-encounter"],
      gilovSpecialEncounterCleared: true,
    };
    const uncleared = { gilovCompletedEvents: [], gilovSpecialEncounterCleared: false };
    const won = { ...cleared, battles: 1, wins: 1 };
    // A win is claimed, but no energy has been paid for it.
    expect((await save(won)).state).toMatchObject(uncleared);
    await client.spendEnergy(1);
    // Now the energy is paid but no battle is reported. The payment must survive this save, since
    // the next one relies on it.
    expect((await save(cleared)).state).toMatchObject(uncleared);
    expect((await save(won)).state).toMatchObject(cleared);
  });

  it("of an unusual size is stored only while the account's pets are small together", async () => {
    const { client } = await owner();
    // A text field that is stored as sent, so its length sets the size of the pet. An unknown
    // field would be dropped and add nothing.
    const padding = { zurgoLastEncounterKey: "x".repeat(120_000) };
    // Eight pets with 120,000 characters each hold 960,000 together, which leaves no room for a
    // ninth of that size.
    for (let count = 0; count < 8; count += 1) await server.give(client, padding);
    const { id, state } = await server.give(client);
    expect(await rejectionOf(client.savePetState(id, { ...state, ...padding }))).toMatchObject({
      status: 413,
    });
    // The limit on the total stops only the unusual save: the same pet can still be saved at its
    // normal size.
    expect((await client.savePetState(id, { ...state, hunger: 4 })).state?.hunger).toBe(4);
  });

  it("leaves room for what the server adds, so that a full one undoes no battle", async () => {
    const { client, id, save } = await owner({ name: "Torvanax" });
    // Turns the outcome into a boolean; any refusal counts as not fitting.
    const fits = (length: number) =>
      save({ zurgoLastEncounterKey: "x".repeat(length) }).then(
        () => true,
        () => false,
      );
    let length = 0;
    // Finds the longest accepted text by halving the step from 131,072 down to 1 and keeping each
    // step that fits. With a limit of 150,000 it would keep 131,072, pass over 65,536 and 32,768,
    // and keep 16,384, which makes 147,456, and so on. The last accepted save is the longest one,
    // so the pet is stored at full size when the loop ends.
    for (let step = 2 ** 17; step >= 1; step /= 2) if (await fits(length + step)) length += step;
    const battle = { petId: id, adventureId: "bazok-zabro-island", areaIndex: 1, encounterIndex: 0 };
    // The battle adds to a pet that a page could not make any larger. It must still go through and
    // be paid for.
    expect(await client.startQuestBattle(battle)).toMatchObject({ economy: { energy: 19 } });
  });

  // Each row holds the pet, what is sent and what is stored. Differences in case and outer blanks
  // are repaired; values that are not accepted give way to a known one, drop out of their list or
  // become null.
  it.each<[PetSeed, object, object]>([
    [{}, { questAdventureId: "BAZOK-ZABRO-ISLAND " }, { questAdventureId: "bazok-zabro-island" }],
    [{}, { questAdventureId: "nowhere" }, { questAdventureId: "bazok-zabro-island" }],
    [{}, { questAdventureFamily: " Zabro-Island" }, { questAdventureFamily: "zabro-island" }],
    [{}, { battleItemLoadout: ["guard-patch", "sword"] }, { battleItemLoadout: ["guard-patch"] }],
    [{}, { alienLineage: { host: "pyrrel" } }, { alienLineage: null }],
    [{ rosterId: "gilov-xa", name: "Slagget" }, { gilovVersion: "xb" }, { gilovVersion: "XA" }],
    [
      { rosterId: "wendal", name: "Crestel" },
      { wendalPendingEventId: " Drumbler" },
      { wendalPendingEventId: "drumbler" },
    ],
    [
      { rosterId: "zurgo", name: "Tholgrath Zenith" },
      { zurgoPendingEncounter: { id: "a", opponent: " THOLGRATH zenith ", power: 9 } },
      { zurgoPendingEncounter: { id: "a", opponent: "Tholgrath Zenith", power: 9 } },
    ],
  ])("of %o that names %o is stored as the catalogue writes it", async (seed, sent, kept) => {
    const { save } = await owner(seed);
    expect((await save(sent)).state).toMatchObject(kept);
  });

  it("can report a death but not undo it", async () => {
    const { save } = await owner();
    expect((await save({ isDead: true })).state?.isDead).toBe(true);
    expect((await save({ isDead: false })).state?.isDead).toBe(true);
  });

  it("is stale with a revision from the future", async () => {
    const { save } = await owner();
    await save({});
    // A check for older revisions alone would let this one pass.
    expect(await rejectionOf(save({ _serverStateRevision: 1e15 }))).toMatchObject({
      code: "STALE_PET_STATE",
    });
  });

  it("changes nothing if a newer one from the same page has overtaken it", async () => {
    const { before, save } = await owner();
    await save({ hunger: 4 }, { pageId: "a" });
    // Carries the whole state from before the first save and a time 1 ms earlier, as if it had
    // been sent first and delivered second. Coming from the same page, it is no error: the answer
    // simply shows the newer state, still at revision 2.
    const late = await save({ ...before, lastPlayed: server.now() - 1 }, { pageId: "a" });
    expect(late).toMatchObject({ stateRevision: 2, state: { hunger: 4 } });
  });

  it.each<[PetSeed, object]>([
    [
      { questStoryUnlocks: { "alien-crossover": ["jessal-drone"] } },
      { questStoryUnlocks: { "alien-crossover": ["origin:hollix"] } },
    ],
    [{ rosterId: "gilov-xa", name: "Slagget" }, { gilovUnlockedSpecies: ["Slagget", "Quenmarok"] }],
    [
      { rosterId: "wendal", name: "Crestel", wendalEventCooldownActions: 3 },
      { wendalEventCooldownActions: 0 },
    ],
  ])("of %o cannot claim %o", async (seed, forged) => {
    const { before, save } = await owner(seed);
    const { state } = await save(forged);
    // Compared with the state before the save, so the value of the seed, or whatever the server
    // had filled in, has to remain.
    for (const field of Object.keys(forged)) expect(state).toHaveProperty(field, Reflect.get(before, field));
  });

  it("makes a story evolution only once the server has granted it", async () => {
    const { client, id, save } = await owner({ rosterId: "vaddorin", name: "Gubblet", trainingCount: 3 });
    const evolved = { name: "Octarin", _pendingStoryEvolution: "Octarin", basePower: 9999 };
    // The page sends the pending evolution along with the new name, but its own word does not
    // grant it.
    expect(await rejectionOf(save(evolved))).toMatchObject({ code: "PET_EVOLUTION_AUTHORIZATION_REQUIRED" });
    // Sets the grant on the server's side. The same save is then accepted, and it uses the grant
    // up, so the field is null afterwards.
    server.changePet(client, id, { _pendingStoryEvolution: "Octarin" });
    const { state } = await save(evolved);
    expect(state).toMatchObject({ name: "Octarin", trainingCount: 0, _pendingStoryEvolution: null });
    // The new form gets its own base power and not the 9999 that came with the save.
    expect(state?.basePower).toBeLessThan(999);
  });

  it("counts each event once, and no training that the server has not judged", async () => {
    const { save } = await owner();
    // The first three are reports that a page may make. The training has no challenge behind it
    // that the server could have judged, so it is the one to be rejected.
    const queue = [
      event("care.mistake", { reason: "hunger" }),
      event("care.overfed"),
      event("sleep.disturbed"),
      event("training.completed", { success: true, difficulty: 2 }),
    ];
    const first = await save({ _pendingProgressionEvents: queue });
    // The single care mistake also costs a heart, which takes conditionHearts from 4 to 3.
    const counters = {
      careMistakes: 1,
      conditionHearts: 3,
      overfeedCount: 1,
      sleepDisturbances: 1,
      trainingCount: 0,
    };
    expect(first.progressionReceipt).toMatchObject({
      version: 3,
      rejectedEventIds: [queue[3]?.id],
      counters: { ...counters, effortTrainingCounter: 0 },
      competitiveCounters: counters,
    });
    // The same queue again, as after an answer that got lost. The ids are known by now, so no
    // counter moves.
    expect((await save({ _pendingProgressionEvents: queue })).state).toMatchObject(counters);
  });

  it("can bring the full queues of days without a connection", async () => {
    const { save } = await owner();
    // Calls the function once per entry, so each gets an id of its own. Filling the array with a
    // single event would repeat one id, and repeats do not count.
    const full = <Entry>(entry: () => Entry) => Array.from({ length: QUEUE_LIMIT }, entry);
    const served = { hunger: 4, strength: 4, weight: 20, careScore: 100, overfeedCount: 2, injuryCount: 0 };
    const { careReceipt, progressionReceipt } = await save({
      _pendingCareActions: full(() => event("feed-meat", { ...served, overfeedDelta: 1 })),
      _pendingProgressionEvents: full(() => event("care.overfed", { foodType: "meat" })),
    });
    // Both queues are full in the same save, and not one entry may be turned away.
    expect(careReceipt?.acceptedActionIds).toHaveLength(QUEUE_LIMIT);
    expect(progressionReceipt?.acceptedEventIds).toHaveLength(QUEUE_LIMIT);
  });

  it("counts a missed call once when two tabs report it", async () => {
    const { save } = await owner();
    // Each report has a new event id, so two tabs that saw the same call can only be recognised by
    // its reason and time.
    const miss = async (pageId: string, reason: string) => {
      const queue = [event("care.mistake", { reason })];
      return (await save({ _pendingProgressionEvents: queue }, { pageId })).state?.careMistakes;
    };
    // Awaited from left to right: tab b repeats the hunger call of tab a and adds nothing, while
    // the strength call is another one and counts.
    expect([await miss("a", "hunger"), await miss("b", "hunger"), await miss("b", "strength")]).toEqual([
      1, 1, 2,
    ]);
    // After 25 minutes a hunger call is a new one, even with the same reason, so the count goes
    // from 2 to 3.
    server.pass(1500);
    expect(await miss("b", "hunger")).toBe(3);
  });

  it.each([
    { rosterId: "gilov-xa", name: "Slagget", wins: 1 },
    { rosterId: "bazok-v1", name: "Torvane", wins: 0 },
  ])("on $rosterId brings $wins event battle for one energy paid", async ({ wins, ...species }) => {
    const { client, save } = await owner(species);
    // Claims 50 battles at once, far more than the one payment below can cover.
    const gains = { battles: 50, wins: 50, gilovExperience: 5000 };
    expect((await save(gains)).state?.wins).toBe(0);
    await client.spendEnergy(1);
    const { state } = await save(gains);
    expect(state).toMatchObject({ battles: wins, wins, stageWins: wins });
    // The sign turns any gain into 1 and none into 0, which lines up with the expected wins. The
    // amount itself is only held below 1000, well short of the 5000 claimed.
    expect(Math.sign(state?.gilovExperience ?? 0)).toBe(wins);
    expect(state?.gilovExperience).toBeLessThan(1000);
    // The paid energy was used up by the save before, so the same claim brings nothing more.
    expect((await save(gains)).state?.wins).toBe(wins);
  });

  // Unlike the next table, these saves are accepted and the bad values replaced or dropped. The
  // padding of a million characters is no known field and is not stored, so it does not count
  // towards the size of the pet; only at 2 ** 21 is the request itself too large. UNPRINTABLE
  // stands where an id or a type is expected, so code that turns it into text would throw.
  it.each([
    { screen: null },
    { _playerTimezoneOffsetMinutes: 1e308, _ageTimer: 1e308, lastPlayed: -1e308 },
    { rosterId: "nowhere", eggRosterId: 7, rosterSettings: null },
    { hunger: "full", _heartDropTimers: [], poopPositions: 3, questAdventureId: "constructor" },
    { padding: "x".repeat(1_000_000) },
    { _pendingCareActions: [{ id: UNPRINTABLE, type: UNPRINTABLE, sequence: UNPRINTABLE }] },
    { gameEventState: { generationId: UNPRINTABLE, pendingInstances: [{ instanceId: UNPRINTABLE }] } },
    { accountEventProgress: { appliedEffects: [UNPRINTABLE] } },
  ])("with bad values leaves the pet playable (%#)", async (bad) => {
    const { client, before, save } = await owner();
    const saved = await save(bad);
    // No unknown field may get in, and none that the pet had may get lost.
    expect(Object.keys(saved.state ?? {}).sort()).toEqual(Object.keys(before).sort());
    server.pass(86_400);
    // Living through a whole day uses the stored timers and clock, so a bad value that had slipped
    // through would show here. Hunger has to run down to 0 as usual.
    const { state } = await client.getActivePet({ catchUp: true });
    expect(state).toMatchObject({ name: "Tuffip", rosterId: "bazok-v1", hunger: 0 });
  });

  // Here the whole save is refused: for its species name, its depth, its number of keys or its
  // size. The last two rows are short as text but hold many entries, 5 times 4000 and 4000 times
  // 20 zeros.
  it.each([
    [409, { name: 5 }],
    [400, { gameEventState: JSON.parse(`${"[".repeat(500)}${"]".repeat(500)}`) }],
    [400, Object.fromEntries(Array.from({ length: 5000 }, (_, key) => [key, 0]))],
    [413, { zurgoLastEncounterKey: "x".repeat(200_000) }],
    [413, { padding: "x".repeat(2 ** 21) }],
    // Each zero would be read as a whole record.
    [400, { gameEventState: { pendingInstances: Array(5).fill({ stack: Array(4000).fill(0) }) } }],
    [400, { _pendingCareActions: Array(4000).fill(Array(20).fill(0)) }],
  ])("is refused with %d and changes nothing (%#)", async (status, bad) => {
    const { before, stored, save } = await owner();
    // The valid hunger travels with the bad value, so a save that was applied in part would be
    // noticed below.
    expect(await rejectionOf(save({ ...bad, hunger: 4 }))).toMatchObject({ status });
    expect(await stored()).toEqual(before);
  });
});

describe("a new pet", () => {
  // What a page tries to bring into a new life, next to what a new egg has.
  const BROUGHT = { wins: 500, trainingMastery: 64, evolvedTime: 1e6 };
  const FRESH = { stage: 0, wins: 0, trainingMastery: 0, evolvedTime: 0 };

  it("is a fresh egg, whether hatched or reborn", async () => {
    const { client, save } = await owner({ wins: 3, maxSlotUnlocked: 2 });
    // The slots carry over from the old life, but with the stored 2 and not the 9 that is claimed.
    const reborn = await save({ ...BROUGHT, name: "Fimmo Egg", maxSlotUnlocked: 9 }, { rebirth: true });
    expect(reborn.state).toMatchObject({ ...FRESH, maxSlotUnlocked: 2 });
    expect((await server.hatch(client, BROUGHT)).state).toMatchObject(FRESH);
    // A new pet has to start as an egg, so a grown species is refused.
    expect(await rejectionOf(server.hatch(client, { name: "Torvanax" }))).toMatchObject({ status: 409 });
  });

  it.each([
    [2 * 86_400, true],
    [3600, false],
  ])("has a trait after a last stage of %d s: %s", async (evolvedTime, gilovTraitActive) => {
    // The time is seeded on the server and so counts as lived: two days, or 172,800 s, are enough
    // for the trait, and one hour is not.
    const { before, save } = await owner({ rosterId: "gilov-xa", name: "Slagget", evolvedTime });
    // Claims the trait in both cases, so that only the time in the last stage can make the
    // difference.
    const egg = { name: before.rosterSettings?.startOmbrix, gilovTraitActive: true };
    expect((await save(egg, { rebirth: true })).state).toMatchObject({ stage: 0, gilovTraitActive });
  });

  it("has no trait after a day that a save has counted but not moved past", async () => {
    const { before, save } = await owner({ rosterId: "gilov-xa", name: "Slagget" });
    server.pass(86_400);
    // Reports a clock at 0 and a life of 1e8 seconds. The day may be counted for this save, but it
    // must not pass for a long last stage in the rebirth below.
    await save({ lastPlayed: 0, evolvedTime: 1e8 });
    const egg = { name: before.rosterSettings?.startOmbrix };
    expect((await save(egg, { rebirth: true })).state?.gilovTraitActive).toBe(false);
  });

  it("has no trait after a long life that only the page has seen", async () => {
    const { save } = await owner({ rosterId: "gilov-xa", name: "Furnadon" });
    // The long life and the death arrive in one save. The trait of the egg is settled at death,
    // from the time that the server has seen.
    expect((await save({ evolvedTime: 1e8, isDead: true })).state?.gilovTraitedEgg).toBe(false);
  });

  it.each([
    [0, "traited"],
    [0.9, null],
  ])("has the trait that the server draws with %d when the parent's death is saved", async (draw, trait) => {
    const { save } = await owner({ rosterId: "zurgo", name: "Tholgrath Zenith" });
    server.luck.draw = draw;
    // The page names a trait itself in both cases, but only the draw counts: 0 hits and 0.9
    // misses.
    expect((await save({ isDead: true, zurgoEggTrait: "fragment" })).state?.zurgoEggTrait).toBe(trait);
    // Later tests use the same server, so the fixed draw must not outlast this case.
    server.luck.draw = null;
  });

  it("is refused for its size whatever trait the server draws", async () => {
    // Each try needs a new pet, because a rebirth that succeeds leaves an egg behind.
    const grown = () => owner({ rosterId: "zurgo", name: "Tholgrath Zenith" });
    const { before } = await grown();
    const egg = { ...before, name: before.rosterSettings?.startOmbrix };
    async function fits(length: number, draw: number): Promise<boolean> {
      const { save } = await grown();
      server.luck.draw = draw;
      const reborn = save({ ...egg, zurgoLastEncounterKey: "x".repeat(length) }, { rebirth: true });
      // Waits for the outcome without throwing, so the draw is put back after a refusal too.
      const response = await Promise.allSettled([reborn]);
      server.luck.draw = null;
      return response[0].status === "fulfilled";
    }
    let length = 120_000;
    // Looks for the longest accepted text between 120,000 and 152,767 characters, with a draw that
    // gives no trait.
    for (let step = 2 ** 14; step >= 1; step /= 2) if (await fits(length + step, 0.9)) length += step;
    // With a draw that does give the trait, the limit must lie at exactly the same length. If the
    // drawn trait were measured too, the longest text from above would no longer fit. The calls
    // run one after the other because they share the draw.
    expect([await fits(length, 0), await fits(length + 1, 0)]).toEqual([true, false]);
  });

  it("may be an old local save, in an empty account and only once", async () => {
    const client = await server.player("importer");
    const forged: object = {
      ...FORGED,
      questAdventureProgress: { "bazok-zabro-island": [9, 9, 9] },
      questStoryUnlocks: { "alien-crossover": ["origin:hollix"] },
    };
    // The roster id is filled up with blanks to 50,000 characters. It has to be recognised all the
    // same, but stored in its short form.
    const names = { rosterId: "bazok-v1".padStart(50_000), eggRosterId: " tarsel ", eggRouteId: "any" };
    const state = { ...forged, ...names, name: " TUFFIP", hunger: 99 };
    const upload = () =>
      client.createPet({ rosterId: "bazok-v1", state, summary: cloudPetSummary(state), imported: true });
    const { id, state: uploaded } = await upload();
    // A Tuffip given to another player shows what the fields hold without any claims.
    const { state: fresh } = await server.give(await server.player("hatcher"), { name: "Tuffip" });
    expect(uploaded).toMatchObject({ name: "Tuffip", hunger: 4 });
    const valuesIn = (pet: object) =>
      Object.keys({ ...forged, ...names }).map((field) => [field, Reflect.get(pet, field)]);
    // Covers each forged field and the three ids, so the upload gains nothing over a fresh pet of
    // its species.
    expect(valuesIn(uploaded)).toEqual(valuesIn(fresh));
    expect(await rejectionOf(upload())).toMatchObject({ code: "IMPORT_NOT_POSSIBLE" });
    await client.deletePet(id);
    // Deleting the pet empties the account again but does not bring back the one upload.
    expect(await rejectionOf(upload())).toMatchObject({ code: "IMPORT_NOT_POSSIBLE" });
  });
});

describe("time away", () => {
  const THREE_DAYS = 3 * 86_400;
  // The values of a newly given pet on which no time has acted.
  const UNTOUCHED = { hunger: 2, poopCount: 0, careMistakes: 0 };

  it("leaves a pet hungry, soiled, with care mistakes and alive, and is counted once", async () => {
    const { client } = await owner({ name: "Torvanax" });
    server.pass(THREE_DAYS);
    const { state } = await client.getActivePet({ catchUp: true });
    expect(state).toMatchObject({ hunger: 0, poopCount: 8, isDead: false, age: 3 });
    expect(state.careMistakes).toBeGreaterThan(2);
    // The clock stands still between the two requests, so catching up again must find nothing left
    // to count.
    expect((await client.getActivePet({ catchUp: true })).state).toEqual(state);
  });

  it("is not erased by a save that was kept while the page was closed", async () => {
    const { client, save } = await owner();
    // Taken before the absence, so the save below looks like one that waited three days to be
    // sent.
    const lastPlayed = server.now();
    server.pass(THREE_DAYS);
    await save({ lastPlayed });
    // The late save still says the pet was fed as before. The three days have to be counted all
    // the same, which leaves hunger at 0.
    expect((await client.getActivePet({ catchUp: true })).state.hunger).toBe(0);
  });

  it("does not pass for a paused or stored pet", async () => {
    const { client, id, save } = await owner();
    await save({}, { paused: true });
    server.pass(THREE_DAYS);
    expect((await client.getActivePet({ catchUp: true })).state).toMatchObject(UNTOUCHED);

    // A save without the pause ends it, so the second half tests the storage alone.
    await save({});
    await client.storePet(id);
    server.pass(THREE_DAYS);
    // The clock of the pet has to restart here. Otherwise the three days in the storage would be
    // made up for by the next request.
    await client.activatePet(id);
    expect((await client.getActivePet({ catchUp: true })).state).toMatchObject(UNTOUCHED);
  });
});

it("a stored pet begins no battle and no training", async () => {
  const { client, id: petId } = await owner({ name: "Torvanax" });
  await client.storePet(petId);
  const training = { mode: "easy", difficulty: 1, rulesVersion: TRAINING_RULES_VERSION } as const;
  const battle = { petId, adventureId: "bazok-zabro-island", areaIndex: 1, encounterIndex: 0 };
  // Kept as functions, since each is started twice: once to be refused and once after the pet is
  // active again.
  const begin = [() => client.issueTrainingChallenge(petId, training), () => client.startQuestBattle(battle)];
  for (const start of begin) expect(await rejectionOf(start())).toEqual({ status: 409, code: "PET_STORED" });
  await client.activatePet(petId);
  // Needs no expectation, because a refusal would reject and fail the test.
  for (const start of begin) await start();
});

it("only the account's selection decides which pet is stored", async () => {
  const { client, id, save } = await owner({ name: "Torvanax" });
  // The pet given last becomes the active one, which leaves the first marked as stored. The update
  // below then selects the first again without touching either mark.
  const other = await server.give(client, { name: "Tuffip" });
  // An older server changes the selection but not the mark.
  server.database().run("UPDATE accounts SET active_pet_id = ? WHERE active_pet_id = ?", id, other.id);
  const training = { mode: "easy", difficulty: 1, rulesVersion: TRAINING_RULES_VERSION } as const;
  await client.issueTrainingChallenge(id, training);
  // This pet carries no mark, yet it is refused because the account has selected the other one.
  expect(await rejectionOf(client.issueTrainingChallenge(other.id, training))).toMatchObject({
    code: "PET_STORED",
  });
  server.pass(3600);
  // The save moves the clock of the selected pet up to now, so its old mark does not make it count
  // as put away.
  expect((await save({})).state?.lastPlayed).toBe(server.now());
});

it("the server knows each species' own moves", () => {
  // Asks only that there are moves, so the test does not depend on which ones the catalogue lists.
  expect(catalogueMoves("Torvanax")).not.toEqual([]);
});
