import { trimmedKey } from "../shared/names";

/** A line includes its versions: "quac" and "quac-v2" both belong to the line "quac". */
export function isOfDeviceLine(device: string | null | undefined, line: string): boolean {
  const key = trimmedKey(device);
  return key === line || key.startsWith(`${line}-`);
}

interface DeviceOwner {
  rosterSettings?: { deviceType?: string; family?: string } | null;
  rosterId?: string | null;
}

/** The roster's device type, falling back to the roster id. */
export function deviceOf({ rosterSettings, rosterId }: DeviceOwner): string {
  return rosterSettings?.deviceType || rosterId || "";
}

/** The line that rolls a random value each day. */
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

/** The lines whose event battles the page fights by itself. */
export function fightsEventsOnPage(pet: DeviceOwner): boolean {
  return isDailyRollEdition(pet) || isCrossoverDevicePet(pet);
}

/** The line whose pets fuse, and which has two eggs. */
export function isFusionDevicePet(pet: DeviceOwner): boolean {
  return isOfDeviceLine(deviceOf(pet), "wendal");
}

/** The colour line goes by several names. */
export function isColourLinePet({ rosterSettings, rosterId }: DeviceOwner): boolean {
  const key = trimmedKey(rosterSettings?.deviceType || rosterSettings?.family || rosterId);
  return isOfDeviceLine(key, "quac") || key.includes("quavel");
}
