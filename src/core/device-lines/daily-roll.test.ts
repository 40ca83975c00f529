/*
 * Follows a daily roll from the moment it is made to its use: the screen that shows it, the reward
 * and hit changes it brings, and the levels, special encounters and quest battles around it.
 * `rollPet` builds the pet, on the gilov-xb roster unless told otherwise, and the test environment
 * supplies the draws and moves the time on to a new day. The quaz-one cases show what remains for
 * a line that has the levels but no daily roll.
 */
import { describe, expect, it } from "vitest";
import { isAreaCleared } from "../evolution/unlocks";
import { isAdventureComplete } from "../quests/map-locks";
import { TEST_NOON, type TestEnvironment, testEnvironment, testPet } from "../testing";
import type { VPet } from "../vpet";
import {
  dismissDailyRollPresentation,
  ensureQuestRoll,
  presentQuestRoll,
  rollHitRateModifier,
  rollRewardMultiplier,
  updateDailyRoll,
} from "./daily-roll";
import {
  applyQuestBattleRollResult,
  countActivityForEncounter,
  pickRandomEncounterEvent,
  prepareRandomEncounterOpponent,
  resolveRandomEncounterBattle,
} from "./roll-encounters";
import { gainDailyRollExperience } from "./roll-levels";

const DAY_SECONDS = 86_400;

/** The random value that produces this roll. */
const drawOf = (value: number) => (value - 0.5) / 7;

function rollPet(
  state: Partial<VPet> = {},
  environment: TestEnvironment = testEnvironment(),
  id = "gilov-xb",
): VPet {
  // The encounter tests mark `done` as completed, which leaves `early` as the candidate. Its
  // `wubo` of 1 and 2 accepts a roll of 2 but not one of 5.
  const randomEncounters = [
    { id: "done", opponent: "Slouch" },
    { id: "early", opponent: "Fenwick", power: 80, unlockSpecies: "Fenwick", wubo: [1, 2] },
  ];
  return testPet("Brindle", { roster: { id, randomEncounters }, environment, state });
}

describe("the daily roll", () => {
  it("is rolled each day and shown until the player dismisses it", () => {
    const environment = testEnvironment();
    const pet = rollPet({ gilovDailyWubo: 3 }, environment);

    updateDailyRoll(pet, 0.1);
    expect(pet.gilovWuboPresentation).toEqual({ kind: "daily", value: 3, elapsed: 0, returnScreen: "GAME" });
    updateDailyRoll(pet, 0.5);
    // Only 0.5 of the 1.8 seconds have elapsed, so the first press jumps to the end of the
    // animation. The second one closes the screen and marks the day as seen.
    dismissDailyRollPresentation(pet);
    expect(pet.screen).toBe("GILOV_WUBO");
    dismissDailyRollPresentation(pet);
    updateDailyRoll(pet, 0.1);
    expect(pet.screen).toBe("GAME");

    environment.pass(DAY_SECONDS);
    // Must be set before the update, which notices the new day and rolls at once. The draw is 5.5
    // / 7, about 0.786, the middle of the sixth of seven equal parts.
    environment.draw(drawOf(6));
    updateDailyRoll(pet, 0.1);
    expect(pet).toMatchObject({ screen: "GILOV_WUBO", gilovDailyWubo: 6 });
  });

  it.each([
    ["a dead pet", { isDead: true }],
    ["an egg", { stage: 0 }],
  ])("is not shown for %s", (_who, state) => {
    // The roll itself is still made for both pets; only its screen is held back.
    const pet = rollPet(state);
    updateDailyRoll(pet, 0.1);
    expect(pet.screen).toBe("GAME");
  });

  it("lasts until midnight in the player's time zone", () => {
    // A larger offset lies further west. Thirteen hours behind the machine's own zone, noon is
    // 23:00 on the day before, so the stored key still names today and the 3 is kept.
    const pet = rollPet({
      _playerTimezoneOffsetMinutes: new Date(TEST_NOON).getTimezoneOffset() + 13 * 60,
      gilovDailyKey: "2026-04-14",
      gilovDailyWubo: 3,
    });
    updateDailyRoll(pet, 0.1);
    expect(pet).toMatchObject({ gilovDailyKey: "2026-04-14", gilovDailyWubo: 3 });
  });

  // Rolls up to 3 raise the reward and lower the hit chance, and higher ones do the reverse,
  // except that 7 raises both.
  it.each([
    { roll: 2, reward: 1.5, hit: -8 },
    { roll: 5, reward: 0.75, hit: 8 },
    { roll: 7, reward: 1.5, hit: 8 },
  ])(
    "of $roll multiplies experience by $reward and changes the hit chance by $hit",
    ({ roll, reward, hit }) => {
      const pet = rollPet({ gilovDailyWubo: roll });
      expect(rollRewardMultiplier(pet)).toBe(reward);
      expect(rollHitRateModifier(pet)).toBe(hit);
    },
  );

  it("is overridden by the quest roll, but only on the day that was rolled", () => {
    const environment = testEnvironment();
    const pet = rollPet({ gilovDailyWubo: 5 }, environment);
    environment.draw(drawOf(2));
    expect(presentQuestRoll(pet)).toBe(true);
    expect(pet).toMatchObject({ screen: "GILOV_WUBO", gilovQuestWubo: 2 });
    expect(presentQuestRoll(pet)).toBe(false);
    // The quest roll of 2 wins over the daily 5, which would give 0.75.
    expect(rollRewardMultiplier(pet)).toBe(1.5);

    environment.pass(DAY_SECONDS);
    // The quest key is now yesterday's, so the daily 5 counts again. No update has run since, so
    // that roll has not been replaced.
    expect(rollRewardMultiplier(pet)).toBe(0.75);
  });

  it("does not apply to the line that only shares the level system", () => {
    // Both calls below return at once for this roster, which is why the day keys stay null.
    const pet = rollPet({}, testEnvironment(), "quaz-one");
    ensureQuestRoll(pet);
    updateDailyRoll(pet, 1);
    expect(pet).toMatchObject({ screen: "GAME", gilovDailyKey: null, gilovQuestDailyKey: null });
    expect(rollRewardMultiplier(pet)).toBe(1);
  });
});

// The last row shows the cap: at stage 2 and level 3 the whole gain of 999 is dropped, and the
// experience stays at 155.
it.each([
  {
    of: "reaches the next level",
    stage: 3,
    level: 2,
    experience: 140,
    gain: 15,
    after: { level: 3, experience: 155 },
  },
  {
    of: "climbs several levels at once",
    stage: 3,
    level: 1,
    experience: 0,
    gain: 500,
    after: { level: 4, experience: 500 },
  },
  {
    of: "gains no experience at its stage's max level",
    stage: 2,
    level: 3,
    experience: 155,
    gain: 999,
    after: { level: 3, experience: 155 },
  },
])("a pet of stage $stage $of", ({ stage, level, experience, gain, after }) => {
  const pet = rollPet({ stage, gilovLevel: level, gilovExperience: experience });
  gainDailyRollExperience(pet, gain);
  expect({ level: pet.gilovLevel, experience: pet.gilovExperience }).toEqual(after);
});

describe("a special encounter", () => {
  // One activity short of the three needed, so a single `countActivityForEncounter` makes the
  // difference.
  const waiting = { gilovCompletedEvents: ["done"], gilovActivityCount: 2 };

  it("triggers after three activities, on a day with a matching roll", () => {
    const pet = rollPet({ ...waiting, gilovDailyWubo: 2 });
    expect(pickRandomEncounterEvent(pet)).toBe(false);
    countActivityForEncounter(pet);
    expect(pickRandomEncounterEvent(pet)).toBe(true);
    expect(pet).toMatchObject({ gilovPendingEventId: "early", gilovActivityCount: 0 });

    // Nine activities are more than enough, so only the roll of 5 can hold the encounter back.
    const unlucky = rollPet({ ...waiting, gilovActivityCount: 9, gilovDailyWubo: 5 });
    expect(pickRandomEncounterEvent(unlucky)).toBe(false);
  });

  it("is completed by a recorded win, regardless of hit counts", () => {
    // A roll of 5 would keep `early` from being picked, but it does not stop an event that is
    // already pending.
    const pet = rollPet({ ...waiting, gilovPendingEventId: "early", gilovDailyWubo: 5 });
    expect(prepareRandomEncounterOpponent(pet)).toBe(true);
    expect(pet.opponentPreview).toMatchObject({ name: "Fenwick", power: 80, attribute: "Virus" });

    Object.assign(pet, { battlePlayerWon: true, battleHits: 1 });
    resolveRandomEncounterBattle(pet);
    expect(pet).toMatchObject({
      wins: 1,
      winRatio: 100,
      careScore: 54,
      gilovExperience: 75,
      gilovPendingEventId: null,
      gilovCompletedEvents: ["done", "early"],
      gilovUnlockedSpecies: ["Brindle", "Fenwick"],
    });
  });
});

describe("a quest battle", () => {
  const onTheWay = { battleArea: 2, pathsProgress: [3, 2], questEnemyIndex: 2, gilovDailyWubo: 5 };
  const boss = { name: "Gallowan", type: "Boss", stage: 6 };

  it("grants experience and unlocks species on a win", () => {
    // The multiplier is 1 for quaz-one, so the roll of 5 in the state does not reduce the
    // experience.
    const pet = rollPet(onTheWay, testEnvironment(), "quaz-one");
    expect(applyQuestBattleRollResult(pet, { won: true, pathUnlocked: true }, boss)).toBe(false);
    expect(pet).toMatchObject({
      gilovExperience: 50,
      gilovLevel: 2,
      gilovQuestStageSixDefeats: 1,
      gilovAreasClearedAs: { 2: "Brindle" },
      gilovUnlockedSpecies: ["Brindle", "Gallowan"],
      pathsProgress: [3, 2],
    });
  });

  // A stored progress of 2 leaves area 2 uncleared, while 3 is already past it. Losing a replay
  // must not take that away.
  it.each([
    { cleared: 2, isCleared: false },
    { cleared: 3, isCleared: true },
  ])("restarts the area on a loss, which stays cleared if it was: $cleared", ({ cleared, isCleared }) => {
    // The boss is the third enemy, so `questEnemyIndex` 2 is the battle against it, and the loss
    // sends the pet back to index 0.
    const areas = [1, 2].map((id) => ({ id, enemies: ["Slouch", "Fenwick", boss] }));
    const pet = testPet("Brindle", {
      roster: { id: "gilov-xb", questAdventures: [{ id: "own", areas }] },
      state: { battleArea: 2, questEnemyIndex: 2, questAdventureProgress: { own: [3, cleared] } },
    });
    pet.questAreaUnlocks = { own: 2 };
    expect(applyQuestBattleRollResult(pet, { won: false, pathUnlocked: false }, boss)).toBe(true);
    expect(pet).toMatchObject({ pathsProgress: [3, 0], questEnemyIndex: 0, gilovExperience: 0 });
    expect(isAreaCleared(pet, { adventureId: "own", area: 2 })).toBe(isCleared);
    // Area 2 is the last of the two, so here the adventure is complete exactly when that area is
    // cleared.
    expect(isAdventureComplete(pet)).toBe(isCleared);
  });
});
