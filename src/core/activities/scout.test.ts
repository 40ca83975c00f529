/*
 * Checks which species the scout activity offers, how its scene runs and pays out, and what
 * happens without candidates. The rosters above the tests mix official, unofficial, grown and
 * imageless species, so that each filter has something to reject.
 */
import { expect, it } from "vitest";
import type { RosterRecord, SpeciesEntry } from "../../data/rosters";
import { testPet, testRoster } from "../testing";
import { scoutCandidates, startScoutActivity } from "./scout";

const species = (name: string, stage: number, more: Partial<SpeciesEntry> = {}) => ({
  name,
  stage,
  asset: `${name}.png`,
  ...more,
});

const ROSTERS: RosterRecord[] = [
  testRoster({
    id: "official",
    official: true,
    ombrixData: [
      species("Élo", 1),
      species("Grown", 3),
      species("Bare", 1, { asset: "" }),
      species("Zib", 2),
    ],
    settings: { backgrounds: { day: "meadow.png" } },
  }),
  testRoster({
    id: "test-meadow",
    ombrixData: [species("Zib", 2), species("Homemade", 1), species("Abo", 1, { canonStatus: "official" })],
  }),
];

it("lists the young official species, preferring the pet's own roster", () => {
  // Grown fails on its stage, Bare on its empty asset, and Homemade because nothing marks it as
  // official. Zib is in both rosters and must come from test-meadow.
  const companions = scoutCandidates(testPet("Pimble"), ROSTERS);
  expect(companions.map(({ roster, entry }) => [entry.name, roster.id])).toEqual([
    ["Abo", "test-meadow"],
    ["Élo", "official"],
    ["Zib", "test-meadow"],
  ]);
});

it("raises the care score when the scene ends, but not when it is cancelled", () => {
  const pet = testPet("Pimble");
  // A constant 0.5 picks the middle one of the three sorted candidates, which is Élo.
  const environment = { ...pet.environment, random: () => 0.5 };
  const scout = testPet("Pimble", { environment });
  expect(startScoutActivity(scout, ROSTERS)).toBe(true);
  expect(scout).toMatchObject({
    screen: "QUEST_ENCOUNTER",
    battleBackground: "assets/rosters/official/meadow.png",
  });
  expect(scout.questEncounterScene?.encounter).toMatchObject({ name: "Élo", rosterId: "official" });
  // Cancelling returns to the game with the care score still at 50.
  scout.handleButtonC();
  expect(scout).toMatchObject({ screen: "GAME", careScore: 50 });

  startScoutActivity(scout, ROSTERS);
  // Eleven updates of one second are enough to play the scene to its end, which adds 2 to the care
  // score.
  for (let second = 0; second < 11; second += 1) scout.update(1);
  expect(scout).toMatchObject({ screen: "GAME", questEncounterScene: null, careScore: 52 });
});

it("falls back to the pet's own species when there are no candidates", () => {
  const pet = testPet("Pimble");
  // The pet has no asset yet, so even the fallback has nothing to show.
  expect(startScoutActivity(pet, [])).toBe(false);
  pet.asset = "pimble.png";
  expect(startScoutActivity(pet, [])).toBe(true);
  expect(pet.questEncounterScene?.name).toBe("Pimble");
});
