/*
 * Checks how a roster's category follows from its declared name and its flags.
 */
import { expect, it } from "vitest";
import type { RosterCategory, RosterRecord } from "../../data/rosters";
import { rosterCategoryOf } from "./roster-category";

// Where name and flag disagree, custom beats original and original beats official, whichever field
// declares it.
it.each<[Partial<RosterRecord>, RosterCategory]>([
  [{}, "official"],
  [{ rosterCategory: "original", official: true }, "original"],
  [{ rosterCategory: "official", isOriginal: true }, "original"],
  [{ rosterCategory: "original", isCustom: true }, "custom"],
  [{ rosterCategory: "custom", isOriginal: true }, "custom"],
])("a roster with %j is %s", (roster, category) => {
  expect(rosterCategoryOf(roster)).toBe(category);
});
