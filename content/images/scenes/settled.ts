/*
 * Paints five scenes of inhabited places, working from the background to the foreground on one
 * land image. Three of them hold buildings or rides and share a sequence: paint the distant
 * things, call `lightWindows` with both images, then `pushBack` on the land, and only then lay the
 * foreground. The random source is shared by all steps of a scene, so their order also fixes the
 * layout.
 */
import { fillRect } from "../../drawing/image";
import { drawLine, fillEllipse } from "../../drawing/shapes";
import {
  along,
  fillGround,
  fillLand,
  glitter,
  plant,
  plantAlong,
  prop,
  rollingHills,
  scatter,
  toneOf,
} from "./brushes";
import { lightWindows, pushBack } from "./built";
import type { Scenery } from "./country";
import { FENCE, HOUSE, PEBBLE, ROUND_TREE, SMALL_TREE, TOWER, TUFT } from "./props";

const SAILBOAT = `
  .....D.....
  ....LD3....
  ...LLD33...
  ..LLLD332..
  .LLLMD3322.
  .....D.....
  llmmmmmmmmd
  .mmmmmmmdd.`;

const TENT = `
  ........33.......
  ........D........
  .......lLm.......
  .....llLLMmm.....
  ...llmLLLMMmmd...
  .lllmLLLLMMMmmdd.
  lllmmLLLLMMMmmmdd
  .33.33.333.32.22.
  .llLLmmLkMmmMMdd.
  .llLLmmkkkmmMMdd.
  .llLLmmkkkmmMMdd.
  .llLLmmkkkmmMMdd.`;

const LOLLIPOP = `
  ..llmmm..
  .lLLLLMm.
  lLLmmmMMd
  lLmLLmmMd
  lLmLmmMMd
  lLmLMMMdd
  .mLmmmdd.
  ..mMMMD..
  ....L....
  ....L....
  ....L....
  ....L....
  ....L....
  ....L....`;

const CUPCAKE = `
  .....33.....
  .....32.....
  ....llmm....
  ..lllmmmmd..
  .llmmmmmmmd.
  llmmmmmmmmdd
  .LMLMLMMDMD.
  .LMLMLMMDMD.
  ..MLMLMMDM..`;

const HAYSTACK = `
  ...lm...
  ..llmm..
  .llmmmd.
  llmlmmdd
  lmmmmdmd`;

export const orchard: Scenery = (land, _lamps, random) => {
  fillLand(land, rollingHills(random, 42, 4), toneOf("copper", 0.6, 0.55));
  for (let x = 0; x < land.width; x += 11)
    plant(land, prop(SMALL_TREE, [random() < 0.5 ? "ember" : "corn", "bark"], 0.4), x + random() * 3, 53);
  fillGround(land, random, 54, toneOf("moss", 0.52, 0.15), toneOf("moss", 0.68, 0.3));
  plantAlong(land, prop(ROUND_TREE, ["amber", "bark"], 0.12), [[7, 60]]);
  plantAlong(land, prop(ROUND_TREE, ["ember", "bark"], 0.18), [[89, 59]]);
  scatter(land, random, [prop(PEBBLE, ["amber"], 0.15), prop(PEBBLE, ["ember"], 0.2)], 24);
};

export const farm: Scenery = (land, lamps, random) => {
  fillLand(land, rollingHills(random, 46, 3), toneOf("leaf", 0.62, 0.2));
  for (const [x = 0] of along(land, [[76]])) {
    for (let y = 30; y < 50; y++) {
      // The mill widens by one pixel on each side every six rows: at row 30 the half is 2 and the
      // body 5 wide, at row 49 it is 5 and the body 11.
      const half = 2 + Math.floor((y - 30) / 6);
      fillRect(land, x - half, y, half * 2 + 1, 1, toneOf("cream", 0.8));
      fillRect(land, x + half - 1, y, 2, 1, toneOf("cream", 0.4));
    }
    // Each sail arm is drawn twice, one column apart, the dark stroke first and the lighter one
    // beside it. The arms cross around row 30, at the top of the mill.
    for (const shift of [0, 1]) {
      drawLine(land, x - 9 + shift, 21, x + 8 + shift, 39, toneOf("bark", 0.3 + shift * 0.3));
      drawLine(land, x + 8 + shift, 21, x - 9 + shift, 39, toneOf("bark", 0.3 + shift * 0.3));
    }
  }
  plantAlong(land, prop(HOUSE, ["ember", "cream"]), [[18, 49]]);
  lightWindows(land, lamps, random);
  // Acts on what is in the image so far, so the corn field, ground, fence and haystack have to
  // come later to keep their full colours.
  pushBack(land, 0.3);
  fillLand(land, rollingHills(random, 51, 1), toneOf("corn", 0.62, 0.3), toneOf("corn", 0.85, 0.3));
  fillGround(land, random, 58, toneOf("sand", 0.45, 0.15), toneOf("sand", 0.6, 0.25));
  for (let x = 6; x < land.width; x += 12) plant(land, prop(FENCE, ["bark"], 0.35), x, 58);
  plantAlong(land, prop(HAYSTACK, ["corn"], 0.1), [[5, 62]]);
  scatter(land, random, [prop(TUFT, ["corn"], 0.15), prop(TUFT, ["moss"], 0.2)], 18);
};

export const harbour: Scenery = (land, lamps, random) => {
  fillRect(land, 0, 42, land.width, 16, toneOf("sky", 0.45));
  glitter(land, random, 43, 56, toneOf("sky", 0.85), 14);
  // The islet is painted first because the tower planted next stands on it.
  for (const [x = 0] of along(land, [[82]])) fillEllipse(land, x, 45, 12, 3, toneOf("steel", 0.45));
  plantAlong(land, prop(TOWER, ["ember", "snow", "corn"]), [[82, 44]]);
  plantAlong(land, prop(SAILBOAT, ["bark", "snow", "ember"]), [[14, 51]]);
  plantAlong(land, prop(SAILBOAT, ["navy", "snow", "corn"]), [[52, 45]], true);
  lightWindows(land, lamps, random);
  pushBack(land, 0.28);
  // Adds the current height and then raises it, so planks get deeper towards the viewer. On 96
  // rows they start at 58, 61, 65, 70, 76, 83 and 91.
  for (let y = 58, height = 3; y < land.height; y += height++) {
    fillRect(land, 0, y, land.width, height, toneOf("bark", 0.6 + random() * 0.08, 0.25));
    fillRect(land, 0, y, land.width, 1, toneOf("bark", 0.45, 0.25));
    // Joints start at a random column for each plank and repeat every 34 pixels, which keeps them
    // from lining up between rows.
    for (let x = Math.floor(random() * 30); x < land.width; x += 34)
      fillRect(land, x, y, 1, height, toneOf("bark", 0.45, 0.25));
  }
  // The mooring posts come last because their lower two rows overlap the first plank.
  for (const [x = 0] of along(land, [[2], [90]])) fillRect(land, x, 52, 3, 8, toneOf("bark", 0.3, 0.2));
};

export const fairground: Scenery = (land, lamps, random) => {
  const [hubY, radius, cabins] = [32, 16, 8];
  const steel = toneOf("steel", 0.45);
  fillLand(land, rollingHills(random, 50, 2), toneOf("pine", 0.6, 0.25));
  for (const [hubX = 0] of along(land, [[72]])) {
    // Gives the pixel on the wheel's rim for a step of an eighth of a turn. Rows grow downwards,
    // so with the hub at 72, 32 step 0 is 88, 32 and step 2 is 72, 48, the lowest point.
    const rim = (step: number) => {
      const angle = (step / cabins) * 2 * Math.PI;
      return [
        Math.round(hubX + radius * Math.cos(angle)),
        Math.round(hubY + radius * Math.sin(angle)),
      ] as const;
    };
    for (const foot of [-8, 8]) drawLine(land, hubX, hubY, hubX + foot, 56, steel);
    for (let cabin = 0; cabin < cabins; cabin++) {
      drawLine(land, hubX, hubY, ...rim(cabin), steel);
      // For the last cabin this asks for step 8, a full turn, which rounds to the same pixel as
      // step 0 and closes the rim.
      drawLine(land, ...rim(cabin), ...rim(cabin + 1), steel);
    }
    // A second loop, so that no spoke or rim line is drawn across a finished cabin.
    for (let cabin = 0; cabin < cabins; cabin++) {
      const [x, y] = rim(cabin);
      fillRect(land, x - 2, y, 4, 3, toneOf(cabin % 2 ? "rose" : "corn", 0.5));
      fillRect(lamps, x - 1, y + 1, 2, 1, toneOf("corn", 0.9));
    }
  }
  plantAlong(land, prop(TENT, ["ember", "snow", "corn"]), [[11, 57]]);
  plantAlong(land, prop(TENT, ["sky", "snow", "corn"]), [[31, 53]]);
  lightWindows(land, lamps, random);
  pushBack(land, 0.3);
  fillGround(land, random, 58, toneOf("sand", 0.55, 0.2), toneOf("sand", 0.7, 0.3));
  scatter(land, random, [prop(PEBBLE, ["rose"], 0.3), prop(PEBBLE, ["sky"], 0.3)], 12);
};

export const sweetland: Scenery = (land, _lamps, random) => {
  const icing = rollingHills(random, 40, 6);
  fillLand(land, icing, toneOf("rose", 0.8, 0.25), toneOf("rose", 1, 0.1));
  // Uses the column index to ripple the lower edge of the icing. The offset rounds to -1, 0 or 1,
  // so the sponge starts 4 to 6 rows below the icing: 5 at column 0, 6 at column 2, 4 at column 6.
  const sponge = icing.map((y, x) => y + 5 + Math.round(1.5 * Math.sin(x * 0.8)));
  fillLand(land, sponge, toneOf("bark", 0.55, 0.4));
  fillGround(land, random, 57, toneOf("mint", 0.62, 0.2), toneOf("mint", 0.8, 0.25));
  plantAlong(land, prop(LOLLIPOP, ["ember", "snow"], 0.15), [[7, 60]]);
  plantAlong(land, prop(LOLLIPOP, ["violet", "snow"], 0.35), [[76, 57]]);
  plantAlong(land, prop(CUPCAKE, ["cream", "copper", "ember"], 0.12), [[89, 61]]);
  scatter(land, random, [prop(PEBBLE, ["rose"], 0.1), prop(PEBBLE, ["corn"], 0.1)], 18);
};
