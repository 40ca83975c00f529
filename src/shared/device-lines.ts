import { trimmedKey } from "./names";

/** Devices of one line share its rules: "quac" and "quac-v2" both are of the line "quac". */
export function isOfDeviceLine(device: string | null | undefined, line: string): boolean {
  const key = trimmedKey(device);
  return key === line || key.startsWith(`${line}-`);
}

interface DeviceOwner {
  rosterSettings?: { deviceType?: string; family?: string } | null;
  rosterId?: string | null;
}

/** The device a creature lives in: its roster names it, or is named after it. */
export function deviceOf({ rosterSettings, rosterId }: DeviceOwner): string {
  return rosterSettings?.deviceType || rosterId || "";
}

/** The line that rolls a value a day. */
export function isDailyRollEdition(pet: DeviceOwner): boolean {
  return isOfDeviceLine(deviceOf(pet), "gilov");
}

/** The lines with a level, experience and species to unlock. */
export function usesDailyRollFields(pet: DeviceOwner): boolean {
  return isDailyRollEdition(pet) || isOfDeviceLine(deviceOf(pet), "quaz");
}

/** "zurg" is the older id of the line. */
export function isCrossoverDevicePet(pet: DeviceOwner): boolean {
  return isOfDeviceLine(deviceOf(pet), "zurgo") || trimmedKey(deviceOf(pet)) === "zurg";
}

/** The line whose creatures fuse, and which has two eggs. */
export function isFusionDevicePet(pet: DeviceOwner): boolean {
  return isOfDeviceLine(deviceOf(pet), "wendal");
}

/** The colour line goes by several names. */
export function isColourLinePet({ rosterSettings, rosterId }: DeviceOwner): boolean {
  const key = trimmedKey(rosterSettings?.deviceType || rosterSettings?.family || rosterId);
  return isOfDeviceLine(key, "quac") || key.includes("quavel");
}
