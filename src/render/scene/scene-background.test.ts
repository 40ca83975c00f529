/*
 * Pins down the priority of the background sources by building a pet for an hour, a state and a
 * roster, then comparing the chosen path. Each case adds one source that should win or drop out.
 * Passing true to the function from sceneAt adds a player theme, which shows whether a source
 * ranks above it.
 */
import { expect, it } from "vitest";
import { type TestPetOptions, testPet } from "../../core/testing";
import type { RosterBackgrounds } from "../../data/backgrounds";
import { chooseSceneBackground } from "./scene-background";

/**
 * There is no night image, which lets the 22 o'clock case show the fallback to dusk.
 */
const BACKGROUNDS: RosterBackgrounds = { day: "day.png", dusk: "dusk.png", training: "gym.png" };
const THEME = { day: "rosters/other/day.png" };

/** Returns a function that picks a pet's background at an hour of its clock. */
function sceneAt(
  hour: number,
  state: TestPetOptions["state"] = {},
  backgrounds: RosterBackgrounds | undefined = BACKGROUNDS,
  roster: TestPetOptions["roster"] = {},
) {
  // The backgrounds are written after the roster's spread, so a roster option cannot replace them.
  // The state is spread after the age timer and could override the hour.
  const pet = testPet("Brindle", {
    roster: { id: "meadow", ...roster, settings: { backgrounds } },
    state: { _ageTimer: hour * 3600, ...state },
  });
  return (theme = false) => chooseSceneBackground(pet, theme ? THEME : null);
}

it("follows the time of day, falling back to what the roster has", () => {
  expect([12, 17, 22].map((hour) => sceneAt(hour)())).toEqual(["day.png", "dusk.png", "dusk.png"]);
  expect(sceneAt(17, {}, { night: "night.png" })()).toBe("night.png");
  expect(sceneAt(12, {}, {})()).toBeNull();
});

it("lets the player's theme replace only the time-of-day background", () => {
  expect(sceneAt(22)(true)).toBe(THEME.day);
  expect(sceneAt(12, { screen: "TRAINING_HARD" })(true)).toBe("gym.png");
  expect(sceneAt(12, { screen: "BATTLE", battleBackground: "arena.png" })(true)).toBe("arena.png");
  // A path of blanks is trimmed to nothing and counts as no arena.
  expect(sceneAt(12, { screen: "BATTLE", battleBackground: "  " })(true)).toBe(THEME.day);
  expect(sceneAt(12, { isEvolving: true, evolutionTimer: 1 })(true)).toBe("common/EvoBG.png");
  // At 0.2 the fade no longer reports the evolution background, although the pet is still
  // evolving.
  expect(sceneAt(12, { isEvolving: true, evolutionTimer: 0.2 })(true)).toBe(THEME.day);
  expect(sceneAt(12, {}, { ...BACKGROUNDS, bySpecies: { Brindle: "den.png" } })(true)).toBe("den.png");
});

it("shows the latest background unlocked by the story", () => {
  // The order of these keys decides, not the order of the pet's unlocks: moon follows ship here,
  // so it wins although it was listed first. The star is still locked.
  const places = { byStoryUnlock: { ship: "ship.png", moon: { day: "moon.png" }, star: "star.png" } };
  const state = { questStoryUnlocks: { meadow: ["moon", "ship"] } };
  expect(sceneAt(12, state, { ...BACKGROUNDS, ...places })()).toBe("moon.png");
});

it("follows the Kelsite level on the crossover device", () => {
  const kelsiteLevels = [{ day: "1.png" }, { day: "2.png", night: "2-night.png" }];
  const backgrounds = { ...BACKGROUNDS, kelsiteLevels };
  const state = { zurgoKelsitePoints: 120 };
  // 120 points give level 2. That level has no dusk image, so its day image is used.
  expect(sceneAt(17, state, backgrounds, { deviceType: "zurgo" })()).toBe("2.png");
  expect(sceneAt(5, state, backgrounds, { deviceType: "zurgo" })()).toBe("2-night.png");
  // The same points have no effect without the crossover device type.
  expect(sceneAt(12, state, backgrounds)()).toBe("day.png");
});
