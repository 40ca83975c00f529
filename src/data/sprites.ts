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
  /** Position: frame number of the source; value: cell of the sheet. */
  sourceFrameMap: readonly number[];
}

/** The loaded sheet as the creature knows it: its profile with the picture's size. */
export interface SpriteMeta {
  format?: SpriteFormat;
  width?: number;
  height?: number;
  spriteProfile?: SpriteProfile;
  [key: string]: unknown;
}

export interface SpriteFrame {
  clip: { x: number; y: number; w: number; h: number };
  /** Authored right-facing cell, drawn unmirrored when the creature faces right. */
  mirroredClip?: { x: number; y: number; w: number; h: number };
  /** Seconds. */
  duration: number;
}

/** A looping list of frames that the creature's tick advances. */
export interface SpriteAnimationState {
  readonly name: string;
  readonly frames: readonly SpriteFrame[];
  currentFrameIndex: number;
  timeInCurrentFrame: number;
  finished: boolean;
  readonly currentFrame: SpriteFrame;
  /** True when the current frame changed. */
  update(dt: number): boolean;
  reset(): void;
}

/** Every sheet, profile and binding in compact form: the four long tables are Base64 texts of fixed records. */
export interface PackedSpriteMetadata {
  readonly actionNames: readonly string[];
  readonly formats: readonly SpriteFormat[];
  readonly layouts: readonly string[];
  readonly actionCycles: readonly Readonly<Record<string, number>>[];
  readonly sequences: readonly (readonly number[])[];
  /** Roster id: its first binding and how many it has. */
  readonly rosterOffsets: Readonly<Record<string, readonly number[]>>;
  /** "<roster id>:<asset name key>": place of the entry in its roster. */
  readonly legacyAliases: Readonly<Record<string, number>>;
  /** One a line. */
  readonly sheetNames: string;
  readonly sheetVariantHashes: string;
  readonly bindings: string;
  readonly profileMetadata: string;
  readonly profileActions: string;
  readonly profileMirroredActions: Readonly<Record<string, readonly number[]>>;
  readonly sourceFrameMaps: readonly (readonly number[])[];
}
