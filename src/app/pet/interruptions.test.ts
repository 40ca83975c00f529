/*
 * Checks that canLeaveScreen permits the idle pet and plain menus but refuses animations, games,
 * stories and prompts.
 */
import { expect, it } from "vitest";
import { testPet } from "../../core/testing";
import type { PetFields } from "../../data/pet-fields";
import { canLeaveScreen } from "./interruptions";

// The empty row tests a pet just as testPet makes it.
it.each<[Partial<PetFields>, boolean]>([
  [{}, true],
  [{ screen: "FOOD_SELECT" }, true],
  [{ isEvolving: true }, false],
  [{ screen: "TRAINING_EASY" }, false],
  [{ screen: "PLAY" }, false],
  [{ screen: "QUEST_ENCOUNTER" }, false],
  [{ screen: "GILOV_WUBO" }, false],
])("a pet with %j can leave its screen: %s", (fields, expected) => {
  expect(canLeaveScreen(Object.assign(testPet("Brindle"), fields))).toBe(expected);
});
