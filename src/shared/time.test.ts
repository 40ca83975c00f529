/*
 * Covers the two halves of the time helpers: reading an instant as local date and time in a given
 * zone, and arithmetic on minutes of the day. The second half works with plain numbers, so
 * midnight has to be handled by wrapping.
 */
import { describe, expect, it } from "vitest";
import {
  clockTimeToMinute,
  crossedMinute,
  hoursMinutes,
  hoursMinutesSeconds,
  localDayKey,
  localTime,
  minuteOfDay,
} from "./time";

describe("local time", () => {
  // Numeric offsets count minutes behind UTC, so 300 turns 02:05 into 21:05 of the day before. The
  // New York rows are one minute apart but straddle the start of daylight saving time, so 01:59 is
  // followed by 03:00.
  it.each([
    { zone: 0, at: "2024-03-01T02:05:06.500Z", dayKey: "2024-03-01", hour: 2, minute: 5 },
    { zone: 300, at: "2024-03-01T02:05:06.500Z", dayKey: "2024-02-29", hour: 21, minute: 5 },
    { zone: "UTC", at: "2024-03-01T00:00:00Z", dayKey: "2024-03-01", hour: 0, minute: 0 },
    { zone: "Asia/Kolkata", at: "2023-12-31T18:30:00Z", dayKey: "2024-01-01", hour: 0, minute: 0 },
    { zone: "America/New_York", at: "2024-03-10T06:59:00Z", dayKey: "2024-03-10", hour: 1, minute: 59 },
    { zone: "America/New_York", at: "2024-03-10T07:00:00Z", dayKey: "2024-03-10", hour: 3, minute: 0 },
  ])("reads $at in zone $zone", ({ zone, at, dayKey, hour, minute }) => {
    expect(localTime(Date.parse(at), zone)).toMatchObject({ dayKey, hour, minute });
  });

  it("defaults to the device's zone", () => {
    // Built from local fields, so the expected values do not depend on the zone of the machine
    // running the test.
    const evening = new Date(2024, 0, 9, 23, 30, 15, 250);
    expect(localDayKey(evening.getTime())).toBe("2024-01-09");
    expect(localTime(evening.getTime())).toMatchObject({ hour: 23, minute: 30 });
  });
});

describe("clock minutes", () => {
  // The interval leaves out `from` and includes `to`, so consecutive checks count a minute once.
  // From 23:58 to 00:02 is 1438 to 2, where a target of 1 passes because it is at most 2.
  it.each([
    { target: "13:12", from: "13:10", to: "13:14", crossed: true },
    { target: "13:14", from: "13:10", to: "13:14", crossed: true },
    { target: "13:10", from: "13:10", to: "13:14", crossed: false },
    { target: "00:01", from: "23:58", to: "00:02", crossed: true },
    { target: "23:57", from: "23:58", to: "00:02", crossed: false },
    { target: "13:10", from: "13:10", to: "13:10", crossed: false },
  ])("from $from to $to passes $target: $crossed", ({ target, from, to, crossed }) => {
    expect(crossedMinute(clockTimeToMinute(target), clockTimeToMinute(from), clockTimeToMinute(to))).toBe(
      crossed,
    );
  });

  it("wraps seconds into a day and clamps a parsed time to it", () => {
    expect([minuteOfDay(86_399), minuteOfDay(86_400), minuteOfDay(-1)]).toEqual([1439, 0, 1439]);
    // "25:00" is 1500 minutes, clamped to 1439, not wrapped to 01:00.
    expect([clockTimeToMinute("25:00"), clockTimeToMinute(undefined), clockTimeToMinute("soon")]).toEqual([
      1439, 0, 0,
    ]);
  });

  it("formats durations with two digits per field", () => {
    expect([hoursMinutes(2), hoursMinutes(240)]).toEqual(["00:02", "04:00"]);
    expect([hoursMinutesSeconds(59), hoursMinutesSeconds(90_061)]).toEqual(["00:00:59", "25:01:01"]);
  });
});
