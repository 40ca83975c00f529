/** The pictures of the quest screens; every path lies below "assets/". */
export interface AdventureArt {
  /** By quest family. */
  readonly banners: Readonly<Record<string, string>>;
  /** By quest family; the first layer lies at the bottom. */
  readonly bannerLayers: Readonly<Record<string, readonly string[]>>;
  /** By adventure and the name of its area. */
  readonly stageBackgrounds: Readonly<Record<string, Readonly<Record<string, string>>>>;
}
