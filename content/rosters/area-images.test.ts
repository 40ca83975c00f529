/*
 * Collects the image paths of homes and quest scenes across the catalogue and expects each to
 * exist under public, relative to the working directory.
 */
import { existsSync } from "node:fs";
import { expect, it } from "vitest";
import { rosterAssetPath } from "../../src/core/catalogue/roster-assets";
import { buildRosterCatalog } from "../../src/core/catalogue/roster-catalogue";
import { encounterSceneBackground } from "../../src/core/quests/encounter-backgrounds";
import { areaEncounters } from "../../src/core/quests/encounters";
import { canonicalRosters } from "../../src/data/built-in/canonical-rosters";

it("has an image for every home, quest area and encounter of every roster", () => {
  const { rosters } = buildRosterCatalog({ canonicalRosters, legacyRosters: [] });
  const paths = rosters.flatMap((roster) => {
    // Dusk falls back to the day image when a roster sets none.
    const { day, dusk = day, night, training, kelsiteLevels = [] } = roster.settings?.backgrounds ?? {};
    // The null stands for the area's scene without an encounter.
    const scenes = (roster.questAdventures ?? []).flatMap((adventure) =>
      adventure.areas.flatMap((area) =>
        [null, ...areaEncounters(area)].map((encounter) =>
          encounterSceneBackground(adventure, area, encounter),
        ),
      ),
    );
    const homes = [day, dusk, night, training, ...kelsiteLevels.flatMap((level) => Object.values(level))];
    // An empty path would test the public folder itself, which exists, so it is replaced by a text
    // that fails and names the roster.
    return [...homes, ...scenes].map((image) => rosterAssetPath(roster, image) || `none in ${roster.id}`);
  });
  const missing = [...new Set(paths)].filter((path) => !existsSync(`public/${path}`));
  expect(missing).toEqual([]);
});
