import { drawPoses } from "./compose";
import { drawEggCells } from "./egg";
import type { CreatureLook } from "./look";
import type { StampBook } from "./stamps";

/** Outlines that differ in fewer pixels than this are taken for one another. */
export const TOO_ALIKE = 16;

/** The filled pixels of a creature at rest, whatever their colour. */
export function outlineOfLook(stamps: StampBook, look: CreatureLook): Uint8Array {
  const [cell = new Uint8Array()] = stamps.egg.has(look.torso)
    ? drawEggCells(stamps, look)
    : drawPoses(stamps, look, ["stride"]);
  return cell.map((tone) => Math.min(tone, 1));
}

/** In how many pixels two outlines differ. */
export function outlineDistance(one: Uint8Array, other: Uint8Array): number {
  return one.reduce((sum, filled, index) => sum + (filled ^ (other[index] ?? 0)), 0);
}
