/*
 * Tests the path from saved pets to open eggs with small made-up rosters. The egg cases pass
 * hand-written progress to `eggOptionsForDevice`, so they don't depend on how progress is
 * gathered; the progress cases run `buildEggUnlockProgress` on its own. The last test covers the
 * roster that a pet gets when it hatches from an egg of another roster.
 */
import { describe, expect, test } from "vitest";
import type { EggUnlockRule, RosterRecord } from "../../data/rosters";
import { eggOptionsForDevice, eggUnlockMarker } from "./egg-options";
import { eggRouteRoster } from "./egg-route";
import { buildEggUnlockProgress, NO_EGG_PROGRESS } from "./unlock-progress";

const roster = (id: string, changes: Partial<RosterRecord> = {}): RosterRecord => ({
  id,
  startOmbrix: "Egg",
  ombrixData: [{ name: "Egg", stage: 0, asset: "egg.png" }],
  ...changes,
});
const device = (...memberRosters: RosterRecord[]) => roster("device:official:ombrix", { memberRosters });

describe("a single egg", () => {
  const progress = {
    ...NO_EGG_PROGRESS,
    winsByDevice: new Map([["ombrix", 10]]),
    defeatedQuestEnemies: new Set(["isle:oldking"]),
    completedQuestAdventures: new Set(["isle"]),
  };

  // Each row holds a rule, whether it is met, and the text expected. The 10 wins on ombrix meet a
  // rule of 10 but not one of 11, and don't count for quavel.
  test.each<[EggUnlockRule, boolean, string]>([
    [{ battleWins: 10, deviceId: "ombrix" }, true, ""],
    [{ battleWins: 11, deviceId: "ombrix" }, false, "WIN 11 BATTLES WITH THIS DEVICE"],
    [{ battleWins: 1, deviceId: "quavel" }, false, "WIN 1 BATTLES WITH THIS DEVICE"],
    [{ questDefeat: { adventureId: "isle", enemy: "Old King" } }, true, ""],
    [{ questDefeat: { adventureId: "sea", enemy: "Old King" } }, false, "DEFEAT OLD KING IN QUEST PATH"],
    [{ questAdventureComplete: "isle" }, true, ""],
    [{ questAdventureComplete: "sea", questAdventureLabel: "the sea" }, false, "COMPLETE THE SEA"],
    [{ albumSpecies: ["Mossy"] }, true, ""],
    [{ albumSpecies: ["Shy"] }, false, "REGISTER SHY"],
    [{ albumSpeciesCount: 2 }, true, ""],
    [{ albumSpeciesCount: 3 }, false, "REGISTER 3 OMBRIX"],
    [{ albumSpecies: ["Shy"], unlockText: "Ask nicely" }, false, "ASK NICELY"],
  ])("that requires %j: unlocked %s", (eggUnlock, unlocked, requirement) => {
    // The background and egg markers are dropped, which leaves Mossy and the encounter entry: a
    // count of 2 is met, 3 is not. The encounter entry's key differs from that of Shy, so Shy is
    // not registered.
    const album = {
      a: ["Mossy", "__encountered__:Shy", "__background_default_unlocked__", eggUnlockMarker("a")],
    };
    // The egg of roster a is skipped. Roster b has no album of its own, so its rule can be met
    // only by the species of a or by the progress; with no marker for b, an unlock is also due to
    // be announced.
    const [, egg] = eggOptionsForDevice(device(roster("a"), roster("b", { eggUnlock })), album, progress);
    expect(egg).toMatchObject({ unlocked, requirement, shouldNotify: unlocked });
  });

  test("is announced once", () => {
    const eggUnlock = { battleWins: 1, deviceId: "ombrix" };
    const album = { b: [eggUnlockMarker("b")] };
    const [egg] = eggOptionsForDevice(roster("b", { eggUnlock }), album, progress);
    expect(egg).toMatchObject({ unlocked: true, shouldNotify: false, unlockMarker: "__egg_unlocked__:b:b" });
  });
});

test("of several eggs, unlocks those without a lock and those whose story unlock is reached", () => {
  const eggOptions = [
    { id: "sun", name: "Sun", species: "Egg" },
    { id: "moon", name: "Moon", species: "Egg", unlockedByDefault: false, storyUnlock: "night" },
  ];
  const eggs = (unlocks: string[]) =>
    eggOptionsForDevice(
      roster("sky", { eggOptions }),
      {},
      {
        ...NO_EGG_PROGRESS,
        storyUnlocksByRoster: new Map([["sky", unlocks]]),
      },
    ).map(({ id, unlocked, shouldNotify }) => [id, unlocked, shouldNotify]);
  expect(eggs([])).toEqual([
    ["sun", true, false],
    ["moon", false, false],
  ]);
  // Sun was never locked, so only moon, whose unlock is reached but not yet recorded, is to be
  // announced.
  expect(eggs(["night"])).toEqual([
    ["sun", true, false],
    ["moon", true, true],
  ]);
});

describe("progress", () => {
  const rosters = [roster("bazok-v1"), roster("quac-kdt")];

  test("counts the most wins of any pet per device, going by the roster of its egg", () => {
    const { winsByDevice } = buildEggUnlockProgress({
      pet: { rosterId: "bazok-v1", wins: 4 },
      storedPets: [
        { rosterId: "bazok-v1", wins: 9 },
        { wins: 99, summary: { rosterId: "bazok-v1", eggRosterId: "quac-kdt", wins: 7 } },
      ],
      rosters,
      adventures: [],
    });
    // For ombrix the stored 9 beats the active pet's 4, and the two are not added up. The last pet
    // counts for quavel through its egg roster, with the 7 wins of its summary instead of the
    // outer 99.
    expect([...winsByDevice]).toEqual([
      ["ombrix", 9],
      ["quavel", 7],
    ]);
  });

  test("counts a friend encounter towards the adventure, but not as a defeated enemy", () => {
    // One cleared encounter covers Old King, but 1 of 2 does not complete the area. Two cover Pal
    // as well, which completes isle without adding an enemy. The adventure without areas must not
    // count as complete.
    const areas = [{ encounters: [{ name: "Old King" }, { name: "Pal", type: "friend" }] }];
    const adventure = { id: "isle", areas };
    const progressAt = (cleared: number) =>
      buildEggUnlockProgress({
        pet: { questAdventureId: "isle", pathsProgress: [cleared] },
        storedPets: [],
        rosters,
        adventures: [adventure, { id: "other", areas }, { id: "empty", areas: [] }],
      });
    expect([...progressAt(1).defeatedQuestEnemies]).toEqual(["isle:oldking"]);
    expect([...progressAt(1).completedQuestAdventures]).toEqual([]);
    expect([...progressAt(2).defeatedQuestEnemies]).toEqual(["isle:oldking"]);
    expect([...progressAt(2).completedQuestAdventures]).toEqual(["isle"]);
  });

  test("still counts an area that a later loss has restarted", () => {
    // The stored counts are back at 0, but the unlocked second area shows that the first was once
    // cleared. Nothing shows that for the second, so New King is not expected.
    const { defeatedQuestEnemies } = buildEggUnlockProgress({
      pet: { questAdventureProgress: { isle: [0, 0] }, questAreaUnlocks: { isle: 2 } },
      storedPets: [],
      rosters,
      adventures: [{ id: "isle", areas: [{ enemies: ["Old King"] }, { enemies: ["New King"] }] }],
    });
    expect([...defeatedQuestEnemies]).toEqual(["isle:oldking"]);
  });
});

test("resolves the images of a pet from another roster's egg in that roster", () => {
  const [home, guest] = [roster("home"), roster("guest", { assetsPath: "assets/rosters/far" })];
  const assetOf = ({ ombrixData }: RosterRecord) => ombrixData[0]?.asset;
  expect(assetOf(eggRouteRoster(home))).toBe("egg.png");
  // The guest's folder is put in front without its leading `assets/`, because the path is relative
  // to the asset folder.
  expect(assetOf(eggRouteRoster(home, guest))).toBe("rosters/far/egg.png");
  expect(eggRouteRoster(home, guest)).toMatchObject({ id: "home", eggRosterId: "guest" });
});
