import type { ScreenSide } from "../data/battle";
import { toInteger } from "../shared/numbers";

const SIDE_SALT: Record<ScreenSide, number> = { PLAYER: 2246822507, OPPONENT: 3266489909 };

/** A number in [0, 1) that selects a special move's cut-in; the same in every replay. */
export function cutInRoll(seed: number, eventId: number, side: ScreenSide): number {
  const event = Math.imul(toInteger(eventId) || 1, 2654435761);
  let hash = (toInteger(seed) || 1) ^ event ^ SIDE_SALT[side];
  hash ^= hash >>> 16;
  hash = Math.imul(hash, 2146121005);
  hash ^= hash >>> 15;
  return (hash >>> 0) / 2 ** 32;
}
