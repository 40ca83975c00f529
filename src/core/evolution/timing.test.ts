/*
 * Checks how long a species takes to evolve, and how a saved waiting time is fitted to the current
 * one. All results are in seconds.
 */
import { describe, expect, it } from "vitest";
import { clampStoredTimeToEvolve, evolutionSecondsOf, needsEvolutionTimingMigration } from "./timing";

const HOUR = 3600;

// The species' timeToEvolve is in minutes: 99 gives 5,940 seconds at stage 6. At stage 3 the 400
// minutes would be 24,000 seconds, but 21,600 are expected.
it.each([
  { species: { name: "Egg", stage: 0 }, seconds: 5 },
  { species: { name: "Egg", stage: 0, evolutionSeconds: 30 }, seconds: 30 },
  { species: { name: "Child", stage: 3, timeToEvolve: 400 }, seconds: 6 * HOUR },
  { species: { name: "Last", stage: 6, timeToEvolve: 99 }, seconds: 99 * 60 },
])("$species.name at stage $species.stage takes $seconds s to evolve", ({ species, seconds }) => {
  expect(evolutionSecondsOf(species)).toBe(seconds);
});

describe("a saved time to evolve", () => {
  const fresh = { stage: 4, timeToEvolve: 12 * HOUR };

  it.each([
    {
      of: "an old save that waits too long",
      saved: 24 * HOUR,
      version: 3,
      stage: 4,
      old: true,
      seconds: 12 * HOUR,
    },
    {
      of: "an old save that waits less",
      saved: 5 * HOUR,
      version: 3,
      stage: 4,
      old: true,
      seconds: 5 * HOUR,
    },
    { of: "a current save", saved: 24 * HOUR, version: 4, stage: 4, old: false, seconds: 12 * HOUR },
    {
      of: "a last form that waits longer",
      saved: 24 * HOUR,
      version: 0,
      stage: 6,
      old: true,
      seconds: 12 * HOUR,
    },
    { of: "a last form that waits less", saved: HOUR, version: 0, stage: 6, old: false, seconds: HOUR },
    { of: "a save without a time", saved: null, version: 0, stage: 6, old: false, seconds: 12 * HOUR },
  ])("of $of", ({ saved, version, stage, old, seconds }) => {
    const stored = { timeToEvolve: saved, evolutionTimingVersion: version };
    // The row's stage is used only here; the clamp below gets stage 4 in each row.
    expect(needsEvolutionTimingMigration(stored, { ...fresh, stage })).toBe(old);
    // The shorter time wins whatever the version: 24 hours become 12, 5 hours stay, and a missing
    // time takes the fresh 12.
    expect(clampStoredTimeToEvolve(stored, fresh)).toBe(seconds);
  });
});
