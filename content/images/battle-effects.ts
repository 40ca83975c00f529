/*
 * Generates battle effects from formulas and keyed random numbers, and lists them in a table of
 * functions that draw on demand. Round effects go through `radial`, which asks a callback for the
 * colour of each pixel by angle and distance; streaks, the shaft and the blast are painted in
 * strips instead. A `frame` argument moves or reshapes an effect between pictures, and `numbered`
 * turns such a drawing function into a series of table entries. Random calls are made in a fixed
 * order, so adding one changes everything drawn after it from the same source.
 */
import { wrapIndex } from "../../src/shared/numbers";
import { randomFromKey } from "../../src/shared/random";
import { sheetOf } from "../drawing/arrange";
import { type Colour, createImage, fillRect, type Image, setPixel } from "../drawing/image";
import { INK, RAMPS, type Ramp } from "../drawing/ramps";
import { drawLine } from "../drawing/shapes";
import { mix } from "../drawing/tint";
import type { ImageTable } from "./table";

const { amber, coal, corn, ember, lagoon, leaf, rose, sky, violet } = RAMPS;
const TURN = Math.PI * 2;

/** Paints every pixel from its angle (0 to 1) and its distance from the centre. */
function radial(size: number, tone: (turn: number, distance: number) => Colour): Image {
  const image = createImage(size, size);
  // Falls between pixels for an even size, 23.5 for 48, which keeps the shapes symmetrical.
  const middle = (size - 1) / 2;
  for (let y = 0; y < size; y++) {
    for (let x = 0; x < size; x++) {
      // Shifts the result of `atan2` to 0 to 1. Since rows count downwards, 0.25 points up, 0.5
      // right and 0.75 down; 0 and 1 meet at the left, so patterns must match there.
      const turn = Math.atan2(y - middle, x - middle) / TURN + 0.5;
      setPixel(image, x, y, tone(turn, Math.hypot(x - middle, y - middle)));
    }
  }
  return image;
}

/** A sparkling halo over the head of a fused pet. The top four rows would be behind the health bars. */
function drawHalo(frame: number): Image {
  const image = createImage(32, 16);
  for (let step = 0; step < 96; step++) {
    const angle = (step / 96) * TURN;
    // Rows count downwards, so a positive sine is the lower half of the ring, the side towards the
    // viewer.
    const isNear = Math.sin(angle) > 0;
    // The highest point, 5.5 - 1.6 = 3.9, rounds to row 4, just below the four hidden rows.
    const [x, y] = [15.5 + Math.cos(angle) * 7, 5.5 + Math.sin(angle) * 1.6];
    // Cuts four gaps of three steps into the 96. Each frame moves them by 8, so after three frames
    // they have moved by 24, one full spacing, and the loop closes.
    const isGap = (step + frame * 8) % 24 < 3;
    if (!isGap) setPixel(image, Math.round(x), Math.round(y), isNear ? corn.highlight : amber.mid);
    if (!isGap && isNear) setPixel(image, Math.round(x), Math.round(y) + 1, amber.light);
  }
  for (const side of [-1, 1]) {
    // The right sparkle runs one step ahead of the left one: in frame 0 they sit at rows 10 and 8.
    const [x, y] = [15.5 + side * 12, 8 + ((frame + (side > 0 ? 1 : 0)) % 3) * 2];
    drawLine(image, x, y - 2, x - side * 2, y, corn.light);
    drawLine(image, x - side * 2, y, x, y + 2, INK.white);
  }
  return image;
}

/** Speed lines behind a pet; the three frames loop seamlessly. */
function drawStreaks(frame: number, ramp: Ramp, direction: 1 | -1, height = 56): Image {
  // The frame is not part of the key, so all frames get the same streaks and differ only in their
  // shift.
  const random = randomFromKey("streaks", direction);
  const image = createImage(96, height, mix(ramp.outline, ramp.dark, 0.75));
  for (let streak = 0; streak < 34; streak++) {
    const y = Math.floor(random() * height);
    const length = 10 + Math.floor(random() * 30);
    // Each frame shifts by 32, a third of the width, so a fourth frame would equal the first.
    // Going left, `start` can become negative.
    const start = Math.floor(random() * 96) + direction * frame * 32;
    const value =
      [ramp.dark, mix(ramp.dark, ramp.mid, 0.5), ramp.mid, mix(ramp.mid, ramp.light, 0.4)][streak % 4] ??
      ramp.mid;
    // Wrapping each column on its own lets a streak leave at one side and return at the other.
    // Every fifth streak is two rows high.
    for (let x = start; x < start + length; x++)
      fillRect(image, wrapIndex(x, 96), y, 1, streak % 5 ? 1 : 2, value);
  }
  return image;
}

/** Two attacks collide: a star that bursts into a ring. */
function drawClash(frame: number): Image {
  const reach = [9, 17, 22][frame] ?? 22;
  return radial(48, (turn, distance) => {
    // 0 at the tips of the eight rays and 1 halfway between them. The edge then runs from the full
    // reach at a tip down to 45% of it.
    const ray = Math.abs(((turn * 8 + 0.5) % 1) - 0.5) * 2;
    const edge = reach * (0.45 + 0.55 * (1 - ray) ** 2);
    // In the last frame everything within 22 * 0.55 = 12.1 pixels is cleared. The dips between
    // rays reach only 9.9, so just the eight tips remain.
    const hollow = frame === 2 ? reach * 0.55 : 0;
    if (distance > edge || distance < hollow) return 0;
    if (distance < edge * 0.45) return INK.white;
    return distance < edge * 0.72 ? corn.light : distance < edge * 0.9 ? amber.mid : ember.mid;
  });
}

/** Two equal powers push against each other. */
function drawStruggle(frame: number): Image {
  const random = randomFromKey("struggle", frame);
  const image = radial(48, (turn, distance) => {
    // Five bumps around a radius of 9. The count must be whole, or the edge would jump where the
    // angle wraps.
    const edge = 9 + Math.sin(turn * TURN * 5 + frame * 1.6) * 1.8;
    if (distance > edge) return 0;
    return distance < edge * 0.5 ? INK.white : distance < edge * 0.8 ? sky.highlight : sky.light;
  });
  for (let bolt = 0; bolt < 6; bolt++) {
    // The shift stays below 0.12 of a turn, less than the sixth between bolts, so they keep their
    // order around the ball.
    const angle = (bolt / 6 + random() * 0.12) * TURN;
    let [x, y] = [23.5 + Math.cos(angle) * 9, 23.5 + Math.sin(angle) * 9];
    for (let joint = 0; joint < 3; joint++) {
      // Bends are taken from the bolt's first angle, not from the previous joint, and stay within
      // 0.9 radians, so each joint still leads outwards.
      const bend = angle + (random() - 0.5) * 1.8;
      const [nextX, nextY] = [x + Math.cos(bend) * 5, y + Math.sin(bend) * 5];
      drawLine(image, x, y, nextX, nextY, joint === 2 ? sky.mid : corn.highlight);
      [x, y] = [nextX, nextY];
    }
  }
  return image;
}

/** A round shield that lights up where it is hit. */
function drawGuard(frame: number): Image {
  const radius = [14, 17, 19][frame] ?? 19;
  return radial(40, (turn, distance) => {
    if (distance > radius) return 0;
    if (distance > radius - 1.6) return frame === 2 ? sky.mid : INK.white;
    // In the last frame the inside is empty and only the rim is left.
    if (distance > radius - 3.2) return frame === 2 ? 0 : sky.light;
    // Twelve sectors, alternately lit, shift by half a sector every four pixels, and each fourth
    // pixel outwards stays dark as a gap. At turn 0.1 and distance 9 the sum is 1.2 + 1, rounded
    // down to 2, which is even, so the pixel belongs to a cell.
    const isCell =
      Math.floor(turn * 12 + Math.floor(distance / 4) * 0.5) % 2 === 0 && Math.floor(distance) % 4 !== 0;
    return frame === 0 && isCell ? sky.light : frame === 1 && isCell && distance > 8 ? sky.mid : 0;
  });
}

/** Two lights wind around each other until only one is left. */
function drawVortex(frame: number): Image {
  const tightness = 0.1 - frame * 0.012;
  return radial(96, (turn, distance) => {
    // One trip around adds exactly 2, so both the fraction and the odd or even arm match where the
    // angle wraps. That gives two arms, one rose and one sky.
    const arm = (turn * 2 + distance * tightness * 0.35 + frame * 0.17) % 1;
    const core = 6 + frame * 7;
    if (distance < core * 0.6) return INK.white;
    if (distance < core) return corn.highlight;
    const ramp = Math.floor(turn * 2 + distance * tightness * 0.35 + frame * 0.17) % 2 ? rose : sky;
    const fade = Math.min(1, distance / 66);
    const tone = arm < 0.25 ? ramp.light : arm < 0.5 ? ramp.mid : ramp.dark;
    // Rounding turns the fade into visible steps: at distance 33 it is 0.5, which gives 3/6. The
    // amount never exceeds 5/6.
    return mix(tone, coal.outline, Math.round(fade * 5) / 6);
  });
}

/**
 * The signs undo the half turn added by `radial` and make `y` point upwards, as the heart curve
 * expects. Adding 0.15 moves the heart slightly down.
 */
function isInHeart(turn: number, distance: number, size: number): boolean {
  const [x, y] = [
    (-Math.cos(turn * TURN) * distance) / size,
    (Math.sin(turn * TURN) * distance) / size + 0.15,
  ];
  return (x * x + y * y - 1) ** 3 < x * x * y ** 3;
}

/** An emblem of light behind a finished fusion: a ring or a heart in a star. */
function drawEmblem(ramp: Ramp, points: number, hasHeart: boolean): Image {
  const isInside = (turn: number, distance: number, size: number) =>
    hasHeart ? isInHeart(turn, distance, size) : distance < size;
  return radial(96, (turn, distance) => {
    // The smaller size must be tested first; what remains of the larger one becomes the bright
    // border.
    if (isInside(turn, distance, 21)) return mix(ramp.dark, ramp.outline, 0.4);
    if (isInside(turn, distance, 24)) return ramp.highlight;
    const ray = Math.abs(((turn * points + 0.25) % 1) - 0.5) * 2;
    // The star reaches 46 pixels at its tips and 28 between them, so it always shows outside the
    // ring of radius 24.
    const reach = 28 + 18 * (1 - ray);
    // Darkens outwards in sixths. The corners lie about 67 pixels from the centre and would give
    // 7/6, hence the limit of 1.
    const base = mix(ramp.dark, coal.outline, Math.min(1, Math.round(distance / 9) / 6));
    return distance < reach ? mix(ramp.mid, base, Math.round((distance / reach) * 4) / 5) : base;
  });
}

/** A shaft of light that scrolls behind a fusing pair; it tiles vertically. */
function drawShaft(): Image {
  const random = randomFromKey("shaft");
  const image = createImage(128, 320, mix(violet.outline, violet.dark, 0.4));
  for (let x = 0; x < 128; x++) {
    const near = 1 - Math.abs(x - 63.5) / 64;
    fillRect(image, x, 0, 1, 320, mix(violet.outline, violet.dark, Math.round(near * 5) / 5));
  }
  for (let spark = 0; spark < 110; spark++) {
    const [x, y, length] = [
      Math.floor(random() * 128),
      Math.floor(random() * 320),
      4 + Math.floor(random() * 22),
    ];
    // Sparks that pass the bottom continue at the top, which keeps the tiles seamless: a spark of
    // 20 rows from row 310 ends at row 9.
    for (let dy = 0; dy < length; dy++) {
      setPixel(
        image,
        x,
        (y + dy) % 320,
        dy < 2 ? violet.highlight : mix(violet.mid, violet.dark, dy / length),
      );
    }
  }
  return image;
}

/** Rings that zoom towards the viewer; the game tints them with the pet's colour. */
function drawDepth(frame: number): Image {
  return radial(96, (turn, distance) => {
    // The logarithm spaces the rings wider towards the outside. Each frame subtracts 0.36, so a
    // given ring value moves outwards.
    const ring = (Math.log2(distance + 4) * 2.2 - frame * 0.36 + 8) % 1;
    const isGap = Math.floor(turn * 16 + distance * 0.05) % 4 === 0;
    if (distance < 3 + frame * 2) return INK.white;
    if (ring > 0.34 || isGap) return 0;
    return ring < 0.12 ? INK.white : ring < 0.24 ? sky.highlight : sky.light;
  });
}

/** The beam of light in which a pair fuses. */
function drawBlast(): Image {
  const random = randomFromKey("blast");
  const image = createImage(192, 64);
  const tones = [violet.mid, sky.light, sky.highlight, INK.white];
  // Layers go from the widest to the narrowest, each covering the middle of the one before, so the
  // order of `tones` runs from the edge to the white core.
  tones.forEach((tone, layer) => {
    for (let x = 0; x < 192; x++) {
      // Starts from 31, 24, 17 and 10 for the four layers. The wave and the noise take away less
      // than 7 in all, so even the core keeps more than 3 pixels on either side.
      const half = 31 - layer * 7 - Math.abs(Math.sin(x * 0.21 + layer)) * 5 - random() * 2;
      fillRect(image, x, Math.round(32 - half), 1, Math.round(half * 2), tone);
    }
  });
  return image;
}

/**
 * Names and drawings share an index that starts at 0. Names must differ for each index, because a
 * repeated one would replace the earlier entry.
 */
function numbered(
  name: (index: number) => string,
  count: number,
  draw: (index: number) => Image,
): ImageTable {
  return Object.fromEntries(Array.from({ length: count }, (_, index) => [name(index), () => draw(index)]));
}

/** The colours of the seven partners, in the order in which they evolve. */
const PARTNER_RAMPS = [ember, leaf, corn, sky, rose, lagoon, amber];

const SHOWS = "common/battle/gruvo";
const PAIRS = "common/battle/fodek-kinvex";
const EMBLEMS = "common/battle/wendal-fusion";

/** Effects that the battle screen loads lazily. */
export const BATTLE_EFFECTS: ImageTable = {
  "common/battle/blast-tag.png": () => sheetOf([0, 1, 2].map(drawHalo), 1),
  ...numbered(
    (n) => `${SHOWS}/70_${n}_0.png`,
    3,
    (n) => drawStreaks(n, amber, 1),
  ),
  ...numbered(
    (n) => `${SHOWS}/70_${n}_1.png`,
    3,
    (n) => drawStreaks(n, violet, -1),
  ),
  ...numbered((n) => `${SHOWS}/72_${n}_0.png`, 3, drawClash),
  ...numbered((n) => `${SHOWS}/69_${n}_0.png`, 4, drawStruggle),
  ...numbered((n) => `${SHOWS}/73_${n}_0.png`, 3, drawGuard),
  ...numbered(
    (n) => `adventures/gruvo/evolution/1311_${n % 4}_${n}.png`,
    PARTNER_RAMPS.length,
    (n) => drawStreaks(n, PARTNER_RAMPS[n] ?? ember, 1, 48),
  ),
  ...numbered((n) => `rosters/wendal/OmbriQuorl${n + 1}.png`, 5, drawVortex),
  [`${EMBLEMS}/quorl-heart.png`]: () => drawEmblem(rose, 8, true),
  [`${EMBLEMS}/vantor.png`]: () => drawEmblem(sky, 6, false),
  // Joins the two emblems above: the heart of the first with more rays than either.
  [`${EMBLEMS}/quorl-heart-vantor.png`]: () => drawEmblem(corn, 12, true),
  [`${PAIRS}/1713_0_0a.png`]: drawShaft,
  ...numbered((n) => `${PAIRS}/${1704 + n}_0_0.png`, 7, drawDepth),
  [`${PAIRS}/1702_0_0.png`]: drawBlast,
};
