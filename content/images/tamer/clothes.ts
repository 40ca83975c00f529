/*
 * Holds the pixel art of clothing as `Layer` data; the posing is done where layers are drawn. Each
 * letter in a picture or a sleeve, hand or leg field is looked up in the `colours` of its own
 * layer, so the same letter may differ between layers. Parts a layer leaves out are not painted,
 * which lets the layers beneath show through.
 */
import { type Colour, colour } from "../../drawing/image";
import { type Layer, OUTLINE } from "./figure";

/** Tops, bottoms, suits and accessories, by item. Players can recolour these colours. */

const CLOTH: Readonly<Record<string, Colour>> = {
  M: colour("#9b3746"),
  D: colour("#623137"),
  Y: colour("#eecd48"),
  y: colour("#d09e37"),
  W: colour("#d3d7de"),
  w: colour("#a8b0bd"),
};
/**
 * `K` and `k` are lighter here than in `BOTTOM_COLOURS`, so letters cannot be moved between tops
 * and bottoms without a change of shade.
 */
const TOP_COLOURS = { ...CLOTH, K: colour("#5c5f70"), k: colour("#474a58") };
const BOTTOM_COLOURS = { ...CLOTH, K: colour("#4b4f63"), k: colour("#383950") };

/**
 * Sets no `hand`, so hands stay bare under a sleeve. Without collar rows the `head` key is left
 * out altogether.
 */
function top(trunk: readonly string[], sleeve: string, head?: readonly string[]): Layer {
  return { colours: TOP_COLOURS, trunk, sleeve, ...(head ? { head } : {}) };
}

/**
 * Eight empty rows that push a collar down to the lower edge of the head. Row 8 is the chin; row 9
 * falls on the first trunk row and covers it, because the head part is painted after the trunk.
 */
const COLLAR_ROWS = [
  "............",
  "............",
  "............",
  "............",
  "............",
  "............",
  "............",
  "............",
];

export const TOP_LAYERS: Readonly<Record<string, Layer>> = {
  shirt0: top(["MMMMD", "MMMMD", "MMMDD"], "M"),
  shirt1: top(["MYMMD", "MYMMD", "yyyyy"], "M"),
  shirt2: top(["MMMMD", "YYYYy", "MMMMD"], "W"),
  shirt3: top(["WMMMW", "MWMMD", "MMWDD"], "M", [...COLLAR_ROWS, "........MMD.", "........MMD."]),
  shirt4: top(["YWWWy", "YYWyy", "YYWyy"], "W"),
  shirt5: top(["MWMWD", "MWMWD", "MYMYD"], "W"),
  shirt6: top(["KYYKk", "KKYkk", "KKKkk"], "K", [...COLLAR_ROWS, "...YYYYYYy..", ".........yY."]),
  shirt7: top(["YMMMy", "WWWWw", "MMMMD"], "D", [
    ...COLLAR_ROWS,
    "....MMMMMMD.",
    "..........MD",
    "..........MD",
  ]),
};

/**
 * Maps the arguments to the part letters of the leg pictures. For `pants1` the standing row
 * `.aa.bb.` is painted with `K` on the near leg and `k` on the far one. All five are plain
 * strings, so the type checker won't notice two in the wrong order.
 */
function bottom(hip: string, near: string, far: string, shoe: string, farShoe: string): Layer {
  return { colours: BOTTOM_COLOURS, legs: { h: hip, a: near, b: far, p: shoe, q: farShoe } };
}

export const BOTTOM_LAYERS: Readonly<Record<string, Layer>> = {
  pants1: bottom("y", "K", "k", "M", "D"),
  pants2: bottom("Y", "M", "D", "W", "w"),
  pants3: bottom("M", "W", "w", "Y", "y"),
  pants4: bottom("y", "M", "D", "k", "k"),
};

/**
 * A suit dresses head, trunk, arms, hands and legs in one layer with its own palette. Dots inside
 * the heads of Cubbet and Lorvek leave the face open, while Yestle covers the whole head.
 */
export const SUIT_LAYERS: Readonly<Record<string, Layer>> = {
  // A round-eared cub
  Cubbet: {
    colours: { m: colour("#a8694a"), l: colour("#d6a06a"), d: colour("#6b3b38"), c: colour("#f6d7a0") },
    head: [
      "............",
      "..mm....mm..",
      "..clmmmmcmd.",
      ".llmmmmmmmmd",
      ".lm......mmd",
      ".l.......mmd",
      ".m.......mmd",
      "..m.....mmd.",
      "...mmmmmmd..",
    ],
    trunk: ["lcccd", "lcccd", "mcccd"],
    sleeve: "m",
    hand: "l",
    legs: { h: "m", a: "m", b: "d", p: "l", q: "m" },
  },
  // A tall helmet with one bright visor, closed all around
  Yestle: {
    colours: {
      m: colour("#8089a3"),
      l: colour("#b9c3cc"),
      h: colour("#eef4ee"),
      d: colour("#4a5272"),
      k: OUTLINE,
      e: colour("#7fdcb0"),
      r: colour("#d94f3d"),
    },
    head: [
      "............",
      "....lhrrm...",
      "...lhlmmmm..",
      "..lhlmmmmmd.",
      "..llmmmmmmd.",
      "..kkkkkkmmd.",
      "..keekekmmd.",
      "..kkkkkkmdd.",
      "...lmmmmdd..",
    ],
    trunk: ["lhlmd", "mreem", "lmmmd"],
    sleeve: "m",
    hand: "d",
    legs: { h: "d", a: "l", b: "m", p: "r", q: "r" },
  },
  // A hooded wanderer with a long scarf
  Lorvek: {
    colours: {
      m: colour("#4e3390"),
      l: colour("#8558cc"),
      d: colour("#1f1440"),
      y: colour("#eebb3c"),
      r: colour("#e573a4"),
      s: colour("#a03a7c"),
    },
    head: [
      "......ll....",
      "....lllmmm..",
      "...llmmmmmm.",
      "..llmmmmmmmd",
      "..lm....mmmd",
      "..y......mmd",
      ".........mmd",
      "..rrrrrrrmd.",
      "...rrrrrsssr",
      ".........ssr",
    ],
    trunk: ["rrsmd", "lmmmd", "lmymd"],
    sleeve: "l",
    hand: "y",
    legs: { h: "m", a: "m", b: "d", p: "y", q: "y" },
  },
};

const GEAR: Readonly<Record<string, Colour>> = {
  b: colour("#3a73c5"),
  n: colour("#294a84"),
  s: colour("#7ba5d6"),
  g: colour("#9ca5a5"),
  w: colour("#e6efef"),
  l: colour("#a97654"),
  d: colour("#7e5c47"),
  a: colour("#d3d7de"),
};

/**
 * Small add-ons that fill few fields. A glove is a single letter, painted on the last pixel of
 * each arm, so it follows the hand through every pose. The goggles stop after six rows, as
 * trailing empty rows can be omitted.
 */
export const EXTRA_LAYERS: Readonly<Record<string, Layer>> = {
  Goggles1: {
    colours: GEAR,
    head: ["............", "............", "............", "..gggggnnnn.", "..wsgwsbnnn.", "..gg.ggg...."],
  },
  Gloves1: { colours: GEAR, hand: "l" },
  Gloves2: { colours: GEAR, hand: "a" },
};
