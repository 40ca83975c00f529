/*
 * Holds the avatar catalogue in use and answers questions about it: which items exist, how an id
 * is spelled, where its image is, how deep it is painted and what it is called. Installing a
 * catalogue lays it over the built-in one and swaps the shared variable, so later lookups see the
 * new one at once.
 */
import type { AvatarCategory, TamerAvatarCatalog } from "../../data/avatar";
import { BUILT_IN_AVATAR_CATALOG } from "../../data/built-in/avatar-catalog";
import { finiteOr } from "../../shared/numbers";
import { copyData, deepFreeze, isRecord, recordOrEmpty } from "../../shared/records";
import { trimmedText } from "../../shared/stored-values";

/**
 * These keys are merged per category. Other keys of an installed catalogue, such as the asset
 * root, replace the built-in value whole.
 */
const MERGED_BY_CATEGORY = [
  "items",
  "aliases",
  "folders",
  "defaultUnlocked",
  "colorGroups",
  "layerZ",
] as const;

const LABEL_PREFIXES = [
  [/^Eyes_/, ""],
  [/^shirt/i, "Top "],
  [/^pants/i, "Bottom "],
  [/^hair/i, "Hair "],
  [/^Base/i, "Skin "],
  [/^Glass/i, "Glasses "],
  [/^Goggles/i, "Goggles "],
  [/^Gloves/i, "Gloves "],
] as const;

let current = BUILT_IN_AVATAR_CATALOG;

/** The current catalogue. It is frozen, and every installation replaces it with a new object. */
export function tamerAvatarCatalogSnapshot(): TamerAvatarCatalog {
  return current;
}

/** Installs a catalogue over the built-in one; anything but a record installs the built-in one. */
export function setTamerAvatarCatalog(catalog: unknown): TamerAvatarCatalog {
  // A null value counts as missing, so it cannot wipe out a built-in part.
  const source = Object.entries(recordOrEmpty(copyData(catalog))).filter(([, value]) => value !== null);
  const overrides = Object.fromEntries(source);
  for (const key of MERGED_BY_CATEGORY) {
    // The merge is one level deep: a hair list replaces the built-in hair list completely, and the
    // other categories stay.
    overrides[key] = { ...BUILT_IN_AVATAR_CATALOG[key], ...recordOrEmpty(overrides[key]) };
  }
  current = deepFreeze({ ...BUILT_IN_AVATAR_CATALOG, ...overrides });
  return current;
}

export function tamerItemIds(category: AvatarCategory): readonly string[] {
  const items = current.items[category];
  // An installed catalogue may hold something else than a list here, which counts as no items.
  return Array.isArray(items) ? items : [];
}

/** Returns the catalogue's spelling of an item id or alias, or null. */
export function resolveTamerItemId(category: AvatarCategory, id: unknown): string | null {
  const given = trimmedText(id);
  // Alias keys must be in lower case to be found. An empty alias is ignored in favour of the given
  // id.
  const wanted = trimmedText(current.aliases[category]?.[given.toLowerCase()]) || given;
  const items = tamerItemIds(category);
  // The exact spelling goes first, so that two ids that differ only in case can both be reached.
  if (items.includes(wanted)) return wanted;
  return items.find((item) => item.toLowerCase() === wanted.toLowerCase()) ?? null;
}

/** The URL of an item's sheet, or "" if it has none. */
export function tamerLayerPath(category: AvatarCategory, id: unknown): string {
  const item = resolveTamerItemId(category, id);
  const folder = current.folders[category];
  // Only an id found in the catalogue gets into the path. With the root "/skins/", hair2 gives
  // "/skins/Hair/hair2.png".
  return item && folder ? `${current.assetRoot.replace(/\/+$/, "")}/${folder}/${item}.png` : "";
}

export function tamerLayerZ(category: AvatarCategory, id: string): number {
  const entry: unknown = current.layerZ[category];
  if (!isRecord(entry)) return finiteOr(entry, 0);
  // Depths per item may sit under "items" or directly in the entry. With items { a: 9 } and
  // default 2, "a" gets 9 and other ids get 2.
  const byItem = isRecord(entry["items"]) ? entry["items"] : entry;
  return finiteOr(byItem[id], null) ?? finiteOr(entry["default"] ?? entry["category"] ?? entry["z"], 0);
}

/** "shirt1" gives "Top 1". */
export function tamerItemLabel(id: string): string {
  // "Cubbet_hat1" becomes "Cubbet hat1", "Cubbet hat 1" and then "Cubbet Hat 1". Underscores go
  // first because a regular expression counts them as word characters, which would hide the start
  // of "hat".
  return LABEL_PREFIXES.reduce((label, [prefix, word]) => label.replace(prefix, word), id)
    .replaceAll("_", " ")
    .replace(/([a-z])(\d)/gi, "$1 $2")
    .replace(/\b\w/g, (letter) => letter.toUpperCase())
    .trim();
}
