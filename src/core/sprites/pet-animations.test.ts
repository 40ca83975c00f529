/*
 * Sets up animations on test pets and checks the resulting frames by their horizontal clip
 * position, duration and count. One group covers the built-in cell layouts, the other covers
 * sheets whose profile supplies the cells.
 */
import { describe, expect, it } from "vitest";
import type { PetAnimationName } from "../../data/screens";
import type { SpriteFormat, SpriteProfile } from "../../data/sprites";
import { testPet } from "../testing";
import type { VPet } from "../vpet";
import { setupAnimations } from "./pet-animations";

function animatedPet(state: Partial<VPet>): VPet {
  const pet = testPet("Brindle", { state });
  setupAnimations(pet);
  return pet;
}

function framesOf(pet: VPet, name: PetAnimationName) {
  // An animation that was not built yields an empty list, so the expectation fails with a readable
  // difference instead of a thrown error.
  return pet.animations[name]?.frames ?? [];
}
const secondsOf = (pet: VPet, name: PetAnimationName) =>
  framesOf(pet, name).reduce((sum, { duration }) => sum + duration, 0);

/**
 * The mirrored attack has two cells against three normal ones, which makes the wrap-around
 * visible.
 */
const profile: SpriteProfile = {
  format: "BAZOK",
  frameCount: 15,
  logicalSize: 16,
  actions: { eating: [8, 9, 8, 9], attack: [6, 7, 6] },
  mirroredActions: { attack: [3, 4] },
};

describe("a sheet without a profile", () => {
  it.each<[SpriteFormat, string, PetAnimationName, number[]]>([
    ["BAZOK", "Brindle", "walking", [0, 16, 0, 16, 0, 16, 0, 16, 32]],
    ["QUACHorizontal", "Brindle", "sleeping", [64, 80]],
    ["QUACHorizontal", "Fimmo", "sleeping", [144, 160]],
    ["Tortoiseshell", "Brindle", "angry", [32, 0, 32, 16]],
    ["GGG", "Brindle", "sick", [2, 21]],
    ["BAZOK48", "Brindle", "attack", [288, 336]],
    ["BAZWEN", "Brindle", "attack", [48, 96]],
  ])("in format %s has the right cells for %s %s", (format, name, animation, columns) => {
    const frames = framesOf(animatedPet({ format, name }), animation);
    // Positions are pixels, not cell numbers: attack cells 6 and 7 of a 48-pixel strip start at
    // 288 and 336.
    expect(frames.map(({ clip }) => clip.x)).toEqual(columns);
  });

  it("uses per-action frame durations", () => {
    const pet = animatedPet({ format: "BAZOK" });
    const seconds = (["eating", "hatching_final", "battle_walking", "happy"] as const).map((name) =>
      secondsOf(pet, name),
    );
    // Eating has eight frames of 0.3 seconds, hence 2.4. Rounding to one decimal hides
    // floating-point error in the sums.
    expect(seconds.map((time) => time.toFixed(1))).toEqual(["2.4", "3.0", "0.4", "2.0"]);
  });
});

describe("a sheet with a profile", () => {
  it("repeats eating four times unless the profile sets a count", () => {
    // Four cells played four times give 16 frames; with a count of 2 they give 8.
    expect(framesOf(animatedPet({ spriteProfile: profile }), "eating")).toHaveLength(16);
    const twice = { ...profile, actionCycles: { eating: 2 } };
    expect(framesOf(animatedPet({ spriteProfile: twice }), "eating")).toHaveLength(8);
  });

  it("pairs each frame with its right-facing cell", () => {
    const frames = framesOf(animatedPet({ spriteProfile: profile }), "attack");
    // Cells 3, 4 and then 3 again, at 16 pixels each.
    expect(frames.map(({ mirroredClip }) => mirroredClip?.x)).toEqual([48, 64, 48]);
  });
});
