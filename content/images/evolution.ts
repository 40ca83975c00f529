/*
 * Draws the evolution animation as a sheet of 16 cells, and the star-strewn backdrop for it. Every
 * cell depends on its frame number alone: rings and climbing sparks up to BURST, then widening
 * sparks and flying rays. The backdrop is computed once per call and serves two paths.
 */
import { randomFromKey } from "../../src/shared/random";
import { sheetOf } from "../drawing/arrange";
import { type Colour, createImage, fillRect, type Image, setPixel } from "../drawing/image";
import { INK, RAMPS } from "../drawing/ramps";
import { drawLine } from "../drawing/shapes";
import { mix } from "../drawing/tint";
import type { ImageTable } from "./table";

const FRAMES = 16;
const CELL = 32;
const FEET = 30;
const SPARKS = 18;
/** From this frame on the light bursts and scatters. */
const BURST = 11;
const { sky, corn, violet, coal } = RAMPS;

/**
 * Flattened to a fifth of its height, so the circle looks as if it lies on the ground around the
 * feet.
 */
function drawRing(cell: Image, radius: number, value: Colour): void {
  for (let step = 0; step < 64; step++) {
    const angle = (step / 64) * Math.PI * 2;
    setPixel(
      cell,
      Math.round(15.5 + Math.cos(angle) * radius),
      Math.round(FEET + Math.sin(angle) * radius * 0.2),
      value,
    );
  }
}

function drawSpark(cell: Image, x: number, y: number, isNear: boolean): void {
  if (isNear) {
    fillRect(cell, x - 1, y, 3, 1, corn.light);
    fillRect(cell, x, y - 1, 1, 3, corn.light);
  }
  // Comes after the cross, so that a near spark keeps a white centre.
  setPixel(cell, x, y, isNear ? INK.white : sky.light);
}

/** Light gathers at the pet's feet, spirals upwards and bursts. */
function drawFrame(frame: number): Image {
  const cell = createImage(CELL, CELL);
  if (frame < BURST) {
    // Grows from radius 5 by 2 a frame and stops at 14 from frame 5 on, which keeps it within the
    // cell's width.
    drawRing(cell, Math.min(14, 5 + frame * 2), sky.highlight);
    if (frame > 2) drawRing(cell, Math.min(11, frame * 1.5), sky.light);
  }
  for (let spark = 0; spark < SPARKS; spark++) {
    // Each spark starts a little further up than the one before and returns to the feet after a
    // full climb. Spark 9 in frame 4 has a rise of 0.75, so its height is 0.75 * 20 = 15.
    const rise = (spark / SPARKS + frame / FRAMES) % 1;
    const angle = spark * 2.4 + frame * 0.6;
    const spread = frame < BURST ? 12 : 12 + (frame - BURST) * 2;
    const height = rise * (8 + frame * 3);
    if (frame > 12 && spark % 2 === 0) continue;
    drawSpark(
      cell,
      Math.round(15.5 + Math.cos(angle) * spread),
      Math.round(FEET - height),
      Math.sin(angle) > 0,
    );
  }
  if (frame >= BURST && frame < 15) {
    // Each ray is a piece 6 pixels long that moves out by 4 a frame: 2 to 8 in frame 11, 14 to 20
    // in frame 14.
    const [from, to] = [(frame - BURST) * 4 + 2, (frame - BURST) * 4 + 8];
    for (let ray = 0; ray < 8; ray++) {
      const [x, y] = [Math.cos((ray * Math.PI) / 4), Math.sin((ray * Math.PI) / 4)];
      const ink = ray % 2 === 0 ? INK.white : corn.light;
      drawLine(cell, 15.5 + x * from, 20 + y * from, 15.5 + x * to, 20 + y * to, ink);
    }
  }
  return cell;
}

/** Deep violet rays around the pet's position. */
function drawEvolutionBackground(): Image {
  const image = createImage(96, 96);
  const random = randomFromKey("evolution", "stars");
  const tones = [0, 1, 2, 3, 4].map((step) => mix(violet.dark, coal.outline, step / 5));
  for (let y = 0; y < 96; y++) {
    for (let x = 0; x < 96; x++) {
      const [dx, dy] = [x - 47.5, (y - 48) * 1.1];
      // Twenty sectors, alternately 0 and 1; a 1 moves the pixel one tone further along.
      const sector = Math.floor(((Math.atan2(dy, dx) + Math.PI) / Math.PI) * 10) % 2;
      const ring = Math.floor(Math.hypot(dx, dy) / 14);
      setPixel(image, x, y, tones[Math.min(4, ring + sector)] ?? coal.outline);
    }
  }
  for (let star = 0; star < 40; star++) {
    const [x, y] = [Math.floor(random() * 96), Math.floor(random() * 96)];
    if (Math.hypot(x - 48, y - 48) > 26) setPixel(image, x, y, star % 3 ? violet.mid : violet.highlight);
  }
  return image;
}

export const EVOLUTION_IMAGES: ImageTable = {
  "evolution.png": () =>
    sheetOf(
      Array.from({ length: FRAMES }, (_, frame) => drawFrame(frame)),
      4,
    ),
  "common/EvoBG.png": drawEvolutionBackground,
  "adventures/gruvo/evolution/1309_0_0.png": drawEvolutionBackground,
};
