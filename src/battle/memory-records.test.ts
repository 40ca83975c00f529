/*
 * Checks that stored memories are cleaned, completed and deduplicated.
 */
import { expect, it } from "vitest";
import { normalizeMemoryRecords } from "./memory-records";

it("keeps the first valid memory of each id and fills it in from its snapshot", () => {
  const battleSnapshot = { name: "Oracan", rosterId: "vale", stage: 5, power: 90 };
  // The second m1 is a duplicate, m2 has its own stage of 2 despite the snapshot's 5, m3 lacks a
  // roster id and m4 has a list as snapshot. The name and stage of m5 override those in its
  // snapshot.
  const memories = normalizeMemoryRecords([
    { id: "m1", battleSnapshot },
    { id: "m1", name: "Slouch", battleSnapshot },
    { id: "m2", stage: 2, battleSnapshot },
    { id: "m3", battleSnapshot: { ...battleSnapshot, rosterId: "" } },
    { id: "m4", battleSnapshot: [battleSnapshot] },
    { id: "m5", name: "Slouch", stage: 4, battleSnapshot },
    null,
  ]);
  expect(memories).toMatchObject([
    { id: "m1", version: 1, name: "Oracan", rosterId: "vale", stage: 5, battleSnapshot, recordedAt: "" },
    { id: "m5", name: "Slouch", stage: 4, battleSnapshot: { name: "Slouch", stage: 4, power: 90 } },
  ]);
  expect(normalizeMemoryRecords("none")).toEqual([]);
});
