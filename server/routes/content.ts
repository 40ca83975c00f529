import { Hono } from "hono";

export interface ContentDeps {
  /** The rosters that every player may hatch. */
  rosterIds: readonly string[];
  now(): Date;
}

export function contentRoutes({ rosterIds, now }: ContentDeps): Hono {
  return (
    new Hono()
      // The page carries the whole catalogue; this server publishes nothing beyond it.
      .get("/snapshot", (c) => c.json({ entries: [] }))
      .get("/availability", (c) =>
        c.json({
          publicRosterIds: rosterIds,
          publicEggRouteIds: [],
          ownedRosterIds: [],
          ownedEggRouteIds: [],
          unlockedEggRouteIds: [],
          serverNow: now().toISOString(),
          features: { customRosterMarketplace: false },
        }),
      )
  );
}
