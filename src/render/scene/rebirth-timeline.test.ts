/*
 * Checks the plain grave-to-egg transition at fixed progress values, and then the archive timeline
 * that feeds it from a clock and adds the card's flight. Times are plain millisecond numbers
 * passed as arguments, so the tests need no fake timers.
 */
import { expect, it } from "vitest";
import { rebirthArchiveTimeline, rebirthTransition, startRebirthArchiveTimeline } from "./rebirth-timeline";

it.each([
  [0.2, { graveWhiteAlpha: 0.5, graveScale: 1, eggScale: 0, eggWhiteAlpha: 0 }],
  [0.5, { graveWhiteAlpha: 1, graveScale: 1, eggScale: 0.25, eggWhiteAlpha: 1 }],
  [0.7, { graveScale: 0.5, eggScale: 0.75, revealProgress: 0 }],
  [0.9, { graveScale: 0, eggScale: 1, eggWhiteAlpha: 0.5, revealProgress: 0.5 }],
])("at %f of a rebirth", (progress, expected) => {
  const transition = rebirthTransition(progress);
  for (const [field, value] of Object.entries(expected)) {
    expect(transition[field as keyof typeof transition], field).toBeCloseTo(value);
  }
});

it("shows the egg before the card is stored, and ends ready for rebirth", () => {
  const presentation = startRebirthArchiveTimeline(1000);
  expect(presentation.endsAt).toBe(6000);
  // 2500 of the 5000 ms have passed, so progress is 0.5. The transition receives 0.5 / 0.5 = 1 and
  // is complete, while the card waits for 0.66.
  const half = rebirthArchiveTimeline(presentation, 3500);
  expect(half).toMatchObject({ active: true, eggScale: 1, revealProgress: 1, graveScale: 0 });
  expect(half).toMatchObject({ cardCaptureProgress: 0, cardAlpha: 1, readyForRebirth: false });
  // Progress is 3800 / 5000 = 0.76, so the capture is (0.76 - 0.66) / 0.2 = 0.5. Easing keeps 0.5
  // as it is, and the scale is 1 - 0.65 * 0.5 = 0.675.
  const late = rebirthArchiveTimeline(presentation, 4800);
  expect(late.cardCaptureProgress).toBeCloseTo(0.5);
  expect(late.cardScale).toBeCloseTo(0.675);
  expect(rebirthArchiveTimeline(presentation, 6000)).toMatchObject({ active: false, readyForRebirth: true });
});

it("shows only the egg for a death that was recorded earlier", () => {
  const settled = rebirthArchiveTimeline(null, 0);
  expect(settled).toMatchObject({
    active: false,
    eggScale: 1,
    eggWhiteAlpha: 0,
    graveScale: 0,
    cardAlpha: 0,
  });
  // Progress is 1 here too, but readiness also requires a presentation.
  expect(settled.readyForRebirth).toBe(false);
});
