/*
 * Holds the layers that make up a head, along with the bare body that belongs to a skin. Small
 * builders turn colour sets or letter pictures into `Layer` records keyed by item name. Head
 * pictures share one grid of twelve columns, in which the head fills columns 2 to 9 of rows 2 to
 * 8, so skin, eyes, hair and hat line up without offsets. A dot paints nothing, and that is how
 * hair and hats leave the face visible.
 */
import { type Colour, colour } from "../../drawing/image";
import { type Layer, OUTLINE } from "./figure";

/** Skin, eyes, hair and what is worn on the head, by item. */

const SKINS: readonly (readonly [string, string, string])[] = [
  ["#fbe0c0", "#f0bf96", "#d0906e"],
  ["#f2caa0", "#dea377", "#b57753"],
  ["#d9a273", "#bd8054", "#93593a"],
  ["#a96f48", "#8b5534", "#673a26"],
  ["#7c4e37", "#623a2a", "#46281f"],
];

/**
 * Covers the whole figure, unlike the other layers here. The head has exactly the shape of the
 * body mask used for outlining, so the outline runs around the skin and never across it; change
 * one shape and the other must follow. The second leg and shoe use the middle tone, which sets
 * them apart from the first.
 */
function skin([light, mid, dark]: readonly [string, string, string]): Layer {
  return {
    colours: { l: colour(light), m: colour(mid), d: colour(dark) },
    head: [
      "............",
      "............",
      "....llll....",
      "...lllllm...",
      "..lllllllm..",
      "..llllllmm..",
      "..lllllldm..",
      "...llllldm..",
      "....lllmm...",
    ],
    trunk: ["dmmmd", "lllmm", "llmmm"],
    sleeve: "l",
    hand: "l",
    legs: { h: "m", a: "l", b: "m", p: "l", q: "m" },
  };
}

/**
 * Names run from `Base1` to `Base5` by position, so a tone inserted in the middle of `SKINS` would
 * rename those after it.
 */
export const SKIN_LAYERS: Readonly<Record<string, Layer>> = Object.fromEntries(
  SKINS.map((tones, index) => [`Base${index + 1}`, skin(tones)]),
);

/**
 * Open eyes take two rows, dark above light. The `asleep` picture replaces them in the lying poses
 * with dark pixels on the lower row; without it the figure would sleep with open eyes.
 */
function eyes(dark: string, light: string): Layer {
  return {
    colours: { d: colour(dark), l: colour(light) },
    head: [
      "............",
      "............",
      "............",
      "............",
      "............",
      "...d..d.....",
      "...l..l.....",
    ],
    asleep: [
      "............",
      "............",
      "............",
      "............",
      "............",
      "............",
      "...d..dd....",
    ],
  };
}

/**
 * `Glass1` is written out by hand. It has no `asleep` picture, so the glasses stay on while lying.
 * Its frame uses `OUTLINE` as a letter because no outline is added automatically over the body.
 */
export const EYE_LAYERS: Readonly<Record<string, Layer>> = {
  Eyes_Blue: eyes("#314a7b", "#5263bd"),
  Eyes_Blue2: eyes("#3a6b73", "#84c5d6"),
  Eyes_green1: eyes("#3a6b3a", "#63a563"),
  Eyes_green2: eyes("#192908", "#4a5a31"),
  Eyes_hazel1: eyes("#4a2910", "#734231"),
  Eyes_hazel2: eyes("#734231", "#e67b31"),
  Eyes_hazel3: eyes("#4a2910", "#665a56"),
  Eyes_purple: eyes("#7b6394", "#af94c5"),
  Glass1: {
    colours: { k: OUTLINE, l: colour("#84c5d6"), d: colour("#3a6b73") },
    head: [
      "............",
      "............",
      "............",
      "............",
      "............",
      "..kdkkddkkk.",
      "..klkklldk..",
    ],
  },
};

/**
 * Light, middle and dark tone, shared by all hairstyles and the beard; a change here recolours
 * every one of them.
 */
const HAIR_COLOURS: Readonly<Record<string, Colour>> = {
  h: colour("#edd77e"),
  m: colour("#e0a638"),
  d: colour("#87630e"),
};

/** Pixel art per hairstyle; the face starts at column 2 of row 5. */
const HAIR: Readonly<Record<string, readonly string[]>> = {
  hair1: [
    "............",
    "....hhmm....",
    "...hhmmmmm..",
    "..hhmmmmmmd.",
    "..mhmmmmmmd.",
    ".......mmdd.",
    "........mdd.",
    ".........d..",
  ],
  hair2: [
    "............",
    "....hhmm....",
    "...hhmmmmm..",
    "..hhmmmmmmd.",
    "..hmmmmmmmd.",
    ".......mmmd.",
    ".......mmmd.",
    "........mmd.",
    "........mmd.",
    "........mmd.",
    ".........dd.",
  ],
  hair3: [
    "............",
    "..hh.hm.mm..",
    "...hhmmmmmd.",
    "..hhmmmmmmmd",
    "..mhmmmmmmd.",
    ".......mmmdd",
    "........md..",
  ],
  hair4: [
    "............",
    "....hhmm....",
    "...hhmmmmmhm",
    "..hhmmmmmdmm",
    "..mmmmmmdd.m",
    "........d.md",
    "..........md",
    "..........d.",
  ],
  hair5: [
    "............",
    "....hhmm....",
    "...hhmmmmm..",
    "..hhmmmmmmd.",
    "..mmmmmmmmd.",
    "..m....mmmd.",
    ".......mmmd.",
    ".......mmmd.",
    "........dd..",
  ],
  hair6: ["............", "....hhmmm...", "....hhmmmm..", "....hmmmmd..", ".....mmmdd..", "........dd.."],
  hair7: [
    "............",
    "...hhhmmm...",
    ".hhhmmmmmmm.",
    ".hhmmmmmmmmd",
    ".hmmmmmmmmdd",
    "..m....mmmdd",
    "........mmd.",
    ".........d..",
  ],
  hair8: [
    "............",
    "....hhmm....",
    "...hhmmmmm..",
    "..hhmmmmmmd.",
    ".hmmmmmmmmhm",
    "hm.....mmhmm",
    "hm.......hmd",
    "m........hmd",
    "..........d.",
  ],
  hair9: [
    "............",
    "...hhhmm....",
    "..hhhmmmmm..",
    ".hhhmmmmmmd.",
    ".hhmm..mmmd.",
    ".hm.....mmd.",
    "..m......d..",
  ],
  hair10: [
    "............",
    "....hhmm....",
    "...hhmmmmmm.",
    "..hhmmmmmmd.",
    "..mmmmmmmmmd",
    "..m....mmmd.",
    "........mmmd",
    "........mmd.",
    "........mmmd",
    ".........md.",
    "..........dd",
  ],
  hair11: [
    "............",
    "....hhmm....",
    "...hhhmmmm..",
    "..hhhmmmmmd.",
    "..hhhmmmmmd.",
    "..mdmdmmmmd.",
    ".........dd.",
  ],
  hair12: [
    "............",
    ".....hhmm...",
    "....hmdmmm..",
    "..hhmmmmmdd.",
    "..mmmmmmmmd.",
    "........mdd.",
    ".........d..",
  ],
  hair13: [
    "............",
    "..hhhhmm....",
    "..hhhmmmmm..",
    ".hhhmmmmddd.",
    "..hmmmm.dddd",
    ".........dd.",
    ".........d..",
  ],
  hair0: ["............", "............", "....mmmm....", "...mmmmmmd..", ".......mmd..", "........dd.."],
  Beard1: [
    "............",
    "............",
    "....mmmm....",
    "...mmmmmmd..",
    ".......mmd..",
    "........dd..",
    "........dd..",
    "..mdmmmmmd..",
    "...hmmmmm...",
    "....hmmm....",
  ],
};

/**
 * Pictures may differ in height: `hair6` ends after six rows, while `hair2` has eleven and reaches
 * the second trunk row. Row 0 is empty in each, which keeps the top pixel row of the cell free for
 * the outline. `Beard1` repeats the short hair of `hair0` and adds the beard below, so the two
 * should change together.
 */
export const HAIR_LAYERS: Readonly<Record<string, Layer>> = Object.fromEntries(
  Object.entries(HAIR).map(([item, head]) => [item, { colours: HAIR_COLOURS, head }]),
);

/**
 * A hat brings its own palette, so its `l`, `m` and `d` have nothing to do with those of skin or
 * hair. Below the brim it continues at the back of the head, in columns 8 to 10, and leaves the
 * face free.
 */
export const HAT_LAYERS: Readonly<Record<string, Layer>> = {
  Cubbet_hat1: {
    colours: {
      m: colour("#686577"),
      d: colour("#4d3b44"),
      l: colour("#c3c2c7"),
      g: colour("#8f8c9d"),
      // Nearly the outline's colour, which players cannot change.
      k: colour("#321f3e"),
    },
    head: [
      "............",
      "..mm....mm..",
      "..mlmmmmlmd.",
      ".mkmmmkmmmmd",
      ".lglglglglgd",
      "........mmd.",
      "........mmd.",
      ".........d..",
    ],
  },
};
