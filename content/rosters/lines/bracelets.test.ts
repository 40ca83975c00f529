/*
 * Checks the generated bracelet rosters for converted powers, route counts and requirements, then
 * passes them to the natural evolution choice. The rosters are built once from the species book
 * when the module loads, and the tests share them. The evolution and wording cases use the first
 * roster and pick species by stage and position.
 */
import { expect, it } from "vitest";
import { ALWAYS_PASS, chooseNaturalEvolution } from "../../../src/core/evolution/choice";
import { readSpeciesBook } from "../../species/book";
import { buildBraceletRosters } from "./bracelets";

const rosters = buildBraceletRosters(readSpeciesBook());
const ombrixData = rosters[0]?.ombrixData ?? [];
const ofStage = (stage: number) => ombrixData.filter((entry) => entry.stage === stage);

it.each(rosters.slice(0, 2))("converts the native powers of $id", (roster) => {
  expect(roster.ombrixData.map(({ basePower }) => basePower)).toEqual([
    0, 0, 0, 24, 60, 48, 48, 36, 100, 86, 100, 86, 100, 71, 156, 140, 156, 187,
  ]);
  // One digit per species, egg first: the stage 3 species has four routes, those of stage 4 three,
  // those of stage 5 two and the final stage none.
  expect(roster.ombrixData.map(({ nextEvolutions }) => nextEvolutions?.length).join("")).toBe(
    "111433332222220000",
  );
  // The egg and stages 1 and 2 have no native power, so the key is absent from 3 of the 18
  // entries.
  expect(roster.ombrixData.filter((entry) => "nativePower" in entry)).toHaveLength(15);
});

// The second row meets the first tier's wins and battles but has one heart where 1,200 vital
// values ask for two, so it drops to the next adult.
it.each([
  [{ stageWins: 8, stageBattles: 8, conditionHearts: 2 }, 0],
  [{ stageWins: 8, stageBattles: 8, conditionHearts: 1 }, 1],
  [{ stageWins: 3, stageBattles: 0, conditionHearts: 1 }, 2],
  [{ stageWins: 2, stageBattles: 20, conditionHearts: 4 }, 3],
])("evolves a child with %o into adult %i", (state, index) => {
  const chosen = chooseNaturalEvolution({ ombrixData, ...state }, ofStage(3)[0], ALWAYS_PASS);
  expect(chosen).toBe(ofStage(4)[index]?.name);
});

it("keeps the cleared stage of the hardest tier as wording only", () => {
  const routes = ofStage(5).flatMap(({ nextEvolutions = [] }) => nextEvolutions);
  const { requirements = {} } = routes.find(({ name }) => name === ofStage(6)[3]?.name) ?? {};
  // Strips the provenance keys, so the comparison below would expose a stage-clear condition among
  // what remains.
  const { source, sourceApi, sourceText, vitalSourceStats, ...conditions } = requirements;
  expect(conditions).toEqual({
    currentStageWins: [20, 999],
    conditionHearts: [4, 4],
    currentStageBattles: [25, 999],
    winRatio: [70, 100],
  });
  expect(sourceText).toBe(
    "20+ Trophies | 7,000+ Vital Values | 25+ Battles | 70+ Win Ratio | Stage 15 Cleared",
  );
  expect(vitalSourceStats).toMatchObject({ winRatio: "70%+", stageClear: "Stage 15 Cleared" });
});
