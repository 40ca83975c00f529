/*
 * Covers hit testing for a living pet, the death screen's choice between reviving, memory and
 * rebirth, and the input an egg may use. Each case builds a pet in a given state and compares the
 * returned hit or permission.
 */
import { describe, expect, it } from "vitest";
import { testPet } from "../../core/testing";
import type { MenuHitId } from "../hits";
import {
  canTriggerManualEvolution,
  canUseButtonB,
  deathScreenHit,
  isButtonBAvailable,
  petStatusHit,
  petTapBox,
} from "./pet-taps";

const SMALL = { spriteSize: 16, scale: 1 };

describe("taps on the pet", () => {
  it("enlarges the tap target of a small pet", () => {
    const pet = testPet("Brindle", { state: { ...SMALL, x: 40 } });
    expect(petTapBox(pet)).toEqual({ x: 26, y: 26, w: 44, h: 44 });
    expect(petStatusHit({ x: 69, y: 30 }, pet)).toBe("PET_STATUS");
    // The box spans x from 26 up to but not including 70, so 69 is the last column that hits.
    expect(petStatusHit({ x: 70, y: 30 }, pet)).toBeNull();
    expect(petStatusHit({ x: 48, y: 48 }, Object.assign(pet, { screen: "STATUS" }))).toBeNull();
  });

  it.each<[string, object, MenuHitId | null]>([
    ["Tufflet", {}, "REBIRTH"],
    ["Gallowan", {}, "OMBRIMEMORY_DEATH_OPEN"],
    ["Gallowan", { isRebirthing: true }, null],
    ["Gallowan", { reviveBackupCount: 1 }, "REVIVE_BACKUP"],
    ["Gallowan", { reviveBackupCount: 1, reviveBackupLoading: true }, "OMBRIMEMORY_DEATH_OPEN"],
  ])("a tap on a dead %s %j hits %s", (name, state, hit) => {
    // The bottom of the grave's tap box, where the backup bar overlaps it.
    const pet = testPet(name, { state: { ...SMALL, scale: 3, x: 0, isDead: true, ...state } });
    // The bar is tested before the grave, so a backup wins where they overlap. Without one, the
    // pet's stage decides between the memory and rebirth hits. `x: 0` has no effect, because a
    // dead pet is centred.
    expect(deathScreenHit({ x: 48, y: 75 }, pet)).toBe(hit);
  });
});

describe("input on an egg", () => {
  const egg = testPet("Mossegg", { state: { screen: "STATUS", menuPage: 3 } });

  it("can close the status window, and hatches manually only when ready", () => {
    expect(isButtonBAvailable(egg)).toBe(true);
    expect(canTriggerManualEvolution(egg, "CLOSE")).toBe(true);
    expect(canTriggerManualEvolution(egg, "TAB_1")).toBe(false);
    expect(canTriggerManualEvolution(egg, "EVOLUTION_MANUAL_TRIGGER")).toBe(false);
    // Narrower than `isButtonBAvailable`: the status window lets taps in, but the button also
    // needs the evolution page and permission to hatch. Page 3 already fails here, before
    // permission is asked.
    expect(canUseButtonB(egg)).toBe(false);
    const readyEgg = testPet("Mossegg", {
      state: { screen: "STATUS", menuPage: 2, canRequestManualEvolution: () => true },
    });
    expect(canTriggerManualEvolution(readyEgg, "EVOLUTION_MANUAL_TRIGGER")).toBe(true);
    expect(canUseButtonB(readyEgg)).toBe(true);
  });

  it("ignores taps on the home screen", () => {
    expect(isButtonBAvailable(testPet("Mossegg"))).toBe(false);
  });
});
