/*
 * Joins banners and rewarded adverts behind one object built from the settings. The banner
 * configuration and the content sources are worked out once at creation, so they stay fixed while
 * the server runs. Impressions are counted per day, placement and format with no account in the
 * row; the account's own record only holds recent event ids.
 */
import type { BannerAdConfig } from "../../src/data/adverts";
import { localDayKey } from "../../src/shared/time";
import { accountRecords } from "../data/account-records";
import type { Database } from "../data/database";
import type { Economies } from "../economy/economies";
import type { ContentSources } from "../security-headers";
import type { AdvertSettings } from "./advert-settings";
import { createRewardedAds } from "./rewarded-ads";

/** Per account, to recognize an impression that is reported twice. */
const REMEMBERED_EVENTS = 20;

export interface AdvertsDeps {
  settings: AdvertSettings | null;
  database: Database;
  economies: Economies;
  now(): number;
}

export type Adverts = ReturnType<typeof createAdverts>;

export function createAdverts({ settings, database, economies, now }: AdvertsDeps) {
  const recentEvents = accountRecords<string[]>(database, "ad-impressions");
  const bannerConfig: BannerAdConfig = { enabled: settings?.banner !== undefined, ...settings?.banner };

  return {
    isTest: settings?.isTest === true,
    bannerConfig,
    contentSources: contentSourcesOf(settings),
    rewarded: createRewardedAds({ settings, database, economies, now }),

    recordImpression(
      accountId: number,
      impression: { eventId: string; placement: string; format: string },
    ): void {
      const { eventId, placement, format } = impression;
      const recent = recentEvents.read(accountId) ?? [];
      // With banners off, nothing is stored or counted.
      if (!bannerConfig.enabled || recent.includes(eventId)) return;
      // Drops the oldest id once there are 21, so a repeat is recognized only among the account's
      // last 20 events and would count again after that.
      recentEvents.write(accountId, [...recent, eventId].slice(-REMEMBERED_EVENTS));
      database.run(
        `INSERT INTO ad_impressions (day, placement, format, count) VALUES (?, ?, ?, 1)
         ON CONFLICT DO UPDATE SET count = count + 1`,
        localDayKey(now()),
        placement,
        format,
      );
    },
  };
}

/** What the page's content policy must allow for these adverts. */
function contentSourcesOf(settings: AdvertSettings | null): ContentSources {
  // Test adverts come from this server and need no further origins. Their `scriptUrl` is a bare
  // path, on which `new URL` below would throw.
  if (!settings || settings.isTest) return {};
  const { banner, rewarded } = settings;
  const library = rewarded ? [new URL(rewarded.scriptUrl).origin, ...rewarded.origins] : [];
  return {
    "script-src": library,
    "connect-src": library,
    "frame-src": banner ? [banner.slotOrigin, ...library] : library,
  };
}
