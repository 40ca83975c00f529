import { bench, describe } from "vitest";
import type { EvolutionRoute } from "../data/rosters";
import { TEST_SPECIES, testPet } from "./testing";

const FRAME = 1 / 30;

/** As many and as demanding as the routes of a large roster. */
const CLOSED_ROUTES: EvolutionRoute[] = ["Gallowan", "Fenwick", "Slouch", "Duomane"].flatMap((name) => [
  { name, requirements: { clearArea: 9, careMistakes: [0, 3], trainingCount: [16, 999], effort: [2, 4] } },
  { name, requirements: { befriend: "Oracan", anyOf: [{ battles: [9, 999] }, { overfeedCount: [3, 999] }] } },
]);

describe("a tick", () => {
  const awake = testPet("Brindle");
  bench("of a creature awake", () => {
    awake.update(FRAME);
  });

  const ombrixData = TEST_SPECIES.map((species) => ({ ...species, nextEvolutions: CLOSED_ROUTES }));
  const waiting = testPet("Brindle", { roster: { ombrixData }, state: { evolvedTime: 1e6 } });
  bench("of a creature that waits for its evolution", () => {
    waiting.update(FRAME);
  });
});
