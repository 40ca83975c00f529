/*
 * Checks which taps reach a creature, by position and by state. Sample pets go through the box
 * geometry first, then through the hit tests for living and dead creatures, and last through the
 * rules that limit an egg.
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
} from "./creature-taps";

const SMALL = { spriteSize: 16, scale: 1 };

describe("taps on the creature", () => {
  it("takes fingers round a small creature", () => {
    const pet = testPet("Brindle", { state: { ...SMALL, x: 40 } });
    // The 16-pixel sprite plus padding makes 28, below the minimum of 44, so the box grows by 14
    // on each side: 40 - 14 = 26.
    expect(petTapBox(pet)).toEqual({ x: 26, y: 26, w: 44, h: 44 });
    expect(petStatusHit({ x: 69, y: 30 }, pet)).toBe("PET_STATUS");
    expect(petStatusHit({ x: 70, y: 30 }, pet)).toBeNull();
    // The point is the sprite's centre, so only the screen can reject it. This changes the shared
    // pet, so it has to come last.
    expect(petStatusHit({ x: 48, y: 48 }, Object.assign(pet, { screen: "STATUS" }))).toBeNull();
  });

  it.each<[string, object, MenuHitId | null]>([
    ["Tufflet", {}, "REBIRTH"],
    ["Gallowan", {}, "OMBRIMEMORY_DEATH_OPEN"],
    ["Gallowan", { isRebirthing: true }, null],
    ["Gallowan", { reviveBackupCount: 1 }, "REVIVE_BACKUP"],
    ["Gallowan", { reviveBackupCount: 1, reviveBackupLoading: true }, "OMBRIMEMORY_DEATH_OPEN"],
  ])("offers a dead %s %j %s", (name, state, hit) => {
    // The lower end of the box round the grave, which the bar of backups covers.
    const pet = testPet(name, { state: { ...SMALL, scale: 3, x: 0, isDead: true, ...state } });
    // On the 96-pixel canvas the bar covers rows 70 to 93 and the grave's box ends with row 75, so
    // the tap is in both. While backups load, it falls through to the box.
    expect(deathScreenHit({ x: 48, y: 75 }, pet)).toBe(hit);
  });
});

describe("what an egg may do", () => {
  const egg = testPet("Mossegg", { state: { screen: "STATUS", menuPage: 3 } });

  it("leaves its status and hatches by hand only when it may", () => {
    expect(isButtonBAvailable(egg)).toBe(true);
    expect(canTriggerManualEvolution(egg, "CLOSE")).toBe(true);
    expect(canTriggerManualEvolution(egg, "TAB_1")).toBe(false);
    expect(canTriggerManualEvolution(egg, "EVOLUTION_MANUAL_TRIGGER")).toBe(false);
    expect(canUseButtonB(egg)).toBe(false);
    const readyEgg = testPet("Mossegg", {
      state: { screen: "STATUS", menuPage: 2, canRequestManualEvolution: () => true },
    });
    expect(canTriggerManualEvolution(readyEgg, "EVOLUTION_MANUAL_TRIGGER")).toBe(true);
    expect(canUseButtonB(readyEgg)).toBe(true);
  });

  it("is left alone at home", () => {
    expect(isButtonBAvailable(testPet("Mossegg"))).toBe(false);
  });
});
