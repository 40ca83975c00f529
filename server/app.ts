/*
 * Builds the whole HTTP app by mounting the route modules. An inner app holds the JSON API under
 * /api, adds common headers to its answers and ends in a catch-all; the outer app holds the pages
 * and the error handler. Hono tries handlers in the order of their registration, so the order of
 * the route() calls decides who answers a path that several modules match.
 */
import { Hono } from "hono";
import { GAMEPLAY_API_VERSION, GAMEPLAY_CAPABILITIES } from "../src/data/gameplay-contract";
import { CodedError } from "../src/shared/errors";
import { pageRoutes } from "./page";
import { errorResponse } from "./requests";
import { type AdvertDeps, advertRoutes, slotPageRoutes } from "./routes/adverts";
import { type AlbumDeps, albumRoutes } from "./routes/album";
import { type AuthDeps, authRoutes } from "./routes/auth";
import { type ContentDeps, contentRoutes } from "./routes/content";
import { type DeviceDeps, deviceRoutes } from "./routes/devices";
import { type EconomyDeps, economyRoutes, rewardRoutes } from "./routes/economy";
import { type EventDeps, eventRoutes } from "./routes/events";
import { type FramesDeps, frameRoutes, presentationRoutes } from "./routes/frames";
import { type FusionDeps, fusionRoutes } from "./routes/fusion";
import { type LeaseDeps, leaseRoutes } from "./routes/leases";
import { type LinkDeps, linkRoutes } from "./routes/links";
import { type MemoryCardDeps, memoryCardRoutes } from "./routes/memory-cards";
import { type OnlineDeps, onlineRoutes } from "./routes/online";
import { type PaymentDeps, paymentRoutes, testCheckoutRoutes } from "./routes/payments";
import { type PetDeps, petRoutes } from "./routes/pets";
import { type PreferencesDeps, preferencesRoutes } from "./routes/preferences";
import { type ProfileDeps, profileRoutes } from "./routes/profiles";
import { type PushRouteDeps, pushRoutes } from "./routes/push";
import { type QuestBattleDeps, questBattleRoutes } from "./routes/quest-battles";
import { type ReleaseDeps, releaseRoutes } from "./routes/releases";
import { type SiteDeps, siteApiRoutes, sitePageRoutes } from "./routes/site";
import { type SpeciesDeps, speciesRoutes } from "./routes/species";
import { type StoryDeps, storyRoutes } from "./routes/stories";
import { visitRoutes } from "./routes/visits";

/**
 * Written over whatever a route has set itself, so an API route can't choose its own
 * Cache-Control.
 */
const API_HEADERS = {
  "X-Zelvo-Gameplay-Api-Version": String(GAMEPLAY_API_VERSION),
  "X-Zelvo-Gameplay-Capabilities": GAMEPLAY_CAPABILITIES.join(","),
  "Cache-Control": "no-store",
  "X-Content-Type-Options": "nosniff",
};

/**
 * The route modules declare their own needs, and one object has to satisfy them all. A module with
 * new needs must be added to this list, or createApp() no longer compiles, and a property that two
 * modules declare must have compatible types.
 */
export interface AppDeps
  extends AlbumDeps,
    AdvertDeps,
    AuthDeps,
    ContentDeps,
    DeviceDeps,
    EconomyDeps,
    EventDeps,
    FramesDeps,
    FusionDeps,
    LeaseDeps,
    LinkDeps,
    MemoryCardDeps,
    OnlineDeps,
    PaymentDeps,
    PetDeps,
    PreferencesDeps,
    ProfileDeps,
    QuestBattleDeps,
    PushRouteDeps,
    ReleaseDeps,
    SiteDeps,
    SpeciesDeps,
    StoryDeps {
  /** The folder of the built game. */
  pageFolder: string;
}

/** The HTTP app. Each API topic has its own file in routes/. */
export function createApp(deps: AppDeps): Hono {
  // The middleware comes first so that it wraps the routers mounted after it. Several of them
  // share "/" or /device-sessions and are tried in this order. The catch-all must stay last, since
  // it throws for whatever reaches it.
  const api = new Hono()
    .use(async (c, next) => {
      // An error thrown by a route has already become a response when next() returns, so the
      // headers below are set on error answers too.
      await next();
      // Set in place: c.header() would clone the response for each header.
      for (const [name, value] of Object.entries(API_HEADERS)) c.res.headers.set(name, value);
      // Tells the page how far a pet's last tick lies back, whatever its own clock says.
      c.res.headers.set("X-Zelvo-Server-Time", String(deps.now()));
    })
    .route("/album", albumRoutes(deps))
    .route("/auth", authRoutes(deps))
    .route("/content", contentRoutes(deps))
    .route("/device-sessions", deviceRoutes(deps))
    .route("/device-sessions", linkRoutes(deps))
    .route("/events", eventRoutes(deps))
    .route("/economy", economyRoutes(deps))
    .route("/frames", frameRoutes(deps))
    .route("/game-access", visitRoutes())
    .route("/pets", petRoutes(deps))
    .route("/pets/:petId/offline-lease", leaseRoutes(deps))
    .route("/presentations", presentationRoutes(deps))
    .route("/push", pushRoutes(deps))
    .route("/", storyRoutes(deps))
    .route("/quest", questBattleRoutes(deps))
    .route("/tamers", profileRoutes(deps))
    .route("/", fusionRoutes(deps))
    .route("/", memoryCardRoutes(deps))
    .route("/store", paymentRoutes(deps))
    .route("/", advertRoutes(deps))
    .route("/", onlineRoutes(deps))
    .route("/", preferencesRoutes(deps))
    .route("/", rewardRoutes(deps))
    .route("/", siteApiRoutes(deps))
    .route("/", speciesRoutes(deps))
    .all("*", () => {
      // Keeps an unknown path under /api from falling through to the page routes; the caller gets
      // a JSON 404 instead.
      throw new CodedError("Unknown API endpoint", { status: 404, code: "NOT_FOUND" });
    });
  // The inner app has no error handler of its own, so its errors reach this one. The page routes
  // come last and see only what the routers before them left unanswered.
  return new Hono()
    .onError(errorResponse)
    .route("/", releaseRoutes(deps))
    .route("/api", api)
    .route("/", sitePageRoutes(deps))
    .route("/", testCheckoutRoutes(deps))
    .route("/", slotPageRoutes(deps))
    .route("/", pageRoutes(deps.pageFolder, deps.adverts.contentSources));
}
