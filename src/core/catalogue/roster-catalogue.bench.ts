import { bench, describe } from "vitest";
import { canonicalRosters } from "../../data/built-in/canonical-rosters";
import { buildRosterCatalog } from "./roster-catalogue";

const ROSTERS = 104;
const SPECIES_EACH = 21;

/** As much as the game is meant to hold: the present rosters again and again under other ids. */
const manyRosters = Array.from({ length: ROSTERS }, (_, again) =>
  canonicalRosters.map((roster) => ({
    ...roster,
    id: again === 0 ? roster.id : `${roster.id}-${again}`,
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
