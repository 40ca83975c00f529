/*
 * Pins exact frames of the stateless list animation, so changing a seed label or the identity
 * string can break these expectations.
 */
import { expect, it } from "vitest";
import { idleAnimationFrame, podiumAnimationKey, podiumBobOffset } from "./idle-animation";

const torvane = { rank: 1, animationKey: "7|Torvane" };

it.each([
  [3500, "attack", 7],
  [6000, "happy", 0],
  [9500, "idle", 2],
  [14500, "taunt", 3],
])("is deterministic: %i ms is %s", (now, action, frameIndex) => {
  expect(idleAnimationFrame("BAZOK", { ...torvane, monotonicNow: now })).toEqual({ action, frameIndex });
});

it("uses the profile's cells for the actions that it defines", () => {
  // The empty `angry` list counts as undefined, so the taunt falls back to the default strip's
  // cells 3, 0, 3, 1.
  const spriteProfile = { actions: { attack: [12, 13], angry: [] } };
  expect(
    idleAnimationFrame("BAZOK", { ...torvane, monotonicNow: 3500, spriteProfile }).frameIndex,
  ).toBeGreaterThan(11);
  expect(
    idleAnimationFrame("BAZOK", { ...torvane, monotonicNow: 14500, spriteProfile }).frameIndex,
  ).toBeLessThan(4);
});

it("builds a podium key from the available player and pet fields", () => {
  const entry = {
    petId: 7,
    id: "",
    player: { name: "Ada" },
    activeOmbrix: { rosterId: "bazok-v1", name: "Torvane" },
  };
  expect(podiumAnimationKey(1, entry)).toBe("1|7|Ada|bazok-v1|Torvane");
});

it("bobs the marker by a pixel", () => {
  // The sine has a divisor of 220, so 345 ms is about a quarter turn and 1037 ms about three
  // quarters.
  const offsets = [0, 345, 1037].map((now) => podiumBobOffset(0, now));
  expect(offsets).toEqual([0, 1, -1]);
});
