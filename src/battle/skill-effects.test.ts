/*
 * Checks how a skill record finds its effect and image path, using small tables that are
 * reinstalled before each test because the module keeps them as shared state.
 */
import { beforeEach, describe, expect, it } from "vitest";
import type { SkillEffectAsset } from "../data/battle";
import { installSkillTables, resolveCanonicalSkillEffect, skillEffectAssetPath } from "./skill-effects";

function effect(legacyAssetId: string, effectAssetRef: string): SkillEffectAsset {
  return {
    effectAssetRef,
    fallbackAssetRef: null,
    legacyAssetId,
    path: `public/assets/Skills/${legacyAssetId}.png`,
  };
}

const ember = effect("5", "skill/vpet/004");
const frost = effect("7", "skill/vpet/006");

describe("skill effects", () => {
  beforeEach(() => {
    // One asset under two ids is allowed, since both have the same reference. Lookup by reference
    // gives the first id, "ember", while "old-ember" stays reachable by id.
    installSkillTables({
      skillEffectAssets: { ember, "old-ember": ember, frost },
      smallAttackBySpecies: {},
    });
  });

  // Each row fails the earlier lookups, so the next one has to answer; " 7 " also shows that
  // legacy numbers are trimmed.
  it.each([
    {
      by: "its reference first",
      record: { effectAssetRef: "skill/vpet/004", skillId: "frost" },
      found: "ember",
    },
    {
      by: "its skill id next",
      record: { effectAssetRef: "skill/none", skillId: "old-ember" },
      found: "old-ember",
    },
    { by: "its legacy number last", record: { skillId: "unknown", skill: " 7 " }, found: "frost" },
    { by: "nothing", record: {}, found: undefined },
  ])("are found by $by", ({ record, found }) => {
    expect(resolveCanonicalSkillEffect(record)?.skillId).toBe(found);
  });

  // A resolved effect's path wins over the number 99. Unresolved text goes into the path as it is,
  // and an empty record falls back to 1.
  it.each([
    [{ skill: 5 }, "assets/Skills/5.png"],
    [{ skillId: "frost", skill: 99 }, "assets/Skills/7.png"],
    [{ skill: "xelcord/atk_s_03" }, "assets/Skills/xelcord/atk_s_03.png"],
    [{}, "assets/Skills/1.png"],
  ])("of %j show %s", (record, path) => {
    expect(skillEffectAssetPath(record)).toBe(path);
  });

  it("reject two images for one legacy number", () => {
    const tables = {
      skillEffectAssets: { ember, glow: effect("5", "skill/vpet/009") },
      smallAttackBySpecies: {},
    };
    expect(() => installSkillTables(tables)).toThrow("Ambiguous canonical effect for Zelvo skill 5");
  });
});
