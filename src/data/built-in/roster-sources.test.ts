/*
 * Holds the fallback catalogue and the canonical one to the same content: first the set of ids,
 * then each roster field by field.
 */
import { expect, it } from "vitest";
import { canonicalRosters } from "./canonical-rosters";
import { LEGACY_ROSTER_CATALOG } from "./legacy-rosters";

it("has the same rosters in both sources", () => {
  const ids = LEGACY_ROSTER_CATALOG.map(({ id }) => id);
  // The canonical list is expected in id order, while the fallback is in display order, hence the
  // sort.
  expect(canonicalRosters.map(({ id }) => id)).toEqual([...ids].sort());
});

it.each(LEGACY_ROSTER_CATALOG)("has the same data for $id in both sources", (legacy) => {
  const canonical = canonicalRosters.find(({ id }) => id === legacy.id);
  // Adventures are attached later, and an egg's hatch time comes from `evolutionSeconds`.
  const { questAdventures: _, ombrixData, ...roster } = legacy;
  const species = ombrixData.map((entry) => ({
    ...entry,
    timeToEvolve: entry.stage === 0 ? expect.any(Number) : entry.timeToEvolve,
  }));
  // The JSON round trip drops undefined fields, which the match would otherwise compare.
  expect(canonical).toMatchObject(JSON.parse(JSON.stringify(roster)));
  for (const [index, entry] of species.entries()) {
    // Filtered by hand because a JSON round trip would destroy the `expect.any` matcher.
    const defined = Object.entries(entry).filter(([, value]) => value !== undefined);
    expect(canonical?.ombrixData[index]).toMatchObject(Object.fromEntries(defined));
  }
});
