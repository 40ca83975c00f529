/*
 * Follows a local pet's record from its creation as an egg, through migration on loading, to
 * storage and the lists that show it. Storage is an in-memory map behind the real key-value store,
 * so the tests can put raw text in and look at the exact keys left afterwards. Two small rosters
 * stand for an ordinary device and the fusion device, and a minimal catalogue finds species in
 * them by name.
 */
import { describe, expect, it } from "vitest";
import type { RosterRecord } from "../../data/rosters";
import type { PetSaveRecord } from "../../data/save-record";
import { createKeyValueStore } from "../../shared/storage";
import { resolveRosterId } from "../catalogue/roster-ids";
import { TEST_NOON, testEnvironment, testRoster } from "../testing";
import { createActiveStateController } from "./active-state";
import { buildInitialSave } from "./initial-save";
import { attachLegacySpecies } from "./legacy-species";
import { normalizeLoadedState, type RosterLookup } from "./loaded-state";
import { createLocalSaveStore } from "./local-save";
import { cloudPetSummary, isEligibleStoredPet } from "./pet-summary";

const MEADOW = testRoster({ canonicalRosterId: "meadow" });
/**
 * Its battle form has three bases, of which Slouch cannot be raised. The recovery cases below
 * depend on that.
 */
const WENDAL = testRoster({
  id: "wendal",
  deviceType: "wendal",
  assetsPath: "assets/wendal/",
  ombrixData: [
    { name: "Quorl Egg", stage: 0, asset: "egg.png", evolutionSeconds: 0.5, speciesId: "quorl-egg" },
    { name: "Brindle", stage: 3 },
    { name: "Fenwick", stage: 4 },
    { name: "Slouch", stage: 4, raiseable: false },
  ],
  startOmbrix: "Quorl Egg",
  modeChanges: [{ name: "Brindle: Storm", bases: ["Brindle", "Fenwick", "Slouch"] }],
});
/**
 * The order matters: the first roster is the fallback for an unknown id.
 */
const ROSTERS = [MEADOW, WENDAL];

/**
 * Rosters are found by exact id, so an id that is in neither roster gives undefined.
 */
const CATALOGUE: RosterLookup = {
  findRoster: (id) => ROSTERS.find((roster) => roster.id === id),
  findRosterEntry: ({ ombrixData }, state) => ombrixData.find(({ name }) => name === state.name),
};

/**
 * With isFull set, reading still works but each write throws as a browser's full storage does.
 */
function memoryStorage({ isFull = false } = {}) {
  const texts = new Map<string, string>();
  const storage = createKeyValueStore(() => ({
    getItem: (key) => texts.get(key) ?? null,
    setItem(key, value) {
      if (isFull) throw new Error("QuotaExceededError");
      texts.set(key, value);
    },
    removeItem: (key) => void texts.delete(key),
  }));
  // The map is returned too, so that tests can plant or inspect stored text without going through
  // the store.
  return { texts, storage };
}

describe("the initial save", () => {
  it("is the egg of the chosen roster, or of the first one", () => {
    // No roster is called "nowhere", so the first one is used. Without an egg roster or route,
    // both ids repeat the pet's roster.
    expect(buildInitialSave(ROSTERS, "nowhere", {}, TEST_NOON)).toMatchObject({
      id: "single_save",
      rosterId: "test-meadow",
      canonicalRosterId: "meadow",
      eggRosterId: "test-meadow",
      eggRouteId: "test-meadow",
      name: "Mossegg",
      ombrixName: "Mossegg",
      stage: 0,
      asset: "bovella pebbrin.gif",
      timeToEvolve: 5,
      lastPlayed: TEST_NOON,
    });
  });

  it("can use another roster's egg and image", () => {
    // The pet lives in the meadow roster but hatches from a "wendal" egg, so the image path gains
    // that roster's folder. The egg has only a species id, which also fills entryId, and its 0.5
    // seconds become 1.
    const save = buildInitialSave(ROSTERS, "test-meadow", { eggRosterId: "wendal", eggRouteId: "vantor" }, 0);
    expect(save).toMatchObject({
      rosterId: "test-meadow",
      eggRosterId: "wendal",
      eggRouteId: "vantor",
      name: "Quorl Egg",
      asset: "wendal/egg.png",
      entryId: "quorl-egg",
      timeToEvolve: 1,
    });
    // The fusion fields follow the pet's roster, which is not a fusion device here.
    expect(save).not.toHaveProperty("wendalEggRoute");
  });

  // Without a route the first fusion egg is used and is the only one unlocked. Choosing the second
  // egg unlocks both.
  it.each([
    [null, "quorl-heart", ["quorl-heart"]],
    ["vantor", "vantor", ["quorl-heart", "vantor"]],
  ])("on the fusion device with egg route %s uses %s", (eggRouteId, wendalEggRoute, wendalUnlockedEggs) => {
    const save = buildInitialSave(ROSTERS, "wendal", { eggRouteId }, 0);
    expect(save).toMatchObject({ wendalEggRoute, wendalUnlockedEggs, wendalFriends: [] });
  });
});

describe("a loaded state", () => {
  it("takes its species from the current catalogue", () => {
    const roster: RosterRecord = {
      ...MEADOW,
      id: "bazok-v1",
      ombrixData: [{ name: "Brindle", stage: 3, entryId: "brindle", speciesId: "brindle", asset: "new.png" }],
    };
    // The roster id is given only in the settings and in its old form: "tarsel" becomes "bazok-v1"
    // in both places, while the settings keep their other fields. The old dp value of 3 is read as
    // energy.
    const state = { rosterSettings: { id: "tarsel", name: "Old" }, name: "Brindle", asset: "old.png", dp: 3 };
    expect(normalizeLoadedState(state, { ...CATALOGUE, findRoster: () => roster })).toMatchObject({
      rosterId: "bazok-v1",
      rosterSettings: { id: "bazok-v1", name: "Old" },
      canonicalRosterId: "meadow",
      speciesId: "brindle",
      asset: "new.png",
      spriteVariantId: null,
      energy: 3,
      maxEnergy: 20,
    });
  });

  // The host is matched regardless of case, so "Sevrath" finds its variant; without a lineage the
  // name stays. The catalogue lacks this roster, so the canonical id falls back to the roster id.
  it.each([
    [{ alienLineage: { host: "Sevrath" } }, "Rokhast Ruptrel"],
    [{ alienLineage: null }, "Ruptrel"],
  ])("of a Ruptrel with %j is named %s", (lineage, name) => {
    const state = { rosterId: "alien-crossover", name: "Ruptrel", ...lineage };
    expect(normalizeLoadedState(state, CATALOGUE)).toMatchObject({
      name,
      canonicalRosterId: "alien-crossover",
    });
  });

  // Slouch cannot be raised, which leaves Brindle as the only base, and its stage 3 replaces the
  // saved 5. With two possible bases or none unlocked, the form and its stage are kept.
  it.each([
    [["Brindle", "Slouch"], "Brindle", 3],
    [["Brindle", "Fenwick"], "Brindle: Storm", 5],
    [[], "Brindle: Storm", 5],
  ])("in a battle form with %j unlocked becomes %s", (wendalAlbumUnlocks, name, stage) => {
    const state = { rosterId: "wendal", name: "Brindle: Storm", stage: 5, wendalAlbumUnlocks };
    expect(normalizeLoadedState(state, CATALOGUE)).toMatchObject({ name, stage });
  });

  it("restores an archived species without its evolutions", () => {
    const archive = testRoster({ id: "tarsel", assetsPath: "assets/tarsel/" });
    archive.ombrixData = [
      { name: "Old-Tuft", stage: 3, asset: "tuft.png", nextEvolutions: [{ name: "Slouch" }] },
    ];
    // The names differ in case and hyphen but have the same alphanumeric key, so "old tuft" finds
    // "Old-Tuft".
    const { rosterData, state, legacySpecies } = attachLegacySpecies(MEADOW, { name: "old tuft" }, [archive]);
    expect(legacySpecies).toBe(true);
    expect(state.asset).toBe("legacy/tarsel/tuft.png");
    // The restored species is added at the end of the roster, with its evolutions emptied.
    expect(rosterData.ombrixData.at(-1)).toMatchObject({
      name: "Old-Tuft",
      asset: state.asset,
      nextEvolutions: [],
    });
    // A species still in the roster is left alone, and the archive is not searched.
    expect(attachLegacySpecies(MEADOW, { name: "brindle" }, [archive])).toMatchObject({
      legacySpecies: false,
    });
  });

  // "constructor" is a property that plain objects inherit; it must not be mistaken for an old id.
  // An empty id resolves to the default roster.
  it("resolves old roster ids, and only those", () => {
    expect(["tarsel2", "my-roster", "constructor", ""].map(resolveRosterId)).toEqual([
      "bazok-v2",
      "my-roster",
      "constructor",
      "bazok-v1",
    ]);
  });
});

describe("the active state", () => {
  function controller({ isFull = false } = {}) {
    const { texts, storage } = memoryStorage({ isFull });
    const environment = testEnvironment();
    const globalTarget: { __quenorActiveState?: PetSaveRecord | null } = {};
    const saveManager = createLocalSaveStore({ storage, logger: environment.logger });
    const active = createActiveStateController({
      saveManager,
      catalogue: CATALOGUE,
      // Nobody is signed in, so a pet with a server id counts as a guest's only if the local save
      // has the same id.
      isSignedIn: () => false,
      globalTarget,
    });
    return { active, texts, globalTarget, logged: environment.logged };
  }

  it("is stored locally unless the pet belongs to an account", () => {
    const guest = controller();
    const record = guest.active.set({ name: "Brindle", rosterId: "test-meadow" });
    expect(JSON.parse(guest.texts.get("kebbro_save_single") ?? "")).toEqual(record);
    // The global holds the very object that set returned, not a copy.
    expect(guest.globalTarget.__quenorActiveState).toBe(record);
    expect(guest.active.isStored()).toBe(true);

    const player = controller();
    // This guest save has no server id, so it does not match the account's pet 7 set below.
    player.texts.set("kebbro_save_single", '{"name":"Slouch"}');
    expect(player.active.get()).toMatchObject({ name: "Slouch" });
    player.active.set({ name: "Brindle", cloudPetId: 7 });
    // Setting the account's pet removes the guest save but leaves its text, unchanged, under the
    // backup key.
    expect([...player.texts]).toEqual([["kebbro_save_single_backup", '{"name":"Slouch"}']]);
    // The pet now comes from memory, as nothing is left under the save key.
    expect(player.active.get()).toMatchObject({ name: "Brindle" });
    player.active.clear();
    expect([player.active.get(), player.globalTarget.__quenorActiveState]).toEqual([null, null]);
  });

  // Both records carry id 7 and nobody is signed in, so this is still the guest's own pet and the
  // new hunger is written.
  it("keeps a guest's save that carries a server id", () => {
    const { active, texts } = controller();
    texts.set("kebbro_save_single", '{"name":"Slouch","cloudPetId":7}');
    active.set({ name: "Slouch", cloudPetId: 7, hunger: 3 });
    expect(JSON.parse(texts.get("kebbro_save_single") ?? "")).toMatchObject({ hunger: 3 });
  });

  it("reports a failed write", () => {
    const { active } = controller({ isFull: true });
    active.set({ name: "Brindle" });
    expect(active.isStored()).toBe(false);
    // The record stays usable in memory even though it could not be stored.
    expect(active.get()).toMatchObject({ name: "Brindle" });
  });

  // Broken JSON counts as unreadable, and so does valid JSON that is not a record, such as an
  // array or null.
  it.each(["{broken", "[1]", "null"])("moves the unreadable save %s aside", (text) => {
    const { active, texts, logged } = controller();
    texts.set("kebbro_save_single", text);
    expect(active.get()).toBeNull();
    // Saving a new pet afterwards must not touch the text that was moved aside.
    active.set({ name: "Brindle" });
    expect(texts.get("kebbro_save_single_unreadable")).toBe(text);
    expect(logged).toHaveLength(1);
  });
});

describe("a pet in a list", () => {
  it("is summarised with defaults for missing fields", () => {
    // Only the roster id is resolved to its current form; the canonical id keeps the old
    // "tarsel3". The entry id fills in for the missing species id, and no battles give a ratio of
    // 0 rather than NaN.
    expect(
      cloudPetSummary({ rosterSettings: { id: "tarsel3" }, ombrixName: "Brindle", entryId: "brindle" }),
    ).toEqual({
      rosterId: "bazok-v3",
      eggRosterId: "bazok-v3",
      eggRouteId: null,
      name: "Brindle",
      canonicalRosterId: "tarsel3",
      entryId: "brindle",
      speciesId: "brindle",
      stage: 0,
      asset: null,
      spriteVariantId: null,
      attribute: "Free",
      basePower: 0,
      age: 0,
      isDead: false,
      battles: 0,
      wins: 0,
      winRatio: 0,
    });
  });

  // Ids may be numbers or strings, and the stage may come from the summary. Ruled out are the
  // active pet itself, an egg at stage 0, a pet with a mobile session, even an empty one, and a
  // pet marked active. A guest's "single_save" cannot fuse with a stored pet at all.
  it.each([
    [7, { id: 8, stage: 3 }, true],
    ["7", { id: "8", summary: { stage: 1 } }, true],
    [7, { id: 7, stage: 3 }, false],
    [7, { id: 8, stage: 0 }, false],
    [7, { id: 8, stage: 3, mobileSession: {} }, false],
    [7, { id: 8, stage: 3, isActive: true }, false],
    ["single_save", { id: 8, stage: 3 }, false],
  ])("may be fused with pet %s as %j: %s", (activeId, pet, expected) => {
    expect(isEligibleStoredPet(activeId, pet)).toBe(expected);
  });
});
