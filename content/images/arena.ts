/*
 * Paints two 96 by 96 battle backgrounds from colour ramps, working from back to front: sky bands,
 * three rows of spectators, a wall with banners, then the ground with its specks and ring. Later
 * steps cover the lower parts of earlier ones, so their order matters. One random source, keyed by
 * the light ramp, serves both crowd and specks, so an extra call to it shifts everything drawn
 * afterwards.
 */
import { type Random, randomFromKey } from "../../src/shared/random";
import { type Colour, createImage, fillRect, type Image, setPixel } from "../drawing/image";
import { RAMPS, type RampName } from "../drawing/ramps";
import { mix } from "../drawing/tint";
import type { ImageTable } from "./table";

/**
 * First row of the ground, directly below the wall, which fills rows 46 to 57.
 */
const FLOOR = 58;

/** Draws one spectator down to `bottom`, sometimes a pixel taller. Returns the top row of the head. */
export function drawSpectator(
  image: Image,
  random: Random,
  x: number,
  y: number,
  bottom: number,
  value: Colour,
): number {
  const top = random() < 0.3 ? y - 1 : y;
  fillRect(image, x + 2, top, 4, 1, value);
  // With `y` 27 and `bottom` 58 the body is 31 rows high and covers rows 28 to 58, or 27 to 57 for
  // a taller spectator.
  fillRect(image, x + 1, top + 1, 6, bottom - y, value);
  return top;
}

/** An open-air arena with rows of spectators, lit in the colours of `light`. */
function drawArena(light: RampName, sand: RampName, banner: RampName): Image {
  const random = randomFromKey("arena", light);
  const night = mix(RAMPS[light].outline, RAMPS[light].dark, 0.35);
  const image = createImage(96, 96, night);
  for (let band = 0; band < 4; band++) {
    fillRect(image, 0, band * 7, 96, 7, mix(RAMPS[light].outline, night, band / 4));
  }
  for (let row = 0; row < 3; row++) {
    const y = 27 + row * 6;
    const seat = mix(night, RAMPS[light].dark, 0.2 + row * 0.2);
    // The middle row starts at -4, half a seat to the left, so its heads appear between those of
    // the other rows.
    for (let x = -(row % 2) * 4; x < 96; x += 8) drawSpectator(image, random, x, y, FLOOR, seat);
  }
  const wall = mix(RAMPS[light].dark, RAMPS[light].mid, 0.4);
  fillRect(image, 0, 46, 96, 12, wall);
  fillRect(image, 0, 46, 96, 1, RAMPS[light].light);
  fillRect(image, 0, 57, 96, 1, RAMPS[light].outline);
  for (let x = 4; x < 96; x += 22) {
    fillRect(image, x, 48, 8, 6, mix(wall, RAMPS[banner].mid, 0.6));
    fillRect(image, x + 2, 54, 4, 1, mix(wall, RAMPS[banner].mid, 0.6));
  }
  const ground = mix(RAMPS[sand].mid, RAMPS[light].dark, 0.25);
  fillRect(image, 0, FLOOR, 96, 96 - FLOOR, ground);
  for (let speck = 0; speck < 60; speck++) {
    // Specks are two pixels wide, so `x` stops at 93; `y` runs from 60 to 95.
    const [x, y] = [Math.floor(random() * 94), FLOOR + 2 + Math.floor(random() * 36)];
    fillRect(image, x, y, 2, 1, mix(ground, RAMPS[sand].light, 0.35));
  }
  for (let x = 0; x < 96; x++) {
    // Upper and lower halves of an ellipse around row 72: near the middle `y` is 82 and its mirror
    // 144 - 82 = 62. `Math.max` keeps the root valid in the outer columns, which the next test
    // skips.
    const y = Math.round(72 + 10 * Math.sqrt(Math.max(0, 1 - ((x - 47.5) / 44) ** 2)));
    if (Math.abs(x - 47.5) < 44) {
      setPixel(image, x, y, mix(ground, RAMPS[sand].highlight, 0.5));
      setPixel(image, x, 144 - y, mix(ground, RAMPS[sand].highlight, 0.5));
    }
  }
  return image;
}

export const ARENA_IMAGES: ImageTable = {
  "common/RankedBattle.png": () => drawArena("violet", "bark", "corn"),
  "common/BattleBG.png": () => drawArena("lagoon", "cream", "ember"),
};
