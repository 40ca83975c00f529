/*
 * Checks how the painter caches frames and picks sheet cells. The helper wires a painter to a fake
 * loader and a recording renderer; its returned function paints once and reports the sheets drawn,
 * so an empty list means the frame came from the cache.
 */
import { expect, test } from "vitest";
import { setTamerAvatarCatalog } from "../../core/avatar/catalog";
import type { LoadedImage } from "../images/assets";
import { testRenderer } from "../testing";
import { createTamerPainter, tamerSheetCell } from "./painter";

function setUp(missing = new Set<string>()) {
  const { renderer, drawn } = testRenderer();
  const painter = createTamerPainter({
    async loadImage(path) {
      const file = path.replace(/^.*\//, "");
      if (missing.has(file)) throw new Error("offline");
      return { file } as unknown as LoadedImage;
    },
    logger: console,
  });
  /** Returns the sheets that had to be drawn: none if the frame was cached. */
  return async (appearance: unknown) => {
    await painter.paintTamerAvatar(renderer.gameCanvas, appearance);
    return drawn.splice(0).filter((file) => file.endsWith(".png"));
  };
}

test("a frame with a missing layer is painted without it, and is cached only once it is complete", async () => {
  const missing = new Set(["hair1.png"]);
  const paint = setUp(missing);
  expect(await paint({})).toEqual(["Base1.png", "pants1.png", "shirt1.png", "Eyes_Blue.png"]);
  // The loader consults this set on each call, so the next paint can fetch the layer that failed.
  missing.clear();
  expect(await paint({})).toContain("hair1.png");
  expect(await paint({})).toEqual([]);
});

test("the cache drops the least recently used frame, and everything when a catalogue is installed", async () => {
  const paint = setUp();
  const hue = (h: number) => ({ hsv: { hair: { h } } });
  for (let h = 0; h < 180; h++) await paint(hue(h));
  // Hues 0 to 179 fill the cache. Repainting 0 makes 1 the oldest, so 180 pushes out 1.
  await paint(hue(0));
  await paint(hue(180));
  expect(await paint(hue(0))).toEqual([]);
  expect(await paint(hue(1))).not.toEqual([]);
  setTamerAvatarCatalog(null);
  expect(await paint(hue(0))).not.toEqual([]);
});

// An unknown animation uses the idle row: 500 ms is step 2, which wraps to column 0.
test.each([
  ["idle", 249, 0, 0],
  ["walk", 250, 1, 1],
  ["holding", 250, 2, 0],
  ["throw", 0, 2, 1],
  ["dance", 500, 0, 0],
])("%s at %i ms is row %i, column %i", (animation, elapsed, row, column) => {
  expect(tamerSheetCell(animation, elapsed)).toEqual({ row, column });
});
