/*
 * Checks the timing of the fusion animation: when the phases of a pair fusion end, how long a
 * battle intro lasts, and how the presentation advances until it closes. The presentation built
 * from three named pets is shared by the tests, which copy it and never change it.
 */
import { expect, it } from "vitest";
import { fusionIntroDuration, fusionKindTimeline } from "../../battle/fusion-timing";
import type { FusionIntroDescriptor } from "../../data/battle-scene";
import { advanceFusionPresentation, createFusionPresentation } from "./presentation";

const pets = { source: { name: "Brindle" }, partner: { name: "Fenwick" }, result: { name: "Duomane" } };
const shown = createFusionPresentation(pets) ?? expect.unreachable();
const pair = shown.fusions.player as FusionIntroDescriptor;

it("times the phases of a pair fusion", () => {
  const { componentEnd, orbitEnd, effectEnd } = fusionKindTimeline(pair);
  const marks = [componentEnd, orbitEnd, effectEnd, shown.duration];
  expect(marks.map((seconds) => seconds.toFixed(2))).toEqual(["2.74", "4.34", "5.49", "8.99"]);
});

it("lets an intro last as long as the tamers and the longer transformation", () => {
  // Repeating all components but the first adds another partner, which turns the pair into a
  // larger fusion.
  const three = {
    ...pair,
    kind: "ombriquorl",
    components: [...pair.components, ...pair.components.slice(1)],
  } as const;
  expect(fusionIntroDuration({ player: three, opponent: null })).toBeCloseTo(8.6);
  // Two transformations aren't added up; the longer one sets the length.
  expect(fusionIntroDuration({ player: three, opponent: pair })).toBeCloseTo(10.04);
});

// A step is limited to 0.1 seconds, and a negative or NaN step counts as 0. From 8.95 the step
// would reach 9.05, beyond the duration of about 8.99, so the presentation ends and there is no
// elapsed time to read.
it.each([
  [0, 0.5, 0.1],
  [1, -1, 1],
  [1, Number.NaN, 1],
  [8.95, 1, undefined],
])("advances from %d by %d seconds to %s", (elapsed, seconds, after) => {
  expect(advanceFusionPresentation({ ...shown, elapsed }, seconds)?.elapsed).toBe(after);
});

it("shows nothing for a pet without a name", () => {
  expect(createFusionPresentation({ ...pets, source: {} })).toBeNull();
});
