/*
 * Checks the three moves built from a battle snapshot, first without a catalogue and then with a
 * small hand-made one, and checks how a catalogue is fetched and installed. The catalogue and the
 * skill tables are shared module state, so hooks put empty ones back and one case can't feed the
 * next. Most cases go through getBattleMoves and pick a move by its position: strike, shot,
 * special.
 */
import { afterEach, beforeEach, describe, expect, it } from "vitest";
import type { BattleSnapshot } from "../data/battle";
import { getBattleMoves } from "./moves";
import {
  type BattleSkillCatalog,
  installBattleSkillCatalog,
  loadBattleSkillCatalog,
} from "./skill-catalogue";
import { installSkillTables } from "./skill-effects";

/**
 * Installing this stands for having no catalogue, which brings back the default moves.
 */
const EMPTY_CATALOGUE: BattleSkillCatalog = { text: [], aliases: [], profiles: [], presentations: [] };

/** Brindle bites as its special and spits as its only shot. */
const CATALOGUE: BattleSkillCatalog = {
  text: [
    "brindle", // 0
    "profile:brindle",
    "Brindle",
    "book",
    "Marsh Spit",
    "marsh-spit", // 5
    "Thorn Bite",
    "thorn-bite",
    "sure",
    "projectile",
    "physical", // 10
    "skill/vpet/011",
    "art/thorn",
  ],
  aliases: [[0, 1]],
  profiles: [
    [
      1,
      2,
      null,
      3,
      [],
      [
        [4, 0, 5, null, []],
        [6, 1, 7, null, []],
      ],
    ],
  ],
  presentations: [
    [5, 8, 11, 9, 12, [], null],
    [7, 8, 12, 10, -13, [], null],
  ],
};

/**
 * Joins the fields that matter here into one line per move. Undefined parts are dropped, so a
 * strike, which has no skill or effect, ends after its delay.
 */
function summary(snapshot: BattleSnapshot) {
  return getBattleMoves(snapshot).map(({ id, name, kind, impactDelayMs, skill, effectAssetRef }) =>
    [id, name, kind, impactDelayMs, skill, effectAssetRef].filter((part) => part !== undefined).join(" · "),
  );
}

describe("battle moves", () => {
  beforeEach(() => {
    installSkillTables({ skillEffectAssets: {}, smallAttackBySpecies: {} });
  });
  afterEach(() => installBattleSkillCatalog(EMPTY_CATALOGUE));

  // With no catalogue entry, the special takes its name from the species and shares the effect of
  // the normal shot. Skill 3 belongs to image 002, as references count from zero.
  it("are the three defaults for an unknown species", () => {
    expect(summary({ name: "Nobody", skill: 3 })).toEqual([
      "normal-strike · Attack · physical · 470",
      "normal-shot · Shot · projectile · 540 · 3 · skill/vpet/002",
      "special-technique · Nobody Attack · projectile · 690 · 3 · skill/vpet/002",
    ]);
  });

  // Spaces, accent and punctuation must not prevent the match with the alias "brindle". The bite
  // is the one physical move, so it fills both the strike and the special, with 470 ms and 560 ms
  // to impact. The shot takes its effect from the catalogue and ignores the snapshot's skill 3.
  it("come from the catalogue, however the species name is spelled", () => {
    installBattleSkillCatalog(CATALOGUE);
    expect(summary({ name: " Bríndle! ", skill: 3 })).toEqual([
      "thorn-bite · Thorn Bite · physical · 470",
      "marsh-spit · Marsh Spit · projectile · 540 · 12 · skill/vpet/011",
      "thorn-bite · Thorn Bite · physical · 560 · art/thorn · art/thorn",
    ]);
  });

  // The rows follow the order of the name sources: a usable move name, then a skill id, then the
  // species. Placeholders such as "V-Pet effect 4" are passed over, and "tackle" or "hammer" makes
  // the move physical.
  it.each([
    [{ skillId: "legacy-strike-fishing" }, "Strike Fishing", "projectile"],
    [{ skillId: "tumulus-tackle" }, "Tumulus Tackle", "physical"],
    [{ skillId: "vpet-effect-004" }, "Mossy Attack", "projectile"],
    [{ moves: [{ name: "V-Pet effect 4" }, { name: "Bog Hammer" }] }, "Bog Hammer", "physical"],
    [{ name: "" }, "Attack", "projectile"],
  ])("name the special of %j %s, a %s move", (fields, name, kind) => {
    expect(getBattleMoves({ name: "Mossy", ...fields })[2]).toMatchObject({ name, kind });
  });

  // Numbers below 1 and values that are not numbers all end at skill 1, whose image is 000.
  it.each([0, -2, "none", null])("draw shot 1 for the skill %j", (skill) => {
    expect(getBattleMoves({ skill })[1]).toMatchObject({ skill: 1, effectAssetRef: "skill/vpet/000" });
  });

  // The small attack replaces the effect of the special alone; the normal shot keeps the skill of
  // the snapshot.
  it("show a special shot with the small attack of the species", () => {
    const attack = { smallAttackId: 0, skill: "xelcord/atk_s_00", effectAssetRef: "skill/xelcord/atk_s_00" };
    installSkillTables({ skillEffectAssets: {}, smallAttackBySpecies: { mossy: attack } });
    const [, shot, special] = getBattleMoves({ name: "Mossy", skill: 3 });
    expect(special).toMatchObject({ skill: attack.skill, effectAssetRef: attack.effectAssetRef });
    expect(shot).toMatchObject({ skill: 3 });
  });
});

describe("loading the skill catalogue", () => {
  afterEach(() => installBattleSkillCatalog(EMPTY_CATALOGUE));

  // The first response carries a valid catalogue, so its status alone must cause the rejection.
  // The second succeeds but lacks the other tables.
  it.each([
    { response: { ok: false, status: 503, json: async () => CATALOGUE }, warning: /returned HTTP 503/ },
    {
      response: { ok: true, status: 200, json: async () => ({ text: ["alone"] }) },
      warning: /could not be loaded/,
    },
  ])("falls back to the default moves with one warning: $warning", async ({ response, warning }) => {
    // Collects each warning, so that the comparison below also fails if a second one is logged.
    const warnings: unknown[] = [];
    const logger = { warn: (text: unknown) => void warnings.push(text), error: () => {} };
    await loadBattleSkillCatalog({ fetch: async () => response, logger });
    expect(warnings).toEqual([expect.stringMatching(warning)]);
    expect(getBattleMoves({ name: "Brindle" })[0]).toMatchObject({ id: "normal-strike" });
  });

  it("installs the fetched catalogue", async () => {
    const logger = { warn: () => {}, error: () => {} };
    // Answers ok for the expected path alone; a request for another path would leave the default
    // moves in place.
    const fetch = async (path: string) => ({
      ok: path === "/canonical-battle-skills.json",
      status: 200,
      json: async () => CATALOGUE,
    });
    await loadBattleSkillCatalog({ fetch, logger });
    expect(getBattleMoves({ name: "Brindle" })[1]).toMatchObject({ id: "marsh-spit" });
  });
});
