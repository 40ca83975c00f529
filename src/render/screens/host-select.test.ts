/*
 * Checks which hosts are visible for a given selection at both ends of the list, and that the rows
 * stay below the title and on the canvas.
 */
import { expect, it } from "vitest";
import { hostSelectLayout } from "./host-select";

const size = { width: 96, height: 96 };

it.each([
  [6, 0, [0, 1, 2, 3]],
  [6, 2, [1, 2, 3, 4]],
  [6, 4, [2, 3, 4, 5]],
  [2, 1, [0, 1]],
])("of %i hosts with number %i selected, shows %j", (count, selected, shown) => {
  const rows = hostSelectLayout(size, count, selected);
  expect(rows.map(({ index }) => index)).toEqual(shown);
  expect(rows.every(({ y, h }) => y >= 17 && y + h <= size.height)).toBe(true);
});
