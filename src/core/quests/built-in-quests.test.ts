import { expect, it } from "vitest";
import { simulateSnapshotBattle } from "../../battle/simulation";
import { buildAttackerSnapshot, normalizeDefenderSnapshot } from "../../battle/snapshots";
import { illustratedCutIns } from "../../data/battle-cut-ins";
import { canonicalRosters } from "../../data/built-in/canonical-rosters";
import type { QuestEncounter } from "../../data/quests";
import { speciesKey } from "../../shared/names";
import { FIRST_BATTLE_STAGE } from "../battles/local-starts";
import { buildRosterCatalog } from "../catalogue/roster-catalogue";
import { testEnvironment } from "../testing";
import { VPet } from "../vpet";
import { areaEncounters, isNonBattleEncounter } from "./encounters";

const BATTLES = 20;
const WELL_RAISED = {
  trainingMastery: 64,
  effort: 4,
  strength: 4,
  hunger: 4,
  conditionHearts: 4,
  careScore: 100,
  stageBattles: 20,
  stageWins: 16,
};

const isBattle = (encounter: QuestEncounter) => !isNonBattleEncounter(encounter);
const { rosters } = buildRosterCatalog({ canonicalRosters, legacyRosters: [] });
/** Every quest once, with the first roster that offers it. */
const quests = new Map(
  rosters
    .toReversed()
    .flatMap((roster) =>
      (roster.questAdventures ?? []).map((quest) => [quest.id, { quest, roster }] as const),
    ),
);

it.each(
  [...quests].filter(([, { quest }]) => quest.areas.some((area) => areaEncounters(area).some(isBattle))),
)("lets a well-raised final form beat the strongest enemy of %s", (_, { quest, roster }) => {
  const { ombrixData, questsData } = roster;
  const enemies = quest.areas.flatMap(areaEncounters).filter(isBattle);
  const [enemy] = enemies.toSorted((one, other) => (other.power ?? 0) - (one.power ?? 0));
  const [species] = ombrixData
    .filter(({ raiseable }) => raiseable !== false)
    .toSorted((one, other) => (other.basePower ?? 0) - (one.basePower ?? 0));
  if (!enemy || !species) throw new Error("No enemy or no species");
  const pet = Object.assign(
    new VPet(species, ombrixData, questsData, roster, testEnvironment()),
    WELL_RAISED,
  );
  const results = Array.from(
    { length: BATTLES },
    (_, seed) =>
      simulateSnapshotBattle({
        attacker: buildAttackerSnapshot(pet),
        defender: normalizeDefenderSnapshot(enemy),
        seed: seed + 1,
      }).attackerWon,
  );
  expect(results).toContain(true);
});

it("has a cut-in for every fighter", () => {
  const fighters = rosters
    .flatMap(({ ombrixData }) => ombrixData)
    .filter(({ stage }) => stage >= FIRST_BATTLE_STAGE);
  expect(fighters.map(({ name }) => name).filter((name) => !illustratedCutIns[speciesKey(name)])).toEqual([]);
});
