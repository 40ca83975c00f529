/*
 * Builds the anniversary rosters from the real species book and checks what the charts and the
 * edition settings yield together: rule counts, fusion partners, timers and quest areas. The
 * rosters are built once and shared, as the tests only read them.
 */
import { expect, it } from "vitest";
import { readSpeciesBook } from "../../species/book";
import { buildAnniversaryRosters } from "./anniversary";

const book = readSpeciesBook();
const rosters = buildAnniversaryRosters(book);
const rosterOf = (id: string) => rosters.find((roster) => roster.id === id);
const namesOf = (id: string) => rosterOf(id)?.ombrixData.map(({ name }) => name) ?? [];

it.each([
  ["fandu20", 56],
  ["qua20", 143],
])("gives %s %i rules", (family, count) => {
  const species = rosters
    .filter((roster) => roster.family === family)
    .flatMap(({ ombrixData }) => ombrixData);
  // The way from the egg to its babies is not a rule of the chart, so eggs are not counted.
  const hatched = species.filter(({ stage }) => stage > 0);
  expect(hatched.flatMap(({ nextEvolutions }) => nextEvolutions)).toHaveLength(count);
});

it.each([
  ["foma", "bedo"],
  ["beno", "fese"],
  ["lorvek", "nerrit"],
])("lets the final forms of %s and %s fuse with each other into one species", (one, other) => {
  for (const [own, partner] of [
    [one, other],
    [other, one],
  ]) {
    // Index 0 is the egg, so index 6 is the final form and index 7 the fused one. Each side names
    // the other's final form as partner and the other's fused species as result.
    const [final, fused] = namesOf(`fandu20-${partner}`).slice(6);
    expect(rosterOf(`fandu20-${own}`)?.ombrixData[6]?.nextEvolutions).toMatchObject([
      { name: fused, requirements: { tagBattles: { count: 5, with: final } } },
    ]);
  }
});

it("runs a timer at stage 6 only for a species that can still evolve", () => {
  const timers = rosterOf("qua20-k")?.ombrixData.map(({ timeToEvolve }) => timeToEvolve);
  // The 2400 is the edition's own stage 4 timer.
  expect(timers).toEqual([10, 10, 720, 1440, 2400, 2400, 2880, 2880, 2880, 99999, 99999]);
});

// Three entries, the egg and two babies, come before the grown species. There are four of those,
// so the areas share two enemies.
it("fills the two areas with the first and the last three grown species", () => {
  const names = namesOf("fandu20-fula");
  expect(rosterOf("fandu20-fula")?.questsData).toMatchObject([
    { name: "ROUTE 1", enemies: names.slice(3, 6), background: "rosters/bazok-v1/background.png" },
    { name: "ROUTE 2", enemies: names.slice(4, 7) },
  ]);
});

it("refuses a grown species without a power", () => {
  // Overrides just the lookup, which the tables use to find their species.
  const powerless = { ...book, find: (name: string) => ({ ...book.find(name), power: undefined }) };
  expect(() => buildAnniversaryRosters(powerless)).toThrow("Missing canonical fandu20 profile for Prismel");
});
