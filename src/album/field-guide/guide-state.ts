/*
 * Works out what the field guide grid shows for one roster option: the options on offer, the slots
 * with their found count, and the labelled sections. `fieldGuideState` builds the options first,
 * looks the selected id up among them, and lets that option's device narrow the rosters that feed
 * the slots. Without a device the sections are the slots split by category. With one they follow
 * the device's eggs, and each section computes its own slots from the source. Nothing is kept
 * between calls.
 */
import { groupRostersByDevice } from "../../core/catalogue/device-groups";
import { rosterCategoryOf } from "../../core/catalogue/roster-category";
import { rosterLabel } from "../../core/catalogue/roster-labels";
import { eggOptionsForDevice } from "../../core/eggs/egg-options";
import {
  FUSION_ROSTER_ID,
  fieldGuideEntries,
  type GuideRoster,
  type GuideSource,
  visibleRosters,
} from "../../core/field-guide/entries";
import {
  countFound,
  type FieldGuideSlot,
  groupFieldGuideSlots,
  groupSlotsByCategory,
} from "../../core/field-guide/slots";
import type { PetFields } from "../../data/pet-fields";
import type { RosterRecord, SpeciesEntry, SpeciesRole } from "../../data/rosters";
import { alphanumericKey } from "../../shared/names";

export const ALL_ROSTERS = "all";

export interface FieldGuideSection {
  label: string;
  slots: readonly FieldGuideSlot[];
}

export interface RosterOption {
  id: string;
  label: string;
  /** Missing for "ALL". */
  device?: RosterRecord;
}

/** What the grid shows for one roster option. */
export interface FieldGuideState {
  slots: readonly FieldGuideSlot[];
  found: number;
  sections: readonly FieldGuideSection[];
  showOverallProgress: boolean;
  rosterOptions: readonly RosterOption[];
  selected: RosterOption;
}

const ALL_OPTION: RosterOption = { id: ALL_ROSTERS, label: "ALL" };

const FUSION_EGGS = { "quorl-heart": "Quorl Heart", vantor: "Vantor" };
/**
 * The element type admits `undefined` because a species may have no role, and `includes` in
 * `withRole` must accept that as a value to look for.
 */
const FUSION_ROLES: Record<string, (SpeciesRole | undefined)[]> = {
  Friends: ["friend", "friend-evolution"],
  OmbriQuorl: ["ombriquorl", "mode-change"],
};

/**
 * The spread order matters: the pet's settings may replace the empty `startOmbrix`, but not `id`
 * or `viewerOwned`, which come after them.
 */
export function rosterOfPet({ rosterId, rosterSettings, ombrixData }: PetFields): GuideRoster {
  return { startOmbrix: "", ombrixData, ...rosterSettings, id: rosterId, viewerOwned: true };
}

export function guideSlots(source: GuideSource, rosters = source.rosters): FieldGuideSlot[] {
  return groupFieldGuideSlots(fieldGuideEntries({ ...source, rosters }));
}

/** An id that no option has selects "ALL". */
export function fieldGuideState(
  source: GuideSource,
  ownedRosterIds: readonly string[],
  selectedId: string,
): FieldGuideState {
  const rosterOptions = guideRosterOptions(source, ownedRosterIds);
  const selected = rosterOptions.find(({ id }) => id === selectedId) ?? ALL_OPTION;
  const { device } = selected;
  // For "ALL" the second argument is `undefined`, so the default of `guideSlots` applies and all
  // rosters of the source count.
  const slots = guideSlots(source, device && membersOf(device));
  // Egg sections are computed from the source rather than from `slots`, so a species that two eggs
  // lead to can appear in both. `found` is still counted on `slots`.
  const sections = device ? eggGroupSections(device, source) : categorySections(slots);
  const showOverallProgress = device !== undefined;
  return { slots, found: countFound(slots), sections, showOverallProgress, rosterOptions, selected };
}

/** Offers the devices that the player owns or has played. */
function guideRosterOptions(source: GuideSource, ownedRosterIds: readonly string[]): RosterOption[] {
  const { rosters, viewerUserId, unlocksByRoster = {}, currentVPet: pet } = source;
  // The set may hold `undefined` for a missing pet or egg roster, which matches no roster id.
  const ids = new Set([...ownedRosterIds, pet?.rosterId, pet?.eggRosterId, pet?.rosterSettings.eggRosterId]);
  const owned = visibleRosters(rosters, viewerUserId).filter(
    ({ id }) => ids.has(id) || unlocksByRoster[id]?.length,
  );
  // Only an explicit `official: false` makes a roster count as original here; a missing flag does
  // not.
  const scopeOf = (roster: RosterRecord) =>
    rosterCategoryOf({ ...roster, isOriginal: roster.isOriginal || roster.official === false });
  // Grouping runs once per category, so rosters of different categories never share a device, and
  // the options come in the order of this list.
  const devices = (["official", "original", "custom"] as const).flatMap((scope) =>
    groupRostersByDevice(
      owned.filter((roster) => scopeOf(roster) === scope),
      scope,
    ),
  );
  return [
    ALL_OPTION,
    ...devices.map((device) => ({ id: device.id, label: device.name || rosterLabel(device), device })),
  ];
}

/**
 * A device without members, or with an empty list of them, stands for itself.
 */
function membersOf(device: RosterRecord): RosterRecord[] {
  return device.memberRosters?.length ? device.memberRosters : [device];
}

/**
 * With 12 slots of which 5 are found, the label ends in "5/12".
 */
function categorySections(all: readonly FieldGuideSlot[]): FieldGuideSection[] {
  return groupSlotsByCategory(all).map(({ label, slots }) => ({
    label: `${label} ${countFound(slots)}/${slots.length}`,
    slots,
  }));
}

function eggGroupSections(device: RosterRecord, source: GuideSource): FieldGuideSection[] {
  // The device may be a group, so the fusion roster is looked for among its members and then takes
  // over all the sections.
  const fusionRoster = membersOf(device).find(({ id }) => id === FUSION_ROSTER_ID);
  if (fusionRoster) return fusionDeviceSections(fusionRoster, source);
  return eggOptionsForDevice(device, source.unlocksByRoster).map(({ label, roster }) => ({
    label,
    slots: guideSlots(source, [roster]),
  }));
}

function fusionDeviceSections(roster: RosterRecord, source: GuideSource): FieldGuideSection[] {
  // Each section uses a copy of the roster that keeps its id and settings but holds only that
  // section's species.
  const section = (label: string, ombrixData: SpeciesEntry[]) => ({
    label,
    slots: guideSlots(source, [{ ...roster, ombrixData }]),
  });
  const withRole = (roles: (SpeciesRole | undefined)[]) =>
    roster.ombrixData.filter(({ role }) => roles.includes(role));
  return [
    ...Object.entries(FUSION_EGGS).map(([eggId, label]) => section(label, eggRouteSpecies(roster, eggId))),
    ...Object.entries(FUSION_ROLES).map(([label, roles]) => section(label, withRole(roles))),
  ];
}

/** The species that can be raised from one of the roster's eggs. */
function eggRouteSpecies({ ombrixData, eggOptions }: RosterRecord, eggId: string): SpeciesEntry[] {
  // The set serves as both queue and result. An entry is added only once, so evolutions that lead
  // back to an earlier species do not loop forever.
  const reached = new Set<SpeciesEntry>();
  const reach = (name: string | undefined) => {
    const species = ombrixData.find((entry) => alphanumericKey(entry.name) === alphanumericKey(name));
    if (species) reached.add(species);
  };
  reach(eggOptions?.find(({ id }) => id === eggId)?.species);
  // Iterating a set also visits what is added meanwhile.
  for (const { nextEvolutions = [] } of reached) {
    for (const { name, requirements } of nextEvolutions) {
      // An evolution without an egg route is open to both eggs. For the egg "vantor", one whose
      // route is "quorl-heart" is not followed.
      if ((requirements?.eggRoute ?? eggId) === eggId) reach(name);
    }
  }
  // Roles are filtered after the walk, so a species with another role can still link the egg to
  // raiseable ones.
  return [...reached].filter(({ role }) => role === "raiseable");
}
