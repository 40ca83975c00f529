/*
 * Tests the roster content pipeline from single records to packed tables. A tiny roster, an egg
 * that hatches into one baby, runs through compiling, checking, sprite packing and the coverage
 * report, and the tests vary one part of it at a time. The last group reads the real species book,
 * builds its skill tables and asks the battle code for the resulting moves. Helpers build just
 * enough content around a changed part that the rest stays valid, so an expected error comes from
 * that change.
 */
import { describe, expect, it } from "vitest";
import { getBattleMoves } from "../../src/battle/moves";
import { installBattleSkillCatalog } from "../../src/battle/skill-catalogue";
import { detectSpriteFormat } from "../../src/core/sprites/sheet-formats";
import type { EvolutionRequirement, RosterRecord } from "../../src/data/rosters";
import { fnv1a } from "../../src/shared/random";
import { SHEET_POSES } from "../creatures/sheet";
import { createImage, encodePng } from "../drawing/image";
import { addFile, type ContentFiles } from "../files";
import { readSpeciesBook } from "../species/book";
import { checkRosterContent } from "./check";
import { compileRosters } from "./compile";
import { buildAssetCoverage, buildRosterAliases } from "./identity";
import { addOwnImages } from "./own-images";
import { buildBattleSkillCatalogue, buildSkillEffects, buildSmallAttacks } from "./skills";
import { hasSheet, packSprites } from "./sprites";

/**
 * The egg leaves its labels and hatch time unset while Ab sets both labels, so one compile shows
 * derived values beside kept ones. Tests spread this record and override top-level fields, which
 * replaces whole arrays such as ombrixData and does not merge them.
 */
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
  // Five seconds divided by 60 gives the 0.0833 minutes expected below. Image number 5 gives the
  // digits 004, because the derived names count from 0 while legacyAssetId keeps the 5.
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
    // The fixture holds an empty list here, and even that must not survive as a key.
    expect(roster).not.toHaveProperty("questAdventures");
  });

  // The input has z before b, and both the settings and the canvas have their keys out of order,
  // so the nested levels are tested as well.
  it("sorts rosters by id and the keys of every record", () => {
    const settings = { ui: { scale: 2 }, canvas: { width: 1, height: 2 } };
    const [first, second] = compileRosters([
      { ...ROSTER, id: "z" },
      { ...ROSTER, id: "b", settings },
    ]);
    expect([first?.id, second?.id]).toEqual(["b", "z"]);
    // The comparison is made on text because toEqual ignores the order of keys.
    expect(JSON.stringify(first?.settings)).toBe('{"canvas":{"height":2,"width":1},"ui":{"scale":2}}');
  });
});

describe("checkRosterContent", () => {
  // The check has to find a skill by its legacyAssetId, since the keys here are words. Skills 1
  // and 5, which the fixture uses, exist, while 7 is left free for the failing case.
  const skillEffects = {
    one: { effectAssetRef: "", fallbackAssetRef: null, legacyAssetId: "1", path: "" },
    five: { effectAssetRef: "", fallbackAssetRef: null, legacyAssetId: "5", path: "" },
  };
  // Runs the check on the fixture with some fields replaced, beside one shared adventure q whose
  // single enemy can be swapped. With no arguments the content is valid.
  const check = (roster: Partial<RosterRecord>, enemy = "Ab") =>
    checkRosterContent({
      rosters: [{ ...ROSTER, ...roster }],
      adventures: [{ id: "q", areas: [{ enemies: [{ name: enemy }] }] }],
      skillEffects,
    });

  /** Checks a roster of this line whose adult has these routes, each to a species of its own. */
  const checkRoutes = (deviceType: string, ...routes: EvolutionRequirement[]) =>
    checkRoutesAt(4, deviceType, ...routes);
  // Builds a full line around the tested species: an egg, Ab at the given stage, and Form 0, Form
  // 1 and so on, one stage higher, in the order of the routes. Errors can therefore be matched by
  // form number.
  const checkRoutesAt = (stage: number, deviceType: string, ...routes: EvolutionRequirement[]) => {
    const nextEvolutions = routes.map((requirements, index) => ({ name: `Form ${index}`, requirements }));
    // Two quests give the line areas 1 and 2, so a route that asks for area 3 is out of reach. The
    // forms carry skill 1 because an unknown skill would raise a different error first or instead.
    check({
      deviceType,
      questsData: [{ id: 1 }, { id: 2 }],
      ombrixData: [
        { name: "Ab Egg", stage: 0, nextEvolutions: [{ name: "Ab" }] },
        { name: "Ab", stage, skill: 1, nextEvolutions },
        ...nextEvolutions.map(({ name }) => ({ name, stage: stage + 1, skill: 1 })),
      ],
    });
  };

  // This is the baseline of the cases below: the unchanged fixture passes, so their errors stem
  // from the overrides.
  it("accepts valid content", () => expect(() => check({})).not.toThrow());

  // The first entry of a row serves as test title and as expected text. toThrow looks for it
  // anywhere in the message, so a row need only quote the part that names the broken reference.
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
        // The partner is written with a version suffix here, and the error still has to name Bb as
        // the missing species. The stage is 6, and Ab leads to itself so that the target of the
        // route exists.
        const nextEvolutions = [{ name: "Ab", requirements: { kinvex: { with: "Bb from Ver.2" } } }];
        check({ ombrixData: [{ name: "Ab", stage: 6, skill: 1, nextEvolutions }] });
      },
    ],
    [
      "has a recipe with Bb",
      () => check({ ombriquorl: [{ name: "Ab", bases: ["Ab"], components: ["Bb"] }] }),
    ],
    ["has an event with Bb", () => check({ events: [{ opponent: "Ab", rewards: { friends: ["Bb"] } }] })],
    ["has the event e after f", () => check({ events: [{ id: "e", requiresEvent: "f" }, { id: "f" }] })],
    ["has the event e after the world 3", () => check({ events: [{ id: "e", world: "3" }] })],
    ["has an encounter with Bb", () => check({ randomEncounterOpponentGroups: { 0: [null, "Bb"] } })],
    [
      "has the enemy Bb in own",
      () => check({ questAdventures: [{ id: "own", areas: [{ enemies: ["Bb"] }] }] }),
    ],
    ["starts in the quest r", () => check({ defaultQuestAdventureId: "r" })],
    [
      "by defeating Ab Egg",
      () => check({ eggUnlock: { questDefeat: { adventureId: "q", enemy: "Ab Egg" } } }),
    ],
    ["lets Ab fuse with Bb", () => checkRoutes("gilov", { anyOf: [{}, { kinvex: { with: "Bb" } }] })],
    [
      "fuse with a Data species of stage 4",
      () => checkRoutes("gilov", { kinvex: { attributes: ["Data"], stage: 4 } }),
    ],
  ])("rejects content that %s", (message, run) => expect(run).toThrow(message));

  // The first route of a row is the unreachable one and becomes Form 0; later routes only compete
  // with it. In the last row the efforts 0 to 1 and 2 to 4 together cover 0 to 4, and the first
  // row shows that 5 is already too many, so the fallback never gets a turn.
  it.each<[string, string, ...EvolutionRequirement[]]>([
    ["more effort than there is", "gilov", { effort: [5, 9] }],
    ["a level above the cap of its stage", "gilov", { level: [7, 8] }],
    ["a level on a line without levels", "bazok", { level: [2, 3] }],
    ["an area that the quest lacks", "gilov", { clearArea: 3 }],
    ["a later area without an earlier one", "gilov", { clearArea: 2, areaNotCleared: 1 }],
    ["a slot that no area unlocks", "quaz", { slotUnlocked: 3 }],
    ["a slot on a line without slots", "gilov", { slotUnlocked: 1 }],
    ["more cells than the meter holds", "zurgo", { zurgoKelsites: { color: "yellow", min: 11 } }],
    ["cells on a line without a meter", "gilov", { zurgoKelsites: { color: "blue", min: 1 } }],
    ["overfeeds on a line that refuses them", "quac", { overfeedCount: [1, 999] }],
    [
      "a fallback that other routes always beat",
      "gilov",
      { fallback: true },
      { effort: [0, 1] },
      { effort: [2, 4] },
    ],
  ])("rejects a species behind %s", (_, line, ...routes) => {
    expect(() => checkRoutes(line, ...routes)).toThrow("lists Form 0, which no care can reach");
  });

  // The limit depends on how fast a line lets mistakes happen: at stage 2, four still fit on bazok
  // but only two on quac.
  it("rejects a species that asks a baby for more care mistakes than fit into an hour", () => {
    // The two routes split the range without a gap. With 5 mistakes, Form 0 takes 0 to 4 and Form
    // 1 takes 5 to 999, so Form 1 is the one that needs the time.
    const checkBaby = (line: string, mistakes: number) =>
      checkRoutesAt(2, line, { careMistakes: [0, mistakes - 1] }, { careMistakes: [mistakes, 999] });
    expect(() => checkBaby("bazok", 4)).not.toThrow();
    expect(() => checkBaby("bazok", 5)).toThrow("leaves Ab too little time to become Form 1");
    // A filling meal lasts the whole hour on this line.
    expect(() => checkBaby("quac", 2)).not.toThrow();
    expect(() => checkBaby("quac", 3)).toThrow("leaves Ab too little time to become Form 1");
  });

  // These are near misses of the rejected rows. Level 7 is above the cap but the other alternative
  // can be met; the efforts 0 to 1 and 3 to 4 leave 2 to the fallback; and a chance of 0.5 can
  // fail, which also leaves the fallback open.
  it.each<[string, ...EvolutionRequirement[]]>([
    [
      "one possible alternative",
      { anyOf: [{ level: [7, 8] }, { level: [6, 6], clearArea: 1, areaNotCleared: 2 }] },
    ],
    ["a gap between the other routes", { fallback: true }, { effort: [0, 1] }, { effort: [3, 4] }],
    ["a failed roll", { fallback: true }, { randomChance: 0.5 }],
  ])("accepts a species behind %s", (_, ...routes) =>
    expect(() => checkRoutes("gilov", ...routes)).not.toThrow(),
  );
});

// The one sheet is 48 by 16 pixels, which makes three square frames. Ab has none, and the second
// roster repeats the same species, so the tables show both a missing sheet and a shared one.
describe("packSprites", () => {
  const files: ContentFiles = new Map();
  addFile(files, "public/assets/sprites/sheets/ab-egg.png", encodePng(createImage(48, 16)));
  const packed = packSprites([ROSTER, { ...ROSTER, id: "cd" }], files);
  const bindings = Buffer.from(packed.bindings, "base64");

  it("binds species by index, picks the profile that fits the sheet and marks missing sheets", () => {
    // Each pair is the first binding of a roster and its number of species, so cd starts at 2,
    // after the two species of ab.
    expect(packed.rosterOffsets).toEqual({ ab: [0, 2], cd: [2, 2] });
    expect(packed.sheetNames).toBe("ab-egg.png");
    // A profile takes six bytes, so the profile number in byte 2 of the binding is multiplied by 6
    // to find its start. The second and third byte there are the frame count and the frame size.
    const [, frames, size] = Buffer.from(packed.profileMetadata, "base64").subarray(
      6 * bindings.readUInt8(2),
    );
    // A binding takes eight bytes: the sheet index in bytes 0 and 1, the profile in byte 2, the
    // frame map in byte 3 and a hash in bytes 4 to 7.
    expect([bindings.readUInt16BE(0), frames, size]).toEqual([0, 3, 16]);
    // Byte 8 starts the binding of Ab. The highest value of each field, 65535 and 255, stands for
    // no sheet and no profile.
    expect([bindings.readUInt16BE(8), bindings.readUInt8(10)]).toEqual([65535, 255]);
    expect(bindings.readUInt32BE(12)).toBe(fnv1a("ab"));
    // The keys join the roster id and the asset name, in lower case and without its extension.
    expect(packed.legacyAliases).toEqual({ "ab:bovella": 0, "cd:bovella": 0 });
  });

  it("maps the frames of a species whose own image is a grid to the cells of its sheet", () => {
    const roster = {
      ...ROSTER,
      ombrixData: [{ name: "Pyrrel", stage: 3, format: "GGG", asset: "P.png" } as const],
    };
    const own: ContentFiles = new Map();
    addFile(own, "public/assets/sprites/sheets/pyrrel.png", encodePng(createImage(240, 16)));
    // Adds the image to the same map that it reads the sheet from, so it has to run after the
    // sheet is added and before the lookup below.
    addOwnImages(own, [{ ...roster, assetsPath: "assets/ab/" }]);
    const image = own.get("public/assets/ab/P.png");
    // In a PNG the width and height are big-endian numbers at bytes 16 and 20, right after the
    // signature and the head of the first chunk.
    expect(detectSpriteFormat({ width: image?.readUInt32BE(16), height: image?.readUInt32BE(20) })).toBe(
      "GGG",
    );

    const tables = packSprites([roster], own);
    const frames = tables.sourceFrameMaps[Buffer.from(tables.bindings, "base64").readUInt8(3)];
    // The map lists a sheet cell per frame of the image. Two entries remain after the first ten,
    // so it has twelve, and the pose names show that the last two are the breathing pair.
    expect(frames?.slice(10).map((cell) => SHEET_POSES[cell])).toEqual(["breatheOut", "breatheIn"]);
  });

  // Coverage uses the same hasSheet test and the same files as the packing above, so Ab, bound to
  // no sheet there, has to be the missing species here.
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

// A current id maps to itself. Former names are present even though their rosters are not in the
// list passed in.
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

  // The set drops repeated numbers, so 117 is the number of distinct effects. The reference counts
  // from 0: effect 5 has to give skill/vpet/004.
  it("have one reference per effect, and small attacks only for projectile specials", () => {
    const effects = Object.values(buildSkillEffects(book));
    expect(new Set(effects.map(({ legacyAssetId }) => Number(legacyAssetId)))).toHaveProperty("size", 117);
    for (const { legacyAssetId, effectAssetRef } of effects)
      expect(effectAssetRef).toBe(`skill/vpet/${String(Number(legacyAssetId) - 1).padStart(3, "0")}`);
    const numbers = buildSmallAttacks(book).map(([, number]) => number);
    expect([Math.min(...numbers), Math.max(...numbers)]).toEqual([0, 38]);
  });

  it("give every species its own strike, projectile and special in battle", () => {
    // The moves are looked up in the installed catalogue, so it has to be in place before the
    // loop.
    installBattleSkillCatalog(buildBattleSkillCatalogue(book));
    // Eggs are left out, as they have stage 0. The name passed to expect tells which species
    // failed.
    for (const { name, stage, special, attack } of book.species.filter((species) => species.stage > 0)) {
      const [strike, shot, technique] = getBattleMoves({ name, stage });
      expect([technique?.name, technique?.kind], name).toEqual([special?.name, special?.kind]);
      expect(shot?.name, name).toBe(attack?.name);
      expect(strike?.name, name).not.toBe("Attack");
    }
  });
});
