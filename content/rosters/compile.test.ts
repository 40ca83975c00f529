import { describe, expect, it } from "vitest";
import { getBattleMoves } from "../../src/battle/moves";
import { installBattleSkillCatalog } from "../../src/battle/skill-catalogue";
import type { RosterRecord } from "../../src/data/rosters";
import { fnv1a } from "../../src/shared/random";
import { createImage, encodePng } from "../drawing/image";
import { addFile, type ContentFiles } from "../files";
import { readSpeciesBook } from "../species/book";
import { checkRosterContent } from "./check";
import { compileRosters } from "./compile";
import { buildAssetCoverage, buildRosterAliases } from "./identity";
import { buildBattleSkillCatalogue, buildSkillEffects, buildSmallAttacks } from "./skills";
import { hasSheet, packSprites } from "./sprites";

const ROSTER: RosterRecord = {
  id: "ab",
  startOmbrix: "Ab Egg",
  questAdventures: [],
  questsData: [{ id: 1, enemies: ["Ab"] }],
  ombrixData: [
    { name: "Ab Egg", stage: 0, skill: 1, asset: "Bovella.png", nextEvolutions: [{ name: "Ab" }] },
    { name: "Ab", stage: 1, skill: 5, stageLabel: "I (Baby I)", encyclopediaStage: "Baby 1" },
  ],
};

describe("compileRosters", () => {
  it("sets the egg's hatch time and derives an attack's identity from its image number", () => {
    const [roster] = compileRosters([ROSTER]);
    expect(roster?.ombrixData).toMatchObject([
      { evolutionSeconds: 5, timeToEvolve: 0.08333333333333333, encyclopediaStage: "Bovella" },
      {
        skillId: "vpet-effect-004",
        effectAssetRef: "skill/vpet/004",
        moves: [{ name: "V-Pet Effect 004", legacyAssetId: 5, primary: true }],
        encyclopediaStage: "Baby 1",
      },
    ]);
    expect(roster).not.toHaveProperty("questAdventures");
  });

  it("sorts rosters by id and the keys of every record", () => {
    const settings = { ui: { scale: 2 }, canvas: { width: 1, height: 2 } };
    const [first, second] = compileRosters([
      { ...ROSTER, id: "z" },
      { ...ROSTER, id: "b", settings },
    ]);
    expect([first?.id, second?.id]).toEqual(["b", "z"]);
    expect(JSON.stringify(first?.settings)).toBe('{"canvas":{"height":2,"width":1},"ui":{"scale":2}}');
  });
});

describe("checkRosterContent", () => {
  const skillEffects = {
    one: { effectAssetRef: "", fallbackAssetRef: null, legacyAssetId: "1", path: "" },
    five: { effectAssetRef: "", fallbackAssetRef: null, legacyAssetId: "5", path: "" },
  };
  const check = (roster: Partial<RosterRecord>, enemy = "Ab") =>
    checkRosterContent({
      rosters: [{ ...ROSTER, ...roster }],
      adventures: [{ id: "q", areas: [{ enemies: [{ name: enemy }] }] }],
      skillEffects,
    });

  it("accepts valid content", () => expect(() => check({})).not.toThrow());

  it.each<[string, () => void]>([
    ["starts with Bb", () => check({ startOmbrix: "Bb" })],
    [
      "leads from Ab Egg to Bb",
      () => check({ ombrixData: [{ name: "Ab Egg", stage: 0, skill: 1, nextEvolutions: [{ name: "Bb" }] }] }),
    ],
    ["lists Ab Egg twice", () => check({ ombrixData: [...ROSTER.ombrixData, ...ROSTER.ombrixData] })],
    ["gives Ab the skill 7", () => check({ ombrixData: [{ name: "Ab", stage: 1, skill: 7 }] })],
    ["has the quest enemy Bb", () => check({ questsData: [{ enemies: ["Bb"] }] })],
    ["q has the enemy Bb", () => check({}, "Bb")],
    ["unlocks an egg by Bb", () => check({ eggUnlock: { unlockAlbumSpecies: ["Bb"] } })],
    ["starts with Cc", () => check({ eggOptions: [{ id: "c", name: "C", species: "Cc" }] })],
    [
      "lets Ab fuse with Bb",
      () => {
        const nextEvolutions = [{ name: "Ab", requirements: { kinvex: { with: "Bb from Ver.2" } } }];
        check({ ombrixData: [{ name: "Ab", stage: 6, skill: 1, nextEvolutions }] });
      },
    ],
  ])("rejects content that %s", (message, run) => expect(run).toThrow(message));
});

describe("packSprites", () => {
  const files: ContentFiles = new Map();
  addFile(files, "public/assets/sprites/sheets/ab-egg.png", encodePng(createImage(48, 16)));
  const packed = packSprites([ROSTER, { ...ROSTER, id: "cd" }], files);
  const bindings = Buffer.from(packed.bindings, "base64");

  it("binds species by index, picks the profile that fits the sheet and marks missing sheets", () => {
    expect(packed.rosterOffsets).toEqual({ ab: [0, 2], cd: [2, 2] });
    expect(packed.sheetNames).toBe("ab-egg.png");
    const [, frames, size] = Buffer.from(packed.profileMetadata, "base64").subarray(
      6 * bindings.readUInt8(2),
    );
    expect([bindings.readUInt16BE(0), frames, size]).toEqual([0, 3, 16]);
    expect([bindings.readUInt16BE(8), bindings.readUInt8(10)]).toEqual([65535, 255]);
    expect(bindings.readUInt32BE(12)).toBe(fnv1a("ab"));
    expect(packed.legacyAliases).toEqual({ "ab:bovella": 0, "cd:bovella": 0 });
  });

  it("agrees with the report of missing sheets", () => {
    expect(buildAssetCoverage([ROSTER], (species) => hasSheet(files, species))).toEqual({
      ab: {
        total: 2,
        mapped: 1,
        fallback: 0,
        missing: 1,
        mappedRatio: 0.5,
        hasFallbacks: true,
        missingSpecies: ["Ab"],
      },
    });
  });
});

it("keeps former roster names as aliases", () => {
  const aliases = buildRosterAliases([ROSTER]);
  expect([aliases["ab"], aliases["tarsel3"], aliases["quaz_Faywen Z"]]).toEqual([
    "ab",
    "bazok-v3",
    "quaz-fwn",
  ]);
});

describe("the moves of the species book", () => {
  const book = readSpeciesBook();

  it("have one reference per effect, and small attacks only for projectile specials", () => {
    const effects = Object.values(buildSkillEffects(book));
    expect(new Set(effects.map(({ legacyAssetId }) => Number(legacyAssetId)))).toHaveProperty("size", 117);
    for (const { legacyAssetId, effectAssetRef } of effects)
      expect(effectAssetRef).toBe(`skill/vpet/${String(Number(legacyAssetId) - 1).padStart(3, "0")}`);
    const numbers = buildSmallAttacks(book).map(([, number]) => number);
    expect([Math.min(...numbers), Math.max(...numbers)]).toEqual([0, 38]);
  });

  it("give every species its own strike, projectile and special in battle", () => {
    installBattleSkillCatalog(buildBattleSkillCatalogue(book));
    for (const { name, stage, special, attack } of book.species.filter((species) => species.stage > 0)) {
      const [strike, shot, technique] = getBattleMoves({ name, stage });
      expect([technique?.name, technique?.kind], name).toEqual([special?.name, special?.kind]);
      expect(shot?.name, name).toBe(attack?.name);
      expect(strike?.name, name).not.toBe("Attack");
    }
  });
});
