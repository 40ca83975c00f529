/*
 * Runs `applySheetMap` on a one-species roster for each row and checks the resulting asset path.
 */
import { expect, it } from "vitest";
import { applySheetMap } from "./sheet-map";

const SHEETS = { Torvane: "assets/sprites/sheets/torvane.png" };

// The sheet lookup is case-sensitive, but the still's file name is lower-cased: "TORVANE" misses
// the sheet, so "own.gif" becomes "torvane.png".
it.each([
  ["Torvane", "torvane.png", "assets/sprites/sheets/torvane.png"],
  ["Torvane", "torvane.GIF", "assets/sprites/sheets/torvane.png"],
  ["Torvane", "rosters/x/own.png", "rosters/x/own.png"],
  ["Torvane", "common/own.GIF", "torvane.png"],
  ["TORVANE", "own.gif", "torvane.png"],
  ["torvane", "own.png", "own.png"],
  ["torvane", undefined, undefined],
])("maps %s with the asset %s to %s", (name, asset, expected) => {
  const roster = { id: "a", startOmbrix: name, ombrixData: [{ name, stage: 4, asset }] };
  const [mapped] = applySheetMap([roster], { a: SHEETS });
  expect(mapped?.ombrixData[0]?.asset).toBe(expected);
});
