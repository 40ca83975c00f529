/*
 * Merges entries of the same species into slots, one for each species in a category, and sorts
 * them. groupFieldGuideSlots sorts the entries, joins them by shared names, puts the best-known
 * variant first in each group and then builds and sorts the slots. slotOf depends on that variant
 * order, as it takes the slot's status and roster from the first variant.
 */
import { groupBy } from "../../shared/lists";
import { alphanumericKey } from "../../shared/names";
import {
  compareText,
  type DiscoveryStatus,
  FIELD_GUIDE_CATEGORIES,
  type FieldGuideEntry,
  type GuideCategory,
  speciesDisplayName,
  stageLabelOf,
} from "./entries";

/**
 * The type rules out an empty group, so the first variant can be read without a check.
 */
type Variants = readonly [FieldGuideEntry, ...FieldGuideEntry[]];

/** One species, merged over the rosters that have it. */
export interface FieldGuideSlot extends DiscoveryStatus {
  key: string;
  category: GuideCategory;
  name: string;
  stage: number;
  stageLabel: string;
  rosterId: string;
  rosterName: string;
  /** Raised ones first, then met ones. */
  variants: Variants;
}

export type GuideSort = "stage" | "alpha" | "roster";

/**
 * Entries and slots share the fields that the orders read, so one set of orders sorts both.
 */
type Sortable = FieldGuideEntry | FieldGuideSlot;
type Order = (one: Sortable, other: Sortable) => number;

const byName: Order = (one, other) => compareText(speciesDisplayName(one), speciesDisplayName(other));
const byStage: Order = (one, other) => one.stage - other.stage;
const byRoster: Order = (one, other) => compareText(one.rosterName, other.rosterName);
/**
 * Each difference is 1, 0 or -1, and a tie on raised falls through to met.
 */
const byStatus: Order = (one, other) =>
  Number(other.owned) - Number(one.owned) || Number(other.unlocked) - Number(one.unlocked);

const ORDERS: Record<GuideSort, Order> = {
  stage: (one, other) => byStage(one, other) || byName(one, other),
  alpha: byName,
  roster: (one, other) => byRoster(one, other) || byStage(one, other) || byName(one, other),
};

export function groupFieldGuideSlots(
  entries: readonly FieldGuideEntry[],
  sort: GuideSort = "stage",
): FieldGuideSlot[] {
  const order = ORDERS[sort];
  // toSorted copies, so the caller's list keeps its order.
  const sorted = entries.toSorted((one, other) => order(one, other) || byRoster(one, other));
  return sameSpeciesGroups(sorted)
    .map((members) => slotOf(members.sort((one, other) => byStatus(one, other) || byRoster(one, other))))
    .sort(order);
}

/** Entries of one category are the same species if a chain of shared names or localised names links them. */
function sameSpeciesGroups(entries: readonly FieldGuideEntry[]) {
  // The category is part of the key, which keeps categories apart. A name without usable
  // characters gives an empty key, which links nothing.
  const linkKey = ({ guideCategory }: FieldGuideEntry, name: string | undefined) => {
    const key = alphanumericKey(name);
    return key && `${guideCategory}:${key}`;
  };
  const byOwnName = groupBy(entries, (entry) => linkKey(entry, entry.name));
  const firstWithKey = new Map<string, FieldGuideEntry>();
  // Links each merged entry towards the root of its group; an entry without a parent is its own
  // root.
  const parents = new Map<FieldGuideEntry, FieldGuideEntry>();
  const rootOf = (entry: FieldGuideEntry): FieldGuideEntry => {
    const parent = parents.get(entry);
    return parent ? rootOf(parent) : entry;
  };

  for (const entry of entries) {
    const localized = linkKey(entry, entry.localizedName);
    // A localised name may happen to be the name of an unrelated species, which then has another stage.
    const isAlias = byOwnName.get(localized)?.some(({ stage }) => stage === entry.stage) ?? true;
    // The entry's own name links at any stage; the localised name links if no entry in the
    // category bears it as its name, or if one that does has the same stage.
    for (const key of [linkKey(entry, entry.name), isAlias ? localized : ""].filter(Boolean)) {
      // Joining roots rather than entries merges whole groups, so A–B and B–C end up together.
      // Equal roots are skipped, since a root made its own parent would send rootOf into endless
      // recursion.
      const first = firstWithKey.get(key);
      if (!first) firstWithKey.set(key, entry);
      else if (rootOf(first) !== rootOf(entry)) parents.set(rootOf(entry), rootOf(first));
    }
  }
  return [...groupBy(entries, rootOf).values()];
}

function slotOf(variants: Variants): FieldGuideSlot {
  const [first] = variants;
  const { guideCategory: category, rosterId, rosterName, owned, unlocked } = first;
  // Taking the lowest key makes the slot's key independent of the variants' order, so neither a
  // new discovery nor another sort changes it.
  const lowestKey = (field: "name" | "localizedName") =>
    variants
      .map((variant) => alphanumericKey(variant[field]))
      .filter(Boolean)
      .sort()[0];
  const stem = lowestKey("name") ?? lowestKey("localizedName") ?? "";
  return {
    key: category === "official" ? stem : `${category}-${stem}`,
    name: speciesDisplayName(variants.find(({ name }) => name.trim()) ?? first),
    stage: Math.min(...variants.map(({ stage }) => stage)),
    stageLabel: stageLabelOf(first),
    category,
    rosterId,
    rosterName,
    owned,
    unlocked,
    variants,
  };
}

/** Leaves out categories without slots. */
export function groupSlotsByCategory(slots: readonly FieldGuideSlot[]) {
  const groups = groupBy(slots, ({ category }) => category);
  return FIELD_GUIDE_CATEGORIES.flatMap((category) => {
    const members = groups.get(category.id);
    return members ? [{ ...category, slots: members }] : [];
  });
}

/**
 * Counts met species as well as raised ones.
 */
export function countFound(items: readonly DiscoveryStatus[]): number {
  return items.filter(({ unlocked }) => unlocked).length;
}
