import { expect, it } from "vitest";
import type { RosterRecord, SpeciesEntry } from "../../data/rosters";
import { testPet, testRoster } from "../testing";
import { scoutCompanions, startScoutActivity } from "./scout";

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

it("meets the young official species, each in the creature's own roster where it lives there", () => {
  const companions = scoutCompanions(testPet("Pimble"), ROSTERS);
  expect(companions.map(({ roster, entry }) => [entry.name, roster.id])).toEqual([
    ["Abo", "test-meadow"],
    ["Élo", "official"],
    ["Zib", "test-meadow"],
  ]);
});

it("cares for the creature once the two have met, and not when it turns back", () => {
  const pet = testPet("Pimble");
  const environment = { ...pet.environment, random: () => 0.5 };
  const scout = testPet("Pimble", { environment });
  expect(startScoutActivity(scout, ROSTERS)).toBe(true);
  expect(scout).toMatchObject({
    screen: "QUEST_ENCOUNTER",
    battleBackground: "assets/rosters/official/meadow.png",
  });
  expect(scout.questEncounterScene?.encounter).toMatchObject({ name: "Élo", rosterId: "official" });
  scout.handleButtonC();
  expect(scout).toMatchObject({ screen: "GAME", careScore: 50 });

  startScoutActivity(scout, ROSTERS);
  for (let second = 0; second < 11; second += 1) scout.update(1);
  expect(scout).toMatchObject({ screen: "GAME", questEncounterScene: null, careScore: 52 });
});

it("meets its own likeness where no one else is known", () => {
  const pet = testPet("Pimble");
  expect(startScoutActivity(pet, [])).toBe(false);
  pet.asset = "pimble.png";
  expect(startScoutActivity(pet, [])).toBe(true);
  expect(pet.questEncounterScene?.name).toBe("Pimble");
});
