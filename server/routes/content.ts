import { Hono } from "hono";
import type { RosterRecord } from "../../src/data/rosters";

export interface ContentDeps {
  rosters: readonly RosterRecord[];
  now(): number;
}

export function contentRoutes({ rosters, now }: ContentDeps): Hono {
  const idsOf = (isCustom: boolean) =>
    rosters.filter((roster) => (roster.rosterCategory === "custom") === isCustom).map(({ id }) => id);
  const publicRosterIds = idsOf(false);
  // A custom roster can be hatched by its owners only: here that is everybody.
  const ownedRosterIds = idsOf(true);
  return (
    new Hono()
      // The page carries the whole catalogue; this server publishes nothing beyond it.
      .get("/snapshot", (c) => c.json({ entries: [] }))
      .get("/availability", (c) =>
        c.json({
          publicRosterIds,
          publicEggRouteIds: [],
          ownedRosterIds,
          ownedEggRouteIds: [],
          unlockedEggRouteIds: [],
          serverNow: new Date(now()).toISOString(),
          features: { customRosterMarketplace: false },
        }),
      )
  );
}
