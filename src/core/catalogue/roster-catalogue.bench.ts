/*
 * Measures how long buildRosterCatalog takes for the built-in rosters and for a larger list
 * derived from them.
 */
import { bench, describe } from "vitest";
import { canonicalRosters } from "../../data/built-in/canonical-rosters";
import { buildRosterCatalog } from "./roster-catalogue";

/**
 * Also the number of copies made, so even one built-in roster would fill the list before the slice
 * cuts it to 104.
 */
const ROSTERS = 104;
/**
 * An upper limit: each species list is doubled, then cut to 21 entries.
 */
const SPECIES_EACH = 21;

/** A full-size catalogue, made by repeating the built-in rosters under new ids. */
const manyRosters = Array.from({ length: ROSTERS }, (_, copy) =>
  canonicalRosters.map((roster) => ({
    ...roster,
    id: copy === 0 ? roster.id : `${roster.id}-${copy}`,
    ombrixData: [...roster.ombrixData, ...roster.ombrixData].slice(0, SPECIES_EACH),
  })),
)
  .flat()
  .slice(0, ROSTERS);

describe("the whole catalogue", () => {
  bench(`of the ${canonicalRosters.length} built-in rosters`, () => {
    buildRosterCatalog({ canonicalRosters, legacyRosters: [] });
  });

  bench(`of ${ROSTERS} rosters with ${ROSTERS * SPECIES_EACH} species`, () => {
    buildRosterCatalog({ canonicalRosters: manyRosters, legacyRosters: [] });
  });
});
