/*
 * Checks how font sheets are cut into glyphs, using tiny sheets written as rows of letters. The
 * cutters need only a size and RGBA bytes, so no canvas is involved.
 */
import { expect, it } from "vitest";
import { cutCells, cutGlyphs, type PixelData } from "./glyphs";

/** "k" is the key colour, "#" ink, "." nothing. */
function sheet(...rows: string[]): PixelData {
  const colours: Record<string, number[]> = { k: [255, 0, 255, 255], "#": [9, 9, 9, 255], ".": [0, 0, 0, 0] };
  const data = rows.flatMap((row) => [...row].flatMap((letter) => colours[letter] ?? []));
  return { width: rows[0]?.length ?? 0, height: rows.length, data };
}

it("splits a sheet at the columns marked with the key colour", () => {
  // The key colour is in columns 0, 4 and 9, which leaves runs of 3, 4 and 5 columns. Their mean
  // is 4, so the space is 2 wide. There is no fourth run, so "d" gets no glyph.
  const glyphs = cutGlyphs(sheet("k...k....k.....", "..#...##.......", "..#...#........"), [
    "a",
    "b",
    "c",
    "d",
  ]);
  expect([...glyphs.keys()]).toEqual(["a", "b", "c", " "]);
  // Ink is measured from the glyph's left edge: sheet column 2 is column 1 here.
  expect(glyphs.get("a")).toEqual({ x: 1, width: 3, advance: 3, ink: { x: 1, y: 1, w: 1, h: 2 } });
  expect(glyphs.get("b")).toEqual({ x: 5, width: 4, advance: 4, ink: { x: 1, y: 1, w: 2, h: 2 } });
  // The last glyph reaches the edge and is blank.
  expect(glyphs.get("c")).toEqual({ x: 10, width: 5, advance: 5, ink: null });
  expect(glyphs.get(" ")?.advance).toBe(2);
});

it("skips glyphs beyond the character list", () => {
  expect([...cutGlyphs(sheet("k.k.k"), ["a"]).keys()]).toEqual(["a", " "]);
  // With no runs at all, the default width of 6 gives a space of 3.
  expect(cutGlyphs(sheet("kkk"), ["a"]).get(" ")?.advance).toBe(3);
});

it("cuts fixed-width cells and adds letter spacing", () => {
  const metrics = { cellWidth: 2, letterSpacing: 1, spaceWidth: 2 };
  const glyphs = cutCells(sheet("#...", "...#"), ["A", "B"], metrics);
  // The advance is the cell's 2 pixels plus 1 of spacing; the space gets no spacing added.
  expect(glyphs.get("B")).toEqual({ x: 2, width: 2, advance: 3, ink: { x: 1, y: 1, w: 1, h: 1 } });
  expect(glyphs.get(" ")?.advance).toBe(2);
});
