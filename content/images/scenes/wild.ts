/*
 * Paints outdoor scenes straight onto the image `land`. Each scene is one function that works from
 * far to near, so a later fill covers an earlier one and the order of the calls creates the depth.
 * Volcano, cave and starfield repeat their glowing parts on the second image, `lamps`; the others
 * leave it alone. Shapes, positions and scattered props draw on the same `random`, so an added or
 * moved draw changes the values that later steps of that scene receive.
 */
import { colour, fillRect, setPixel } from "../../drawing/image";
import { fillEllipse } from "../../drawing/shapes";
import {
  along,
  fillGround,
  fillLand,
  fillPeaks,
  peaks,
  plant,
  plantAlong,
  prop,
  rollingHills,
  scatter,
  toneOf,
} from "./brushes";
import { capWithSnow, type Scenery } from "./country";
import { drawCloud, fillBands } from "./light";
import { FLOWER, MUSHROOM, PEBBLE, PINE, ROCK, SMALL_TREE, TUFT } from "./props";

export const flowerField: Scenery = (land, _lamps, random) => {
  fillLand(land, rollingHills(random, 44, 4), toneOf("lagoon", 0.65, 0.5));
  for (const [index, ramp] of (["rose", "corn", "violet", "rose"] as const).entries()) {
    // The bands start at 48, 51, 54 and 57, each over the lower part of the one before. The green
    // stripe follows two rows below, at 50, 53, 56 and 59, and has to come after its own band to
    // stay visible.
    const top = 48 + index * 3;
    fillLand(land, rollingHills(random, top, 1), toneOf(ramp, 0.72, 0.42));
    fillRect(land, 0, top + 2, land.width, 1, toneOf("leaf", 0.6, 0.35));
  }
  fillGround(land, random, 59, toneOf("leaf", 0.58, 0.16), toneOf("leaf", 0.7, 0.28));
  const flowers = (["rose", "corn", "violet", "ember"] as const).map((ramp) =>
    prop(FLOWER, ["leaf", "leaf", ramp], 0.1),
  );
  scatter(land, random, flowers, 40);
};

export const volcano: Scenery = (land, lamps, random) => {
  // Gives one top row per column. The maximum cuts the tip off: columns 49 to 71 stay at row 24,
  // wide enough for the 21 glowing pixels from column 50, and the flanks then drop 0.9 rows per
  // column, down to row 68 at column 0.
  const cone = Array.from({ length: land.width }, (_, x) =>
    Math.round(Math.max(24, 14 + Math.abs(x - 60) * 0.9)),
  );
  fillPeaks(land, peaks(random, 34, 56, 40), toneOf("coal", 0.6, 0.45), toneOf("coal", 0.52, 0.42), 60);
  fillPeaks(land, cone, toneOf("bark", 0.36, 0.3), toneOf("bark", 0.3, 0.28), 60);
  for (const image of [land, lamps]) {
    fillRect(image, 50, 24, 21, 1, colour("#f58a4b"));
    for (let stream = 0; stream < 3; stream++) {
      // Streams start at columns 54, 60 and 66 and run for 13, 18 and 23 rows.
      let x = 54 + stream * 6;
      for (let y = 25; y < 38 + stream * 5; y++) {
        setPixel(image, x, y, colour(y % 3 ? "#e8703f" : "#fbbf5a"));
        // `stream - 1` is -1, 0 or 1, so the outer streams drift away from the middle one. The
        // middle stream gets 0, which is falsy, and tosses a coin for its side instead.
        if (random() < 0.35) x += stream - 1 || (random() < 0.5 ? 1 : -1);
      }
    }
  }
  fillGround(land, random, 57, toneOf("coal", 0.42, 0.12), toneOf("coal", 0.52, 0.25));
  for (const [x = 0, y = 0, width = 0] of along(land, [
    [14, 86, 14],
    [78, 78, 12],
  ])) {
    // The pools come after the ground, which would otherwise cover them. The inner ellipse is 4
    // narrower, 10 inside 14, and so leaves a darker rim.
    for (const image of [land, lamps]) {
      fillEllipse(image, x, y, width, 2, colour("#e8703f"));
      fillEllipse(image, x, y, width - 4, 1, colour("#fbbf5a"));
    }
  }
  scatter(land, random, [prop(PEBBLE, ["coal"], 0.1), prop(PEBBLE, ["bark"], 0.2)], 18);
};

export const snowfield: Scenery = (land, _lamps, random) => {
  // Kept in a variable because the snow must follow the same outline as the peaks; a second call
  // would draw new random heights.
  const far = peaks(random, 24, 54, 44);
  fillPeaks(land, far, toneOf("sky", 0.62, 0.5), toneOf("sky", 0.5, 0.5), 56);
  capWithSnow(land, far, 42);
  const pine = prop(PINE, ["lagoon", "bark"], 0.35);
  // Pines stand at rows 57 to 59 and are planted before the ground, so the ground fill can cover
  // their feet. The columns between 19 and 78 stay open.
  for (const [x = 0] of along(land, [[2], [10], [19], [78], [88], [95]]))
    plant(land, pine, x, 57 + Math.floor(random() * 3));
  fillGround(land, random, 56, colour("#e3f0f1"), colour("#d3e7ef"));
  scatter(land, random, [prop(PEBBLE, ["sky"], 0.4), prop(PEBBLE, ["steel"], 0.4)], 14);
};

export const cave: Scenery = (land, lamps, random) => {
  fillBands(
    land,
    0,
    60,
    [0.2, 0.25, 0.3, 0.34, 0.37].map((tone) => toneOf("coal", tone)),
  );
  for (let x = 0; x < land.width; x += 6) {
    const length = 5 + Math.floor(random() * 16);
    for (let y = 0; y < length; y++) {
      // Tapers each stalactite around the middle of its six columns. With length 10, row 0 is 6
      // wide, row 5 is 3 wide and row 9 is 1 wide. The minimum of 1 matters for long ones: at
      // length 20 the last row would round to 0.
      const half = 3 * (1 - y / length);
      fillRect(land, Math.round(x + 3 - half), y, Math.max(1, Math.round(half * 2)), 1, toneOf("coal", 0.13));
    }
  }
  fillLand(land, rollingHills(random, 50, 3), toneOf("coal", 0.44));
  fillGround(land, random, 57, toneOf("coal", 0.5), toneOf("coal", 0.56));
  const glow = prop(MUSHROOM, ["lagoon", "cream"]);
  for (const image of [land, lamps])
    plantAlong(image, glow, [
      [5, 60],
      [13, 62],
      [84, 61],
      [92, 63],
    ]);
  scatter(land, random, [prop(PEBBLE, ["coal"]), prop(PEBBLE, ["steel"], 0.1)], 18);
  for (let crystal = 0; crystal < 7; crystal++) {
    // The position is drawn once, before the loop over the images, so that a crystal and its glow
    // coincide.
    const [x, y] = [Math.floor(random() * land.width), 22 + Math.floor(random() * 26)];
    for (const image of [land, lamps]) {
      fillRect(image, x, y, 1, 3, toneOf("sky", 0.7));
      setPixel(image, x + 1, y + 1, toneOf("sky", 0.5));
    }
  }
};

/** A floating meadow above a sea of clouds. */
export const skyland: Scenery = (land, _lamps, random) => {
  const [light, shade] = [colour("#eef8f6"), colour("#c9e3ee")];
  for (const [x = 0, y = 0, width = 0] of along(land, [
    [16, 38, 11],
    [76, 33, 14],
  ])) {
    fillEllipse(land, x, y, width, 5, toneOf("bark", 0.55, 0.45));
    // Writing 0 empties the upper half of the ellipse and leaves a hanging underside: for the
    // first island, rows 33 to 37 go and row 38 stays. This would also erase anything painted
    // there earlier, so the islands precede the clouds.
    fillRect(land, x - width, y - 5, width * 2 + 1, 5, 0);
    fillEllipse(land, x, y, width, 2, toneOf("leaf", 0.65, 0.42));
    plant(land, prop(SMALL_TREE, ["leaf", "bark"], 0.42), x + 2, y - 1);
  }
  for (let x = -10; x < land.width; x += 19) drawCloud(land, x + random() * 6, 57, 30, light, shade);
  fillRect(land, 0, 57, land.width, 39, light);
  fillGround(land, random, 59, toneOf("leaf", 0.6, 0.2), toneOf("leaf", 0.7, 0.3));
  for (let x = 0; x < land.width; x++) {
    // Two sines of different length keep the cliff edge from repeating evenly. It stays between
    // rows 80 and 84.
    const edge = 82 + Math.round(Math.sin(x / 7) * 1.5 + Math.sin(x / 3.1));
    fillRect(land, x, edge, 1, 14, toneOf("bark", 0.5, 0.25));
    fillRect(land, x, edge, 1, 2, toneOf("leaf", 0.4, 0.15));
  }
  for (let x = -8; x < land.width; x += 22) drawCloud(land, x + random() * 8, 95, 32, light, shade);
  scatter(land, random, [prop(TUFT, ["leaf"], 0.12), prop(FLOWER, ["leaf", "leaf", "cream"], 0.1)], 14);
};

export const canyon: Scenery = (land, _lamps, random) => {
  for (const [x = 0, width = 0, top = 0] of along(land, [
    [0, 22, 24],
    [34, 12, 36],
    [58, 16, 30],
    [82, 16, 22],
  ])) {
    const left = x + Math.floor(random() * 4);
    for (let y = top; y < 58; y++) {
      // Strata are 5 rows thick and counted from each rock's own top: with top 24, rows 24 to 28
      // are light and 29 to 33 dark.
      const layer = Math.floor((y - top) / 5) % 2;
      fillRect(land, left, y, width, 1, toneOf("ember", layer ? 0.56 : 0.62, 0.5));
      fillRect(land, left + width - 4, y, 4, 1, toneOf("ember", layer ? 0.46 : 0.5, 0.46));
    }
  }
  fillLand(land, rollingHills(random, 52, 2), toneOf("amber", 0.5, 0.42));
  fillGround(land, random, 58, toneOf("amber", 0.52, 0.28), toneOf("amber", 0.62, 0.38));
  plantAlong(land, prop(ROCK, ["ember"], 0.35), [[88, 62]]);
  scatter(
    land,
    random,
    [prop(PEBBLE, ["ember"], 0.35), prop(TUFT, ["corn"], 0.15), prop(PEBBLE, ["bark"], 0.3)],
    20,
  );
};

/** A plain of light lines under the stars. */
export const starfield: Scenery = (land, lamps, random) => {
  fillBands(
    land,
    0,
    58,
    [0.12, 0.17, 0.22, 0.28, 0.35].map((tone) => toneOf("violet", tone)),
  );
  for (let star = 0; star < 34; star++) {
    const [x, y] = [Math.floor(random() * land.width), Math.floor(random() * 54)];
    for (const image of [land, lamps]) setPixel(image, x, y, toneOf("violet", random() < 0.3 ? 1 : 0.7));
  }
  fillEllipse(land, 74, 22, 10, 10, toneOf("lagoon", 0.42, 0.1));
  // Smaller and shifted two pixels up and left, which leaves a shaded crescent at the lower right.
  fillEllipse(land, 72, 20, 7, 7, toneOf("lagoon", 0.55, 0.1));
  fillRect(land, 0, 58, land.width, 38, toneOf("violet", 0.24));
  const line = toneOf("sky", 0.42);
  // The gap grows by 2 each time, giving rows 58, 60, 64, 70, 78 and 88, so the plain seems to
  // recede towards the horizon.
  for (let y = 58, step = 2; y < 96; y += step, step += 2) fillRect(land, 0, y, land.width, 1, line);
  // Rays fan out from the middle column: neighbours are 5 columns apart at row 58 and about 25 at
  // row 95.
  for (let ray = -18; ray <= 18; ray++) {
    for (let y = 58; y < 96; y++)
      setPixel(land, Math.round((land.width - 1) / 2 + ray * (5 + (y - 58) * 0.55)), y, line);
  }
};
