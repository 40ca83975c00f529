/*
 * Builds the rosters and everything derived from them, and writes the results as generated data
 * modules, one public JSON file and the images that belong to rosters and adventures. Data flows
 * one way: the species book yields the legacy and archive rosters, the adventures and the skill
 * data, and the sources are then checked, compiled and handed to the builders of the derived
 * tables. The shared `files` collection is input as well as output, because the sprite and cut-in
 * builders are given it too.
 */
import { customRosterList, originalRosterList } from "../../src/data/built-in/authored-rosters";
import type { RuntimeTables } from "../../src/data/runtime-tables";
import { applySheetMap } from "../../src/data/sheet-map";
import { addFile, type ContentFiles } from "../files";
import { addHomes } from "../images/scenes/homes";
import { addQuestAreas } from "../images/scenes/quest-areas";
import { readSpeciesBook } from "../species/book";
import { buildAdventureArt } from "./adventure-art";
import { buildArchiveRoster } from "./archive";
import { buildAreaFRules } from "./area-f";
import { checkRosterContent } from "./check";
import { compileRosters } from "./compile";
import { buildCutIns } from "./cut-ins";
import { buildAssetCoverage, buildIdentityMap, buildRosterAliases, listOfficialBabies } from "./identity";
import { buildLegacyRosters, buildSheetMap } from "./legacy";
import { addOwnImages } from "./own-images";
import { packData } from "./pack-data";
import { readAdventures } from "./quests";
import { buildBattleSkillCatalogue, buildSkillEffects, buildSmallAttacks } from "./skills";
import { hasSheet, packSprites } from "./sprites";

/**
 * Writes a data module, packed. Its type is declared so that the checker does not infer one from megabytes, and it is
 * embedded as a JSON string, which parses twice as fast as the same data as code.
 */
function addData(files: ContentFiles, name: string, type: string, value: unknown): void {
  // Stringified twice on purpose: the inner call makes JSON text, the outer one turns that text
  // into a quoted literal for the generated code. For example, {"a":1} becomes "{\"a\":1}", which
  // JSON.parse reads back at load time. What packData does here, unpackData must undo there.
  const text = JSON.stringify(JSON.stringify(packData(value)));
  const code = `import { unpackData } from "../packed-data";
export default /* @__PURE__ */ unpackData(/* @__PURE__ */ JSON.parse(${text}));
`;
  addFile(files, `src/data/generated/${name}.js`, code);
  // The type is plain text that resolves from src/data/generated, so "../rosters" means
  // src/data/rosters. Nothing compares it with `value`, so change both together.
  addFile(files, `src/data/generated/${name}.d.ts`, `declare const data: ${type};\nexport default data;\n`);
}

/** Compiles all rosters and the data derived from them. Must run after the sprite sheets are drawn. */
export function writeRosters(files: ContentFiles): void {
  const book = readSpeciesBook();
  const legacy = buildLegacyRosters(book);
  const sheetMap = buildSheetMap(legacy);
  const adventures = readAdventures(book);
  const skillEffects = buildSkillEffects(book);
  const archive = buildArchiveRoster(book);
  // The sheet map is applied to the legacy rosters only; the original and custom lists join as
  // authored.
  const sources = [...applySheetMap(legacy, sheetMap), ...originalRosterList, ...customRosterList];
  // The archive is checked with the others but is not compiled. It reaches the game through
  // `legacySpeciesRosters` below.
  checkRosterContent({ rosters: [...sources, archive], adventures, skillEffects });
  const rosters = compileRosters(sources);

  const rosterAliases = buildRosterAliases(rosters);
  addData(files, "rosters", 'import("../rosters").RosterRecord[]', rosters);
  addData(
    files,
    "legacy-rosters",
    '{ rosters: import("../rosters").RosterRecord[]; sheetMap: import("../sheet-map").SheetMap }',
    { rosters: legacy, sheetMap },
  );
  addData(files, "quest-adventures", 'import("../quests").QuestAdventureData[]', adventures);
  // This annotation is what makes the compiler check the tables, since addData accepts any value.
  const tables: RuntimeTables = {
    rosterAliases,
    legacySpeciesRosters: [archive],
    rosterAssetCoverage: buildAssetCoverage(rosters, (species) => hasSheet(files, species)),
    spriteSheetMetadata: packSprites(rosters, files),
    rosterIdentityMap: buildIdentityMap(rosters, rosterAliases),
    adventureArt: buildAdventureArt(adventures),
    skillEffectAssets: skillEffects,
    speciesFallbackAssets: {},
    officialBabySpeciesIds: listOfficialBabies(rosters),
    areaFRules: buildAreaFRules(rosters),
    smallAttacks: buildSmallAttacks(book),
  };
  addData(files, "runtime-tables", 'import("../runtime-tables").RuntimeTables', tables);
  const cutInType = 'Record<string, import("../battle-cut-ins").IllustratedCutIn>';
  addData(files, "cut-ins", cutInType, buildCutIns(files, book));
  // The page fetches the file; the server imports the module.
  const skills = buildBattleSkillCatalogue(book);
  addFile(files, "public/canonical-battle-skills.json", JSON.stringify(skills));
  addData(files, "battle-skills", "unknown", skills);
  addOwnImages(files, [archive, ...originalRosterList, ...customRosterList]);
  // Homes are added for the compiled rosters, while the call above takes the authored lists.
  addHomes(files, [...rosters, archive]);
  addQuestAreas(files, adventures);
}
