/*
 * Holds the pictures of pet care as letter drawings and maps their paths to functions that colour
 * them on demand. Food is stored as one file per stage, while poop and the skull put their frames
 * side by side in a single sheet. The ramps passed with each drawing decide its colours, so
 * letters and ramp order have to be changed together.
 */
import { placed, sheetOf } from "../drawing/arrange";
import type { Image } from "../drawing/image";
import { drawFigure, drawLetters } from "../drawing/letters";
import type { ImageTable } from "./table";

/**
 * Two frames of one animation, joined into a single sheet in this order.
 */
const POOP = [
  `
  ........
  ...l....
  ..lmd...
  ..ddmd..
  .lmmmd..
  .ddmmmd.
  .lmmmdd.
  ........`,
  `
  ........
  ....l...
  ..lmmd..
  ..dddmd.
  .lmmmmd.
  .dddmmd.
  .lmmmdd.
  ........`,
];

/**
 * Stages from the whole piece to the bare bone. The position sets the file number, so the first
 * drawing becomes `Meat1.png` and the last `Meat4.png`.
 */
const MEAT = [
  `
  ........
  ..lmm...
  .lhmmm..
  .lmmmm..
  .mmmmd..
  ..mmdL..
  .....LL.
  ........`,
  `
  ........
  ....m...
  ..m3mm..
  .lmmmm..
  .mmmmd..
  ..mmdL..
  .....LL.
  ........`,
  `
  ........
  ........
  ....3m..
  ...3mm..
  .l3mmd..
  ..mmdL..
  .....LL.
  ........`,
  `
  ........
  ........
  .LL.....
  .LML....
  ..LML...
  ...LMLL.
  ....LLL.
  ........`,
];

/**
 * The filling drops from one drawing to the next until none is left in the third, saved as
 * `Protein3.png`.
 */
const PROTEIN = [
  `
  ..1223..
  ..1223..
  .hwwwwW.
  .hmmmmd.
  .hmmmmd.
  .lmmmmd.
  ..mmdd..
  ........`,
  `
  ..1223..
  ..1223..
  .wwwwwW.
  .wwwwwW.
  .wwwwwW.
  .lmmmmd.
  ..mmdd..
  ........`,
  `
  ..1223..
  ..1223..
  .wwwwwW.
  .wwwwwW.
  .wwwwwW.
  .wwwwWW.
  ..wWWW..
  ........`,
];

const HAPPY = `
  ............
  ....llll....
  ..lhhllllm..
  ..hllllllm..
  .llkllllkmm.
  .lklkllkmkm.
  .lllllllllm.
  .llrrrrrrmm.
  ..lrttttrm..
  ..mmrrrrmd..
  ....mmdd....
  ............`;

/**
 * Has the same silhouette as `HAPPY`, so a change to the head shape belongs in both.
 */
const MAD = `
  ............
  ....llll....
  ..lhhllllm..
  ..kllllllk..
  .lkkkllkkkm.
  .llwkllkwmm.
  .llwkllkwmm.
  .llllllllmm.
  ..lrrrrrrm..
  ..mrwwwwrd..
  ....mmdd....
  ............`;

/**
 * In the second frame the head sits one row higher and the jaw drops. Both frames form a strip of
 * 32 by 16, placed at row 32 of a 32 by 48 image, which leaves the upper two thirds empty.
 */
const SKULL = [
  `
  ................
  ................
  .....LLLLLM.....
  ....LLLLLLMM....
  ...LLLLLLLLMD...
  ...LkkLLkkLMD...
  ...LkekLkekMD...
  ...LkkkLkkkMD...
  ...LLLkkLLMMD...
  ....LLLLLLMD....
  .....LkLkLM.....
  .....LkLkLM.....
  ................
  ................
  ................
  ................`,
  `
  ................
  .....LLLLLM.....
  ....LLLLLLMM....
  ...LLLLLLLLMD...
  ...LkkLLkkLMD...
  ...LkkkLkkkMD...
  ...LkkkLkkkMD...
  ...LLLkkLLMMD...
  ....LLLLLLMD....
  .....MMMMMD.....
  ......k.k.......
  .....LkLkLM.....
  ......LLLM......
  ................
  ................
  ................`,
];

const GRAVE = `
  ................
  .....llmmm......
  ....llmmmmmd....
  ...llmmmmmmmd...
  ...lmmm2m2mmd...
  ...lmm22222md...
  ...lmm22222md...
  ...lmmm222mmd...
  ...lmmmm2mmmd...
  ...lmmmmmmmmd...
  ...lmmdmmdmmd...
  ...lmmmmmmmmd...
  ..HlmmmmmmmmdL..
  .LMlMmmmmmMmdMM.
  .MMMMMDMMMMMMMD.
  ................`;

/** The cleaning wave: four rows of foam and water, repeated down the sheet. */
const WAVE = `
  .wwsllmm
  ww.wllmm
  wwslllmm
  .wwsllmd
  .w.slmmd
  ..wsllmd
  .wwwllmm
  wwslllmm`;

/**
 * Stacks four copies of the 8 by 8 tile in one column, 32 rows in all. The last row of `WAVE`
 * meets its first row at each join, so edits to either must still fit the other.
 */
function drawWave(): Image {
  return sheetOf(
    Array.from({ length: 4 }, () => drawLetters(WAVE, "sky")),
    1,
  );
}

/** Poop, food, emotes and other care effects. */
export const CARE_IMAGES: ImageTable = {
  "common/16/Poop.png": () => sheetOf(POOP.map((frame) => drawFigure(frame, "bark"))),
  ...Object.fromEntries(
    MEAT.map((bite, index) => [
      `common/16/Meat${index + 1}.png`,
      () => drawFigure(bite, "amber", "cream", "rose"),
    ]),
  ),
  ...Object.fromEntries(
    PROTEIN.map((level, index) => [
      `common/16/Protein${index + 1}.png`,
      () => drawFigure(level, "leaf", "cream", "steel"),
    ]),
  ),
  "common/16/Emojis/Happy.png": () => drawFigure(HAPPY, "corn"),
  "common/16/Emojis/Mad.png": () => drawFigure(MAD, "ember"),
  "common/16/popups.png": () =>
    placed(sheetOf(SKULL.map((frame) => drawFigure(frame, "violet", "cream"))), 32, 48, 0, 32),
  "common/16/Grave.png": () => drawFigure(GRAVE, "steel", "leaf", "rose"),
  "common/16/Wave.png": drawWave,
};
