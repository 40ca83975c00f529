import { rosterCategoryOf } from "../../core/catalogue/roster-category";
import { syncProgressionClock } from "../../core/queues/queue-receipts";
import type { RosterRecord } from "../../data/rosters";
import type { Logger } from "../../shared/logger";
import { listOf, trimmedText, uniqueStrings } from "../../shared/stored-values";
import type { CloudClient } from "../client/cloud-client";
import type { ContentAvailabilityResponse } from "../client/responses";

/** Which rosters and eggs the server offers, to everyone and to this player. */
export interface ContentAvailability {
  publicRosterIds: string[];
  publicEggRouteIds: string[];
  ownedRosterIds: string[];
  ownedEggRouteIds: string[];
  unlockedEggRouteIds: string[];
  /** Server clock minus local clock. */
  serverAheadMs: number;
  /** Whether custom rosters can be ordered. */
  customRosterMarketplace: boolean;
}

export function readContentAvailability(
  response: ContentAvailabilityResponse = {},
  now = Date.now(),
): ContentAvailability {
  const ids = (list: unknown) => uniqueStrings(listOf(list, trimmedText));
  return {
    publicRosterIds: ids(response.publicRosterIds),
    publicEggRouteIds: ids(response.publicEggRouteIds),
    ownedRosterIds: ids(response.ownedRosterIds),
    ownedEggRouteIds: ids(response.ownedEggRouteIds),
    unlockedEggRouteIds: ids(response.unlockedEggRouteIds),
    serverAheadMs: syncProgressionClock(null, response.serverNow, now) ?? 0,
    customRosterMarketplace: response.features?.customRosterMarketplace === true,
  };
}

/**
 * The rosters the player may hatch. Other players' custom rosters are view-only unless the marketplace is on.
 */
export function listSelectableRosters(
  rosters: readonly RosterRecord[],
  content: ContentAvailability,
): RosterRecord[] {
  const mayHatch = (roster: RosterRecord) =>
    content.customRosterMarketplace || content.ownedRosterIds.includes(roster.id) || !isCustom(roster);
  return listViewerRosters(rosters, content).filter(mayHatch);
}

/** The rosters the player may view. */
export function listViewerRosters(
  rosters: readonly RosterRecord[],
  content: ContentAvailability,
): (RosterRecord & { viewerOwned?: boolean })[] {
  const { publicRosterIds, publicEggRouteIds, ownedRosterIds, ownedEggRouteIds, unlockedEggRouteIds } =
    content;
  const listed = new Set(
    [publicRosterIds, publicEggRouteIds, ownedRosterIds, ownedEggRouteIds, unlockedEggRouteIds].flat(),
  );
  return rosters
    .filter(({ id }) => listed.has(id))
    .map((roster) =>
      isCustom(roster) ? { ...roster, viewerOwned: ownedRosterIds.includes(roster.id) } : roster,
    );
}

function isCustom(roster: RosterRecord): boolean {
  return rosterCategoryOf(roster) === "custom";
}

export interface ContentAvailabilityDeps {
  cloudClient: Pick<CloudClient, "getContentAvailability">;
  logger: Logger;
}

/**
 * Falls back to an empty list if the request fails: hatching is disabled, but an existing pet stays playable.
 */
export async function loadContentAvailability({
  cloudClient,
  logger,
}: ContentAvailabilityDeps): Promise<ContentAvailability> {
  try {
    return readContentAvailability(await cloudClient.getContentAvailability());
  } catch (error) {
    logger.error("Content availability could not be loaded; pet creation is disabled:", error);
    return readContentAvailability();
  }
}

/** Asks again if the request at start-up failed. Rejects if it fails again. */
export async function ensureContentAvailability(
  cloudClient: ContentAvailabilityDeps["cloudClient"],
  state: { content: ContentAvailability },
): Promise<void> {
  if (state.content.publicRosterIds.length > 0) return;
  state.content = readContentAvailability(await cloudClient.getContentAvailability());
}
