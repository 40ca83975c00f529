/*
 * Checks how custom roster input is normalized or rejected, how a generic species is filled in,
 * and whether the authored rosters hold together. The validation cases spread their changes over
 * one small valid roster, while the later checks walk the real roster data, so adding species or
 * routes there can require new expectations here.
 */
import { describe, expect, it } from "vitest";
import type { RosterRecord } from "../rosters";
import { customRosterList, originalRosterList } from "./authored-rosters";
import { COMMISSIONED_ROSTER } from "./bivvel-roster";
import { buildGenericSpecies, type CustomRosterInput, validateCustomRoster } from "./custom-rosters";

const SPECIES = [
  { name: "Egg", stage: 0, nextEvolutions: [{ name: "Pup" }] },
  { name: "Pup", stage: 1 },
];
const VALID: CustomRosterInput = {
  id: "my-pups",
  name: "Pups",
  artists: ["Ada"],
  startOmbrix: "Egg",
  ombrixData: SPECIES,
};

describe("validateCustomRoster", () => {
  it("normalizes names and sets the custom roster flags", () => {
    // Covers trimming and lower-casing of the id, and an artist list that loses its blanks, its
    // null and the repeated "Ada". The input also claims to be official and public, which must not
    // survive.
    const roster = validateCustomRoster({
      ...VALID,
      id: " My-Pups ",
      artists: ["Ada", " Ada ", "", null, "Bo"],
      credits: { music: "Cy", artists: ["old"] },
      startOmbrix: " Egg ",
      ombrixData: [{ name: " Egg ", stage: 0 }],
      official: true,
      visibility: "public",
    });
    expect(roster).toMatchObject({
      id: "my-pups",
      startOmbrix: "Egg",
      ombrixData: [{ name: "Egg", stage: 0 }],
      artists: ["Ada", "Bo"],
      credits: { music: "Cy", artists: ["Ada", "Bo"] },
      rosterCategory: "custom",
      official: false,
      visibility: "owner-only",
    });
  });

  // Each row replaces one field of the valid roster. "Pup " collides with "Pup" because species
  // names are trimmed first, whereas the evolution target "Egg " is compared untrimmed and so
  // matches nothing. "egg" fails because case counts.
  it.each<[string, CustomRosterInput, string]>([
    ["no id", { id: undefined }, "Invalid custom roster id: (empty)"],
    ["a doubled hyphen", { id: "a--b" }, "Invalid custom roster id: a--b"],
    ["an underscore", { id: "a_b" }, "Invalid custom roster id: a_b"],
    ["a blank name", { name: " " }, "requires a name"],
    ["credits that are not a list", { artists: "Ada" }, "requires at least one artist credit"],
    ["no species", { ombrixData: [] }, "requires species"],
    ["a nameless species", { ombrixData: [{ name: " ", stage: 0 }] }, "has an unnamed species"],
    [
      "names that differ only in whitespace",
      { ombrixData: [...SPECIES, { name: "Pup ", stage: 2 }] },
      "has duplicate species names",
    ],
    ["an undeclared start species", { startOmbrix: "egg" }, "start species is not declared"],
    [
      "a target with a trailing space",
      { ombrixData: [{ name: "Egg", stage: 0, nextEvolutions: [{ name: "Egg " }] }] },
      "evolution target 'Egg ' is not declared",
    ],
  ])("rejects %s", (_, change, message) => {
    expect(() => validateCustomRoster({ ...VALID, ...change })).toThrow(message);
  });
});

it("lets extra fields override the defaults of a generic species", () => {
  const species = buildGenericSpecies({ name: "X", stage: 7, basePower: 9, assetPlaceholder: false });
  expect(species).toMatchObject({ stageLabel: "Stage 7", attribute: "Free", basePower: 9 });
  // An explicit false must be kept and not be mistaken for a missing value.
  expect(species.assetPlaceholder).toBe(false);
});

function routesOf(roster: RosterRecord | undefined) {
  return (roster?.ombrixData ?? []).flatMap(({ nextEvolutions = [] }) => nextEvolutions);
}

describe("the authored rosters", () => {
  it.each([...originalRosterList, COMMISSIONED_ROSTER])(
    "$id leads from its eggs to every species",
    (roster) => {
      const reached = new Set([
        roster.startOmbrix,
        ...(("eggOptions" in roster && roster.eggOptions) || []).map(({ species }) => species),
      ]);
      // A Set's iteration also visits names added during the loop, so this follows whole evolution
      // chains; names already present are not added again, so cycles end.
      for (const name of reached) {
        const species = roster.ombrixData.find((entry) => entry.name === name);
        expect(species, name).toBeDefined();
        for (const route of species?.nextEvolutions ?? []) reached.add(route.name);
      }
      // Fails for an unreachable species, and also for a name listed twice, since the set holds it
      // once.
      expect([...reached].sort()).toEqual(roster.ombrixData.map(({ name }) => name).sort());
    },
  );

  it("tags the sea roster's routes with their source", () => {
    const routes = routesOf(originalRosterList.find(({ id }) => id === "vaddorin"));
    // Without an argument, this selects routes that have no source or no requirements at all.
    const marked = (source?: string) =>
      routes.filter(({ requirements }) => requirements?.["source"] === source);
    // The three groups add up to the total, 5 + 22 + 24 = 51, so no route carries another source.
    expect([routes, marked(), marked("stavick-encyclopedia-api"), marked("vaddorin-playable")]).toMatchObject(
      [{ length: 51 }, { length: 5 }, { length: 22 }, { length: 24 }],
    );
  });

  it("restricts the commissioned roster to its owner", () => {
    // Matching against an array also fixes its length, so a second custom roster would fail here.
    expect(customRosterList).toMatchObject([{ id: "bivvel", accessPolicy: "owner-only", isCustom: true }]);
  });
});
