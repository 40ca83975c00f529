/** How a sheet of cells is laid out. */
export type SpriteFormat =
  | "BAZOK"
  | "BAZOK48"
  | "BAZWEN"
  | "ZURGO"
  | "BAZOKVertical"
  | "QUACHorizontal"
  | "QUAC"
  | "QUACVertical"
  | "Actor2x5"
  | "GGG"
  | "Tortoiseshell"
  | "StaticImage";

type ActionCells = Readonly<Record<string, readonly number[]>>;

/** How a sheet is cut into named actions; frame numbers are cells. */
export interface SpriteProfile {
  format: SpriteFormat;
  frameCount: number;
  logicalSize: number;
  actionLayout?: string;
  actionCycles?: Readonly<Record<string, number>>;
  directional?: boolean;
  actions: ActionCells;
  /** Cells authored facing right; they are drawn as they are. */
  mirroredActions?: ActionCells;
}

/** The decoded binding of one roster entry to its sheet. */
export interface SpriteBinding {
  rosterId: string;
  entryIndex: number;
  profileIndex: number;
  variantId: string;
  asset: string;
  spriteProfile: SpriteProfile;
  /** Maps a source frame number (the index) to a cell of the sheet. */
  sourceFrameMap: readonly number[];
}

/** A loaded sheet's profile and image size. */
export interface SpriteMeta {
  format?: SpriteFormat;
  width?: number;
  height?: number;
  spriteProfile?: SpriteProfile;
  [key: string]: unknown;
}

export interface SpriteFrame {
  clip: { x: number; y: number; w: number; h: number };
  /** Authored right-facing cell, drawn unmirrored when the pet faces right. */
  mirroredClip?: { x: number; y: number; w: number; h: number };
  /** Seconds. */
  duration: number;
}

/** A looping list of frames that the pet's tick advances. */
export interface SpriteAnimationState {
  readonly name: string;
  readonly frames: readonly SpriteFrame[];
  currentFrameIndex: number;
  timeInCurrentFrame: number;
  finished: boolean;
  readonly currentFrame: SpriteFrame;
  /** Returns true if the current frame changed. */
  update(dt: number): boolean;
  reset(): void;
}

/**
 * All sheets, profiles and bindings in compact form. The four long tables are Base64 strings of fixed-size
 * records.
 */
export interface PackedSpriteMetadata {
  readonly actionNames: readonly string[];
  readonly formats: readonly SpriteFormat[];
  readonly layouts: readonly string[];
  readonly actionCycles: readonly Readonly<Record<string, number>>[];
  readonly sequences: readonly (readonly number[])[];
  /** By roster id: the index of its first binding, and its binding count. */
  readonly rosterOffsets: Readonly<Record<string, readonly number[]>>;
  /** Maps "<roster id>:<asset name key>" to the entry's index in its roster. */
  readonly legacyAliases: Readonly<Record<string, number>>;
  /** Newline-separated. */
  readonly sheetNames: string;
  readonly sheetVariantHashes: string;
  readonly bindings: string;
  readonly profileMetadata: string;
  readonly profileActions: string;
  readonly profileMirroredActions: Readonly<Record<string, readonly number[]>>;
  readonly sourceFrameMaps: readonly (readonly number[])[];
}

/** The folder of the sheets in `sheetNames`. */
export const SHEET_FOLDER = "assets/sprites/sheets/";
/** Marks an unset two-byte sheet index in `bindings`. */
export const NO_SHEET = 0xffff;
/** Marks an unset one-byte index in the packed tables. */
export const NO_INDEX = 0xff;
