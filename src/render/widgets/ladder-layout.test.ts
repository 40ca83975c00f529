/*
 * Pins the ladder's geometry on a 96 × 96 screen: podium places, list rows and scroll offsets.
 */
import { expect, it } from "vitest";
import { rankedLadderContent, rankedLadderLayout, rankedScrollForSelection } from "./ladder-layout";

const layout = rankedLadderLayout({ width: 96, height: 96 });

it("puts three on the podium and the others in a list below", () => {
  expect(layout.podium.map(({ x, y }) => [x, y])).toEqual([
    [40, 28],
    [12, 35],
    [68, 35],
  ]);
  const { listRows, contentHeight } = rankedLadderContent(layout, 10);
  expect(listRows.map(({ y }) => y)).toEqual([76, 96, 116, 136, 156, 176, 196]);
  expect([listRows[0]?.rankedIndex, contentHeight]).toEqual([3, 203]);
});

// Entry 9 ends at 214 and is brought up to 82, hence 132. Index 99 counts as the last entry, and
// an empty ladder gives 0.
it.each([
  [10, 9, 132],
  [10, 2, 0],
  [10, 99, 132],
  [2, 1, 0],
  [0, 0, 0],
])("with %i entries and index %i selected scrolls by %i", (count, selection, scroll) => {
  expect(rankedScrollForSelection(layout, count, selection)).toBe(scroll);
});
