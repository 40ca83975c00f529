/*
 * Defines the patterns that can be painted on a shell, each as a test of whether a pixel is
 * covered. Some repeat a small bitmap through motif, others compute stripes and waves from the
 * coordinates. Most are mirrored, so both halves match; the plain functions run across the whole
 * width. The colour is not decided here, as a decal pairs the region with a ramp.
 */
import { wrapIndex } from "../../../src/shared/numbers";
import { mirrored, type Region, stroke, union } from "./regions";

/** 0 at each multiple of `period`, rising to half of it in between. */
const zigzag = (value: number, period: number) =>
  Math.abs(wrapIndex(value + period / 2, period) - period / 2);

/** Repeats a small bitmap in staggered rows. Its own rows are separated by spaces. */
function motif(bitmap: string, width: number, height: number): Region {
  // Positions beyond the bitmap are undefined and count as uncovered, so a width or height larger
  // than the drawing makes the gap between repeats. Every other row of repeats is shifted by half
  // the width: for the spots, x 8 in row 12 reads column (8 + 7) % 14 = 1.
  const rows = bitmap.split(" ");
  return mirrored(
    (x, y) => rows[y % height]?.[(x + (Math.floor(y / height) % 2) * (width >> 1)) % width] === "#",
  );
}

/** What is painted on the shells. */
export const PATTERNS = {
  flames: mirrored((x, y) => y > Math.min(128, 40 + 2.2 * x) + 9 * zigzag(x, 8) - 10),
  embers: mirrored((x, y) => y > Math.min(146, 92 + 1.7 * x) + 5 * zigzag(x, 8) - 6),
  rivets: motif("############## ...#......#... .............. ..............", 14, 22),
  // The bands repeat every 12 pixels and thicken downwards, from 2 pixels at y 78 to 10 at y 150.
  dunes: (x, y) => y > 70 && wrapIndex(y + Math.round(3 * Math.sin(x / 6)), 12) < (y - 60) / 9,
  stars: motif(
    "..#........ ..#........ #####...... ..#........ ..#........ ........... ........... ........#..",
    14,
    13,
  ),
  spots: motif(".####. ###### ###### ###### ###### .####.", 14, 12),
  tiger: mirrored((x, y) =>
    y > 24 && y < 136
      ? wrapIndex(y - (x >> 1), 15) < (27 - x) / 2.4
      : x < 58 && wrapIndex(x + (y >> 1), 12) < 3,
  ),
  cracks: mirrored(
    (x, y) => wrapIndex(y + 1.5 * zigzag(x, 14), 23) < 2 || wrapIndex(x + zigzag(y, 18), 33) < 1,
  ),
  snowflakes: motif("...#... .#.#.#. ..#.#.. ##.#.## ..#.#.. .#.#.#. ...#...", 16, 13),
  turtle: motif("..#######....... .#.......#...... #.........###### .#.......#......", 16, 9),
  bubbles: motif(
    ".###...... #...#..... #...#..... #...#..... .###...... .......... ........## ........##",
    13,
    12,
  ),
  ripples: motif("##....## .##..##. ..####..", 12, 8),
  claws: mirrored(
    union(...[50, 59, 68, 100, 109, 118].map((y) => stroke(`13,${y} 17,${y + 6} 22,${y + 9}`, 1.3))),
  ),
  bands: mirrored((x, y) => wrapIndex(y + Math.round(3 * Math.sin(x / 5)), 40) > 25),
  scales: motif("#......# #......# .#....#. ..####..", 8, 5),
  masonry: motif("############ # # # # #", 12, 6),
  harlequin: mirrored((x, y) => zigzag(x, 10) / 10 + zigzag(y, 16) / 16 < 0.45),
  blossoms: motif(".#.#. ##.## ..#.. ##.## .#.#.", 13, 11),
  grain: (x, y) => wrapIndex(x + Math.round(2.5 * Math.sin(y / 9 + x / 14)), 5) === 0,
  circuit: motif(
    "###............. #.######........ ###.....#....... .........####### ................ ....#........... ...###.......... ....#...........",
    16,
    12,
  ),
  hazard: mirrored((x, y) => y > 48 && wrapIndex(x + y, 14) < 7),
  clouds: motif("....###..... ..#######... .#########.. ############", 20, 13),
  // Eighteen wedges around the centre, each slightly narrower than the gap beside it.
  rays: (x, y) => Math.cos(18 * Math.atan2(x - 79.5, y - 79.5)) > 0.1,
  sparkles: motif("...#... ...#... ..###.. ####### ..###.. ...#... ...#...", 18, 15),
  chevrons: mirrored((x, y) => wrapIndex(y + zigzag(x, 10), 16) < 4),
  sailor: (_, y) => y > 30 && y % 12 < 5,
  lightning: mirrored(stroke("20,34 17,62 22,60 17,92 22,90 18,124", 1.2)),
  dial: mirrored((x, y) => y > 30 && y < 130 && y % 5 === 0 && x > (y % 25 === 5 ? 16 : 19) && x < 23),
  // A checkerboard of cells 4 pixels wide and 2 high.
  carbon: (x, y) => ((x >> 2) + (y >> 1)) % 2 === 0,
} satisfies Record<string, Region>;
