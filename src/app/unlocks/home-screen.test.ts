/*
 * Checks that an evolution that is pending, being requested or already playing keeps notices away,
 * while a plain pet lets them open.
 */
import { expect, it } from "vitest";
import { testPet } from "../../core/testing";
import { createPageState } from "../state";
import { isHomeScreenFree } from "./home-screen";

it.each([
  [{}, true],
  [{ _pendingServerEvolutionTarget: "Brindle" }, false],
  [{ _serverEvolutionAttemptInFlight: true }, false],
  [{ isEvolving: true }, false],
])("with a pet in %j, a notice may open: %s", (fields, isFree) => {
  const state = { ...createPageState(), pet: Object.assign(testPet(), fields) };
  // The home screen counts as uncovered when exactly one layer is open.
  const layers = [{ isOpen: () => true, draw() {} }];
  const page = { hidden: false, querySelector: () => null };
  expect(isHomeScreenFree({ state, layers, popups: [], page })).toBe(isFree);
});
