import cutIns from "./generated/cut-ins";

interface FrameStrip {
  readonly name: string;
  readonly assetPath: string;
  readonly frameWidth: number;
  readonly frameHeight: number;
  readonly frameCount: number;
}

/** A strip drawn for the species itself. */
export interface IllustratedCutIn extends FrameStrip {
  readonly stage: number;
  readonly sourceType: "STAVICK";
  readonly author: "Stavick";
}

/** A still image of the fusion series. */
export interface FusionSeriesCutIn {
  readonly name: string;
  readonly assetPath: string;
  readonly kind: "wendal";
  readonly width: 96;
  readonly height: 48;
}

/** An animated image of the colour series. */
export interface AnimatedCutIn {
  readonly name: string;
  readonly assetPath: string;
  readonly kind: "quac";
}

/** The strip on a card of the bracelet line. */
export interface CardSprite extends FrameStrip {
  readonly sourceType: "KDM" | "ZFM";
  readonly sourceCardName: string;
}

type BySpecies<CutIn> = Readonly<Record<string, CutIn>>;

/** The close-up shown when a species uses its special move, by species key. */
export const illustratedCutIns: BySpecies<IllustratedCutIn> = cutIns;

// Empty, because every fighter has an illustrated cut-in.
export const fusionSeriesCutIns: BySpecies<FusionSeriesCutIn> = {};
export const animatedGifCutIns: BySpecies<AnimatedCutIn> = {};
export const officialCardSprites: BySpecies<CardSprite> = {};
