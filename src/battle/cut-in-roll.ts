import type { ScreenSide } from "../data/battle";
import { wholePart } from "../shared/numbers";

const SIDE_SALT: Record<ScreenSide, number> = { PLAYER: 2246822507, OPPONENT: 3266489909 };

/** The number from 0 up to 1 that picks the picture of a special move, the same in every replay. */
export function cutInRoll(seed: number, eventId: number, side: ScreenSide): number {
  const event = Math.imul(wholePart(eventId) || 1, 2654435761);
  let hash = (wholePart(seed) || 1) ^ event ^ SIDE_SALT[side];
  hash ^= hash >>> 16;
  hash = Math.imul(hash, 2146121005);
  hash ^= hash >>> 15;
  return (hash >>> 0) / 2 ** 32;
}
