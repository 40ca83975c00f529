/*
 * Holds the decorations that stick out around a device, each as a list of shapes with the ramp to
 * paint them in. The shapes come from the region helpers, so they are tests on a pixel's
 * coordinates rather than finished pictures, and use the pixel grid of the 160 by 160 frame. A
 * later piece covers an earlier one, which is why the large base shape comes first and eyes, spots
 * or inner ears follow. Only the left half is described; the crown runs up to x 80, so that it
 * closes with its mirror image in the middle.
 */
import { RAMPS, type Ramp } from "../../drawing/ramps";
import { box, oval, polygon, type Region, rosette, stroke, union, without } from "./regions";

/** Pieces, back to front. They are given for the left side and mirrored. */
export type Ornament = readonly (readonly [Region, Ramp])[];

/**
 * Pieces name whole ramps instead of single colours, because the tone is chosen for each pixel:
 * drawPiece takes the outline, the lit edges, the shaded edges and the inside from the same ramp.
 * Two pieces in one ramp, such as the feathers of the wings, still stand apart through their
 * outlines.
 */
const { amber, bark, coal, copper, coral, corn, cream, ember, frost, lagoon, lilac, lime, moss, pine } =
  RAMPS;
const { plum, rose, sand, sky, snow, steel, wine } = RAMPS;

/**
 * A thick line with round ends, almost 7 pixels wide, from a fixed root at 24,34 to the given tip.
 * The wings call it four times with tips from 5,40 up to 9,5, which makes a fan whose upper
 * feathers lie over the lower ones. The tip has to be written as "x,y" without a space, since a
 * space starts a new point and would bend the line.
 */
const feather = (tip: string) => stroke(`24,34 ${tip}`, 3.4);

/** What sticks out from behind the shells. */
export const ORNAMENTS = {
  horns: [
    [polygon("20,34 8,24 3,12 6,1 11,11 20,15 36,18"), cream],
    [stroke("16,28 26,16", 2), corn],
  ],
  aerials: [
    [union(stroke("28,22 10,7", 1.2), stroke("14,16 20,9", 1), stroke("19,20 25,13", 1)), steel],
    [oval(8, 6, 4), ember],
  ],
  foxEars: [
    [polygon("14,40 5,20 3,1 24,6 44,18"), snow],
    [polygon("16,32 10,18 9,7 22,11 32,18"), coral],
  ],
  catEars: [
    [polygon("14,36 15,12 21,0 34,7 46,18"), coal],
    [polygon("20,28 20,13 23,7 30,11 36,18"), corn],
  ],
  toadstools: [
    [union(stroke("24,26 17,13", 3), stroke("42,18 42,9", 2)), cream],
    [
      union(
        without(oval(16, 13, 13, 11), box(0, 15, 40, 20)),
        without(oval(42, 9, 7, 6), box(30, 10, 30, 9)),
      ),
      ember,
    ],
    [union(oval(10, 9, 1.6), oval(19, 6, 1.6), oval(23, 11, 1)), snow],
  ],
  roundEars: [
    [oval(20, 17, 15), amber],
    [oval(20, 17, 8), cream],
  ],
  crystals: [
    [union(polygon("18,44 4,34 1,23 12,25 24,34"), polygon("32,20 32,8 39,1 44,9 42,20")), amber],
    [polygon("20,32 8,15 8,1 21,7 32,24"), corn],
  ],
  ramHorns: [
    [union(without(oval(16, 20, 14), oval(16, 22, 5)), stroke("18,10 40,15", 4.5)), sand],
    [stroke("8,28 7,19 13,13 20,14", 0.5), bark],
  ],
  palms: [
    [union(polygon("26,22 12,19 4,26 1,40 9,30 22,28"), polygon("24,20 30,6 42,2 54,8 40,9 31,20")), pine],
    [polygon("28,20 20,6 10,2 1,8 12,10 21,23"), lime],
    [union(oval(16, 23, 3), oval(24, 15, 3)), bark],
  ],
  lures: [
    [stroke("40,16 34,6 22,3 12,7 9,14", 1.2), lagoon],
    [rosette(9, 18, 6, 8, 1), lime],
    [oval(9, 18, 2), snow],
  ],
  frogEyes: [
    [oval(34, 14, 13, 12), sky],
    [oval(34, 11, 8, 7), snow],
    [oval(35, 11, 3), coal],
  ],
  wolfEars: [
    [union(polygon("14,34 10,16 13,0 28,7 42,18"), polygon("12,40 1,50 8,52 1,62 9,63 3,74 14,70")), coal],
    [polygon("18,28 15,16 17,7 25,12 31,18"), frost],
  ],
  fins: [
    [
      union(
        polygon("18,34 2,26 7,20 3,10 13,11 16,2 23,9 32,4 38,18"),
        polygon("14,100 3,116 2,136 8,130 12,142 22,130"),
      ),
      amber,
    ],
    [union(stroke("20,26 8,14", 0.5), stroke("24,22 18,9", 0.5)), corn],
  ],
  corals: [
    [
      union(
        stroke("24,26 13,15 12,4", 2),
        stroke("13,15 4,12", 2),
        stroke("19,21 24,10 22,4", 2),
        stroke("24,10 32,6", 1.6),
      ),
      coral,
    ],
    [union(oval(8, 132, 3), oval(13, 143, 4), oval(23, 151, 2)), frost],
  ],
  batWings: [
    [polygon("36,18 24,7 10,1 2,14 1,40 6,33 10,42 18,36"), plum],
    [union(stroke("34,16 11,3 3,20", 1), stroke("11,3 11,30", 0.5)), wine],
  ],
  turrets: [
    [
      union(box(8, 14, 16, 34), box(5, 14, 22, 5), box(36, 7, 7, 10), box(49, 5, 7, 10), box(62, 4, 7, 10)),
      steel,
    ],
    [polygon("4,14 16,0 28,14"), rose],
    [box(12, 22, 3, 5), corn],
  ],
  flowers: [
    [union(polygon("14,28 3,34 2,48 12,40"), polygon("26,16 36,4 50,4 42,15")), lime],
    [rosette(16, 15, 11, 5, 2.6), rose],
    [oval(16, 15, 3), corn],
  ],
  antlers: [
    [union(stroke("34,20 18,14 7,12 3,4", 1.8), stroke("16,13 15,3", 1.6), stroke("26,16 28,4", 1.6)), cream],
    [polygon("18,30 8,22 1,24 7,32 14,34"), moss],
  ],
  chimneys: [
    [union(stroke("16,50 4,44 4,24 16,24", 2.4), box(22, 7, 9, 16), box(37, 9, 6, 10)), steel],
    [union(box(20, 4, 13, 4), box(35, 7, 10, 3), box(1, 31, 7, 3)), copper],
  ],
  gears: [
    [without(rosette(42, 12, 8, 7, 1.6), oval(42, 11, 2)), copper],
    [without(rosette(17, 19, 13.5, 9, 2), oval(15, 17, 4)), steel],
  ],
  wings: [
    [feather("5,40"), snow],
    [feather("5,27"), snow],
    [feather("5,15"), snow],
    [feather("9,5"), snow],
  ],
  crown: [
    [polygon("44,16 40,3 53,9 59,1 69,9 80,0 80,16"), amber],
    [union(oval(40, 4, 2), oval(59, 3, 2), oval(79.5, 7, 2)), ember],
  ],
  crescents: [
    [without(oval(16, 17, 14), oval(11, 12, 10)), lilac],
    [rosette(10, 11, 3, 4, 2), corn],
  ],
  plumes: [
    [feather("5,24"), lagoon],
    [stroke("36,22 27,5", 3.4), lagoon],
    [feather("8,7"), corn],
    [stroke("20,26 9,9", 0.5), ember],
  ],
  pennants: [
    [polygon("24,2 2,8 24,15"), ember],
    [stroke("26,24 25,2", 1.1), bark],
    [without(oval(12, 138, 10), oval(12, 138, 4)), amber],
  ],
  none: [],
} satisfies Record<string, Ornament>;
