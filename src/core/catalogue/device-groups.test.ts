/*
 * Checks the labels made for rosters and cards, the matching of a roster to its device group, and
 * the order in which icon paths are chosen. The group cases run against the real group table
 * instead of a mock, so a change to a group's id, lines or icon can break expectations here. The
 * tests share no mutable state.
 */
import { describe, expect, test } from "vitest";
import type { RosterRecord } from "../../data/rosters";
import { findDeviceGroup, groupRostersByDevice, rosterIconPath } from "./device-groups";
import { rosterLabel, shortRosterName } from "./roster-labels";

/**
 * The changes are spread last, so a case can replace even the default egg. One egg per roster
 * makes merged lists easy to count.
 */
const roster = (id: string, changes: Partial<RosterRecord> = {}): RosterRecord => ({
  id,
  startOmbrix: `${id} egg`,
  ombrixData: [{ name: `${id} egg`, stage: 0 }],
  ...changes,
});

describe("roster labels", () => {
  test.each([
    ["bazok-v03", "Version 3"],
    [{ id: "bazok-v3", name: "Something" }, "Version 3"],
    [{ id: "qua20-k" }, "K"],
    [{}, "Roster"],
    [{ id: "mine", name: "Ombrix  Color Ver. 2" }, "Version 2"],
    [{ id: "mine", name: "ombrix 20th Mossy" }, "Mossy"],
  ])("%j is labelled %s", (named, label) => {
    expect(rosterLabel(named)).toBe(label);
  });

  test("cards abbreviate the device line", () => {
    expect(shortRosterName("QUAVEL  COLOR KORDETH")).toBe("QuaC Kordeth");
    expect(shortRosterName("Ombrix Color Ver. 4")).toBe("BAZOK Ver. 4");
  });
});

describe("device groups", () => {
  test("a roster belongs to its explicit device group, or else to that of its device line", () => {
    expect(findDeviceGroup({ id: "bazok-v2" })?.id).toBe("ombrix");
    expect(findDeviceGroup({ id: "bazokish" })).toBeNull();
    // An unknown explicit group gives null although the id alone would match, so an explicit name
    // is final and never falls back to the device line.
    expect(findDeviceGroup({ id: "bazok-v2", deviceGroup: "unheard-of" })).toBeNull();
    expect(findDeviceGroup({ id: "mine", deviceGroup: " Quavel " })?.id).toBe("quavel");
  });

  test("replace their member rosters in a list", () => {
    const ids = ["bazok-v1", "quac-kdt", "alien-crossover", "bazok-v2"];
    const [ombrix, quavel, alone] = groupRostersByDevice(
      ids.map((id) => roster(id)),
      "custom",
    );
    expect(ombrix).toMatchObject({ id: "device:custom:ombrix", description: "CUSTOM EGG ROUTES" });
    expect(ombrix?.memberRosters?.map(({ id }) => id)).toEqual(["bazok-v1", "bazok-v2"]);
    // Two members with one egg each: the group holds the eggs of both, not just those of the
    // first.
    expect(ombrix?.ombrixData).toHaveLength(2);
    expect([quavel?.deviceId, alone?.id]).toEqual(["quavel", "alien-crossover"]);
  });

  test("the device icon takes precedence over the roster icon", () => {
    const own = { icon: "symbol.png", assetsPath: "assets/rosters/original/mine/" };
    expect(rosterIconPath(roster("mine", own))).toBe("rosters/original/mine/symbol.png");
    // The roster has an icon of its own here, yet the icon of its device group wins.
    expect(rosterIconPath(roster("bazok-v1", own))).toBe("devices/ombrix.png");
    expect(rosterIconPath(roster("mine", { ...own, deviceIcon: "/devices/x.png" }))).toBe("devices/x.png");
  });
});
