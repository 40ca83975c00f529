import { expect, it } from "vitest";
import { attributeEdge } from "../../battle/attributes";
import { getBattleMoves } from "../../battle/moves";
import { FULL_TRAINING_MASTERY } from "../../battle/power";
import { simulateSnapshotBattle } from "../../battle/simulation";
import { installBattleSkillCatalog } from "../../battle/skill-catalogue";
import { buildAttackerSnapshot, normalizeDefenderSnapshot } from "../../battle/snapshots";
import type { BattleSnapshot } from "../../data/battle";
import { illustratedCutIns } from "../../data/battle-cut-ins";
import { battleSkillCatalogue } from "../../data/built-in/battle-skills";
import { canonicalRosters } from "../../data/built-in/canonical-rosters";
import { FIRST_BATTLE_STAGE } from "../../data/pet-fields";
import type { QuestAdventureData, QuestEncounter } from "../../data/quests";
import type { RosterRecord, SpeciesEntry } from "../../data/rosters";
import { speciesKey } from "../../shared/names";
import { randomInt } from "../../shared/random";
import { refreshBattlePreview } from "../battles/opponent-preview";
import { buildRosterCatalog } from "../catalogue/roster-catalogue";
import { DEFAULT_MAX_ENERGY } from "../economy/economy";
import { testEnvironment } from "../testing";
import { trainingDifficultyAt } from "../training/constants";
import { VPet } from "../vpet";
import { areaEncounters, isNonBattleEncounter } from "./encounters";
import { selectQuestEncounter } from "./positions";

const BATTLES = 20;
const MIN_WINS = 5;
const MIN_WORST_WINS = 2;
const MAX_EXPECTED_BATTLES = 1500;
const HARD = 2;
const SAMPLE_WINS = 40;
const MAX_SAMPLE = 5000;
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

/** What a pet that has just evolved lacks, however well it is trained. */
const NEWLY_EVOLVED = { stageBattles: 0, stageWins: 0, gilovLevel: 1 };

// Without it, every special is a shot.
installBattleSkillCatalog(battleSkillCatalogue);

const { rosters } = buildRosterCatalog({ canonicalRosters, legacyRosters: [] });
/** Every quest once, with the first roster that offers it. */
const quests = new Map(
  rosters
    .toReversed()
    .flatMap((roster) =>
      (roster.questAdventures ?? []).map((quest) => [quest.id, { quest, roster }] as const),
    ),
);

function raise(roster: RosterRecord, species: SpeciesEntry): VPet {
  const pet = new VPet(species, roster.ombrixData, roster.questsData, roster, testEnvironment());
  return Object.assign(pet, WELL_RAISED, { weight: pet.minWeight });
}

function countWins(roster: RosterRecord, species: SpeciesEntry, enemy: QuestEncounter): number {
  const attacker = buildAttackerSnapshot(raise(roster, species));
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

const specialKindOf = (fighter: BattleSnapshot) =>
  getBattleMoves(fighter).find(({ special }) => special)?.kind;

/** Chances by what a pairing depends on, so that no kind of battle is sampled twice. */
const winChances = new Map<string, number>();

/** Fights until a fixed number of wins, which measures small chances as precisely as large ones. */
function winChance(attacker: BattleSnapshot, defender: BattleSnapshot): number {
  const specials = [attacker, defender].map(specialKindOf);
  const key = [attributeEdge(attacker, defender), attacker.power, defender.power, ...specials].join();
  const known = winChances.get(key);
  if (known !== undefined) return known;
  const { random } = testEnvironment();
  let [wins, battles] = [0, 0];
  while (wins < SAMPLE_WINS && battles < MAX_SAMPLE) {
    const seed = randomInt(random, 1, 2 ** 31 - 1);
    if (simulateSnapshotBattle({ attacker, defender, seed }).attackerWon) wins += 1;
    battles += 1;
  }
  winChances.set(key, wins / battles);
  return wins / battles;
}

/** The mean number of battles to clear an area whose first enemy follows every loss. */
function expectedBattles(chances: readonly number[]): number {
  let [clearing, battles] = [1, 0];
  for (const chance of chances) {
    battles += clearing;
    clearing *= chance;
  }
  return battles / clearing;
}

function expectedAreaBattles(
  pet: VPet,
  { id: adventureId, areas }: QuestAdventureData,
  areaIndex: number,
): number {
  const chances = areaEncounters(areas[areaIndex - 1]).map((_, encounterIndex) => {
    selectQuestEncounter(pet, { adventureId, areaIndex, encounterIndex });
    refreshBattlePreview(pet);
    return winChance(buildAttackerSnapshot(pet), normalizeDefenderSnapshot(pet.opponentPreview ?? {}));
  });
  return expectedBattles(chances);
}

const xQuests = [...quests].filter(([, { quest }]) => quest.family === "gilov");

// A pet loses nine of ten battles against the attribute that beats its own, so hardly any area should hold two
// such enemies, whatever the pet's own attribute is.
it.each(xQuests)(
  "lets a fully trained pet of stage 6 and any attribute finish %s in reasonable time",
  (_, { quest, roster }) => {
    const grown = roster.ombrixData.filter(({ stage }) => stage === 6);
    const onePerSpecial = new Map(grown.map((species) => [specialKindOf(species), species])).values();
    const fighters = [...onePerSpecial].flatMap((species) =>
      ["Vaccine", "Data", "Virus"].map((attribute) => raise(roster, { ...species, attribute })),
    );
    const expected = fighters.map((pet) =>
      quest.areas.reduce((sum, _, index) => sum + expectedAreaBattles(pet, quest, index + 1), 0),
    );
    expect(Math.max(...expected)).toBeLessThanOrEqual(MAX_EXPECTED_BATTLES);
  },
);

// A child is one for six hours, so it has little more than one bar of energy, and most of that goes into training.
it.each(xQuests)(
  "lets every fully trained child clear the first area of %s in its stage",
  (_, { quest, roster }) => {
    const { trainingCountGain } = trainingDifficultyAt(HARD);
    const maxBattles = DEFAULT_MAX_ENERGY - Math.ceil(FULL_TRAINING_MASTERY / trainingCountGain);
    const routes = roster.ombrixData.flatMap(({ stage, nextEvolutions = [] }) =>
      stage === 2 ? nextEvolutions : [],
    );
    // The others appear when their player has cleared areas, which later generations inherit.
    const first = routes.filter(({ requirements }) => !requirements?.clearArea).map(({ name }) => name);
    const children = roster.ombrixData.filter(({ name }) => first.includes(name));
    const slow = children.filter((species) => {
      const child = Object.assign(raise(roster, species), NEWLY_EVOLVED);
      return expectedAreaBattles(child, quest, 1) > maxBattles;
    });
    expect(children.length).toBeGreaterThan(2);
    expect(slow.map(({ name }) => name)).toEqual([]);
  },
);

it("has a cut-in for every fighter", () => {
  const fighters = rosters
    .flatMap(({ ombrixData }) => ombrixData)
    .filter(({ stage }) => stage >= FIRST_BATTLE_STAGE);
  expect(fighters.map(({ name }) => name).filter((name) => !illustratedCutIns[speciesKey(name)])).toEqual([]);
});
