/*
 * Paints five scenes around water, filling the land image from back to front and, in three of
 * them, adding small lights to the lamps image. Several steps work by covering or tinting earlier
 * ones, such as water laid over the lower half of an islet or light shafts mixed into the sea, so
 * they cannot be reordered freely. The shared random source ties the layout to the order of the
 * calls as well.
 */
import { colour, fillRect, setPixel } from "../../drawing/image";
import { fillEllipse } from "../../drawing/shapes";
import { mix } from "../../drawing/tint";
import {
  along,
  fillGround,
  fillLand,
  fillPeaks,
  glitter,
  peaks,
  plant,
  plantAlong,
  prop,
  rollingHills,
  scatter,
  toneOf,
} from "./brushes";
import type { Scenery } from "./country";
import { fillBands } from "./light";
import { CORAL, FLOWER, KELP, LILY, PALM, PEBBLE, PINE, REEDS, SHELL, SMALL_TREE, TUFT } from "./props";

export const lakeside: Scenery = (land, _lamps, random) => {
  fillLand(land, rollingHills(random, 38, 4), toneOf("lagoon", 0.5, 0.5), toneOf("lagoon", 0.6, 0.5));
  const tree = prop(PINE, ["lagoon", "bark"], 0.45);
  // The pines go in before the water, which starts at row 46 and covers their feet. The loop runs
  // four pixels past the width so the row of trees does not stop short at the right edge.
  for (let x = 0; x < land.width + 4; x += 9) plant(land, tree, x + random() * 5, 47);
  fillRect(land, 0, 46, land.width, 12, toneOf("sky", 0.68, 0.25));
  fillRect(land, 0, 46, land.width, 2, toneOf("lagoon", 0.5, 0.4));
  glitter(land, random, 48, 57, toneOf("sky", 0.9, 0.1), 16);
  fillGround(land, random, 58, toneOf("leaf", 0.55, 0.16), toneOf("leaf", 0.68, 0.28));
  for (const [x = 0] of along(land, [[4], [13], [82], [91]]))
    plant(land, prop(REEDS, ["leaf", "bark"], 0.12), x + random() * 4, 59);
  scatter(
    land,
    random,
    [prop(TUFT, ["leaf"], 0.12), prop(PEBBLE, ["steel"], 0.25), prop(FLOWER, ["leaf", "leaf", "sky"], 0.1)],
    22,
  );
};

export const underwater: Scenery = (land, lamps, random) => {
  fillBands(
    land,
    0,
    60,
    [0.72, 0.64, 0.57, 0.5, 0.45, 0.42].map((tone) => mix(toneOf("sky", tone), toneOf("lagoon", tone), 0.35)),
  );
  for (const [start = 0] of along(land, [[8], [40], [66]])) {
    for (let y = 0; y < 52; y++) {
      // Each shaft leans to the right by 0.45 columns a row, and the small random part roughens
      // its edge. It is 5 columns wide at the top and 11 at row 51.
      const x = Math.round(start + random() * 0.4 + y * 0.45);
      for (let column = x; column < x + 5 + y / 9; column++) {
        const below = land.pixels[y * land.width + column];
        // Mixes light into the colour already there, so the bands must be painted first. The
        // column test matters because an index past the right edge would read a pixel from the
        // start of the next row. Pixels that are zero or absent are skipped.
        if (column < land.width && below) setPixel(land, column, y, mix(below, toneOf("sky", 1), 0.12));
      }
    }
  }
  fillPeaks(land, peaks(random, 36, 58, 50), toneOf("sky", 0.36, 0.15), toneOf("sky", 0.32, 0.12), 60);
  fillGround(
    land,
    random,
    57,
    mix(toneOf("cream", 0.5), toneOf("sky", 0.5), 0.35),
    mix(toneOf("cream", 0.6), toneOf("sky", 0.5), 0.5),
  );
  for (const [x = 0, y = 0] of along(land, [
    [5, 62],
    [13, 60],
    [86, 61],
    [93, 63],
  ]))
    plant(land, prop(KELP, ["lagoon"], 0.1), x, y, x > 48);
  plantAlong(land, prop(CORAL, ["rose"], 0.2), [[22, 60]]);
  plantAlong(land, prop(CORAL, ["amber"], 0.25), [[76, 59]], true);
  scatter(
    land,
    random,
    [prop(PEBBLE, ["cream"], 0.2), prop(SHELL, ["rose"], 0.25), prop(PEBBLE, ["steel"], 0.2)],
    16,
  );
  for (let bubble = 0; bubble < 9; bubble++) {
    const [x, y] = [Math.floor(random() * land.width), Math.floor(random() * 50)];
    setPixel(land, x, y, colour("#d8f4f4"));
    // Repeats the bubble at the same spot in the lamps image, in a different colour.
    setPixel(lamps, x, y, colour("#8ec9e0"));
  }
};

export const island: Scenery = (land, _lamps, random) => {
  fillRect(land, 0, 42, land.width, 16, toneOf("lagoon", 0.62, 0.22));
  fillRect(land, 0, 42, land.width, 2, toneOf("sky", 0.7, 0.35));
  glitter(land, random, 44, 57, toneOf("lagoon", 0.92, 0.1), 16);
  for (const [x = 0, width = 0] of along(land, [
    [18, 13],
    [66, 17],
  ])) {
    fillEllipse(land, x, 43, width, 6, toneOf("leaf", 0.5, 0.48));
    // Covers the lower half of the ellipse so that a flat-bottomed island remains. The tone has to
    // match the sea painted at the start, or the rectangle would show.
    fillRect(land, x - width - 1, 43, width * 2 + 3, 7, toneOf("lagoon", 0.62, 0.22));
    fillRect(land, x - width, 43, width * 2 + 1, 1, toneOf("cream", 0.65, 0.3));
    plant(land, prop(SMALL_TREE, ["leaf", "bark"], 0.45), x + 3, 41);
  }
  fillGround(land, random, 58, toneOf("leaf", 0.6, 0.15), toneOf("corn", 0.66, 0.35));
  plantAlong(land, prop(PALM, ["leaf", "bark", "amber"], 0.12), [[7, 62]]);
  scatter(
    land,
    random,
    [prop(TUFT, ["leaf"], 0.1), prop(FLOWER, ["leaf", "leaf", "ember"], 0.15), prop(SHELL, ["cream"], 0.1)],
    18,
  );
};

export const swamp: Scenery = (land, lamps, random) => {
  fillLand(land, rollingHills(random, 36, 3), toneOf("leaf", 0.3, 0.5));
  for (let x = 3; x < land.width; x += 12) {
    const trunk = Math.round(x + random() * 6);
    fillRect(land, trunk, 14 + Math.floor(random() * 12), 3, 40, toneOf("lagoon", 0.3, 0.42));
  }
  for (const [y, tone] of [
    [15, 0.38],
    [8, 0.32],
    [1, 0.27],
  ] as const) {
    for (let x = -4; x < land.width + 4; x += 10)
      fillEllipse(land, Math.round(x + random() * 5), y, 8, 6, toneOf("leaf", tone, 0.36));
    // Fills everything above the ellipses in the same tone, so a layer has no holes; the next,
    // darker layer then covers its upper part.
    fillRect(land, 0, 0, land.width, y, toneOf("leaf", tone, 0.36));
  }
  fillRect(land, 0, 50, land.width, 46, toneOf("leaf", 0.34, 0.32));
  fillGround(land, random, 56, toneOf("leaf", 0.3, 0.16), toneOf("leaf", 0.42, 0.3));
  for (const [x = 0, y = 0, width = 0] of along(land, [
    [20, 76, 15],
    [70, 84, 20],
    [52, 71, 9],
  ])) {
    fillEllipse(land, x, y, width, 3, toneOf("lagoon", 0.36, 0.1));
    fillRect(land, x - 5, y - 1, 7, 1, toneOf("lagoon", 0.6, 0.1));
    plant(land, prop(LILY, ["leaf", "leaf", "rose"], 0.1), x + 4, y + 1);
  }
  plantAlong(land, prop(REEDS, ["leaf", "bark"], 0.1), [
    [4, 60],
    [88, 60],
    [94, 60],
  ]);
  for (let spark = 0; spark < 12; spark++) {
    // The sparks are written to the lamps image alone and leave no mark in the land.
    setPixel(lamps, Math.floor(random() * land.width), 30 + Math.floor(random() * 50), colour("#e6f7a0"));
  }
};

/** A cave with a mouth to the sea. */
export const grotto: Scenery = (land, lamps, random) => {
  fillRect(land, 0, 44, land.width, 14, toneOf("lagoon", 0.62, 0.2));
  glitter(land, random, 45, 56, toneOf("lagoon", 0.95), 16);
  const sway = random() * 6;
  const middle = (land.width - 1) / 2;
  for (let y = 0; y < 58; y++) {
    // Moves both walls of the mouth in or out by up to 1.6 columns, row by row, with a random
    // phase for the whole cave.
    const wobble = Math.sin(y / 3 + sway) * 1.6;
    for (let x = 0; x < land.width; x++) {
      // Distance from the middle of the mouth, scaled so that 1 is its edge. The ellipse is
      // centred on row 52 and reaches up 42 rows, so all above row 10 is rock. At a width of 96 it
      // spans about 35 columns to each side.
      const depth = Math.hypot((Math.abs(x - middle) - wobble) / (middle * 0.74), (y - 52) / 42);
      // Rock gets darker away from the opening in three steps. Pixels inside the mouth are left
      // alone, which keeps the sea and glitter painted before.
      if (depth > 1) setPixel(land, x, y, toneOf("coal", depth < 1.07 ? 0.46 : depth < 1.16 ? 0.38 : 0.3));
    }
  }
  fillGround(land, random, 57, toneOf("coal", 0.52, 0.08), toneOf("coal", 0.6, 0.2));
  for (const [x = 0, y = 0, width = 0] of along(land, [
    [22, 80, 14],
    [74, 73, 10],
    [66, 90, 17],
  ])) {
    fillEllipse(land, x, y, width, 2, toneOf("lagoon", 0.55, 0.1));
    fillRect(land, x - 4, y - 1, 6, 1, toneOf("lagoon", 0.9));
  }
  // The two crystals on the right are measured from the width, so they stay on the right wall in a
  // wider image.
  for (const [x, y] of [
    [4, 40],
    [8, 26],
    [land.width - 6, 32],
    [land.width - 10, 46],
  ] as const) {
    // Painting the same crystal into both images keeps its light exactly on its shape.
    for (const image of [land, lamps]) {
      fillRect(image, x, y, 2, 4, toneOf("lagoon", 0.75));
      setPixel(image, x, y, toneOf("lagoon", 1));
    }
  }
  scatter(
    land,
    random,
    [prop(PEBBLE, ["coal"]), prop(SHELL, ["rose"], 0.2), prop(PEBBLE, ["steel"], 0.1)],
    16,
  );
};
