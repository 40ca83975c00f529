import { Hono } from "hono";
import { rosterCategoryOf } from "../../src/core/catalogue/roster-category";
import type { RosterRecord } from "../../src/data/rosters";
import { COMMISSIONS_PATH } from "../../src/data/site";
import { hasSitePage } from "../site/site-folder";

export interface ContentDeps {
  rosters: readonly RosterRecord[];
  dataFolder: string;
  now(): number;
}

export function contentRoutes({ rosters, dataFolder, now }: ContentDeps): Hono {
  const idsOf = (isCustom: boolean) =>
    rosters.filter((roster) => (rosterCategoryOf(roster) === "custom") === isCustom).map(({ id }) => id);
  const publicRosterIds = idsOf(false);
  // Only owners can hatch a custom roster; on this server everyone owns them all.
  const ownedRosterIds = idsOf(true);
  return (
    new Hono()
      // The client bundles the whole catalogue, so there is nothing extra to publish.
      .get("/snapshot", (c) => c.json({ entries: [] }))
      .get("/availability", (c) =>
        c.json({
          publicRosterIds,
          publicEggRouteIds: [],
          ownedRosterIds,
          ownedEggRouteIds: [],
          unlockedEggRouteIds: [],
          serverNow: new Date(now()).toISOString(),
          features: { customRosterMarketplace: hasSitePage(dataFolder, COMMISSIONS_PATH) },
        }),
      )
  );
}
