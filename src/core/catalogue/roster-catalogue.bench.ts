import { bench, describe } from "vitest";
import type { RosterRecord } from "../../data/rosters";
import { canonicalRosters } from "../../data/runtime-canonical-rosters";
import { buildRosterCatalog } from "./roster-catalogue";

const ROSTERS = 104;
const SPECIES = 2165;

/** As many rosters as the game is meant to hold, with as many species: the present ones again under other ids. */
function manyRosters(): RosterRecord[] {
  let left = SPECIES;
  return Array.from({ length: ROSTERS }, (_, place): RosterRecord => {
    const again = Math.floor(place / canonicalRosters.length);
    const roster = canonicalRosters[place % canonicalRosters.length];
    if (!roster) throw new Error("There are no rosters to repeat.");
    const share = Math.ceil(left / (ROSTERS - place));
    const ombrixData = Array.from(
      { length: share },
      (_, at) => roster.ombrixData[at % roster.ombrixData.length],
    ).filter((species) => species !== undefined);
    left -= share;
    return { ...roster, id: again === 0 ? roster.id : `${roster.id}-${again}`, ombrixData };
  });
}

describe("the whole catalogue", () => {
  bench(`of ${canonicalRosters.length} rosters`, () => {
    buildRosterCatalog({ canonicalRosters, legacyRosters: [] });
  });

  const many = manyRosters();
  bench(`of ${ROSTERS} rosters and ${SPECIES} species`, () => {
    buildRosterCatalog({ canonicalRosters: many, legacyRosters: [] });
  });
});
