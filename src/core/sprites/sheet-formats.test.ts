/*
 * Pins down format detection from pixel sizes, cell counting, and the clipping rectangles that
 * follow from both. Many cases sit where two rules overlap or where the size is missing.
 */
import { describe, expect, it } from "vitest";
import { detectSpriteFormat, spriteCellRect, spriteGridForFormat } from "./sheet-formats";

describe("the format of a sheet", () => {
  it.each([
    [0, 0, "BAZOK"],
    [16, 16, "BAZOK"],
    [240, 16, "BAZOK"],
    [32, 16, "StaticImage"],
    [16, 32, "StaticImage"],
    [40, 40, "StaticImage"],
    [100, 50, "StaticImage"],
    [48, 48, "BAZOK48"],
    [192, 16, "QUACHorizontal"],
    [16, 192, "QUACVertical"],
    [16, 240, "BAZOKVertical"],
    [32, 80, "Actor2x5"],
    [77, 58, "GGG"],
    [48, 64, "Tortoiseshell"],
  ])("of %i × %i pixels is %s", (naturalWidth, naturalHeight, format) => {
    // 16 × 32 has the width of a vertical strip, yet the small-image rule comes first and makes it
    // a StaticImage.
    expect(detectSpriteFormat({ naturalWidth, naturalHeight })).toBe(format);
  });
});

describe("the cells of a sheet", () => {
  it.each([
    ["BAZOK", { width: 240, height: 16 }, 15, 1, 16],
    ["BAZOK", { width: 8, height: 16 }, 1, 1, 16],
    ["ZURGO", undefined, 12, 1, 48],
    ["BAZOKVertical", { width: 16, height: 240 }, 1, 15, 16],
    ["QUAC", { width: 290, height: 24 }, 12, 1, 24],
    ["QUACVertical", undefined, 1, 12, 16],
    ["Nobody knows it", undefined, 15, 1, 16],
  ])("in format %s are counted for %o", (format, image, columns, rows, cellWidth) => {
    // A width of 290 gives 24-pixel cells, since 290 / 12 is rounded; a width of 8 still counts as
    // one cell.
    expect(spriteGridForFormat(format, image)).toMatchObject({ columns, rows, cellWidth });
  });

  it.each([
    ["GGG", 5, undefined, [21, 21, 16, 16]],
    ["GGG", 99, undefined, [59, 40, 16, 16]],
    ["BAZOK", -1, undefined, [0, 0, 16, 16]],
    ["BAZOK", 4, { width: 48, height: 16 }, [32, 0, 16, 16]],
    ["StaticImage", 3, { width: 40, height: 30 }, [0, 0, 40, 30]],
  ])("in format %s are positioned and clamped to the sheet", (format, index, image, [x, y, w, h]) => {
    // Index 99 in GGG is clamped to 11, which is column 3 and row 2: 2 + 3 × 19 = 59 and 2 + 2 ×
    // 19 = 40.
    expect(spriteCellRect(format, index, image)).toEqual({ x, y, w, h });
  });
});
