/*
 * Checks that a pet on its way into a list of other players ends up back at the battle mode
 * selection, with one message.
 */
import { expect, it, vi } from "vitest";
import { advanceTransition } from "../core/presentation/screens";
import { testPet } from "../core/testing";
import { createMissingFeatures } from "./missing-features";

it("leads out of the lists of players, which fade in after they have asked for somebody", () => {
  const alert = vi.fn(async () => true);
  const { leaveOnlineLists } = createMissingFeatures({ dialog: { alert, confirm: alert } });
  const pet = testPet("Brindle", { state: { screen: "BATTLE_MODE_SELECT", battleModeSelection: 1 } });
  pet.handleButtonB();
  // Sixty steps of 1/30 make two seconds. A pet that stayed on the list would raise an alert on
  // every further step.
  for (let frame = 0; frame < 60; frame += 1) {
    advanceTransition(pet, 1 / 30);
    leaveOnlineLists(pet);
  }
  expect([pet.screen, alert.mock.calls.length]).toEqual(["BATTLE_MODE_SELECT", 1]);
});
