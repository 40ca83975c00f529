import { drawPoses } from "./compose";
import { drawEggCells } from "./egg";
import type { CreatureLook } from "./look";
import type { StampBook } from "./stamps";

/** Silhouettes that differ in fewer pixels than this look too similar. */
export const MIN_SILHOUETTE_DISTANCE = 16;

/** The silhouette of the idle pose: 1 for a filled pixel, 0 for an empty one. */
export function silhouetteOf(stamps: StampBook, look: CreatureLook): Uint8Array {
  const [cell = new Uint8Array()] = stamps.egg.has(look.torso)
    ? drawEggCells(stamps, look)
    : drawPoses(stamps, look, ["stride"]);
  return cell.map((tone) => Math.min(tone, 1));
}

/** Counts the pixels in which two silhouettes differ. */
export function silhouetteDistance(one: Uint8Array, other: Uint8Array): number {
  return one.reduce((sum, filled, index) => sum + (filled ^ (other[index] ?? 0)), 0);
}
