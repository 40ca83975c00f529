import { syncProgressionClock } from "../../core/queues/queue-receipts";
import type { RosterRecord } from "../../data/rosters";
import type { Logger } from "../../shared/logger";
import { distinctTexts, listOf, trimmedText } from "../../shared/stored-values";
import type { ContentAvailabilityAnswer } from "../client/answers";
import type { CloudClient } from "../client/cloud-client";

/** Which rosters and eggs the server offers, to everyone and to this player. */
export interface ContentAvailability {
  publicRosterIds: string[];
  publicEggRouteIds: string[];
  ownedRosterIds: string[];
  ownedEggRouteIds: string[];
  unlockedEggRouteIds: string[];
  /** How far the server's clock is ahead of this one. */
  serverAheadMs: number;
  /** Players may have rosters made. */
  customRosterMarketplace: boolean;
}

export function readContentAvailability(
  answer: ContentAvailabilityAnswer = {},
  now = Date.now(),
): ContentAvailability {
  const ids = (list: unknown) => distinctTexts(listOf(list, trimmedText));
  return {
    publicRosterIds: ids(answer.publicRosterIds),
    publicEggRouteIds: ids(answer.publicEggRouteIds),
    ownedRosterIds: ids(answer.ownedRosterIds),
    ownedEggRouteIds: ids(answer.ownedEggRouteIds),
    unlockedEggRouteIds: ids(answer.unlockedEggRouteIds),
    serverAheadMs: syncProgressionClock(null, answer.serverNow, now) ?? 0,
    customRosterMarketplace: answer.features?.customRosterMarketplace === true,
  };
}

/** Rosters that nobody is offered before they sign in. */
export function publicRosters(
  rosters: readonly RosterRecord[],
  content: ContentAvailability,
): RosterRecord[] {
  return rosters.filter(({ id }) => content.publicRosterIds.includes(id));
}

/** What the player may hatch. A roster made for somebody else is only to be seen, unless rosters can be bought. */
export function selectableRosters(
  rosters: readonly RosterRecord[],
  content: ContentAvailability,
): RosterRecord[] {
  const mayHatch = (roster: RosterRecord) =>
    content.customRosterMarketplace || content.ownedRosterIds.includes(roster.id) || !isCustom(roster);
  return viewerRosters(rosters, content).filter(mayHatch);
}

/** What the player may see. */
export function viewerRosters(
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

function isCustom({ rosterCategory, isCustom }: RosterRecord): boolean {
  return rosterCategory === "custom" || isCustom === true;
}

export interface ContentAvailabilityDeps {
  client: Pick<CloudClient, "getContentAvailability">;
  logger: Logger;
}

/** Asks the server what it offers; without an answer nothing can be hatched, but who has a creature plays on. */
export async function loadContentAvailability({
  client,
  logger,
}: ContentAvailabilityDeps): Promise<ContentAvailability> {
  try {
    return readContentAvailability(await client.getContentAvailability());
  } catch (error) {
    logger.error("Content availability could not be loaded; pet creation is disabled:", error);
    return readContentAvailability();
  }
}
