/*
 * Checks `outlineGlyph` by area: a glyph's signed contour areas, with holes subtracting, must add
 * up to its number of ink pixels.
 */
import { expect, it } from "vitest";
import { GLYPHS, type Glyph } from "./glyphs";
import { outlineGlyph, type Point } from "./outlines";

/** Signed area: positive for an outer contour, negative for a hole. */
function area(outline: readonly Point[]): number {
  return outline.reduce((sum, { x, y }, place) => {
    // The last point pairs with the first, which closes the contour.
    const next = outline[(place + 1) % outline.length]!;
    return sum + (x * next.y - next.x * y) / 2;
  }, 0);
}

it("encloses exactly the filled pixels of every glyph", () => {
  const isExact = ([, glyph]: [string, Glyph]) => {
    const ink = glyph.join("").replaceAll(".", "").length;
    return outlineGlyph(glyph).reduce((sum, outline) => sum + area(outline), 0) === ink;
  };
  expect(Object.entries(GLYPHS).filter((letter) => !isExact(letter))).toEqual([]);
});

it("joins neighbouring pixels and leaves holes open", () => {
  const outlines = outlineGlyph(["###", "#.#", "###"]);
  // The ring has 9 - 1 = 8 ink pixels, and each contour keeps just its four corners.
  expect(outlines.map((outline) => [outline.length, area(outline)])).toEqual([
    [4, 9],
    [4, -1],
  ]);
});
