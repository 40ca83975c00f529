/*
 * Checks the camera's arithmetic without a page: plain state objects go through the zoom, pan and
 * backdrop functions, and a stub body with only a class list selects the zoom limits. Zooming and
 * panning change the state in place and return a boolean, so the tests check both the result and
 * the state left behind.
 */
import { describe, expect, it } from "vitest";
import { computeFrameLayout } from "../device/frame-layout";
import {
  applyCameraPan,
  applyCameraWheelZoom,
  createCameraState,
  getCameraBackgroundSize,
  maxPan,
  zoomLimits,
  zoomTo,
} from "./camera";

const bodyWith = (...classes: string[]) => ({
  classList: { contains: (name: string) => classes.includes(name) } as unknown as DOMTokenList,
});
const device = zoomLimits(bodyWith("mode-frame"));

// The shorter side sets the scale in whole steps of 160: 500 allows 3, so the frame is 480. At 150
// the scale stays 1, and the frame is larger than the viewport.
it.each([
  [500, 400, 2, 320, 472],
  [500, 700, 3, 480, 708],
  [150, 150, 1, 160, 236],
  [1280, 960, 6, 960, 1416],
])("fits the device into %i × %i", (viewportWidth, viewportHeight, pixelSize, frameSize, brickSize) => {
  expect(computeFrameLayout({ viewportWidth, viewportHeight })).toEqual({ pixelSize, frameSize, brickSize });
});

describe("the camera", () => {
  it("consumes the wheel while zoomed in, even at the limit", () => {
    const camera = createCameraState();
    expect(applyCameraWheelZoom(camera, -10_000, device)).toBe(true);
    expect(camera.zoom).toBeCloseTo(5 / 3);
    expect(applyCameraWheelZoom(camera, -10, device)).toBe(true);
    expect(applyCameraWheelZoom(createCameraState(), 0, device)).toBe(false);
  });

  it("leaves the wheel to the page in frameless mode", () => {
    const camera = { ...createCameraState(), zoom: 1.5 };
    expect(applyCameraWheelZoom(camera, -100, zoomLimits(bodyWith("frameless")))).toBe(true);
    expect(camera.zoom).toBe(1);
    expect(applyCameraWheelZoom(camera, -100, zoomLimits(bodyWith("frameless")))).toBe(false);
  });

  it("snaps to zoom 1, and resets the pan on zooming", () => {
    const camera = { zoom: 1.2, panX: 10, panY: 0 };
    expect(zoomTo(camera, 1.014, device)).toBe(true);
    expect(camera).toEqual(createCameraState());
  });

  it("pans a 400-pixel device by at most 32 pixels, at any zoom", () => {
    // At zoom 1 the bound is 400 × 0.08. At 5/3 it is 400 × 2/3 × 0.12, also 32 but for rounding.
    expect([maxPan(400, 1), maxPan(400, 5 / 3)]).toEqual([32, expect.closeTo(32)]);
    const camera = createCameraState();
    expect(applyCameraPan(camera, 1000, -5, 400)).toBe(true);
    expect(camera).toMatchObject({ panX: 32, panY: -5 });
    expect(applyCameraPan(camera, 1000, 0, 400)).toBe(false);
  });

  // Parsing skips the leading space, so 472 × 1.5 gives 708. The small window ignores the brick
  // size given here and scales with the window instead.
  it.each([
    [1.5, false, " 472px", "708px"],
    [1.5, false, "", "calc(var(--frame-brick-size) * 1.5)"],
    [1, true, "472px", "184.375vmin"],
  ])("scales the backdrop tile by %s", (zoom, isPipWindow, brickSize, tile) => {
    expect(getCameraBackgroundSize(zoom, isPipWindow, brickSize)).toBe(tile);
  });
});
