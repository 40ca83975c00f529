/*
 * Checks the offsets and phases of attackers and the sway of a large clash at chosen moments.
 */
import { describe, expect, it } from "vitest";
import { attackMotionAt, clashSwayAt } from "./motion";

/**
 * The approach lasts 700 ms and the return 420 ms, so 450 is halfway through the approach and 1010
 * halfway through the return.
 */
const MOVE = { launchedAt: 100, impactAt: 800, resolvedAt: 1220, collisionHoldMs: 0 };
const STRIKE = { ...MOVE, moveKind: "physical" } as const;
const SHOT = { ...MOVE, moveKind: "projectile" } as const;

describe("the motion of an attacker", () => {
  // The return eases out by a cube: at 1010 the offset is 25 * 0.5 ** 3 = 3.125, rounded to 3.
  // Both 100 and 1220 still belong to the motion, while 99 and 1221 are idle.
  it.each([
    { at: 99, phase: "idle", offset: 0 },
    { at: 450, phase: "advance", offset: 10 },
    { at: 700, phase: "strike", offset: 22 },
    { at: 800, phase: "strike", offset: 25 },
    { at: 1010, phase: "return", offset: 3 },
    { at: 1220, phase: "return", offset: 0 },
    { at: 1221, phase: "idle", offset: 0 },
  ])("that strikes is $phase at $at ms", ({ at, phase, offset }) => {
    expect(attackMotionAt(STRIKE, at)).toMatchObject({ phase, offset, verticalOffset: 0 });
  });

  it.each([
    { at: 100, phase: "recoil", offset: 0, verticalOffset: 0, projectileProgress: 0 },
    { at: 184, phase: "recoil", offset: -4, verticalOffset: -4, projectileProgress: 0 },
    { at: 597, phase: "strike", offset: -5, verticalOffset: 0, projectileProgress: 0.5 },
    { at: 800, phase: "strike", offset: -5, verticalOffset: 0, projectileProgress: 1 },
    { at: 1220, phase: "return", offset: 0, verticalOffset: 0, projectileProgress: 0 },
  ])("that shoots is $phase at $at ms", ({ at, projectileProgress, ...rest }) => {
    const motion = attackMotionAt(SHOT, at);
    expect(motion).toMatchObject(rest);
    expect(motion.projectileProgress).toBeCloseTo(projectileProgress);
  });

  it("holds at the point of a collision", () => {
    // The hold includes its last millisecond, 800 + 300 = 1100, and the return starts one later.
    const locked = { ...STRIKE, collisionHoldMs: 300 };
    expect(attackMotionAt(locked, 1100)).toMatchObject({ phase: "strike", offset: 25 });
    expect(attackMotionAt(locked, 1101).phase).toBe("return");
  });
});

describe("a large clash", () => {
  // Half the time is left, so progress is 0.5. The sway is sin(3.5π) * 0.5 * 3 = -1.5, which
  // rounds half up to -1. The push is (0.5 - 0.18) / 0.82 * 20, about 7.8, rounded to 8, and their
  // sum is 7.
  const clash = { outcome: "CLASH", winner: "PLAYER", large: true, timer: 0.45, duration: 0.9 } as const;

  it.each([
    { of: "sways and pushes towards the loser", change: {}, swayX: -1, pushX: 8, impactOffsetX: 7 },
    {
      of: "pushes the other way for the opponent",
      change: { winner: "OPPONENT", timer: 0 } as const,
      swayX: 0,
      pushX: -20,
      impactOffsetX: -20,
    },
    {
      of: "breaks through at the end",
      change: { outcome: "BREAK", timer: 0 } as const,
      swayX: 0,
      pushX: 0,
      impactOffsetX: 8,
    },
    { of: "stays still when it is small", change: { large: false }, swayX: 0, pushX: 0, impactOffsetX: 0 },
  ])("$of", ({ change, swayX, pushX, impactOffsetX }) => {
    expect(clashSwayAt({ ...clash, ...change })).toMatchObject({ swayX, pushX, impactOffsetX });
  });
});
