import { array, is, looseObject, optional, string, union } from "valibot";
import type { QuestAdventure } from "../../data/quests";
import type { RosterRecord } from "../../data/rosters";
import type { Logger } from "../../shared/logger";
import { copyData, isRecord } from "../../shared/records";
import type { RosterCatalogue } from "./current-catalogue";
import { defaultAssetsPath } from "./roster-assets";

/** Content that the server has published since the game was built. */
export interface ContentSnapshot {
  entries?: unknown;
}

/** Which entries count, by their keys. */
export interface AppliedContent {
  rosters: string[];
  questPaths: string[];
  /** Not sound, or for something that the catalogue does not have. */
  ignored: { type: string; key: unknown }[];
}

/** The lists that the game walks through; everything else of a document is taken as it is. */
const encounters = optional(array(union([string(), looseObject({ name: string() })])));
const area = looseObject({ encounters, enemies: encounters });
const adventure = looseObject({ id: string(), areas: array(area) });
const route = looseObject({ name: string() });
const roster = looseObject({
  id: string(),
  ombrixData: array(looseObject({ name: string(), nextEvolutions: optional(array(route)) })),
  questsData: optional(array(area)),
  questAdventures: optional(array(adventure)),
});

const isRoster = (document: unknown): document is RosterRecord => is(roster, document);
const isAdventure = (document: unknown): document is QuestAdventure => is(adventure, document);

/** Puts published rosters and adventures in place of the built-in ones, before anybody has read those. */
export function applyContentSnapshot(
  snapshot: ContentSnapshot | null,
  catalogue: RosterCatalogue,
  logger: Logger,
): AppliedContent {
  const entries = Array.isArray(snapshot?.entries) ? snapshot.entries.filter(isRecord) : [];
  const ignored: AppliedContent["ignored"] = [];
  const apply = (type: string, publish: (document: unknown) => boolean): string[] =>
    entries.flatMap(({ type: entryType, key, document }) => {
      if (entryType !== type) return [];
      const isNamed = typeof key === "string" && isRecord(document) && document["id"] === key;
      // A copy, so that the catalogue holds plain data that is nobody else's.
      if (isNamed && publish(copyData(document))) return key;
      ignored.push({ type, key: key ?? null });
      return [];
    });

  const rosters = apply("roster", (document) => isRoster(document) && replaceRoster(catalogue, document));
  const questPaths = apply(
    "quest-path",
    (document) => isAdventure(document) && replaceAdventure(catalogue, document),
  );
  if (ignored.length > 0) logger.warn("Published content that cannot be used is left out:", ignored);
  return { rosters, questPaths, ignored };
}

function replaceRoster({ rosters }: RosterCatalogue, published: RosterRecord): boolean {
  const place = rosters.findIndex(({ id }) => id === published.id);
  if (place < 0) return false;
  rosters[place] = { ...published, assetsPath: published.assetsPath || defaultAssetsPath(published.id) };
  return true;
}

/** Everywhere that the adventure is offered. */
function replaceAdventure({ rosters, questAdventures }: RosterCatalogue, published: QuestAdventure): boolean {
  const lists = [questAdventures, ...rosters.flatMap((roster) => [roster.questAdventures ?? []])];
  let isOffered = false;
  for (const list of lists) {
    for (const [place, { id }] of list.entries()) {
      if (id !== published.id) continue;
      list[place] = published;
      isOffered = true;
    }
  }
  return isOffered;
}
