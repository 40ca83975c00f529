/*
 * Taps the close box of the event battle screen and checks what becomes of the pending encounter:
 * two kinds must not come back, while a fusion event must survive.
 */
import { expect, it } from "vitest";
import { testPet } from "../../core/testing";
import { testRenderer, testTapper } from "../testing";
import { deviceEncounter } from "./device-encounter";

const screens = { WENDAL_EVENT: deviceEncounter, GILOV_EVENT: deviceEncounter, ZURGO_EVENT: deviceEncounter };
const { tap } = testTapper(screens, testRenderer().renderer);
const CLOSE = [90, 6] as const;

it.each([
  ["zurgo", "ZURGO_EVENT", { zurgoPendingEncounter: { id: "duel", opponent: "Fenwick", power: 40 } }],
  ["gilov", "GILOV_EVENT", { gilovPendingEventId: "duel" }],
] as const)("does not prompt a %s encounter again once it is closed", (id, screen, pending) => {
  // The first update runs before the daily key is copied, so the seen key matches the pet's key as
  // it stands after that update.
  const pet = testPet("Brindle", { roster: { id, deviceType: id } });
  pet.update(1);
  Object.assign(pet, { screen, gilovDailyWuboSeenKey: pet.gilovDailyKey }, pending);
  expect(tap(pet, ...CLOSE).hit).toBe("CLOSE");
  // Closing alone is not enough: a pending encounter could reopen the screen on a later update, so
  // a few are run first.
  for (let tick = 0; tick < 3; tick += 1) pet.update(1);
  expect(pet.screen).toBe("GAME");
});

it("keeps a closed fusion event for later", () => {
  const pet = testPet("Brindle", { state: { screen: "WENDAL_EVENT", wendalPendingEventId: "raid" } });
  tap(pet, ...CLOSE);
  expect(pet).toMatchObject({ screen: "GAME", wendalPendingEventId: "raid" });
});
