/*
 * Runs a table of screen changes through the save decision: each row gives the answer for a
 * handled press, and the same change must give false when the press was not handled.
 */
import { expect, it } from "vitest";
import type { PetScreen } from "../../data/screens";
import { shouldSaveAfterInput } from "./save-after-input";

it.each<[PetScreen, PetScreen, boolean]>([
  ["FOOD_SELECT", "GAME", true],
  ["FOOD_SELECT", "FOOD_SELECT", false],
  ["BATTLE_SELECT", "QUEST_STAGE_SELECT", false],
  ["SLEEP_MENU", "SLEEP_MENU", true],
  ["PLAY", "PLAY", false],
  ["PLAY", "GAME", true],
  ["TRAINING_RESULTS", "GAME", false],
])("from %s to %s: %s", (beforeScreen, afterScreen, expected) => {
  expect(shouldSaveAfterInput({ beforeScreen, afterScreen, handled: true })).toBe(expected);
  expect(shouldSaveAfterInput({ beforeScreen, afterScreen, handled: false })).toBe(false);
});
