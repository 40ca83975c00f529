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

function adventure(id: string, areas: string[], more: Partial<QuestAdventure> = {}): QuestAdventure {
  return {
    id,
    ...more,
    areas: areas.map((types, place) => ({
      id: place + 1,
      encounters: types.split(" ").map((type, at) => ({ name: `Foe ${at + 1}`, type })),
    })),
  };
}

const ISLAND = adventure("bazok-zabro-island", ["battle boss secret", "battle battle"], { family: "bazok" });
const SHORE = adventure("quac-bvn", ["battle"], { family: "quac", label: "QuaC Bolvane" });
const REEF = adventure("quac-kdt", ["battle", "boss"], { family: "quac", label: "QuaC Kordeth" });
const HEART = adventure("heart", ["battle", "battle"], { family: "quorl" });
const SOUL = adventure("soul", ["battle"], { family: "quorl" });
const HIDDEN = adventure("gruvo", ["battle"], { family: "gruvo" });

function questPet(questAdventures: QuestAdventure[], state: Partial<VPet> = {}): VPet {
  const pet = testPet("Brindle", { roster: { questAdventures } });
  return Object.assign(pet, state);
}

/** Wins the selected encounter as the battle does. */
function win(pet: VPet) {
  const completedEncounterIndex = pet.questEnemyIndex;
  const result = recordQuestWin(pet);
  advanceAfterQuestBattle(pet, result, { completedEncounterIndex, advancePastCompleted: true });
  return { ...result, progress: pet.pathsProgress[0], index: pet.questEnemyIndex };
}

describe("winning one's way", () => {
  it("opens the next area after the boss and leaves secrets for later", () => {
    const pet = questPet([ISLAND]);
    expect(win(pet)).toMatchObject({ progress: 1, index: 1, pathUnlocked: false });
    expect(win(pet)).toMatchObject({ progress: 2, pathUnlocked: true });
    expect([pet.maxPathUnlocked, pet.battleArea, pet.screen]).toEqual([2, 2, "QUEST_STAGE_SELECT"]);

    cycleQuestArea(pet, -1);
    expect(currentEncounter(pet)?.type).toBe("secret");
    expect(win(pet)).toMatchObject({ progress: 3, pathProgressed: true, pathUnlocked: false });
    expect([pet.maxPathUnlocked, pet.screen]).toEqual([2, "ENEMY_SELECT"]);
    expect(isAdventureComplete(pet)).toBe(false);
  });

  it("books no opponent twice", () => {
    const pet = questPet([ISLAND]);
    win(pet);
    pet.questEnemyIndex = 0;
    expect(recordQuestWin(pet)).toEqual({ pathProgressed: false, pathUnlocked: false });
    expect(pet.pathsProgress).toEqual([1, 0]);
  });

  it("stays before the opponent that won", () => {
    const pet = questPet([ISLAND], { questEnemyIndex: 0 });
    const lost = { pathProgressed: false, pathUnlocked: false };
    advanceAfterQuestBattle(pet, lost, { completedEncounterIndex: 0, advancePastCompleted: false });
    expect([pet.screen, pet.questEnemyIndex]).toEqual(["ENEMY_SELECT", 0]);
  });

  it("opens nothing when a later area is open already", () => {
    const pet = questPet([adventure("long", ["battle", "battle", "battle", "battle"])]);
    Object.assign(pet, { battleArea: 2, maxPathUnlocked: 4, questAreaUnlocks: { long: 4 } });
    expect(recordQuestWin(pet)).toEqual({ pathProgressed: true, pathUnlocked: false });
    expect(pet.maxPathUnlocked).toBe(4);
  });

  it("goes on from a meeting as from a battle", () => {
    const pet = questPet([ISLAND]);
    expect(completeQuestEncounter(pet)).toBe(true);
    expect([pet.questEnemyIndex, pet._needsSave]).toEqual([1, true]);
    expect(pet.opponentPreview?.name).toBe("Foe 2");
  });
});

describe("the quest state of a save", () => {
  it("from before each adventure had its own progress belongs to the current one", () => {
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

    selectQuestFamily(pet, 1);
    expect(enterSelectedQuestMap(pet)).toBe(true);
    expect([pet.questAdventureId, pet.pathsProgress, pet.maxPathUnlocked]).toEqual(["quac-bvn", [0], 1]);
    expect([...adventureProgress(pet, "bazok-zabro-island")]).toEqual([3, 0]);
    expect(maxUnlockedArea(pet, "bazok-zabro-island")).toBe(2);
  });

  it("finds its place again when its adventure is gone", () => {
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
    expect(currentEncounter(pet)).toEqual({ name: "Slouch" });
  });
});

describe("the quest list", () => {
  it("groups adventures by campaign, in its own order, without those that are not offered", () => {
    const own = adventure("farm", ["battle"], { family: "farm", mapBackground: "farm.png" });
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

  it("keeps a creature in an adventure that is no longer offered", () => {
    const pet = questPet([HIDDEN, ISLAND]);
    expect([pet.questAdventureId, currentQuestFamily(pet)?.id]).toEqual(["gruvo", "zabro-island"]);
  });

  it("turns through campaigns and maps and back to where the creature is", () => {
    const pet = questPet([ISLAND, SHORE, REEF], { questAdventureScrollY: 12 });
    expect(cycleQuestFamily(pet, -1)).toBe(true);
    expect([pet.questAdventureFamily, pet.questAdventureScrollY]).toEqual(["gintra-continent", null]);
    cycleQuestMap(pet, -1);
    expect(enterSelectedQuestMap(pet)).toBe(true);
    cycleQuestMap(pet, 1);
    syncQuestMapIndex(pet);
    expect([pet.questAdventureId, pet.questAdventureMapIndex]).toEqual(["quac-kdt", 1]);
  });

  it("shows areas that are still locked, but says so", () => {
    const pet = questPet([ISLAND]);
    cycleQuestArea(pet, -1);
    expect([pet.battleArea, isQuestAreaLocked(pet)]).toEqual([2, true]);
  });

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

describe("a locked map", () => {
  const complete = { heart: [1, 1] };

  it.each<[string, Partial<QuestAdventure>, Partial<VPet>, boolean]>([
    ["follows an unfinished one", {}, {}, true],
    ["opens after it", {}, { questAdventureProgress: complete }, false],
    [
      "stays open for whom it was open",
      { grandfatherProgress: true },
      { questAdventureProgress: { soul: [1] } },
      false,
    ],
    ["is for another species", { requiredSpecies: "Fenwick" }, { questAdventureProgress: complete }, true],
    ["is for this species", { requiredSpecies: ["brindle"] }, { questAdventureProgress: complete }, false],
    ["needs a story", { requiredStoryUnlocks: ["met"] }, { questAdventureProgress: complete }, true],
    [
      "knows the story of its roster",
      { requiredStoryUnlocks: ["met"], rosterId: "other" },
      { questAdventureProgress: complete, questStoryUnlocks: { other: ["met"] } },
      false,
    ],
    [
      "needs an adventure that is nowhere",
      { prerequisiteAdventureIds: ["x"] },
      { questAdventureProgress: complete },
      true,
    ],
  ])("%s", (_, changes, state, isLocked) => {
    const soul = { ...SOUL, ...changes };
    const pet = questPet([HEART, soul], state);
    ensureQuestState(pet);
    expect(isQuestMapLocked(pet, soul)).toBe(isLocked);
    pet.questAdventureMapIndex = 1;
    expect(enterSelectedQuestMap(pet)).toBe(!isLocked);
  });
});
