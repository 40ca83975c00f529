/*
 * Turns rosters into the flat list of species that the field guide shows, each with its category
 * and whether it was raised or met. fieldGuideEntries drives this: it drops custom rosters that
 * the viewer doesn't own, builds one set of unlocks per roster from the album and the current pet,
 * then looks each hatched species up in that set. In the set a bare name means raised, and a name
 * passed through encounteredMarker means met.
 */
import type { PetFields } from "../../data/pet-fields";
import type { RosterRecord, SpeciesEntry } from "../../data/rosters";
import { encounteredMarker } from "../../events/scenes/discoveries";
import { trimmedKey } from "../../shared/names";
import { trimmedText } from "../../shared/stored-values";
import { findDeviceGroup } from "../catalogue/device-groups";
import { rosterCategoryOf } from "../catalogue/roster-category";
import { rosterLabel } from "../catalogue/roster-labels";
import type { AlbumUnlocks } from "../eggs/egg-options";

/**
 * groupSlotsByCategory lists its groups in this order. GuideCategory is derived from the ids, so a
 * new category needs no second edit there.
 */
export const FIELD_GUIDE_CATEGORIES = [
  { id: "official", label: "Official" },
  { id: "unofficial", label: "Unofficial" },
  { id: "crossover", label: "Crossover" },
] as const;

export type GuideCategory = (typeof FIELD_GUIDE_CATEGORIES)[number]["id"];

export const FUSION_ROSTER_ID = "wendal";

type UserId = string | number | null;

/** A custom roster is shown to its owners only. */
export interface GuideRoster extends RosterRecord {
  viewerOwned?: boolean;
  ownerUserId?: UserId;
  ownerUserIds?: UserId[];
}

export interface DiscoveryStatus {
  /** Raised or met. */
  unlocked: boolean;
  /** Raised. */
  owned: boolean;
}

/** One species of one roster. */
export interface FieldGuideEntry extends SpeciesEntry, DiscoveryStatus {
  guideCategory: GuideCategory;
  field: string;
  roster: RosterRecord;
  rosterId: string;
  rosterName: string;
}

/** Everything that decides what the guide shows. */
export interface GuideSource {
  rosters: readonly GuideRoster[];
  unlocksByRoster?: AlbumUnlocks;
  currentVPet?: PetFields | null;
  viewerUserId?: UserId;
}

/**
 * An absent or empty filter, or "all", lets any value pass. The stage is given as text, such as
 * "3".
 */
export type GuideFilters = Partial<Record<"category" | "field" | "roster" | "stage" | "attribute", string>>;

/** Ignores case and accents. */
export const compareText: (one: string, other: string) => number = new Intl.Collator(undefined, {
  sensitivity: "base",
}).compare;

export function speciesDisplayName({ name, localizedName }: Partial<SpeciesEntry>): string {
  return name || localizedName || "";
}

/** Some rosters label a stage with its bare number. */
export function stageLabelOf({ stage, stageLabel = "" }: SpeciesEntry): string {
  // A label with any non-digit is kept; "3" becomes "Stage 3", and an empty label falls back to
  // the stage number.
  return /\D/.test(stageLabel) ? stageLabel : `Stage ${stageLabel || stage}`;
}

export function discoveryStatus(unlocks: ReadonlySet<string>, speciesName: string): DiscoveryStatus {
  const name = speciesName.trim();
  const owned = name !== "" && unlocks.has(name);
  // Raised implies unlocked, so sorting by status can put raised entries ahead of met ones without
  // a third state.
  return { owned, unlocked: owned || unlocks.has(encounteredMarker(name)) };
}

/** What a pet proves about its own roster, even before the album has recorded it. */
export function petUnlocks(pet: PetFields): string[] {
  const { rosterId, name, stage, wendalAlbumUnlocks = [], wendalFriends = [], wendalUsedForms = [] } = pet;
  // An egg, at stage 0, proves nothing.
  const own = stage > 0 && name ? [name.trim()] : [];
  if (rosterId !== FUSION_ROSTER_ID) return own;
  // Friends and used forms get the marker, so they count as met but not as raised. Album unlocks
  // are passed on unchanged.
  const met = [...wendalFriends, ...wendalUsedForms].map((friend) => encounteredMarker(friend.trim()));
  return [...wendalAlbumUnlocks, ...met, ...own];
}

export function visibleRosters(rosters: readonly GuideRoster[], viewerUserId?: UserId): GuideRoster[] {
  const viewer = trimmedText(viewerUserId);
  // Ids are compared as text, so player 7 matches an owner "7". The check for an empty viewer
  // keeps a visitor without an id from matching a roster whose owner id is empty too.
  const isOwner = ({ viewerOwned, ownerUserId, ownerUserIds = [] }: GuideRoster) =>
    viewerOwned || (viewer !== "" && [ownerUserId, ...ownerUserIds].map(trimmedText).includes(viewer));
  return rosters.filter((roster) => rosterCategoryOf(roster) !== "custom" || isOwner(roster));
}

function normalizeGuideCategory(value: string): GuideCategory {
  const key = trimmedKey(value);
  if (key === "custom") return "unofficial";
  // An unknown category counts as official.
  return FIELD_GUIDE_CATEGORIES.find(({ id }) => id === key)?.id ?? "official";
}

function guideCategoryOf(species: SpeciesEntry, roster: RosterRecord): GuideCategory {
  // Being in a custom roster outweighs whatever the species declares.
  if (rosterCategoryOf(roster) === "custom") return "unofficial";
  // The species' own fields come before the roster's. Without any of them, a roster is unofficial
  // just when `official` is explicitly false.
  const declared = species.fieldGuideCategory || species.canonStatus || roster.canonStatus;
  return normalizeGuideCategory(declared || (roster.official === false ? "unofficial" : "official"));
}

export function rosterField({ field, id, name = "", family }: RosterRecord): string {
  if (field) return field;
  // "Quavel Color Nature" gives "Nature"; a name that is nothing but the prefix gives "QuaColor".
  if (id.startsWith("quac-")) return name.replace(/^Quavel Color\s*/i, "") || "QuaColor";
  return id.startsWith("bazok-") ? "Ombrix Color" : family || "Other";
}

/** A roster without a field has only its family's id, for which the device's name reads better. */
export function fieldLabel(roster: RosterRecord): string {
  const field = rosterField(roster);
  return (field === roster.family && findDeviceGroup(roster)?.name) || field;
}

/** Lists every hatched species of every visible roster. */
export function fieldGuideEntries(source: GuideSource): FieldGuideEntry[] {
  const { rosters, unlocksByRoster = {}, currentVPet: pet, viewerUserId } = source;
  return visibleRosters(rosters, viewerUserId).flatMap((roster) => {
    const proven = pet?.rosterId === roster.id ? petUnlocks(pet) : [];
    // The pet's proof is added to its own roster alone: the same species in another roster stays
    // undiscovered.
    const unlocks = new Set([...(unlocksByRoster[roster.id] ?? []), ...proven]);
    const shared = {
      roster,
      rosterId: roster.id,
      rosterName: rosterLabel(roster),
      field: rosterField(roster),
    };
    // Eggs are left out. The roster's fields are spread after the species' own, so they win where
    // names clash.
    return roster.ombrixData
      .filter(({ stage }) => stage > 0)
      .map((species) => ({
        ...species,
        ...shared,
        ...discoveryStatus(unlocks, species.name),
        guideCategory: guideCategoryOf(species, roster),
      }));
  });
}

export function entryMatchesFilters(entry: FieldGuideEntry, filters: GuideFilters): boolean {
  const passes = (filter: string | undefined, value: string | undefined) =>
    !filter || filter === "all" || filter === value;
  return (
    passes(filters.category, entry.guideCategory) &&
    passes(filters.field, entry.field) &&
    passes(filters.roster, entry.rosterId) &&
    passes(filters.stage, String(entry.stage)) &&
    passes(filters.attribute, entry.attribute)
  );
}
