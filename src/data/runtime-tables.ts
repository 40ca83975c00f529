import type { SkillEffectAsset } from "./battle";
import type { RosterAssetCoverage, RosterRecord } from "./rosters";
import type { PackedSpriteMetadata } from "./sprites";

/** The pictures of the quest screens; every path lies below "assets/". */
export interface AdventureArt {
  /** By quest family. */
  readonly banners: Readonly<Record<string, string>>;
  /** By quest family; the first layer lies at the bottom. */
  readonly bannerLayers: Readonly<Record<string, readonly string[]>>;
  /** By adventure and the name of its area. */
  readonly stageBackgrounds: Readonly<Record<string, Readonly<Record<string, string>>>>;
}

/** Names by namespace; the game's own is "zelvo". */
type ByNamespace<Value> = Readonly<Record<string, Value>>;

export interface EntryIdentity {
  readonly entryId: string;
  /** The same in every roster that lists the species. */
  readonly speciesId: string;
  readonly aliases: ByNamespace<readonly string[]>;
}

export interface RosterIdentity {
  readonly canonicalRosterId: string;
  readonly assetsPaths: ByNamespace<string>;
  readonly legacyIds: ByNamespace<readonly string[]>;
  /** In the order of the roster's species. */
  readonly entries: readonly EntryIdentity[];
}

export interface RosterIdentityMap {
  readonly rosterAliases: Readonly<Record<string, string>>;
  readonly rosters: readonly RosterIdentity[];
}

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
