/*
 * Paints four built-up landscapes, each layered from back to front into the land image it
 * receives. The castle, town and factories share a sequence: distant land and buildings, then
 * lightWindows to record their dark pixels in the lamps image, then pushBack to haze that whole
 * layer, then nearer ground and props. The ruins light no lamps and haze their tones one by one.
 * Adding or moving a random call changes whatever is drawn after it.
 */
import { colour, fillRect, type Image, pixelAt, setPixel } from "../../drawing/image";
import { INK } from "../../drawing/ramps";
import {
  along,
  fillGround,
  fillLand,
  fillPeaks,
  hazed,
  peaks,
  plant,
  plantAlong,
  prop,
  rollingHills,
  scatter,
  toneOf,
} from "./brushes";
import type { Scenery } from "./country";
import { CHIMNEY, FENCE, FLOWER, HOUSE, PEBBLE, SMALL_TREE, TOWER, TUFT } from "./props";

const LAMPLIGHT = colour("#ffe08a");

/** Adds a light to every dark window drawn so far. */
export function lightWindows(land: Image, lamps: Image, random: () => number): void {
  // A pixel of exactly INK.black in rows 0 to 59 counts as a window, whatever drew it. Matches
  // alone use up random numbers, so one more black pixel shifts the later layout.
  for (let y = 0; y < 60; y++) {
    for (let x = 0; x < land.width; x++) {
      if (pixelAt(land, x, y) !== INK.black) continue;
      setPixel(lamps, x, y, LAMPLIGHT);
      if (random() < 0.02) setPixel(lamps, x, y, colour("#ffb45a"));
    }
  }
}

export const castle: Scenery = (land, lamps, random) => {
  fillLand(land, rollingHills(random, 46, 3), toneOf("violet", 0.5, 0.55));
  const stone = toneOf("coal", 0.62, 0.4);
  for (const [left = 0] of along(land, [[24]])) {
    // On a land 192 wide, the wall is drawn twice, starting at columns 24 and 120.
    fillRect(land, left, 34, 48, 24, stone);
    for (let x = left; x < left + 48; x += 4) fillRect(land, x, 32, 2, 2, stone);
  }
  plantAlong(land, prop(TOWER, ["violet", "coal", "rose"]), [
    [24, 48],
    [72, 48],
    [40, 38],
    [57, 42],
  ]);
  lightWindows(land, lamps, random);
  pushBack(land, 0.42);
  // Drawn after the haze, these hills stay clearer than the castle and cover the foot of its wall.
  fillLand(land, rollingHills(random, 53, 2), toneOf("leaf", 0.5, 0.4));
  fillGround(land, random, 58, toneOf("steel", 0.56, 0.28), toneOf("steel", 0.66, 0.38));
  scatter(
    land,
    random,
    [prop(PEBBLE, ["steel"], 0.25), prop(PEBBLE, ["coal"], 0.45), prop(TUFT, ["leaf"], 0.25)],
    20,
  );
};

/** Hazes everything drawn so far. Call it after `lightWindows`, which looks for the original window colour. */
export function pushBack(land: Image, distance: number): void {
  // The hazed pixels go back into the same buffer because callers keep drawing into this land
  // object.
  land.pixels.set(hazed(land, distance).pixels);
}

export const town: Scenery = (land, lamps, random) => {
  fillLand(land, rollingHills(random, 42, 3), toneOf("lagoon", 0.6, 0.5));
  const roofs = ["ember", "sky", "amber", "violet"] as const;
  for (let house = 0; house < land.width / 12; house++) {
    const ramp = roofs[Math.floor(random() * roofs.length)] ?? "ember";
    plant(
      land,
      prop(HOUSE, [ramp, "cream"]),
      house * 13 + random() * 4,
      50 + (house % 2) * 4,
      random() < 0.5,
    );
  }
  // Waiting until the last house is drawn keeps lamps off windows that a later house covers.
  lightWindows(land, lamps, random);
  pushBack(land, 0.35);
  // The ground starts at row 57, so rows 54 to 56 of this fill remain as a strip of grass.
  fillRect(land, 0, 54, land.width, 42, toneOf("leaf", 0.6, 0.3));
  fillGround(land, random, 57, toneOf("cream", 0.5, 0.2), toneOf("cream", 0.6, 0.28));
  plantAlong(land, prop(SMALL_TREE, ["leaf", "bark"], 0.15), [
    [6, 60],
    [90, 60],
  ]);
  scatter(
    land,
    random,
    [prop(PEBBLE, ["bark"], 0.35), prop(PEBBLE, ["cream"], 0.1), prop(TUFT, ["leaf"], 0.2)],
    18,
  );
};

export const factories: Scenery = (land, lamps, random) => {
  fillPeaks(land, peaks(random, 36, 54, 50), toneOf("coal", 0.6, 0.5), toneOf("coal", 0.54, 0.48), 56);
  for (const [x = 0, y = 0] of along(land, [
    [9, 46],
    [27, 42],
    [33, 44],
    [62, 41],
    [83, 45],
  ])) {
    plant(land, prop(CHIMNEY, ["steel", "steel", "ember"]), x, y);
    for (let puff = 1; puff < 5; puff++)
      fillRect(land, x + puff * 2, y - 12 - puff * 3, 2 + puff, 3, toneOf("steel", 0.75, 0.2));
  }
  for (let x = 0; x < land.width; x += 16) {
    const top = 44 + Math.floor(random() * 5);
    fillRect(land, x, top, 16, 14, toneOf("steel", 0.42));
    fillRect(land, x, top, 16, 1, toneOf("steel", 0.7));
    // The lowest window row is 54 (top 48 plus 6), within the rows that lightWindows scans.
    for (let window = 2; window < 14; window += 4) fillRect(land, x + window, top + 4, 2, 3, INK.black);
  }
  lightWindows(land, lamps, random);
  pushBack(land, 0.42);
  fillGround(land, random, 57, toneOf("steel", 0.46, 0.25), toneOf("steel", 0.56, 0.35));
  scatter(land, random, [prop(PEBBLE, ["bark"], 0.3), prop(PEBBLE, ["steel"], 0.2)], 18);
  plantAlong(land, prop(FENCE, ["steel"], 0.2), [
    [6, 61],
    [90, 61],
  ]);
};

export const ruins: Scenery = (land, _lamps, random) => {
  fillLand(land, rollingHills(random, 43, 4), toneOf("lagoon", 0.5, 0.5));
  for (let x = 4; x < land.width; x += 15) {
    const height = 10 + Math.floor(random() * 18);
    fillRect(land, x, 57 - height, 6, height, toneOf("cream", 0.55, 0.35));
    fillRect(land, x, 57 - height, 2, height, toneOf("cream", 0.7, 0.35));
    // Heights run from 10 to 27. Columns of 17 or more get a capital that overhangs the shaft by
    // one pixel on both sides.
    if (height > 16) fillRect(land, x - 1, 56 - height, 8, 2, toneOf("cream", 0.7, 0.35));
  }
  fillGround(land, random, 57, toneOf("leaf", 0.5, 0.22), toneOf("leaf", 0.62, 0.32));
  scatter(
    land,
    random,
    [prop(PEBBLE, ["cream"], 0.15), prop(TUFT, ["leaf"], 0.15), prop(FLOWER, ["leaf", "leaf", "cream"], 0.1)],
    24,
  );
};
