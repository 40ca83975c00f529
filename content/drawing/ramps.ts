import { type Colour, colour } from "./image";

/** Five tones of one material, darkest first. */
export interface Ramp {
  readonly outline: Colour;
  readonly dark: Colour;
  readonly mid: Colour;
  readonly light: Colour;
  readonly highlight: Colour;
}

function ramp(outline: string, dark: string, mid: string, light: string, highlight: string): Ramp {
  return {
    outline: colour(outline),
    dark: colour(dark),
    mid: colour(mid),
    light: colour(light),
    highlight: colour(highlight),
  };
}

/** The palette of all game art. Shadows shift cooler and highlights warmer. */
export const RAMPS = {
  ember: ramp("#3a1230", "#962a3c", "#d94f3d", "#f58a4b", "#ffd28a"),
  amber: ramp("#43182b", "#ab4a2b", "#e8863a", "#fbbf5a", "#fff0a8"),
  corn: ramp("#43262b", "#b0702a", "#eebb3c", "#fbe271", "#fffbc4"),
  leaf: ramp("#12302f", "#2c6b46", "#5cab4b", "#a6d95c", "#e6f7a0"),
  lagoon: ramp("#10263f", "#1f6273", "#35a596", "#7fdcb0", "#d6fbd0"),
  sky: ramp("#1a1f4d", "#2f55a0", "#4b92dc", "#8ccff2", "#dcf8fb"),
  violet: ramp("#1f1440", "#4e3390", "#8558cc", "#bd8fee", "#f0cdfb"),
  rose: ramp("#3b1440", "#a03a7c", "#e573a4", "#fbaec0", "#ffe6dc"),
  bark: ramp("#2b1626", "#6b3b38", "#a8694a", "#d6a06a", "#f6d7a0"),
  cream: ramp("#3d2a3c", "#a4857c", "#dcc6a4", "#f5ead0", "#fffdf0"),
  steel: ramp("#1b1c33", "#4a5272", "#8089a3", "#b9c3cc", "#eef4ee"),
  coal: ramp("#0f0b1e", "#352c54", "#574c78", "#8a7fae", "#bdb6d4"),
} as const satisfies Record<string, Ramp>;

export type RampName = keyof typeof RAMPS;

/** Colours that are not part of a ramp. */
export const INK = {
  black: colour("#1a1226"),
  white: colour("#ffffff"),
  pale: colour("#d5dde6"),
  mouth: colour("#7a1f3a"),
  tongue: colour("#f0788c"),
  glow: colour("#ffe14d"),
  hotGlow: colour("#ff5a3c"),
  water: colour("#8fdcff"),
} as const;
