/*
 * Registers the routes through which a player's page reads the banner setup, reports a shown
 * banner and takes a rewarded advert from start to complete or cancel. The account-bound routes go
 * through `query` or `command`, which supply the account and the checked body, and then call into
 * `adverts`. When `adverts.isTest` is set, the same paths are also put behind `localOnly`, and a
 * test tag script and slot page are served.
 */
import { Hono } from "hono";
import * as v from "valibot";
import { BANNER_FORMATS, BANNER_PLACEMENTS, SLOT_PAGE } from "../../src/data/adverts";
import { TEST_TAG_PATH } from "../adverts/advert-settings";
import type { Adverts } from "../adverts/adverts";
import { TEST_SLOT_PAGE, TEST_SLOT_POLICY, TEST_TAG_SCRIPT } from "../adverts/test-adverts";
import { localOnly } from "../local-only";
import { NoBody, type PlayerHandlers } from "../requests";
import { Name } from "../schemas";
import { securityHeaders } from "../security-headers";

export interface AdvertDeps extends PlayerHandlers {
  adverts: Adverts;
}

const Session = v.object({ sessionId: Name });
const Impression = v.object({
  eventId: Name,
  placement: v.picklist(BANNER_PLACEMENTS),
  format: v.picklist(BANNER_FORMATS),
});

export function advertRoutes({ adverts, query, command }: AdvertDeps): Hono {
  const { rewarded } = adverts;
  const routes = new Hono();
  if (adverts.isTest) {
    for (const path of ["/banner-ad", "/ad-events/*", "/rewarded-ad/*"]) routes.use(path, localOnly);
    routes.get(TEST_TAG_PATH, (c) => c.body(TEST_TAG_SCRIPT, 200, { "Content-Type": "text/javascript" }));
  }
  return routes
    .get("/banner-ad", (c) => c.json(adverts.bannerConfig))
    .post(
      "/ad-events/impression",
      command(Impression, ({ accountId, body }) => {
        adverts.recordImpression(accountId, body);
        return {};
      }),
    )
    .get(
      "/rewarded-ad",
      query(({ accountId }) => ({ status: rewarded.status(accountId) })),
    )
    .post(
      "/rewarded-ad/start",
      command(NoBody, ({ accountId }) => rewarded.start(accountId)),
    )
    .post(
      "/rewarded-ad/complete",
      command(Session, ({ accountId, body }) => rewarded.complete(accountId, body.sessionId)),
    )
    .post(
      "/rewarded-ad/cancel",
      command(Session, ({ accountId, body }) => rewarded.cancel(accountId, body.sessionId)),
    );
}

/** Real banners come from the operator's slot page, on another origin. */
export function slotPageRoutes({ adverts }: AdvertDeps): Hono {
  const routes = new Hono();
  // Outside test mode the router stays empty, so mounting it adds no route for `SLOT_PAGE`.
  if (!adverts.isTest) return routes;
  return routes.get(SLOT_PAGE, localOnly, securityHeaders, (c) =>
    c.html(TEST_SLOT_PAGE, 200, { "Content-Security-Policy": TEST_SLOT_POLICY }),
  );
}
