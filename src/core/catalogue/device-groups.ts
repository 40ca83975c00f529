/*
 * Sorts rosters into a fixed table of device groups and picks their icons. A lookup first settles
 * which group a roster belongs to; the icon functions and the list grouping both build on that
 * answer. Grouping then replaces the members of a group with one synthetic roster record that
 * carries them along. The table is constant and the functions keep no other state, so results
 * depend only on the arguments.
 */
import { isOfDeviceLine } from "../../data/device-lines";
import type { RosterRecord } from "../../data/rosters";
import { trimmedKey } from "../../shared/names";
import { withoutLeadingSlashes } from "../../shared/urls";
import { defaultAssetsPath, folderInAssets } from "./roster-assets";

/** The editions of one device line. Lists show them as one entry, with each edition as an egg. */
export interface DeviceGroup {
  id: string;
  name: string;
  /** Relative to the assets folder. */
  icon: string;
  description: string;
  /** Device types and roster id prefixes. */
  lines: readonly string[];
}

/** In display order. */
const DEVICE_GROUPS: readonly DeviceGroup[] = [
  group("ombrix", "Ombrix", "ombrix", "BAZOK AND FANDU20 EGGS", ["bazok", "fandu20"]),
  group("quavel", "Quavel", "quavel", "QUAC AND QUA20 EGGS", ["quac", "qua20"]),
  group("quavel-z", "Quavel Z", "quavel-z", "BOLVANE THROUGH ZALMOR Z", ["quaz"]),
  group("xelcord", "Xelcord", "xelcord", "KDM EGG ROUTES", ["xckd"]),
  group("xelcord-zfx", "Xelcord ZFX", "xelcord-zfx", "ZFX MEMORY EGG ROUTES", ["xczf"]),
  group("wendal", "Ombrix Quorl Wars", "ombrix-quorl-wars", "QUORL HEART AND VANTOR", ["wendal"]),
  group("crossovers", "Crossovers", "crossovers", "CROSSOVER EGG ROUTES", ["zurgo"]),
  group("ombrix-x", "Ombrix X", "ombrix-x", "XA THROUGH XF EGG ROUTES", ["gilov"]),
];

/**
 * Keyed by the normalised roster id and consulted last, for rosters that have neither a group icon
 * nor one of their own.
 */
const ORIGINAL_ROSTER_ICONS: ReadonlyMap<string, string> = new Map([
  ["alien-crossover", "rosters/original/alien-crossover/symbol.png"],
  ["vaddorin", "rosters/original/vaddorin/device-icon.png"],
]);

/**
 * Becomes part of the id of a group entry, so the same device has different ids in different
 * scopes, such as "device:official:ombrix" and "device:custom:ombrix".
 */
export type DeviceScope = "official" | "original" | "custom";

/** The roster fields used for grouping; callers may pass just an id. */
type DeviceMember = Partial<RosterRecord> & { targetDeviceId?: string; hostDeviceId?: string };

/**
 * Must remain a function declaration: the table above calls it while the module loads, which works
 * only because declarations are hoisted.
 */
function group(id: string, name: string, icon: string, description: string, lines: string[]): DeviceGroup {
  return { id, name, icon: `devices/${icon}.png`, description, lines };
}

/** Returns the roster's explicit device group, or else the group of its device line. */
export function findDeviceGroup(roster: DeviceMember): DeviceGroup | null {
  // Uses || so that an empty string counts as missing and the next field is tried.
  const named = trimmedKey(roster.deviceGroup || roster.targetDeviceId || roster.hostDeviceId);
  // Once a name is given, only group ids are compared. A name that is not in the table therefore
  // yields null, even if the roster's id would fit a device line.
  const matches = named
    ? ({ id }: DeviceGroup) => id === named
    : ({ lines }: DeviceGroup) => matchesDeviceFamily(roster, lines);
  return DEVICE_GROUPS.find(matches) ?? null;
}

function matchesDeviceFamily({ deviceType, family, id }: DeviceMember, lines: readonly string[]): boolean {
  // The family counts only when the device type is empty.
  const device = trimmedKey(deviceType || family);
  // Either the device or the id is enough. With the line "bazok", a roster that has just the id
  // "bazok-v2" matches, while "bazokish" does not.
  return lines.some((line) => device === line || isOfDeviceLine(id, line));
}

/** Returns the device icon, falling back to the roster's own icon and then to "". */
export function rosterIconPath(roster: DeviceMember & { deviceIcon?: string }): string {
  const own = withoutLeadingSlashes((roster.icon ?? "").trim());
  return (
    withoutLeadingSlashes((roster.deviceIcon ?? "").trim()) ||
    findDeviceGroup(roster)?.icon ||
    (own && rosterRelativeIcon(roster, own)) ||
    ORIGINAL_ROSTER_ICONS.get(trimmedKey(roster.id)) ||
    ""
  );
}

/**
 * Works from the id alone, so explicit groups and icons set on a roster record play no part.
 * Unknown ids give "".
 */
export function deviceIconForRosterId(rosterId: string): string {
  const id = trimmedKey(rosterId);
  return findDeviceGroup({ id })?.icon ?? ORIGINAL_ROSTER_ICONS.get(id) ?? "";
}

function rosterRelativeIcon({ id, assetsPath }: DeviceMember, icon: string): string {
  // Such a path already starts at the assets folder, so prefixing the roster's folder would break
  // it.
  if (/^(?:devices|rosters|common)\//.test(icon)) return icon;
  return folderInAssets(assetsPath || defaultAssetsPath(trimmedKey(id))) + icon;
}

/** Collapses the rosters of each device into one entry; ungrouped rosters come last. */
export function groupRostersByDevice(
  rosters: readonly RosterRecord[],
  scope: DeviceScope = "official",
): RosterRecord[] {
  // Looks up each roster's group once. The keys are the record objects themselves, so the filters
  // below must use the same objects.
  const devices = new Map(rosters.map((roster) => [roster, findDeviceGroup(roster)]));
  const groups = DEVICE_GROUPS.flatMap((device) => {
    const members = rosters.filter((roster) => devices.get(roster) === device);
    const [first] = members;
    // A group without members adds nothing, which also guarantees that there is a first member to
    // copy.
    return first ? deviceGroupEntry(device, first, members, scope) : [];
  });
  return [...groups, ...rosters.filter((roster) => !devices.get(roster))];
}

function deviceGroupEntry(
  { id, name, icon, description }: DeviceGroup,
  first: RosterRecord,
  members: RosterRecord[],
  scope: DeviceScope,
): RosterRecord {
  // Gathers the words of every member, so that a text search can find the group by any of its
  // editions.
  const words = members.flatMap((member) => [
    member.id,
    member.name,
    member.description,
    member.deviceType,
    member.family,
    member.startOmbrix,
  ]);
  // The first member supplies the fields not set below, so the order of the input decides them. It
  // has to be spread first, or its own id and name would overwrite those of the group.
  return {
    ...first,
    id: `device:${scope}:${id}`,
    deviceId: id,
    name,
    shortName: name,
    deviceIcon: icon,
    description: scope === "custom" ? "CUSTOM EGG ROUTES" : description,
    isDeviceGroup: true,
    memberRosters: members,
    searchText: words.filter(Boolean).join(" "),
    ombrixData: members.flatMap(({ ombrixData }) => ombrixData),
  };
}
