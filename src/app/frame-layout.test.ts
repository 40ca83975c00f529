/*
 * Checks the device's sizes for given pages: the frame is 160 and the brick 236 times the pixel
 * size, which stays at 1 even on a page of 150 × 150.
 */
import { expect, test } from "vitest";
import { computeFrameLayout } from "./frame-layout";

test.each([
  [500, 400, 2, 320, 472],
  [500, 700, 3, 480, 708],
  [150, 150, 1, 160, 236],
  [1280, 960, 6, 960, 1416],
])(
  "a page of %i × %i shows each pixel of the device %i wide",
  (width, height, pixelSize, frameSize, brickSize) => {
    const layout = { pixelSize, frameSize, brickSize };
    expect(computeFrameLayout({ viewportWidth: width, viewportHeight: height })).toEqual(layout);
    const available = { availableWidth: width, availableHeight: height };
    // The available size must win over a larger viewport.
    expect(computeFrameLayout({ viewportWidth: 2000, viewportHeight: 2000, ...available })).toEqual(layout);
  },
);
