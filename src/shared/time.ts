import { clamp, wrapIndex } from "./numbers";

export const MINUTE_MS = 60_000;
export const DAY_MINUTES = 1440;
export const DAY_SECONDS = 86_400;

/**
 * An IANA zone name ("America/Bogota"), an offset in minutes as `Date.getTimezoneOffset` returns it, or absent
 * for the device's zone.
 */
export type LocalZone = string | number | null | undefined;

export interface LocalTime {
  /** The calendar date, "YYYY-MM-DD". */
  dayKey: string;
  hour: number;
  minute: number;
}

export function localTime(epochMs: number, zone?: LocalZone): LocalTime {
  // After shifting by the offset, the UTC fields hold the local date and time.
  const shifted = new Date(epochMs - minutesBehindUtc(epochMs, zone) * MINUTE_MS);
  return {
    dayKey: shifted.toISOString().slice(0, 10),
    hour: shifted.getUTCHours(),
    minute: shifted.getUTCMinutes(),
  };
}

export function localDayKey(epochMs: number, zone?: LocalZone): string {
  return localTime(epochMs, zone).dayKey;
}

/** Converts seconds since midnight to a minute of the day, wrapping to 0-1439. */
export function minuteOfDay(seconds: number): number {
  return wrapIndex(Math.floor(seconds / 60), DAY_MINUTES);
}

/** Whether `target` lies after `previous` and at or before `current`, wrapping at midnight. */
export function crossedMinute(target: number, previous: number, current: number): boolean {
  if (previous <= current) return target > previous && target <= current;
  return target > previous || target <= current;
}

/** Parses "13:12" to a minute of the day; a missing or invalid time is midnight. */
export function clockTimeToMinute(text: string | undefined): number {
  const [hours = 0, minutes = 0] = (text ?? "").split(":").map((part) => Number(part) || 0);
  return clamp(hours * 60 + minutes, 0, DAY_MINUTES - 1);
}

/** Formats minutes as "HH:MM"; hours do not wrap at 24. */
export function hoursMinutes(minutes: number): string {
  return `${twoDigits(Math.floor(minutes / 60))}:${twoDigits(minutes % 60)}`;
}

/** Formats seconds as "HH:MM:SS"; hours do not wrap at 24. */
export function hoursMinutesSeconds(seconds: number): string {
  return `${hoursMinutes(Math.floor(seconds / 60))}:${twoDigits(seconds % 60)}`;
}

function twoDigits(value: number): string {
  return String(value).padStart(2, "0");
}

function minutesBehindUtc(epochMs: number, zone: LocalZone): number {
  if (typeof zone === "number") return zone;
  if (!zone) return new Date(epochMs).getTimezoneOffset();
  // The formatted zone name is "GMT-05:00", or just "GMT".
  const name = zoneFormat(zone)
    .formatToParts(epochMs)
    .find((part) => part.type === "timeZoneName")?.value;
  const [, sign, hours, minutes] = /([+-])(\d\d):(\d\d)/.exec(name ?? "") ?? [];
  const distance = Number(hours ?? 0) * 60 + Number(minutes ?? 0);
  return sign === "+" ? -distance : distance;
}

const zoneFormats = new Map<string, Intl.DateTimeFormat>();

/** Cached: building a formatter is slow, and event conditions read the date often. */
function zoneFormat(zone: string): Intl.DateTimeFormat {
  let format = zoneFormats.get(zone);
  if (!format) {
    format = new Intl.DateTimeFormat("en-US", { timeZone: zone, timeZoneName: "longOffset" });
    zoneFormats.set(zone, format);
  }
  return format;
}
