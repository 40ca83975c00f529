export const AVATAR_CATEGORIES = [
  "base",
  "eyes",
  "hair",
  "shirt",
  "pants",
  "suit",
  "hat",
  "accessory",
] as const;
export type AvatarCategory = (typeof AVATAR_CATEGORIES)[number];

export const COLOR_GROUPS = ["main", "details", "details2"] as const;
export type ColorGroup = (typeof COLOR_GROUPS)[number];

/** `h` is added to the hue, in degrees; `s` and `v` multiply saturation and brightness. */
export interface TamerColorShift {
  h: number;
  s: number;
  v: number;
}

export type GroupShifts = Record<ColorGroup, TamerColorShift>;

export interface TamerAppearance {
  v: number;
  mode: "outfit" | "suit";
  base: string;
  eyes: string;
  hair: string;
  shirt: string;
  pants: string;
  /** In outfit mode, the last suit chosen. */
  suit: string | null;
  hat: string | null;
  accessories: string[];
  hsv: {
    eyes: TamerColorShift;
    hair: TamerColorShift;
    shirt: GroupShifts;
    pants: GroupShifts;
    hat: GroupShifts;
    /** Used for a worn accessory without a shift of its own. */
    accessory: TamerColorShift;
    accessories: Record<string, TamerColorShift>;
  };
}

type ByCategory<Value> = Partial<Record<AvatarCategory, Value>>;

export interface TamerAvatarCatalog {
  version: number;
  assetRoot: string;
  frameSize: number;
  sheetColumns: number;
  /** The sheet row of each animation. */
  animations: Record<string, number>;
  /** In display order. */
  items: ByCategory<string[]>;
  defaultUnlocked: ByCategory<"*" | string[]>;
  colorGroups: ByCategory<Record<string, ColorGroup[]>>;
  /** Older ids that stored appearances may hold, in lower case. */
  aliases: ByCategory<Record<string, string>>;
  folders: ByCategory<string>;
  /** Higher is drawn later. */
  layerZ: ByCategory<number | { default: number; items: Record<string, number> }>;
  defaultAppearance: TamerAppearance;
}

export const MAX_ACCESSORIES = 3;
