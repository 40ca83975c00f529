/*
 * Checks the painting of sprite canvases against a fake 2D context and a fake decoder, so no real
 * image is needed. Each test builds a page with one canvas, runs the painter and then reads the
 * recorded calls and the canvas's data attributes. Those attributes carry the state from one paint
 * to the next, which is what the tests for skipping and retrying rely on.
 */
import { expect, test, vi } from "vitest";
import type { LoadedImage } from "../images/assets";
import { paintSpriteCanvases } from "./sprite-canvas";

/** A 58 × 58 canvas and a fake decoder that serves sheets of the given sizes. */
function setUp(markup: string, sheets: Record<string, readonly [width: number, height: number]>) {
  document.body.innerHTML = `<canvas width="58" height="58" ${markup}></canvas>`;
  const canvas = document.querySelector("canvas")!;
  const drawImage = vi.fn();
  const context = { canvas, drawImage, clearRect: vi.fn(), imageSmoothingEnabled: true };
  Object.assign(canvas, { getContext: () => context });
  const decodeImage = vi.fn(async (url: string) => {
    // A sheet that is not listed has no width and is rejected like a failed download.
    const [width, height] = sheets[url] ?? [];
    if (!width) throw new Error("missing");
    return { width, height } as LoadedImage;
  });
  const paint = () => paintSpriteCanvases(document, { selector: "canvas[data-sprite-url]", decodeImage });
  return { canvas, sheets, drawImage, decodeImage, paint };
}

test("falls back to the next URL and skips a canvas that is already painted", async () => {
  const page = setUp('data-sprite-url="/a" data-sprite-fallbacks="|/a|/b" data-sprite-frame-index="2.7"', {
    "/b": [240, 16],
  });
  // The first call sets `data-loading` before it waits, so the second leaves the canvas alone; the
  // third finds it painted.
  await Promise.all([page.paint(), page.paint()]);
  await page.paint();
  // "/a" is also among the fallbacks, yet it is tried once.
  expect(page.decodeImage.mock.calls.map(([url]) => url)).toEqual(["/a", "/b"]);
  // Frame 2.7 counts as 2, so the clip starts at 2 × 16 = 32.
  expect(page.drawImage.mock.calls.map((call) => call.slice(1))).toEqual([[32, 0, 16, 16, 0, 0, 58, 58]]);
  expect({ ...page.canvas.dataset }).toMatchObject({
    painted: "1",
    loadedUrl: "/b",
    spriteFormat: "BAZOK",
    spriteClip: "32,0,16,16",
    spriteFallbackUsed: "1",
  });
});

test("centres a tall image", async () => {
  const page = setUp('data-sprite-url="/a"', { "/a": [16, 32] });
  await page.paint();
  // The height limits the scale to 58 / 32 = 1.8125, so the width is 29 and the left margin is 29
  // / 2, rounded down to 14.
  expect(page.drawImage.mock.lastCall?.slice(5)).toEqual([14, 0, 29, 58]);
});

test("retries a sheet that failed to load", async () => {
  const page = setUp('data-sprite-url="/a"', {});
  await page.paint();
  expect(page.canvas.dataset).toMatchObject({ loadError: "1" });
  // A leftover mark would make the next paint skip the canvas.
  expect(page.canvas.dataset["loading"]).toBeUndefined();
  // The decoder reads this same object, so the sheet can be had from now on.
  page.sheets["/a"] = [16, 16];
  await page.paint();
  expect(page.canvas.dataset["loadError"]).toBeUndefined();
  expect(page.drawImage).toHaveBeenCalledTimes(1);
});
