/*
 * Checks quest progress, save repair, the campaign list and map locks on test pets whose roster
 * holds small made-up adventures. Most cases set fields straight on the pet, call the quest
 * functions and read the same fields back. The adventure constants are shared between cases, so a
 * case that needs a variant builds a copy.
 */
import { describe, expect, it } from "vitest";
import type { QuestAdventure } from "../../data/quests";
import { testPet } from "../testing";
import type { VPet } from "../vpet";
import { questFamilies, questMapLabel } from "./families";
import { isAdventureComplete, isQuestMapLocked } from "./map-locks";
import {
  cycleQuestArea,
  cycleQuestFamily,
  cycleQuestMap,
  enterSelectedQuestMap,
  selectQuestFamily,
  syncQuestMapIndex,
} from "./navigation";
import {
  adventureProgress,
  currentAdventure,
  currentEncounter,
  currentQuestFamily,
  ensureQuestState,
  isQuestAreaLocked,
  maxUnlockedArea,
} from "./quest-state";
import { advanceAfterQuestBattle, completeQuestEncounter, recordQuestWin } from "./quest-wins";

/**
 * Each string in areas is one area and each word in it the type of one encounter. "battle boss
 * secret" makes Foe 1 to Foe 3 in a single area. The areas come after the extra fields, so those
 * can't replace them.
 */
function adventure(id: string, areas: string[], more: Partial<QuestAdventure> = {}): QuestAdventure {
  return {
    id,
    ...more,
    areas: areas.map((types, index) => ({
      id: index + 1,
      encounters: types.split(" ").map((type, position) => ({ name: `Foe ${position + 1}`, type })),
    })),
  };
}

/**
 * The first area ends in a secret encounter, which makes its encounter count (3) differ from the
 * count needed to clear it (2).
 */
const ISLAND = adventure("bazok-zabro-island", ["battle boss secret", "battle battle"], { family: "bazok" });
const SHORE = adventure("quac-bvn", ["battle"], { family: "quac", label: "QuaC Bolvane" });
const REEF = adventure("quac-kdt", ["battle", "boss"], { family: "quac", label: "QuaC Kordeth" });
/**
 * HEART and SOUL share a family, and the map lock cases rely on SOUL coming right after HEART.
 */
const HEART = adventure("heart", ["battle", "battle"], { family: "quorl" });
const SOUL = adventure("soul", ["battle"], { family: "quorl" });
const HIDDEN = adventure("gruvo", ["battle"], { family: "gruvo" });

/**
 * The state is assigned after the pet is built, so nothing has repaired it yet. Cases that need a
 * repaired position call ensureQuestState or a function that does.
 */
function questPet(questAdventures: QuestAdventure[], state: Partial<VPet> = {}): VPet {
  const pet = testPet("Brindle", { roster: { questAdventures } });
  return Object.assign(pet, state);
}

/** Wins the selected encounter as the battle does. */
function win(pet: VPet) {
  // Read before advancing, which moves questEnemyIndex. The progress returned below is that of the
  // first area, even when the pet has moved on to the second.
  const completedEncounterIndex = pet.questEnemyIndex;
  const result = recordQuestWin(pet);
  advanceAfterQuestBattle(pet, result, { completedEncounterIndex, advancePastCompleted: true });
  return { ...result, progress: pet.pathsProgress[0], index: pet.questEnemyIndex };
}

describe("quest progress", () => {
  it("unlocks the next area after the boss and keeps secret encounters optional", () => {
    const pet = questPet([ISLAND]);
    expect(win(pet)).toMatchObject({ progress: 1, index: 1, pathUnlocked: false });
    // The boss is the second required encounter, so 2 of 2 are cleared. The pet stands in its last
    // unlocked area and another one follows, so area 2 opens and becomes the selection.
    expect(win(pet)).toMatchObject({ progress: 2, pathUnlocked: true });
    expect([pet.maxPathUnlocked, pet.battleArea, pet.screen]).toEqual([2, 2, "QUEST_STAGE_SELECT"]);

    // Going back to area 1 selects its first uncleared encounter, index 2, which is the secret
    // one.
    cycleQuestArea(pet, -1);
    expect(currentEncounter(pet)?.type).toBe("secret");
    // Progress still rises to 3, but nothing opens, because battleArea 1 is no longer the last
    // unlocked area.
    expect(win(pet)).toMatchObject({ progress: 3, pathProgressed: true, pathUnlocked: false });
    expect([pet.maxPathUnlocked, pet.screen]).toEqual([2, "ENEMY_SELECT"]);
    expect(isAdventureComplete(pet)).toBe(false);
  });

  it("does not count an encounter twice", () => {
    const pet = questPet([ISLAND]);
    win(pet);
    // Selects the cleared encounter again: index 0 no longer equals the cleared count of 1, so the
    // win is not recorded.
    pet.questEnemyIndex = 0;
    expect(recordQuestWin(pet)).toEqual({ pathProgressed: false, pathUnlocked: false });
    expect(pet.pathsProgress).toEqual([1, 0]);
  });

  it("keeps the encounter selected after a loss", () => {
    const pet = questPet([ISLAND], { questEnemyIndex: 0 });
    const lost = { pathProgressed: false, pathUnlocked: false };
    advanceAfterQuestBattle(pet, lost, { completedEncounterIndex: 0, advancePastCompleted: false });
    expect([pet.screen, pet.questEnemyIndex]).toEqual(["ENEMY_SELECT", 0]);
  });

  it("unlocks nothing when a later area is already unlocked", () => {
    const pet = questPet([adventure("long", ["battle", "battle", "battle", "battle"])]);
    // The per-adventure unlock is set along with maxPathUnlocked because ensureQuestState prefers
    // the stored one. The win clears area 2, but 2 is not the last unlocked area, so the count
    // stays at 4.
    Object.assign(pet, { battleArea: 2, maxPathUnlocked: 4, questAreaUnlocks: { long: 4 } });
    expect(recordQuestWin(pet)).toEqual({ pathProgressed: true, pathUnlocked: false });
    expect(pet.maxPathUnlocked).toBe(4);
  });

  it("advances after a non-battle encounter", () => {
    const pet = questPet([ISLAND]);
    expect(completeQuestEncounter(pet)).toBe(true);
    expect([pet.questEnemyIndex, pet._needsSave]).toEqual([1, true]);
    // The preview has to follow the selection, which moved from index 0 to 1.
    expect(pet.opponentPreview?.name).toBe("Foe 2");
  });
});

describe("the quest state of a save", () => {
  it("without per-adventure progress is assigned to the current adventure", () => {
    // With both per-adventure maps empty, the flat counts are taken as those of the current
    // adventure. It has two areas, so [3, -1, 7] becomes [3, 0]: the negative count is raised to 0
    // and the third dropped. The area number 9 is clamped to 2.
    const pet = questPet([SHORE, ISLAND], {
      questAdventureId: "bazok-zabro-island",
      questAdventureProgress: {},
      questAreaUnlocks: {},
      pathsProgress: [3, -1, 7],
      maxPathUnlocked: 2,
      battleArea: 9,
    });
    ensureQuestState(pet);
    expect(pet.questAdventureProgress).toEqual({ "bazok-zabro-island": [3, 0] });
    expect([pet.questAreaUnlocks, pet.battleArea]).toEqual([{ "bazok-zabro-island": 2 }, 2]);

    // After the switch the maps are no longer empty, so the new adventure starts at [0] and 1 and
    // does not inherit the flat values. Those of the island remain readable by its id.
    selectQuestFamily(pet, 1);
    expect(enterSelectedQuestMap(pet)).toBe(true);
    expect([pet.questAdventureId, pet.pathsProgress, pet.maxPathUnlocked]).toEqual(["quac-bvn", [0], 1]);
    expect([...adventureProgress(pet, "bazok-zabro-island")]).toEqual([3, 0]);
    expect(maxUnlockedArea(pet, "bazok-zabro-island")).toBe(2);
  });

  it("falls back to the first adventure when its own was removed", () => {
    // The unknown id has no position, so index 0 is used, and the unknown campaign is replaced by
    // that of the adventure found.
    const pet = questPet([ISLAND, SHORE], { questAdventureId: "lost", questAdventureFamily: "lost" });
    expect(ensureQuestState(pet).id).toBe("bazok-zabro-island");
    expect(pet.questAdventureFamily).toBe("zabro-island");
  });

  it("without adventures plays the areas of its roster", () => {
    const questsData = [{ id: 1, enemies: ["Slouch"] }];
    const pet = testPet("Brindle", { roster: { questsData } });
    expect(currentAdventure(pet)).toMatchObject({
      id: "test-meadow",
      label: "Test Meadow",
      areas: questsData,
    });
    // The bare name is wrapped in an object and gains no id or power, since this roster has not
    // been through normalizeQuestAdventures.
    expect(currentEncounter(pet)).toEqual({ name: "Slouch" });
  });
});

describe("the quest list", () => {
  it("groups adventures by campaign, in campaign order, without hidden ones", () => {
    const own = adventure("farm", ["battle"], { family: "farm", mapBackground: "farm.png" });
    // The input is shuffled on purpose. Campaigns come out in their own order, but maps within one
    // keep the input order, so quac-kdt stays ahead of quac-bvn. Their areas add up to 2 + 1 = 3.
    const families = questFamilies(questPet([own, REEF, HIDDEN, SHORE, ISLAND]));
    const rows = families.map(({ label, adventures, areaCount }) => [
      label,
      adventures.map(({ id }) => id).join(),
      areaCount,
    ]);
    expect(rows).toEqual([
      ["ZABRO ISLAND", "bazok-zabro-island", 2],
      ["GINTRA CONTINENT", "quac-kdt,quac-bvn", 3],
      ["FARM", "farm", 1],
    ]);
    expect(families.at(-1)).toMatchObject({ banner: "farm.png", sequentialMaps: false });
  });

  it("keeps a pet in a hidden adventure", () => {
    const pet = questPet([HIDDEN, ISLAND]);
    // The hidden adventure belongs to no listed campaign, so the list shows the only one there is
    // while the pet's own adventure stays put.
    expect([pet.questAdventureId, currentQuestFamily(pet)?.id]).toEqual(["gruvo", "zabro-island"]);
  });

  it("cycles through campaigns and maps, and resyncs to the pet's map", () => {
    const pet = questPet([ISLAND, SHORE, REEF], { questAdventureScrollY: 12 });
    // One step back from the first of two campaigns wraps to the last, and the old scroll position
    // is cleared.
    expect(cycleQuestFamily(pet, -1)).toBe(true);
    expect([pet.questAdventureFamily, pet.questAdventureScrollY]).toEqual(["gintra-continent", null]);
    cycleQuestMap(pet, -1);
    expect(enterSelectedQuestMap(pet)).toBe(true);
    // Moves the selection off the entered map without entering another, so that the sync has
    // something to restore.
    cycleQuestMap(pet, 1);
    syncQuestMapIndex(pet);
    expect([pet.questAdventureId, pet.questAdventureMapIndex]).toEqual(["quac-kdt", 1]);
  });

  it("previews locked areas and reports them as locked", () => {
    const pet = questPet([ISLAND]);
    // Stepping back from area 1 wraps to area 2. Selecting it is allowed although only area 1 is
    // unlocked.
    cycleQuestArea(pet, -1);
    expect([pet.battleArea, isQuestAreaLocked(pet)]).toEqual([2, true]);
  });

  // The second value is the position counted from 0, so 2 gives "ROUTE 3" and 1 gives "MAP 2". The
  // other rows show the campaign prefix being removed, with repeated spaces tolerated.
  it.each([
    [SHORE, 0, "BOLVANE"],
    [ISLAND, 0, "ZABRO ISLAND"],
    [adventure("coast", [], { family: "bazok", label: "Coast" }), 2, "ROUTE 3"],
    [adventure("heart", [], { family: "quorl" }), 1, "MAP 2"],
    [adventure("new", [], { family: "gruvo", name: "GRUVO  Lake" }), 0, "LAKE"],
  ])("names the map %o", (map, position, label) => {
    expect(questMapLabel(map, position)).toBe(label);
  });
});

describe("a map", () => {
  // One win in each of HEART's two areas, which is all it requires.
  const complete = { heart: [1, 1] };

  // Each row gives changes to SOUL, state for the pet and whether SOUL is then locked. Rows about
  // species, story unlocks and prerequisites start from a finished HEART, so their own condition
  // decides the result. The grandfathered row leaves HEART unfinished and gives SOUL progress of
  // its own.
  it.each<[string, Partial<QuestAdventure>, Partial<VPet>, boolean]>([
    ["is locked after an unfinished map", {}, {}, true],
    ["unlocks after a finished map", {}, { questAdventureProgress: complete }, false],
    [
      "stays unlocked with grandfathered progress",
      { grandfatherProgress: true },
      { questAdventureProgress: { soul: [1] } },
      false,
    ],
    [
      "is locked for other species",
      { requiredSpecies: "Fenwick" },
      { questAdventureProgress: complete },
      true,
    ],
    [
      "unlocks for the required species",
      { requiredSpecies: ["brindle"] },
      { questAdventureProgress: complete },
      false,
    ],
    [
      "is locked without its story unlock",
      { requiredStoryUnlocks: ["met"] },
      { questAdventureProgress: complete },
      true,
    ],
    [
      "checks the story unlocks of its own roster",
      { requiredStoryUnlocks: ["met"], rosterId: "other" },
      { questAdventureProgress: complete, questStoryUnlocks: { other: ["met"] } },
      false,
    ],
    [
      "is locked by an unknown prerequisite",
      { prerequisiteAdventureIds: ["x"] },
      { questAdventureProgress: complete },
      true,
    ],
  ])("%s", (_, changes, state, isLocked) => {
    const soul = { ...SOUL, ...changes };
    const pet = questPet([HEART, soul], state);
    // Puts the pet in HEART, the first adventure, so that SOUL is a map still to be entered.
    ensureQuestState(pet);
    expect(isQuestMapLocked(pet, soul)).toBe(isLocked);
    // Index 1 is SOUL within the campaign. Entering it has to agree with the lock check above.
    pet.questAdventureMapIndex = 1;
    expect(enterSelectedQuestMap(pet)).toBe(!isLocked);
  });
});
