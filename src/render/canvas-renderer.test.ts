/*
 * Checks how renderer settings turn into canvas sizes, device frames, font requests and album
 * state. The `drawn` list names the images drawn, so an unexpected redraw shows up as an extra
 * entry. State carries over between calls within a test, so the order of the setters matters.
 */
import { describe, expect, it, vi } from "vitest";
import { testRoster } from "../core/testing";
import { rosterFrameConfig } from "./device-frame";
import { testRenderer } from "./testing";

const LARGE = testRoster({ settings: { canvas: { width: 128, height: 120 } } });
const OWN_DEVICE = testRoster({
  assetsPath: "assets/rosters/x/",
  settings: { frame: { asset: "Frame/own.png", required: true } },
});

function sizes({ gameCanvas, bufferCanvas }: ReturnType<typeof testRenderer>["renderer"]) {
  return [gameCanvas, bufferCanvas].map(({ width, height }) => `${width} × ${height}`);
}

describe("the screen size", () => {
  it("follows the roster only in frameless mode", () => {
    const { renderer, drawn } = testRenderer();
    renderer.setRosterSettings(LARGE);
    // The larger size is stored but not used in frame mode, so nothing is resized or copied yet.
    expect(sizes(renderer)).toEqual(["96 × 96", "96 × 96"]);
    renderer.setViewMode("frameless");
    expect(sizes(renderer)).toEqual(["128 × 120", "128 × 120"]);
    // The last frame stays visible after the resize.
    expect(drawn).toEqual(["screen"]);
    renderer.setRosterSettings(testRoster());
    expect(sizes(renderer)).toEqual(["96 × 96", "96 × 96"]);
  });
});

describe("the device frame", () => {
  it("is redrawn only when another one is selected", () => {
    const { renderer, drawn } = testRenderer();
    renderer.drawOverlay();
    renderer.drawOverlay();
    renderer.setSelectedFrame({ ...rosterFrameConfig(), asset: "assets/common/Frame/red.png" });
    renderer.drawOverlay();
    // Frameless mode clears the overlay without drawing an image, so it adds no name to the list.
    renderer.setViewMode("frameless");
    renderer.drawOverlay();
    expect(drawn).toEqual(["frame.png", "red.png"]);
  });

  it("cannot be changed or hidden if the roster requires its own", () => {
    const { renderer, drawn } = testRenderer();
    renderer.setRosterSettings(OWN_DEVICE);
    // The choice is stored, but the required frame takes precedence over it.
    renderer.setSelectedFrame({ ...rosterFrameConfig(), asset: "assets/common/Frame/red.png" });
    expect(renderer.setViewMode("frameless")).toBe("frame");
    renderer.drawOverlay();
    expect(drawn).toEqual(["own.png"]);
  });
});

it("retries fonts that failed to load after a delay", async () => {
  // The retry delay is measured with `performance.now()`, so only that clock is faked.
  vi.useFakeTimers({ now: 0, toFake: ["performance"] });
  vi.spyOn(console, "warn").mockReturnValue();
  const { renderer } = testRenderer();
  const loadFresh = vi.fn(renderer.assets.loadFresh).mockRejectedValue(new Error("offline"));
  Object.assign(renderer.assets, { loadFresh });
  await renderer.loadFonts();
  // The first call requests both fonts and fails at time 0. This one falls within the delay, so
  // the count stays at 2.
  await renderer.loadFonts();
  expect([renderer.hasFonts, loadFresh.mock.calls.length]).toEqual([false, 2]);

  loadFresh.mockResolvedValue(renderer.assets.imageAt("letters.png")!);
  // Exactly the delay is enough, because 20,000 - 0 < 20,000 is false.
  vi.advanceTimersByTime(20_000);
  await renderer.loadFonts();
  expect(renderer.hasFonts).toBe(true);
  vi.useRealTimers();
});

it("reports whether the album changed", () => {
  const { renderer } = testRenderer();
  expect(renderer.setAlbumUnlocksByRoster({ x: ["a", "b"] })).toBe(true);
  // Lists compare as sets, so both sides are {a, b}.
  expect(renderer.setAlbumUnlocksByRoster({ x: ["b", "a", "a"] })).toBe(false);
  expect(renderer.setAlbumUnlocksByRoster({ x: ["b"] })).toBe(true);
});
