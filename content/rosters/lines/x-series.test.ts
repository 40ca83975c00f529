/*
 * Checks the X line's rosters as built from the species book, mainly the quest areas and the
 * random encounter of XA. `rosters` is built once and keeps the edition order, so index 0 is XA
 * and indexes 4 and 5 are XE and XF. The areas are read through `areaEncounters`, so the tests see
 * the enemies as that function returns them.
 */
import { expect, it } from "vitest";
import { areaEncounters } from "../../../src/core/quests/encounters";
import { readSpeciesBook } from "../../species/book";
import { alternativesOf } from "../reachability";
import { buildXSeriesRosters } from "./x-series";

const rosters = buildXSeriesRosters(readSpeciesBook());
const areasOf = (index: number) => rosters[index]?.questsData?.map(areaEncounters) ?? [];
const areas = areasOf(0);

it("gives XA 31 areas of three enemies, whose bosses alone unlock a species", () => {
  const area = (name = "") => [{ type: "Battle" }, { type: "Battle" }, { type: "Boss", unlockSpecies: name }];
  expect(areas).toHaveLength(31);
  expect(areas).toMatchObject(areas.map((enemies) => area(enemies[2]?.name)));
  // The match above would ignore an `unlockSpecies` on a plain battle; this count rules that out.
  expect(areas.flat().filter(({ unlockSpecies }) => unlockSpecies)).toHaveLength(31);
});

it.each([
  [1, [3, 3, 3], [30, 32, 34], [35, 45, 55]],
  [3, [4, 4, 5], [55, 57, 84], [45, 55, 65]],
  [5, [5, 5, 6], [83, 85, 117], [55, 65, 75]],
  [8, [6, 6, 7], [113, 115, 137], [70, 80, 90]],
  [10, [7, 3, 3], [136, 38, 40], [80, 90, 100]],
  [19, [7, 7, 3], [142, 144, 46], [125, 135, 145]],
  [27, [6, 7, 7], [128, 150, 152], [165, 175, 185]],
  [31, [4, 4, 5], [76, 78, 105], [185, 195, 205]],
])("gives area %i of XA the stages %j, the powers %j and the experience %j", (area, ...expected) => {
  // Area 5 has step 1, so its powers are 80 + 3, 80 + 3 + 2 and 110 + 3 + 4. Area 10 takes places
  // 27 to 29 in a cycle of 28 fighters: the last one, then the first two again.
  const enemies = areas[area - 1] ?? [];
  expect((["stage", "power", "experience"] as const).map((key) => enemies.map((one) => one[key]))).toEqual(
    expected,
  );
});

it("lets XA meet the boss of area 9 on any day", () => {
  const opponent = areas[8]?.[2]?.name;
  const wubo = [1, 2, 3, 4, 5, 6, 7];
  expect(rosters[0]?.randomEncounters).toEqual([
    {
      id: "xa-special-random-encounter",
      opponent,
      power: 148,
      experience: 250,
      unlockSpecies: opponent,
      wubo,
    },
  ]);
});

it("puts a Data species where the catalogue expects one in XE and XF", () => {
  for (const quest of [areasOf(4), areasOf(5)])
    expect([quest[14]?.[0], quest[28]?.[1], quest[42]?.[2]]).toMatchObject(
      Array(3).fill({ attribute: "Data" }),
    );
});

// Quest progress is inherited, so a cleared area stays cleared for every later generation.
it.each(rosters)("closes no route of $id for good when an area is cleared", ({ ombrixData }) => {
  // A route counts as closed only if each of its alternatives has `areaNotCleared`; one
  // alternative without it keeps the route open.
  const closed = ombrixData
    .flatMap(({ nextEvolutions = [] }) => nextEvolutions)
    .filter(({ requirements }) => alternativesOf(requirements).every(({ areaNotCleared }) => areaNotCleared));
  expect(closed).toEqual([]);
});
