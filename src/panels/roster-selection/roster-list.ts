import { groupRostersByDevice } from "../../core/catalogue/device-groups";
import { rosterCategoryOf } from "../../core/catalogue/roster-category";
import type { RosterCategory, RosterRecord } from "../../data/rosters";
import { searchKey, trimmedKey } from "../../shared/names";

export interface CategoryCard {
  id: RosterCategory;
  label: string;
  description: string;
}

const ROSTER_CATEGORIES: readonly CategoryCard[] = [
  { id: "official", label: "OFFICIAL ROSTER", description: "OMBRIX RELEASES" },
  { id: "original", label: "ORIGINAL ROSTER", description: "VADDORIN ORIGINALS" },
  { id: "custom", label: "CUSTOM ROSTER", description: "MADE FOR YOU  $80-250" },
];

const BUILT_IN_CATEGORIES = ROSTER_CATEGORIES.filter(({ id }) => id !== "custom");
/** Without the marketplace there is nothing to commission, so no price is shown. */
const UNPRICED_CATEGORIES = ROSTER_CATEGORIES.map((card) =>
  card.id === "custom" ? { ...card, description: "SPECIAL EDITIONS" } : card,
);

export interface RosterListSource {
  rosters: readonly RosterRecord[];
  /** Whether players can commission rosters. */
  customRosterMarketplaceEnabled: boolean;
}

export function findRosterCategory(id: string | null | undefined): RosterCategory | null {
  return ROSTER_CATEGORIES.find((category) => category.id === trimmedKey(id))?.id ?? null;
}

/** The custom category is shown only if the player has a custom roster or can commission one. */
export function visibleRosterCategories(source: RosterListSource): readonly CategoryCard[] {
  if (source.customRosterMarketplaceEnabled) return ROSTER_CATEGORIES;
  return hasCustomRosters(source.rosters) ? UNPRICED_CATEGORIES : BUILT_IN_CATEGORIES;
}

function hasCustomRosters(rosters: readonly RosterRecord[]): boolean {
  return rosters.some((roster) => rosterCategoryOf(roster) === "custom");
}

/** Cached because grouping by device is expensive and the list is read every frame. */
const listCache = new WeakMap<readonly RosterRecord[], Map<RosterCategory, readonly RosterRecord[]>>();

function rostersOfCategory(
  rosters: readonly RosterRecord[],
  category: RosterCategory,
): readonly RosterRecord[] {
  const lists = listCache.get(rosters) ?? new Map<RosterCategory, readonly RosterRecord[]>();
  listCache.set(rosters, lists);
  let list = lists.get(category);
  if (!list) {
    const members = rosters.filter((roster) => rosterCategoryOf(roster) === category);
    list = category === "original" ? members : groupRostersByDevice(members, category);
    lists.set(category, list);
  }
  return list;
}

/** Returns the rosters and devices of a category that match every word of the query. */
export function searchRosters(
  rosters: readonly RosterRecord[],
  category: RosterCategory,
  query: string,
): readonly RosterRecord[] {
  const list = rostersOfCategory(rosters, category);
  return query.trim() ? list.filter(matcherOf(query)) : list;
}

/** Returns a test for whether a roster matches every word of the query. */
export function matcherOf(query: string): (roster: RosterRecord) => boolean {
  const words = searchKey(query).split(/\s+/).filter(Boolean);
  return (roster) => words.every((word) => searchTextOf(roster).includes(word));
}

const searchTexts = new WeakMap<RosterRecord, string>();

function searchTextOf(roster: RosterRecord): string {
  let text = searchTexts.get(roster);
  if (text === undefined) {
    const { id, name, description, searchText, deviceType, family, startOmbrix, ombrixData } = roster;
    const species = ombrixData.map((entry) => entry.name);
    const words = [id, name, description, searchText, deviceType, family, startOmbrix, ...species];
    text = searchKey(words.filter(Boolean).join(" "));
    searchTexts.set(roster, text);
  }
  return text;
}

export function rosterName({ name, shortName, id }: RosterRecord): string {
  return (name || shortName || id).trim().toUpperCase();
}
