import type { RosterRecord } from "../../data/rosters";
import { withoutLeadingSlashes } from "../../shared/addresses";
import { isOfDeviceLine } from "../../shared/device-lines";
import { trimmedKey } from "../../shared/names";
import { defaultAssetsPath, folderInAssets } from "./roster-assets";

/** The editions of one device line, which are offered together: their eggs are the eggs of one device. */
export interface DeviceGroup {
  id: string;
  name: string;
  /** Below the asset folder, like every icon here. */
  icon: string;
  description: string;
  /** Device types and the beginnings of roster ids. */
  lines: readonly string[];
}

/** In the order of every list. */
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

const ORIGINAL_ROSTER_ICONS: ReadonlyMap<string, string> = new Map([
  ["alien-crossover", "rosters/original/alien-crossover/symbol.png"],
  ["vaddorin", "rosters/original/vaddorin/device-icon.png"],
]);

export type DeviceScope = "official" | "original" | "custom";

/** What is read of a roster; a record may hold no more than an id. */
type DeviceMember = Partial<RosterRecord> & { targetDeviceId?: string; hostDeviceId?: string };

function group(id: string, name: string, icon: string, description: string, lines: string[]): DeviceGroup {
  return { id, name, icon: `devices/${icon}.png`, description, lines };
}

/** The device that a roster belongs to: the one it names, else that of its line. */
export function findDeviceGroup(roster: DeviceMember): DeviceGroup | null {
  const named = trimmedKey(roster.deviceGroup || roster.targetDeviceId || roster.hostDeviceId);
  const isOwn = named
    ? ({ id }: DeviceGroup) => id === named
    : ({ lines }: DeviceGroup) => matchesDeviceFamily(roster, lines);
  return DEVICE_GROUPS.find(isOwn) ?? null;
}

function matchesDeviceFamily({ deviceType, family, id }: DeviceMember, lines: readonly string[]): boolean {
  const device = trimmedKey(deviceType || family);
  return lines.some((line) => device === line || isOfDeviceLine(id, line));
}

/** The icon of a roster: that of its device, else its own; empty for none. */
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

export function deviceIconForRosterId(rosterId: string): string {
  const id = trimmedKey(rosterId);
  return findDeviceGroup({ id })?.icon ?? ORIGINAL_ROSTER_ICONS.get(id) ?? "";
}

function rosterRelativeIcon({ id, assetsPath }: DeviceMember, icon: string): string {
  if (/^(?:devices|rosters|common)\//.test(icon)) return icon;
  return folderInAssets(assetsPath || defaultAssetsPath(trimmedKey(id))) + icon;
}

/** Puts one entry for each device in place of its rosters; the rosters of no device follow. */
export function groupRostersByDevice(
  rosters: readonly RosterRecord[],
  scope: DeviceScope = "official",
): RosterRecord[] {
  const devices = new Map(rosters.map((roster) => [roster, findDeviceGroup(roster)]));
  const groups = DEVICE_GROUPS.flatMap((device) => {
    const members = rosters.filter((roster) => devices.get(roster) === device);
    const [first] = members;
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
  const words = members.flatMap((member) => [
    member.id,
    member.name,
    member.description,
    member.deviceType,
    member.family,
    member.startOmbrix,
  ]);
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
