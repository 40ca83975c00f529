/*
 * Sorts a pet's adventures into campaigns and names the campaigns and their maps for the quest
 * list. Each adventure gets a campaign id from its own fields or its device line, and that id then
 * picks the label, banner and map rules from one table. Ids missing from the table still form a
 * campaign, which takes its looks from the first adventure found in it.
 */
import type { QuestAdventure, QuestFamily } from "../../data/quests";
import { trimmedKey } from "../../shared/names";
import { type QuestProgressState, questAdventuresOf } from "./adventures";

interface FamilyRow {
  readonly label: string;
  readonly banner: string | string[];
  /** Each map unlocks when the previous one is complete. */
  readonly sequentialMaps?: boolean;
  /** Left out of the quest list. */
  readonly hidden?: boolean;
}

/** The campaigns by id, in the order of the quest list. */
const QUEST_FAMILIES: ReadonlyMap<string, FamilyRow> = new Map([
  ["zabro-island", { label: "ZABRO ISLAND", banner: "adventures/bazok/bg_zi_day.png" }],
  ["gintra-continent", { label: "GINTRA CONTINENT", banner: "adventures/quac/bg_gintra_day.png" }],
  ["qasseth", { label: "QASSETH", banner: "adventures/quac/bg_qasseth.png" }],
  [
    "adventure",
    { label: "ADVENTURE", banner: "adventures/gruvo/maps/map0.png", sequentialMaps: true, hidden: true },
  ],
  ["xandel-02", { label: "XANDEL 02", banner: "adventures/fodekc/maps/area0.png", hidden: true }],
  ["quorl-wars", { label: "QUORL WARS", banner: "adventures/quorl/maps/map0.png", sequentialMaps: true }],
  [
    "alien-crossover",
    {
      label: "ALIEN CROSSOVER",
      banner: [
        "rosters/original/alien-crossover/campaign-banner.png",
        "rosters/original/alien-crossover/campaign-banner-1.png",
      ],
      sequentialMaps: true,
    },
  ],
]);
/**
 * A Map keeps insertion order, so moving a row in the table also moves the campaign in the quest
 * list.
 */
const FAMILY_ORDER = [...QUEST_FAMILIES.keys()];

/**
 * Several device lines can share one campaign. Keys must be lower case, because the device is
 * lowercased before the lookup.
 */
const FAMILY_BY_DEVICE: ReadonlyMap<string, string> = new Map([
  ["bazok", "zabro-island"],
  ["quac", "gintra-continent"],
  ["qua20", "gintra-continent"],
  ["quaz", "gintra-continent"],
  ["gruvo", "adventure"],
  ["fodek", "xandel-02"],
  ["fodekc", "xandel-02"],
  ["quorl-loader", "quorl-wars"],
  ["quorl", "quorl-wars"],
]);
const QASSETH_ADVENTURES: ReadonlySet<string> = new Set(["quac-qmr", "quac-wrd", "quac-qasseth-sky"]);

/** Returns the adventure's explicit campaign, or else that of its device line. */
export function questFamilyOf(adventure: QuestAdventure): string {
  // An explicit campaign wins over the device line, even if the table has no row for it.
  const named = trimmedKey(adventure.campaignId) || trimmedKey(adventure.questFamily);
  if (named) return named;
  // Empty strings are skipped like missing values, so the first filled field decides.
  const device = (adventure.family || adventure.deviceType || adventure.format || "legacy").toLowerCase();
  // This has to come before the device lookup, which would put these adventures under
  // "gintra-continent".
  if (device === "quac" && QASSETH_ADVENTURES.has(adventure.id)) return "qasseth";
  return FAMILY_BY_DEVICE.get(device) ?? device;
}

/** Groups the pet's adventures by campaign for the quest list. */
export function questFamilies(state: QuestProgressState): QuestFamily[] {
  // Hidden campaigns are dropped here, so a pet with only hidden adventures gets an empty list.
  const families = new Map<string, QuestFamily>();
  for (const adventure of questAdventuresOf(state)) {
    const id = questFamilyOf(adventure);
    if (QUEST_FAMILIES.get(id)?.hidden) continue;
    const family = families.get(id) ?? newFamily(id, adventure);
    families.set(id, family);
    family.adventures.push(adventure);
    family.areaCount += adventure.areas.length;
  }
  // Campaigns without a table row follow the seven known ones in the order they were first met.
  // Known ids appear twice in this list, but `indexOf` finds the earlier place.
  const order = [...FAMILY_ORDER, ...families.keys()];
  return [...families.values()].sort((one, other) => order.indexOf(one.id) - order.indexOf(other.id));
}

/**
 * Starts empty; the caller adds the first adventure and its area count like those that follow.
 */
function newFamily(id: string, first: QuestAdventure): QuestFamily {
  const row = QUEST_FAMILIES.get(id);
  return {
    id,
    label: row?.label ?? (first.family || first.format || id).toUpperCase(),
    banner: row?.banner ?? (first.mapBackground || first.areas[0]?.background),
    customBanner: first.banner || first.episodeBanner,
    sequentialMaps: row?.sequentialMaps ?? false,
    adventures: [],
    areaCount: 0,
  };
}

/** The title of a map; `position` is its 0-based index in its campaign. */
export function questMapLabel(adventure: QuestAdventure, position: number): string {
  const title = (adventure.label || adventure.name || "").trim();
  switch (questFamilyOf(adventure)) {
    case "zabro-island":
      // The number comes from the place in the campaign, so position 1 gives "ROUTE 2" whatever
      // the title says.
      return adventure.id === "bazok-zabro-island" ? "ZABRO ISLAND" : `ROUTE ${position + 1}`;
    case "gintra-continent":
    case "qasseth":
      return title.replace(/^QuaC\s+/i, "").toUpperCase();
    case "xandel-02":
      return "OMBRI WORLD";
    case "quorl-wars":
      return title.toUpperCase() || `MAP ${position + 1}`;
    default: {
      // The prefix is removed only if a space follows it. As the title is already trimmed, one
      // that consists of the prefix alone is kept.
      const plain = title.replace(/^GRUVO\s+/i, "").replace(/^Fodek Color\s+/i, "");
      return plain.toUpperCase() || `MAP ${position + 1}`;
    }
  }
}
