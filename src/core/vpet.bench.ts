/*
 * Measures the two costs that grow with use: a single tick, which runs on every frame, and the
 * catch-up after a long absence. The tick is timed with and without evolution routes to examine.
 */
import { bench, describe } from "vitest";
import type { EvolutionRoute } from "../data/rosters";
import { liveTimeAway } from "./care/time-away";
import { catchUpSleepOffline } from "./sleep/sleep-recovery";
import { TEST_NOON, TEST_SPECIES, testPet } from "./testing";

const FRAME = 1 / 30;

/** Comparable in number and complexity to the routes of a large roster. */
const CLOSED_ROUTES: EvolutionRoute[] = ["Gallowan", "Fenwick", "Slouch", "Duomane"].flatMap((name) => [
  { name, requirements: { clearArea: 9, careMistakes: [0, 3], trainingCount: [16, 999], effort: [2, 4] } },
  { name, requirements: { befriend: "Oracan", anyOf: [{ battles: [9, 999] }, { overfeedCount: [3, 999] }] } },
]);

describe("a tick", () => {
  const awake = testPet("Brindle");
  bench("of an awake pet", () => {
    awake.update(FRAME);
  });

  const ombrixData = TEST_SPECIES.map((species) => ({ ...species, nextEvolutions: CLOSED_ROUTES }));
  // The evolved time lies far beyond the six hours this species needs, so the routes are due for
  // checking on each tick.
  const waiting = testPet("Brindle", { roster: { ombrixData }, state: { evolvedTime: 1e6 } });
  bench("of a pet waiting to evolve", () => {
    waiting.update(FRAME);
  });
});

const YEAR_MS = 365 * 24 * 3600 * 1000;

describe("offline catch-up", () => {
  bench("of all vitals, after a year", () => {
    // A new pet is built for each run, because catching up changes it; the time therefore includes
    // construction.
    liveTimeAway(testPet("Brindle"), TEST_NOON - YEAR_MS, TEST_NOON);
  });

  const lonely = testPet("Brindle");
  bench("after ten years", () => {
    // This pet is reused, so its energy is emptied again to give each run the same recovery to
    // work out.
    lonely.energy = 0;
    catchUpSleepOffline(lonely, TEST_NOON - 10 * YEAR_MS, TEST_NOON);
  });
});
