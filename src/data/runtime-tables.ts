import type { AdventureArt } from "./adventure-art";
import type { SkillEffectAsset } from "./battle";
import type { RosterIdentityMap } from "./roster-identity";
import type { RosterAssetCoverage, RosterRecord } from "./rosters";
import type { PackedSpriteMetadata } from "./sprites";

export interface AreaFRule {
  readonly target: string;
  readonly sources: readonly string[];
}

/** The lookup tables that the content build derives from the rosters. */
export interface RuntimeTables {
  /** Any known id or name of a roster: its present id. */
  readonly rosterAliases: Readonly<Record<string, string>>;
  /** Species that old saves may hold and no roster lists any more. */
  readonly legacySpeciesRosters: readonly RosterRecord[];
  readonly rosterAssetCoverage: Readonly<Record<string, RosterAssetCoverage>>;
  readonly spriteSheetMetadata: PackedSpriteMetadata;
  readonly rosterIdentityMap: RosterIdentityMap;
  readonly adventureArt: AdventureArt;
  /** By skill id. */
  readonly skillEffectAssets: Readonly<Record<string, SkillEffectAsset>>;
  /** By species key: further pictures to try. */
  readonly speciesFallbackAssets: Readonly<Record<string, readonly string[]>>;
  readonly officialBabySpeciesIds: readonly string[];
  /** By roster: the species that only Qasseth's last stage opens, and those that may become it. */
  readonly areaFRules: Readonly<Record<string, AreaFRule>>;
  /** By species key: the number of its small shot. */
  readonly smallAttacks: readonly (readonly [string, number])[];
}
