/*
 * Checks the path from rosters to sorted slots, along with the visibility of custom rosters, the
 * filters and the page URLs. The helpers build small rosters and run them through
 * fieldGuideEntries and groupFieldGuideSlots, so most cases cover both steps at once.
 */
import { expect, test } from "vitest";
import type { SpeciesEntry } from "../../data/rosters";
import { testPet } from "../testing";
import { fieldGuideProfileUrl } from "./address";
import { entryMatchesFilters, fieldGuideEntries, type GuideRoster, type GuideSource } from "./entries";
import { type GuideSort, groupFieldGuideSlots } from "./slots";

const KOVO = { name: "Kovo", stage: 3 };

/**
 * Puts a stage 0 egg into each roster, so the expected lists and counts also prove that eggs are
 * left out.
 */
function roster(id: string, ombrixData: SpeciesEntry[], fields: Partial<GuideRoster> = {}): GuideRoster {
  return {
    id,
    name: id,
    startOmbrix: "Egg",
    ombrixData: [{ name: "Egg", stage: 0 }, ...ombrixData],
    ...fields,
  };
}

const slotsOf = (source: GuideSource, sort?: GuideSort) =>
  groupFieldGuideSlots(fieldGuideEntries(source), sort);

test("a species merges across the rosters of a category, raised variants first, then met ones", () => {
  const custom = roster("d", [KOVO], { rosterCategory: "custom", viewerOwned: true });
  const slots = slotsOf({
    rosters: [roster("a", [KOVO]), roster("b", [KOVO]), roster("c", [KOVO]), custom],
    unlocksByRoster: { b: ["__encountered__:Kovo"], c: ["Kovo"] },
  });
  // The length of the array must match as well, so this rules out a third slot. The custom
  // roster's Kovo stays apart because categories never merge.
  expect(slots).toMatchObject([
    { key: "kovo", owned: true, rosterId: "c" },
    { key: "unofficial-kovo", unlocked: false },
  ]);
  expect(slots[0]?.variants).toMatchObject([
    { rosterId: "c", owned: true },
    { rosterId: "b", owned: false, unlocked: true },
    { rosterId: "a", unlocked: false },
  ]);
});

// "KO-VO" and "Kovo" share the key "kovo". At stage 3 the two merge under the lower key of "kovo"
// and "zed"; at stage 4 the localised name is not taken as a link.
test.each([
  [3, ["kovo"]],
  [4, ["kovo", "zed"]],
])("a stage %i species whose localised name is that of a stage 3 species gives %j", (stage, keys) => {
  const rosters = [roster("a", [KOVO]), roster("b", [{ name: "Zed", localizedName: "KO-VO", stage }])];
  expect(slotsOf({ rosters }).map(({ key }) => key)).toEqual(keys);
});

test.each([
  ["stage", "Mo,ash,Zed"],
  ["alpha", "ash,Mo,Zed"],
  ["roster", "Zed,Mo,ash"],
] as const)("sorts by %s", (sort, names) => {
  const first = roster("a", [{ name: "Zed", stage: 4 }]);
  const second = roster("b", [
    { name: "ash", stage: 4 },
    { name: "Mo", stage: 1 },
  ]);
  // The rosters are passed in reverse, so the result can't merely echo the input. By stage, Mo (1)
  // precedes the two at stage 4, where "ash" comes before "Zed" as case is ignored.
  expect(String(slotsOf({ rosters: [second, first] }, sort).map(({ name }) => name))).toBe(names);
});

test.each([
  [{ ownerUserId: 8 }, 0],
  [{ ownerUserIds: [null, "7"] }, 1],
  [{ viewerOwned: true }, 1],
])("a custom roster with %j has %i entries for player 7", (fields, count) => {
  const rosters = [roster("a", [KOVO], { rosterCategory: "custom", ...fields })];
  expect(fieldGuideEntries({ rosters, viewerUserId: 7 })).toHaveLength(count);
});

// Both rosters hold both species, so the two results show that nothing carries over to roster "b".
test("the pet counts as raised in its own roster, and a fusion pet's friends as met", () => {
  const currentVPet = testPet("Brindle", { roster: { id: "wendal" }, state: { wendalFriends: ["Kovo"] } });
  const species = [{ name: "Brindle", stage: 3 }, KOVO];
  const entries = fieldGuideEntries({
    rosters: [roster("wendal", species), roster("b", species)],
    currentVPet,
  });
  expect(entries.filter(({ unlocked }) => unlocked)).toMatchObject([
    { name: "Brindle", rosterId: "wendal", owned: true },
    { name: "Kovo", rosterId: "wendal", owned: false },
  ]);
});

test.each([
  [{ category: "unofficial", field: "Ombrix Color", roster: "bazok-v1", stage: "3", attribute: "all" }, true],
  [{ category: "official" }, false],
  [{ stage: "4" }, false],
  [{ attribute: "Virus" }, false],
])("the filters %j match: %s", (filters, isMatch) => {
  // The id's prefix gives the field "Ombrix Color", and " Custom " is normalised to "unofficial".
  const rosters = [roster("bazok-v1", [{ ...KOVO, fieldGuideCategory: " Custom " }])];
  expect(fieldGuideEntries({ rosters }).map((entry) => entryMatchesFilters(entry, filters))).toEqual([
    isMatch,
  ]);
});

// The roster id is trimmed before it becomes the fragment. "?!" leaves no slug, so the fragment is
// dropped too.
test.each([
  ["Kovo X", "/field-guide/kovo-x?embed=profile#R"],
  ["Éclair (2)", "/field-guide/eclair-2?embed=profile#R"],
  ["?!", "/field-guide/?embed=profile"],
])("the page of %s is %s", (name, url) => {
  expect(fieldGuideProfileUrl(name, " R ", "?embed=profile")).toBe(url);
});
