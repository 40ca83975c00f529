/*
 * Re-exports generated tables under their own names and turns the numbered small attacks into
 * frozen records keyed by species.
 */
import type { SmallAttack } from "../battle";
import tables from "../generated/runtime-tables";

export const {
  rosterAliases,
  legacySpeciesRosters,
  rosterAssetCoverage,
  spriteSheetMetadata,
  rosterIdentityMap,
  adventureArt,
  skillEffectAssets,
  speciesFallbackAssets,
  officialBabySpeciesIds,
  areaFRules,
} = tables;

function smallAttack(smallAttackId: number): SmallAttack {
  // Ids are padded to two digits to match the asset names: 7 gives "xelcord/atk_s_07", and its
  // effect is "skill/xelcord/atk_s_07".
  const skill = `xelcord/atk_s_${String(smallAttackId).padStart(2, "0")}`;
  return Object.freeze({ smallAttackId, skill, effectAssetRef: `skill/${skill}` });
}

/** The small shot of a species, by species key. */
export const smallAttackBySpecies: Readonly<Record<string, SmallAttack>> = Object.freeze(
  Object.fromEntries(tables.smallAttacks.map(([species, id]) => [species, smallAttack(id)])),
);
