/*
 * Paints five natural landscapes by calling the shared brushes from far to near, and defines the
 * function type that scene painters follow. Later fills cover earlier ones, so distant hills come
 * first, then the ground down to the bottom edge, then props with their feet on it. These scenes
 * leave the lamps image untouched. Their random calls run in a fixed order, and a change to that
 * order gives a different layout.
 */
import type { Random } from "../../../src/shared/random";
import { colour, fillRect, type Image, setPixel } from "../../drawing/image";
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
import { BUSH, CACTUS, FLOWER, PALM, PEBBLE, PINE, ROCK, ROUND_TREE, SHELL, SMALL_TREE, TUFT } from "./props";

/** Paints a scene's terrain into `land` and its night lights into `lamps`. */
export type Scenery = (land: Image, lamps: Image, random: Random) => void;

export const grasslands: Scenery = (land, _lamps, random) => {
  fillLand(land, rollingHills(random, 44, 5), toneOf("lagoon", 0.62, 0.55), toneOf("lagoon", 0.75, 0.5));
  const hill = rollingHills(random, 51, 4);
  fillLand(land, hill, toneOf("leaf", 0.62, 0.42), toneOf("leaf", 0.8, 0.4));
  const tree = prop(SMALL_TREE, ["leaf", "bark"], 0.42);
  // The hill's height is read at the listed x, while the tree shifts right by up to 6. Its foot
  // goes two rows below that height: a surface at row 51 puts it on row 53.
  for (const [x = 0] of along(land, [[6], [15], [84]]))
    plant(land, tree, x + random() * 6, (hill[Math.round(x)] ?? 50) + 2);
  fillGround(land, random, 58, toneOf("leaf", 0.52, 0.12), toneOf("leaf", 0.66, 0.24));
  scatter(
    land,
    random,
    [prop(TUFT, ["leaf"], 0.1), prop(TUFT, ["leaf"], 0.2), prop(FLOWER, ["leaf", "leaf", "corn"], 0.1)],
    26,
  );
};

export const forest: Scenery = (land, _lamps, random) => {
  fillLand(land, rollingHills(random, 33, 4), toneOf("leaf", 0.4, 0.55));
  const far = prop(PINE, ["leaf", "bark"], 0.5);
  // The pines end on rows 50 to 52, and the hills drawn next start around row 50, so they hide or
  // meet the feet.
  for (let x = 0; x < land.width + 4; x += 7)
    plant(land, far, x + random() * 4, 50 + Math.floor(random() * 3));
  fillLand(land, rollingHills(random, 50, 1), toneOf("leaf", 0.38, 0.42));
  fillGround(land, random, 56, toneOf("leaf", 0.38, 0.12), toneOf("leaf", 0.5, 0.25));
  const near = prop(ROUND_TREE, ["leaf", "bark"], 0.16);
  plantAlong(land, near, [
    [5, 59],
    [90, 58],
  ]);
  // The last argument keeps the undergrowth on rows 70 to 81, well below the feet of the near
  // trees.
  scatter(
    land,
    random,
    [prop(TUFT, ["leaf"], 0.15), prop(BUSH, ["leaf"], 0.15), prop(PEBBLE, ["steel"], 0.2)],
    16,
    70,
  );
};

export const mountains: Scenery = (land, _lamps, random) => {
  const far = peaks(random, 16, 56, 40);
  fillPeaks(land, far, toneOf("steel", 0.56, 0.45), toneOf("steel", 0.44, 0.42), 56);
  // The snow needs the very skyline that fillPeaks used, and must follow it or the rock would
  // cover it.
  capWithSnow(land, far, 36);
  fillLand(land, rollingHills(random, 51, 3), toneOf("lagoon", 0.42, 0.4));
  fillGround(land, random, 58, toneOf("bark", 0.55, 0.3), toneOf("bark", 0.66, 0.4));
  const rock = prop(ROCK, ["steel"], 0.2);
  plantAlong(land, rock, [
    [6, 61],
    [92, 63],
  ]);
  scatter(
    land,
    random,
    [prop(PEBBLE, ["steel"], 0.15), prop(PEBBLE, ["bark"], 0.25), prop(TUFT, ["leaf"], 0.2)],
    22,
  );
};

export function capWithSnow(land: Image, skyline: readonly number[], line: number): void {
  skyline.forEach((top, x) => {
    const end = line + Math.round(Math.sin(x * 0.8) * 1.2 + Math.sin(x * 0.37));
    // A higher left neighbour means the slope falls to the right. Column 0 has no left neighbour
    // and counts as lit.
    const isShaded = (skyline[x - 1] ?? top) < top;
    if (top < end) fillRect(land, x, top, 1, end - top, colour(isShaded ? "#c3d6e2" : "#eef6f2"));
  });
}

export const desert: Scenery = (land, _lamps, random) => {
  fillPeaks(land, peaks(random, 38, 56, 46), toneOf("amber", 0.6, 0.55), toneOf("amber", 0.5, 0.5), 56);
  fillLand(land, rollingHills(random, 51, 4), toneOf("corn", 0.6, 0.42), toneOf("corn", 0.75, 0.4));
  fillGround(land, random, 58, toneOf("corn", 0.55, 0.28), toneOf("corn", 0.7, 0.35));
  const cactus = prop(CACTUS, ["leaf"], 0.25);
  plantAlong(land, cactus, [
    [8, 61],
    [89, 60],
  ]);
  scatter(land, random, [prop(PEBBLE, ["bark"], 0.3), prop(PEBBLE, ["amber"], 0.3)], 14);
};

export const beach: Scenery = (land, _lamps, random) => {
  fillRect(land, 0, 44, land.width, 14, toneOf("sky", 0.55, 0.25));
  fillRect(land, 0, 44, land.width, 2, toneOf("sky", 0.75, 0.3));
  glitter(land, random, 46, 56, toneOf("sky", 0.9, 0.1), 14);
  fillLand(
    land,
    peaks(random, 38, 60, 150).map((y) => Math.max(40, y)),
    toneOf("lagoon", 0.5, 0.5),
    toneOf("lagoon", 0.5, 0.5),
    44,
  );
  fillGround(land, random, 58, toneOf("cream", 0.6, 0.08), toneOf("cream", 0.72, 0.1));
  // The shoreline comes after the ground, whose fill from row 58 would cover parts of it. The foam
  // wavers between rows 56 and 58.
  for (let x = 0; x < land.width; x++) {
    const y = 57 + Math.round(Math.sin(x / 8) * 0.8);
    setPixel(land, x, y, colour("#f4fbf6"));
    setPixel(land, x, y + 1, mix(toneOf("cream", 0.5), toneOf("sky", 0.6), 0.4));
  }
  plantAlong(land, prop(PALM, ["leaf", "bark", "amber"], 0.12), [[88, 62]], true);
  scatter(
    land,
    random,
    [prop(PEBBLE, ["cream"], 0.1), prop(SHELL, ["rose"], 0.2), prop(PEBBLE, ["bark"], 0.4)],
    14,
  );
};
