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

/** The keys of the entries that were applied or ignored. */
export interface AppliedContent {
  rosters: string[];
  questPaths: string[];
  /** Entries that are invalid or have no counterpart in the catalogue. */
  ignored: { type: string; key: unknown }[];
}

/** Only the lists that the game iterates over are validated; other fields pass through. */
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

/** Replaces built-in rosters and adventures with published ones. Call it before anything reads them. */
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
      const matchesKey = typeof key === "string" && isRecord(document) && document["id"] === key;
      // Copy, so that the catalogue shares no objects with the response.
      if (matchesKey && publish(copyData(document))) return key;
      ignored.push({ type, key: key ?? null });
      return [];
    });

  const rosters = apply("roster", (document) => isRoster(document) && replaceRoster(catalogue, document));
  const questPaths = apply(
    "quest-path",
    (document) => isAdventure(document) && replaceAdventure(catalogue, document),
  );
  if (ignored.length > 0) logger.warn("Ignoring invalid published content:", ignored);
  return { rosters, questPaths, ignored };
}

function replaceRoster({ rosters }: RosterCatalogue, published: RosterRecord): boolean {
  const index = rosters.findIndex(({ id }) => id === published.id);
  if (index < 0) return false;
  rosters[index] = { ...published, assetsPath: published.assetsPath || defaultAssetsPath(published.id) };
  return true;
}

/** Replaces the adventure in every list that has it; returns false if none does. */
function replaceAdventure({ rosters, questAdventures }: RosterCatalogue, published: QuestAdventure): boolean {
  const lists = [questAdventures, ...rosters.flatMap((roster) => [roster.questAdventures ?? []])];
  let isOffered = false;
  for (const list of lists) {
    for (const [index, { id }] of list.entries()) {
      if (id !== published.id) continue;
      list[index] = published;
      isOffered = true;
    }
  }
  return isOffered;
}
