/*
 * Paints five landscapes, each as a function that draws into the land image it is handed and
 * returns nothing. Layers go on from the horizon to the foreground, so the order of the calls is
 * the order of depth, and things that stand on the ground are placed after it. All chance comes
 * from the one random source passed in, so adding, dropping or moving a draw changes the layout of
 * what follows. Only the mushroom scene also writes to the lamps image.
 */
import { fillRect, setPixel } from "../../drawing/image";
import { fillEllipse } from "../../drawing/shapes";
import {
  along,
  fillGround,
  fillLand,
  fillPeaks,
  glitter,
  peaks,
  plantAlong,
  prop,
  rollingHills,
  scatter,
  toneOf,
} from "./brushes";
import type { Scenery } from "./country";
import { BUSH, MUSHROOM, PEBBLE, ROCK, TUFT } from "./props";

const ACACIA = `
  .....llllmmm.......
  .llllmmmmmmmmmmm...
  lmmmmmmmmmmmmmmmmdd
  ..ddM.dddMdd.Mddd..
  .....M...M..M......
  ......M..M.M.......
  .......MMMD........
  ........MD.........
  ........MD.........
  ........MD.........
  .......MMDD........`;

const BARE_TREE = `
  ..m.....m....
  m.m....m...m.
  .mm..m.m..m..
  ..m...mm.mmmm
  ..mm..md.m...
  ...mm.mdm....
  ....mmmd.....
  .....lmd.....
  .....lmd.....
  .....lmd.....
  .....lmd.....
  ....lmmdd....`;

const STANDING_STONE = `
  .llm.
  llmmd
  lmmmd
  lmdmd
  lmmmd
  lmdmd
  lmmmd
  lmmdd`;

export const savanna: Scenery = (land, _lamps, random) => {
  // Rows count downwards, so taking the larger value cuts summits off flat: a peak at row 30
  // becomes 38, while a dip at 50 stays 50.
  const mesas = peaks(random, 24, 56, 70).map((y) => Math.max(y, 38));
  fillPeaks(land, mesas, toneOf("plum", 0.65, 0.6), toneOf("plum", 0.55, 0.55), 56);
  fillGround(land, random, 51, toneOf("sand", 0.5, 0.1), toneOf("corn", 0.65, 0.4));
  plantAlong(land, prop(ACACIA, ["moss", "bark"], 0.45), [[66, 52]], true);
  plantAlong(land, prop(ACACIA, ["moss", "bark"], 0.12), [[11, 59]]);
  plantAlong(land, prop(ROCK, ["copper"], 0.25), [[90, 61]]);
  scatter(land, random, [prop(TUFT, ["moss"], 0.2), prop(TUFT, ["copper"], 0.3)], 26);
};

export const moor: Scenery = (land, _lamps, random) => {
  fillLand(land, rollingHills(random, 41, 5), toneOf("navy", 0.6, 0.6));
  fillLand(land, rollingHills(random, 49, 3), toneOf("plum", 0.55, 0.5));
  // The far stones go in before the glitter and the ground, and the single near stone below comes
  // after the ground, which keeps the two groups at different depths.
  plantAlong(land, prop(STANDING_STONE, ["steel"], 0.4), [
    [62, 53],
    [71, 52],
    [80, 54],
  ]);
  glitter(land, random, 50, 57, toneOf("lilac", 0.9, 0.5), 12);
  fillGround(land, random, 57, toneOf("moss", 0.42, 0.25), toneOf("moss", 0.5, 0.42));
  plantAlong(land, prop(BARE_TREE, ["coal"], 0.15), [[8, 59]]);
  plantAlong(land, prop(STANDING_STONE, ["steel"], 0.15), [[91, 62]]);
  scatter(land, random, [prop(TUFT, ["plum"], 0.25), prop(TUFT, ["lilac"], 0.15)], 26);
};

export const glacier: Scenery = (land, _lamps, random) => {
  // Covers rows 44 to 59 and so reaches below row 58, where the ground is laid later; the overlap
  // leaves no gap between them.
  fillRect(land, 0, 44, land.width, 16, toneOf("navy", 0.55, 0.25));
  fillPeaks(land, peaks(random, 24, 48, 44), toneOf("frost", 0.9, 0.1), toneOf("frost", 0.45, 0.2), 48);
  glitter(land, random, 49, 57, toneOf("frost", 0.8), 8);
  for (const [x = 0, y = 0] of along(land, [
    [14, 52],
    [48, 51],
    [80, 53],
  ]))
    fillEllipse(land, x + Math.round(random() * 6), y, 6, 1, toneOf("snow", 0.9));
  fillGround(land, random, 58, toneOf("frost", 0.55, 0.2), toneOf("frost", 0.85, 0.1));
  glitter(land, random, 60, 80, toneOf("frost", 1), 12);
  plantAlong(land, prop(ROCK, ["frost"]), [
    [5, 62],
    [91, 61],
  ]);
};

export const bambooGrove: Scenery = (land, _lamps, random) => {
  fillLand(land, rollingHills(random, 40, 6), toneOf("mint", 0.5, 0.55));
  // Draws one cane from the top edge down to `foot`, with its rightmost column darker. It takes
  // random draws as it goes, so the layout of a cane depends on those drawn before it.
  const cane = (x: number, width: number, foot: number, distance: number) => {
    fillRect(land, x, 0, width, foot, toneOf("leaf", 0.6, distance));
    fillRect(land, x + width - 1, 0, 1, foot, toneOf("leaf", 0.4, distance));
    // The first ring falls on row 0 to 8 and the rest follow every ten rows. With a start of 3 and
    // a foot of 56 they sit at 3, 13, 23, 33, 43 and 53.
    for (let y = Math.floor(random() * 9); y < foot; y += 10) {
      fillRect(land, x, y, width, 1, toneOf("lime", 0.9, distance));
      // Rings below row 40 get no leaves, and about half of the others do. The row is tested
      // first, so low rings use up no random number.
      if (y > 40 || random() < 0.5) continue;
      fillRect(land, x + width, y - 1, 3, 1, toneOf("leaf", 0.4, distance));
      // Overlaps the first leaf stroke by one column and sits one row higher, so the leaf rises to
      // the right as one piece.
      fillRect(land, x + width + 2, y - 2, 3, 1, toneOf("leaf", 0.5, distance));
    }
  };
  for (let x = 0; x < land.width; x += 11) cane(x + Math.floor(random() * 5), 2, 56, 0.6);
  fillGround(land, random, 56, toneOf("moss", 0.58, 0.2), toneOf("moss", 0.7, 0.38));
  for (const [x = 0, foot = 0] of along(land, [
    [2, 62],
    [10, 59],
    [83, 59],
    [91, 62],
  ]))
    cane(x, 3, foot, 0.15);
  scatter(land, random, [prop(TUFT, ["leaf"], 0.2), prop(PEBBLE, ["steel"], 0.3)], 14);
};

export const mushroomWood: Scenery = (land, lamps, random) => {
  fillLand(land, rollingHills(random, 42, 4), toneOf("pine", 0.5, 0.5));
  const toadstool = (x: number, y: number, radius: number, ramp: "wine" | "violet", distance: number) => {
    // The stalk is kept an odd width so that it centres on `x`: radius 9 gives a half of 2 and 5
    // columns, radius 14 gives 3 and 7.
    const half = Math.round(radius / 5);
    fillRect(land, x - half, y, half * 2 + 1, 60 - y, toneOf("cream", 0.65, distance));
    fillRect(land, x + half, y, 1, 60 - y, toneOf("cream", 0.35, distance));
    fillEllipse(land, x, y + 2, radius - 1, radius / 3, toneOf("cream", 0.3, distance));
    // The cap goes over the darker ellipse, which is set three rows lower and so shows only as the
    // underside.
    fillEllipse(land, x, y - 1, radius, radius / 2.4, toneOf(ramp, 0.6, distance));
    for (const side of [-0.6, -0.1, 0.5]) {
      const [spotX, spotY] = [Math.round(x + side * radius), y - 1 - Math.floor(random() * 3)];
      fillRect(land, spotX, spotY, 2, 2, toneOf("cream", 0.9, distance));
      // Lights just the top left pixel of the 2 by 2 spot, at the same position in the lamps
      // image.
      setPixel(lamps, spotX, spotY, toneOf("mint", 0.85));
    }
  };
  for (const [x = 0, y = 0] of along(land, [
    [33, 38],
    [62, 34],
  ]))
    toadstool(x, y, 9, "violet", 0.55);
  fillGround(land, random, 56, toneOf("pine", 0.5, 0.15), toneOf("pine", 0.62, 0.32));
  for (const [x = 0, y = 0] of along(land, [
    [9, 31],
    [87, 38],
  ]))
    toadstool(x, y, 14, "wine", 0.18);
  scatter(land, random, [prop(MUSHROOM, ["amber", "cream"], 0.15), prop(BUSH, ["pine"], 0.2)], 8, 72);
};
