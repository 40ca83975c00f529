/*
 * Defines the palette as named ramps of five tones plus single inks, parsed from hex strings once,
 * when the module loads. Other code picks ramps by name: `colourTable` lays three of them out as
 * consecutive tone indexes, and `outlined` looks up the outline from a pixel's colour alone. A
 * colour shared by two ramps would therefore take the outline of the later one.
 */
import { type Colour, colour } from "./image";

/** Five tones of one material, darkest first. */
export interface Ramp {
  /**
   * Step 0 of the ramp, and the colour `outlined` puts around pixels of any of its five tones.
   */
  readonly outline: Colour;
  /**
   * Step 1, the value of `DARK_STEP` in tones.ts.
   */
  readonly dark: Colour;
  readonly mid: Colour;
  readonly light: Colour;
  readonly highlight: Colour;
}

/**
 * All five parameters are strings, so the compiler cannot catch a wrong order; pass them darkest
 * first.
 */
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
  wine: ramp("#2a0d26", "#6e1c3f", "#b02f52", "#e0607a", "#ffb3ad"),
  coral: ramp("#45172f", "#bd4f52", "#f58670", "#ffb99a", "#ffe8cf"),
  copper: ramp("#2f1420", "#82391f", "#c4672f", "#eb9d58", "#ffdca0"),
  sand: ramp("#3c2828", "#9c7448", "#d4b06c", "#eed798", "#fff6d0"),
  moss: ramp("#1d2420", "#4c5a2c", "#83913c", "#bcc463", "#ecefa8"),
  lime: ramp("#1c3326", "#55922c", "#9fd43a", "#d6f26a", "#f8ffc0"),
  pine: ramp("#0b1f26", "#1b4a45", "#2f7d5c", "#63b47e", "#b8e6ae"),
  mint: ramp("#173540", "#4a9c8c", "#8fdcba", "#c6f5d8", "#f2fff0"),
  frost: ramp("#22305c", "#5f8fc4", "#9fd0ee", "#d2f0fa", "#f8ffff"),
  navy: ramp("#0e1133", "#232e70", "#3d52ad", "#7189de", "#bccaf8"),
  plum: ramp("#260f33", "#62246e", "#a03fa0", "#d67ccc", "#f8c4ea"),
  lilac: ramp("#30234f", "#8570b8", "#bba5e6", "#e0d0f8", "#faf2ff"),
  snow: ramp("#2c2c48", "#9ca2c0", "#dde2ee", "#f4f7fc", "#fefeff"),
} as const satisfies Record<string, Ramp>;

/**
 * Derived from the keys of `RAMPS`, so a new ramp is usable by name at once and a misspelt name
 * fails to compile.
 */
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
