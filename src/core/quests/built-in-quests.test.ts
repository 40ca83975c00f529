import { expect, it } from "vitest";
import { simulateSnapshotBattle } from "../../battle/simulation";
import { buildAttackerSnapshot, normalizeDefenderSnapshot } from "../../battle/snapshots";
import { illustratedCutIns } from "../../data/battle-cut-ins";
import { canonicalRosters } from "../../data/built-in/canonical-rosters";
import { FIRST_BATTLE_STAGE } from "../../data/pet-fields";
import type { QuestEncounter } from "../../data/quests";
import type { RosterRecord, SpeciesEntry } from "../../data/rosters";
import { speciesKey } from "../../shared/names";
import { buildRosterCatalog } from "../catalogue/roster-catalogue";
import { testEnvironment } from "../testing";
import { VPet } from "../vpet";
import { areaEncounters, isNonBattleEncounter } from "./encounters";

const BATTLES = 20;
const MIN_WINS = 5;
const MIN_WORST_WINS = 2;
const MIN_AREA_CHANCE = 0.01;
const WELL_RAISED = {
  trainingMastery: 64,
  effort: 4,
  strength: 4,
  hunger: 4,
  conditionHearts: 4,
  careScore: 100,
  stageBattles: 20,
  stageWins: 16,
  gilovLevel: 10,
};

const { rosters } = buildRosterCatalog({ canonicalRosters, legacyRosters: [] });
/** Every quest once, with the first roster that offers it. */
const quests = new Map(
  rosters
    .toReversed()
    .flatMap((roster) =>
      (roster.questAdventures ?? []).map((quest) => [quest.id, { quest, roster }] as const),
    ),
);

function countWins(roster: RosterRecord, species: SpeciesEntry, enemy: QuestEncounter): number {
  const pet = new VPet(species, roster.ombrixData, roster.questsData, roster, testEnvironment());
  const attacker = buildAttackerSnapshot(Object.assign(pet, WELL_RAISED, { weight: pet.minWeight }));
  const defender = normalizeDefenderSnapshot(enemy);
  const seeds = Array.from({ length: BATTLES }, (_, index) => index + 1);
  return seeds.filter((seed) => simulateSnapshotBattle({ attacker, defender, seed }).attackerWon).length;
}

// Attributes weigh heavily, so it is enough that one species of the roster has a fair chance.
it.each([...quests])("lets a well-raised pet beat the strongest enemy of %s", (_, { quest, roster }) => {
  const enemies = quest.areas.flatMap(areaEncounters).filter((enemy) => !isNonBattleEncounter(enemy));
  const strongest = enemies.toSorted((one, other) => (other.power ?? 0) - (one.power ?? 0)).slice(0, 1);
  const raised = roster.ombrixData.filter(({ raiseable }) => raiseable !== false).toReversed();
  const unbeaten = strongest.filter((enemy) =>
    raised.every((species) => countWins(roster, species, enemy) < MIN_WINS),
  );
  expect(unbeaten.map(({ name }) => name)).toEqual([]);
});

// Progress belongs to one pet, which may have to try its worst match several times.
it.each([...quests])("lets one well-raised pet beat every enemy of %s", (_, { quest, roster }) => {
  const enemies = quest.areas.flatMap(areaEncounters).filter((enemy) => !isNonBattleEncounter(enemy));
  const raised = roster.ombrixData.filter(({ raiseable }) => raiseable !== false).toReversed();
  const champion = raised.find((species) =>
    enemies.toReversed().every((enemy) => countWins(roster, species, enemy) >= MIN_WORST_WINS),
  );
  expect(champion).toBeDefined();
});

// On the X line a loss restarts the area, and stage 7 depends on the areas. Progress is inherited, so each
// area may be left to a generation with a better attribute.
it.each([...quests].filter(([, { quest }]) => quest.family === "gilov"))(
  "lets a pet of stage 6 clear each area of %s in one run",
  (_, { quest, roster }) => {
    const grown = roster.ombrixData.filter(({ stage }) => stage === 6);
    const onePerAttribute = [...new Map(grown.map((species) => [species.attribute, species])).values()];
    const chance = (species: SpeciesEntry, enemies: QuestEncounter[]) =>
      enemies.reduce((product, enemy) => (product * countWins(roster, species, enemy)) / BATTLES, 1);
    const blocked = quest.areas.filter((area) =>
      onePerAttribute.every((species) => chance(species, areaEncounters(area)) < MIN_AREA_CHANCE),
    );
    expect(blocked.map(({ name }) => name)).toEqual([]);
  },
);

it("has a cut-in for every fighter", () => {
  const fighters = rosters
    .flatMap(({ ombrixData }) => ombrixData)
    .filter(({ stage }) => stage >= FIRST_BATTLE_STAGE);
  expect(fighters.map(({ name }) => name).filter((name) => !illustratedCutIns[speciesKey(name)])).toEqual([]);
});
