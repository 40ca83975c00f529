import type { SkillEffectAsset } from "./battle";
import type { RosterCoverageEntry, RosterRecord } from "./rosters";
import type { PackedSpriteMetadata } from "./sprites";

/** Images for the quest screens; paths are relative to "assets/". */
export interface AdventureArt {
  /** By quest family. */
  readonly banners: Readonly<Record<string, string>>;
  /** By quest family; the first layer is at the bottom. */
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
  /** Maps any known id or name of a roster to its current id. */
  readonly rosterAliases: Readonly<Record<string, string>>;
  /** Species that old saves may hold and no roster lists any more. */
  readonly legacySpeciesRosters: readonly RosterRecord[];
  readonly rosterAssetCoverage: Readonly<Record<string, RosterCoverageEntry>>;
  readonly spriteSheetMetadata: PackedSpriteMetadata;
  readonly rosterIdentityMap: RosterIdentityMap;
  readonly adventureArt: AdventureArt;
  /** By skill id. */
  readonly skillEffectAssets: Readonly<Record<string, SkillEffectAsset>>;
  /** By species key: fallback images to try. */
  readonly speciesFallbackAssets: Readonly<Record<string, readonly string[]>>;
  readonly officialBabySpeciesIds: readonly string[];
  /** By roster: the species unlocked only by Qasseth's last stage, and the species that can evolve into it. */
  readonly areaFRules: Readonly<Record<string, AreaFRule>>;
  /** Pairs of species key and small attack id. */
  readonly smallAttacks: readonly (readonly [string, number])[];
}
