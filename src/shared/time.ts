import { clamp, wrapIndex } from "./numbers";

export const MINUTE_MS = 60_000;
export const DAY_MINUTES = 1440;
export const DAY_SECONDS = 86_400;

/**
 * Whose clock is read: a zone by name ("America/Bogota"), the minutes UTC is ahead as
 * `Date.getTimezoneOffset` reports them, or the device's own when absent.
 */
export type LocalZone = string | number | null | undefined;

export interface LocalTime {
  /** The calendar date, "YYYY-MM-DD". */
  dayKey: string;
  hour: number;
  minute: number;
  /** Seconds since midnight on the clock's face, with their fraction. */
  secondsOfDay: number;
}

export function localTime(epochMs: number, zone?: LocalZone): LocalTime {
  // Shifted by its offset, a moment shows its local date and time in the UTC fields.
  const shifted = new Date(epochMs - minutesBehindUtc(epochMs, zone) * MINUTE_MS);
  const hour = shifted.getUTCHours();
  const minute = shifted.getUTCMinutes();
  const seconds = shifted.getUTCSeconds() + shifted.getUTCMilliseconds() / 1000;
  return {
    dayKey: shifted.toISOString().slice(0, 10),
    hour,
    minute,
    secondsOfDay: hour * 3600 + minute * 60 + seconds,
  };
}

export function localDayKey(epochMs: number, zone?: LocalZone): string {
  return localTime(epochMs, zone).dayKey;
}

/** The minute a clock shows after so many seconds, 0 to 1439. */
export function minuteOfDay(seconds: number): number {
  return wrapIndex(Math.floor(seconds / 60), DAY_MINUTES);
}

/** Whether a clock that went from one minute of the day to another reached or passed `target`, also over midnight. */
export function crossedMinute(target: number, previous: number, current: number): boolean {
  if (previous <= current) return target > previous && target <= current;
  return target > previous || target <= current;
}

/** "13:12" as a minute of the day; a missing or unreadable time is midnight. */
export function parseClockTime(text: string | undefined): number {
  const [hours = 0, minutes = 0] = (text ?? "").split(":").map((part) => Number(part) || 0);
  return clamp(hours * 60 + minutes, 0, DAY_MINUTES - 1);
}

/** Minutes as "HH:MM"; the hours go on past 24. */
export function hoursMinutes(minutes: number): string {
  return `${twoFigures(Math.floor(minutes / 60))}:${twoFigures(minutes % 60)}`;
}

/** Seconds as "HH:MM:SS"; the hours go on past 24. */
export function hoursMinutesSeconds(seconds: number): string {
  return `${hoursMinutes(Math.floor(seconds / 60))}:${twoFigures(seconds % 60)}`;
}

function twoFigures(value: number): string {
  return String(value).padStart(2, "0");
}

function minutesBehindUtc(epochMs: number, zone: LocalZone): number {
  if (typeof zone === "number") return zone;
  if (!zone) return new Date(epochMs).getTimezoneOffset();
  // The zone's name then reads "GMT-05:00", or just "GMT".
  const name = zoneFormat(zone)
    .formatToParts(epochMs)
    .find((part) => part.type === "timeZoneName")?.value;
  const [, sign, hours, minutes] = /([+-])(\d\d):(\d\d)/.exec(name ?? "") ?? [];
  const distance = Number(hours ?? 0) * 60 + Number(minutes ?? 0);
  return sign === "+" ? -distance : distance;
}

const zoneFormats = new Map<string, Intl.DateTimeFormat>();

/** Building a format is slow, and event conditions ask for the date often. */
function zoneFormat(zone: string): Intl.DateTimeFormat {
  let format = zoneFormats.get(zone);
  if (!format) {
    format = new Intl.DateTimeFormat("en-US", { timeZone: zone, timeZoneName: "longOffset" });
    zoneFormats.set(zone, format);
  }
  return format;
}
