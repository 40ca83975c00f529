/*
 * Checks that a route written in different ways leads to the same egg, both for its lock and for
 * its starting species.
 */
import { expect, it } from "vitest";
import { isEggRouteUnlocked, startSpeciesOfRoute } from "./fusion-eggs";

/**
 * The option's id matches the route vantor despite its capital and exclamation mark; quorl-heart
 * has no option and falls back to `startOmbrix`.
 */
const ROSTER = {
  startOmbrix: "Quorl Egg",
  eggOptions: [{ id: "Vantor!", name: "Vantor", species: "Vantor Egg" }],
};

it.each([
  { route: "quorl-heart", unlocked: [], isOpen: true, species: "Quorl Egg" },
  { route: "vantor", unlocked: [], isOpen: false, species: "Vantor Egg" },
  { route: " VANTOR", unlocked: ["vantor"], isOpen: true, species: "Vantor Egg" },
])("the route $route starts with the $species, and is open with $unlocked: $isOpen", (egg) => {
  expect(isEggRouteUnlocked({ wendalUnlockedEggs: egg.unlocked }, egg.route)).toBe(egg.isOpen);
  expect(startSpeciesOfRoute(ROSTER, egg.route)).toBe(egg.species);
});
