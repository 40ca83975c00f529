import type { Pet } from "../data/pet";
import type { PetAnimationName } from "../data/screens";
import type { SpriteFrame } from "../data/sprites";
import { SpriteAnimation } from "./sprite-animation";

const CELL = 16;
const FRAME_SECONDS = 0.5;

/** Cells of the plain strip by action, and how long one of them shows where it is not half a second. */
const STRIP_LAYOUT: Record<PetAnimationName, readonly [cells: readonly number[], seconds?: number]> = {
  walking: [[0, 1, 0, 1, 0, 1, 0, 1, 2]],
  standing: [[2]],
  battle_walking: [[0, 1], 0.2],
  hatching: [[0, 1], 1],
  hatching_final: [[2], 3],
  happy: [[2, 0, 2, 1]],
  angry: [[3, 0, 3, 1]],
  training: [[4, 5]],
  attack: [[6, 7]],
  eating: [[8, 9, 8, 9, 8, 9, 8, 9], 0.3],
  refuse: [[10, 0]],
  sleeping: [[11, 12]],
  sick: [[13, 14]],
  dead: [[10]],
};

/** Gives the creature the animations of its sheet, and the two skulls of its popup. */
export function setupAnimations(pet: Pet): void {
  pet.animations = {};
  for (const [name, [cells, seconds = FRAME_SECONDS]] of Object.entries(STRIP_LAYOUT)) {
    const [first = 0, ...others] = cells;
    const frames = others.map((cell) => frameAt(cell * CELL, 0, seconds));
    pet.animations[name as PetAnimationName] = new SpriteAnimation(name, [
      frameAt(first * CELL, 0, seconds),
      ...frames,
    ]);
  }
  pet.popups = { skull: [frameAt(0, 2 * CELL, FRAME_SECONDS), frameAt(CELL, 2 * CELL, FRAME_SECONDS)] };
  pet._popupIndex = 0;
  pet._popupTimer = 0;
}

function frameAt(x: number, y: number, duration: number): SpriteFrame {
  return { clip: { x, y, w: CELL, h: CELL }, duration };
}
