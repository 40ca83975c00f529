/*
 * Draws the sheet of emotion balloons, with the emotion number choosing the row and the animation
 * frame the column. `drawBalloons` walks the indices of `EMOTES` and asks `emotionCell` for each
 * cell. That function handles the empty balloon, sleep and confusion itself, and passes the other
 * emotions to `emoteCell`, which picks a drawing and shifts it. Emote cells hold only the symbol,
 * so whoever shows them has to put the balloon from the first row underneath.
 */
import { placed, sheetOf } from "../drawing/arrange";
import { createImage, type Image } from "../drawing/image";
import { drawFigure, drawLetters, outlined } from "../drawing/letters";
import type { RampName } from "../drawing/ramps";

const CELL = 16;
/**
 * Sets the columns of the sheet and also how drawings are spread over time. A change here also
 * needs new `hops` lists and sleeping drawings, which are written out for four frames.
 */
const FRAMES = 4;

/**
 * The body fills rows 1 to 10 and the tail hangs below it at the right. The offsets in `emoteCell`
 * depend on this shape.
 */
const BALLOON = `
  ................
  ...wwwwwwwww....
  ..wwwwwwwwwww...
  .wwwwwwwwwwwww..
  .wwwwwwwwwwwww..
  .wwwwwwwwwwwww..
  .wwwwwwwwwwwww..
  .wwwwwwwwwwwww..
  .wwwwwwwwwwwwW..
  ..wwwwwwwwwWW...
  ...WWWWWWwWW....
  ..........wWW...
  ...........WWW..
  .............W..
  ................`;

/** A symbol inside the balloon: its animation frames, and its vertical offset in each of the four frames. */
interface Emote {
  /**
   * Handed to `drawLetters` in this order, so swapping the two ramps changes the colours of the
   * symbol.
   */
  readonly ramps: readonly [RampName, RampName?];
  /**
   * One drawing is held for all four frames, two are held for two frames each, and four get one
   * frame each.
   */
  readonly drawings: readonly string[];
  /**
   * Pixels added to the top position: -1 lifts the symbol and 1 lowers it. Without a list the
   * symbol stays still.
   */
  readonly hops?: readonly number[];
}

/**
 * The position in this list is the emotion number and the row in the sheet, so entries must not be
 * removed or reordered. The undefined entries hold their places: 0, 7 and 12 are drawn separately
 * by `emotionCell`, while 17 and 19 become blank rows.
 */
const EMOTES: readonly (Emote | undefined)[] = [
  undefined,
  // Sweat
  {
    ramps: ["sky"],
    hops: [0, 0, 1, 1],
    drawings: [
      `
      ...m.....
      ...m.....
      ..lmm....
      .lhmmm...
      .lhmmm.m.
      .lmmmm.m.
      ..mmm.lmm
      ......mmm`,
    ],
  },
  // Exclamation
  {
    ramps: ["ember"],
    hops: [0, -1, 0, 0],
    drawings: [
      `
      ...mmm...
      ...mmm...
      ...mmm...
      ...mmm...
      ....m....
      .........
      ...mmm...
      ...ddd...`,
    ],
  },
  // Question
  {
    ramps: ["sky"],
    hops: [0, -1, 0, 0],
    drawings: [
      `
      ..mmmmm..
      .mmd.dmm.
      ......mm.
      ....mmm..
      ....mm...
      .........
      ....mm...
      ....dd...`,
    ],
  },
  // Happiness
  {
    ramps: ["rose", "corn"],
    hops: [0, -1, 0, -1],
    drawings: [
      `
      .........
      .kk...kk.
      k..k.k..k
      .........
      .rrrrrrr.
      ..rtttr..
      ...rrr...
      .........`,
    ],
  },
  // Anger
  {
    ramps: ["ember"],
    drawings: [
      `
      ...m..m..
      ...m..m..
      .mmd..mmm
      .........
      .mmm..mmm
      ...m..m..
      ...m..m..
      .........`,
      `
      ..mm..mm.
      ..mm..mm.
      mmmd..mmm
      mmd....mm
      .........
      mmm...mmm
      mmmm..mmm
      ..mm..mm.`,
    ],
  },
  // Ellipsis
  {
    ramps: ["coal"],
    drawings: [
      `
      .........
      .........
      .........
      dd.......
      dd.......`,
      `
      .........
      .........
      .........
      dd.dd....
      dd.dd....`,
      `
      .........
      .........
      .........
      dd.dd.dd.
      dd.dd.dd.`,
      `
      .........
      .........
      .........
      .........
      .........`,
    ],
  },
  undefined,
  // Sick
  {
    ramps: ["leaf"],
    hops: [0, 0, 1, 1],
    drawings: [
      `
      ..lmmmm..
      .lmmmmmm.
      lmmmmmmmm
      lkkmmmkkm
      mmmmmmmmm
      mmkmkmkmd
      mkmkmkmkd
      .mmmmmdd.`,
    ],
  },
  // Hungry
  {
    ramps: ["amber", "cream"],
    hops: [0, -1, 0, -1],
    drawings: [
      `
      ..mmmm...
      .mlmmmm..
      .lmmmmm..
      .mmmmmd..
      ..mmmdM..
      ......MM.
      .......MM
      .......M.`,
    ],
  },
  // Heart
  {
    ramps: ["rose"],
    drawings: [
      `
      .........
      ..mm.mm..
      .mlmmmmm.
      .mmmmmmm.
      ..mmmmd..
      ...mmd...
      ....d....`,
      `
      .mmm.mmm.
      mmlmmmmmm
      mlmmmmmmd
      mmmmmmmmd
      .mmmmmmd.
      ..mmmmd..
      ...mmd...
      ....d....`,
    ],
  },
  // Music
  {
    ramps: ["violet"],
    hops: [0, -1, 0, 1],
    drawings: [
      `
      ...mmmmmm
      ...mmmmmm
      ...m....m
      ...m....m
      ...m....m
      .mmm..mmm
      .mmm..mmm
      .mm...mm.`,
    ],
  },
  undefined,
  // Frustration
  {
    ramps: ["coal"],
    drawings: [
      `
      ..ddddd..
      .d..d..d.
      d.ddddd.d
      d.d.d.dd.
      .dddd.d.d
      d.d..dd.d
      .d.dd..d.
      ..dd.dd..`,
      `
      ..dd.dd..
      .d.dd..d.
      dd.d.dd.d
      d.ddd.d.d
      d.d.ddd.d
      .ddd.d.d.
      .d..dd.d.
      ..ddddd..`,
    ],
  },
  // Wants to battle
  {
    ramps: ["steel", "bark"],
    hops: [0, -1, 0, 0],
    drawings: [
      `
      d.......d
      md.....dm
      .md...dm.
      ..md.dm..
      ...mdm...
      .M.dmd.M.
      ..Mm.mM..
      .MM...MM.`,
    ],
  },
  // Wants to train
  {
    ramps: ["coal"],
    hops: [0, -1, -1, 0],
    drawings: [
      `
      .........
      .dd...dd.
      ddd...ddd
      ddddddddd
      ddddddddd
      ddd...ddd
      .dd...dd.`,
    ],
  },
  // Exhausted
  {
    ramps: ["ember", "coal"],
    drawings: [
      `
      .........
      DDDDDDDD.
      D......D.
      Dmm....DD
      Dmm....DD
      D......D.
      DDDDDDDD.`,
      `
      .........
      DDDDDDDD.
      D......D.
      D......DD
      D......DD
      D......D.
      DDDDDDDD.`,
    ],
  },
  undefined,
  // Alert
  {
    ramps: ["corn"],
    hops: [0, -1, 0, 0],
    drawings: [
      `
      ....m....
      ...mmm...
      ...mkm...
      ..mmkmm..
      ..mmkmm..
      .mmmmmmm.
      .mmmkmmm.
      mmmmmmmmm`,
    ],
  },
  undefined,
  // Fear
  {
    ramps: ["sky"],
    drawings: [
      `
      ..d.d.d..
      ..d.d.d..
      .........
      .kk...kk.
      .kk...kk.
      .........
      .k.k.k.k.
      ..k.k.k..`,
      `
      ..d.d.d..
      ..d.d.d..
      .........
      .kk...kk.
      .kk...kk.
      .........
      ..k.k.k..
      .k.k.k.k.`,
    ],
  },
];

/** Asleep: letters that rise and grow beside the head, without a balloon. */
const SLEEPING = [
  `
  ................
  ................
  ................
  ................
  ................
  ................
  ................
  ................
  ........hhhh....
  ..........h.....
  .........h......
  ........hhhh....`,
  `
  ................
  ................
  ................
  ................
  ....hhhhh.......
  .......h........
  ......h.........
  .....h..........
  ....hhhhh.......
  ..........hhh...
  ...........h....
  ..........hhh...`,
  `
  ................
  hhhhhh..........
  ....hh..........
  ...hh...........
  ..hh............
  .hh...hhhh......
  hhhhhh..h.......
  .......h........
  ......hhhh......`,
  `
  ................
  hhhhhh..........
  ....hh..........
  ...hh...........
  ..hh............
  .hh.............
  hhhhhh..........`,
];

/** Confused: stars that circle above the head. */
const CONFUSED = [
  `
  ................
  ................
  ................
  ................
  ................
  ................
  .......m........
  ......mlm.......
  .......m........
  ..m..........m..
  .mlm........mlm.
  ..m..........m..
  ......dd........`,
  `
  ................
  ................
  ................
  ................
  ................
  ................
  ..........m.....
  ...m.....mlm....
  ..mlm.....m.....
  ...m............
  .........m......
  ........mlm.....
  .........m......`,
];

function emoteCell({ ramps, drawings, hops }: Emote, frame: number): Image {
  // Spreads the drawings evenly over the frames. With two drawings, frames 0 to 3 give 0, 0.5, 1
  // and 1.5 before the modulo, rounded down to 0, 0, 1, 1.
  const drawing = drawings[Math.floor((frame * drawings.length) / FRAMES) % drawings.length] ?? "";
  // Nine columns from column 3 match the top edge of the balloon, columns 3 to 11. Eight rows from
  // row 2 end at row 9, so a hop of -1 or 1 still keeps the symbol inside body rows 1 to 10;
  // larger hops would leave it.
  return placed(drawLetters(drawing, ...ramps), CELL, CELL, 3, 2 + (hops?.[frame] ?? 0));
}

function emotionCell(emotion: number, frame: number): Image {
  // These numbers must be tested before the lookup, because their places in `EMOTES` are undefined
  // and would give blank cells. The empty balloon is the same in all four frames.
  if (emotion === 0) return drawFigure(BALLOON, "cream");
  // Each frame has its own drawing. Some letters start in the first column of the drawing, so the
  // offset of one pixel leaves a free column on their left for the outline.
  if (emotion === 7) return outlined(placed(drawLetters(SLEEPING[frame] ?? "", "sky"), CELL, CELL, 1, 1));
  // The two drawings alternate on every frame, 0, 1, 0, 1, whereas an emote with two drawings
  // holds each for two frames.
  if (emotion === 12)
    return outlined(placed(drawLetters(CONFUSED[frame % 2] ?? "", "corn"), CELL, CELL, 0, 0));
  const emote = EMOTES[emotion];
  // A number without an emote still returns a full-size blank cell, so the rows after it keep
  // their positions.
  return emote ? emoteCell(emote, frame) : createImage(CELL, CELL);
}

/** One row per emotion, one column per frame. The first row is the empty balloon, drawn under the symbols. */
export function drawBalloons(): Image {
  // Cells are listed emotion by emotion with the frames in order. With four columns, each emotion
  // therefore fills exactly one row: emotion 5 takes cells 20 to 23.
  return sheetOf(
    EMOTES.flatMap((_, emotion) => Array.from({ length: FRAMES }, (_, frame) => emotionCell(emotion, frame))),
    FRAMES,
  );
}
