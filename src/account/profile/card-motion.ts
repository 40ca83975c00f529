/*
 * Works out the place and pose of the card's two actors from the elapsed time alone, without
 * stored state. Time is cut into slots, each slot number is hashed with the actor's seed, and the
 * hash picks the animation and the facing. Slot 0 is fixed instead, so a card opens in a known
 * pose.
 */
import type { LayoutRect } from "../../shared/rects";

export const CARD_SCREEN: LayoutRect = { x: 32, y: 32, w: 96, h: 96 };
export const ACTOR_SIZE = 32;
const ACTOR_GAP = 4;
const HASH_FACTOR = 0x45d9f3b;

interface Schedule {
  animations: readonly [string, ...string[]];
  slotMs: number;
  seed: number;
  startsFacingRight: boolean;
}

const TAMER: Schedule = {
  animations: ["idle", "walk", "holding", "throw", "sleep"],
  slotMs: 2400,
  seed: 1103547991,
  startsFacingRight: true,
};

const PARTNER: Schedule = {
  animations: ["STANDING", "WALKING", "HAPPY", "ANGRY", "EATING", "REFUSE", "SLEEPING", "ATTACK"],
  slotMs: 1900,
  seed: 2654435769,
  startsFacingRight: false,
};

export interface ActorMotion {
  box: LayoutRect;
  animation: string;
  /** Milliseconds since the animation began. */
  animationElapsed: number;
  facesRight: boolean;
}

/**
 * The mixing stays within 32 bits, and the closing >>> 0 makes the result unsigned, so that a
 * remainder of it can serve as an index.
 */
function hashCardSlot(seed: number, slot: number): number {
  const fold = (x: number) => x ^ (x >>> 16);
  const mix = (x: number) => Math.imul(fold(x), HASH_FACTOR);
  return fold(mix(mix(seed ^ Math.imul(slot + 1, HASH_FACTOR)))) >>> 0;
}

/**
 * At 2400 ms the partner, with slots of 1900 ms, is in slot 1 and 500 ms into its animation.
 */
function actorMotion(schedule: Schedule, elapsed: number, offsetX: number): ActorMotion {
  const { animations, slotMs, seed, startsFacingRight } = schedule;
  const slot = Math.floor(elapsed / slotMs);
  const hash = hashCardSlot(seed, slot);
  const inset = (CARD_SCREEN.w - ACTOR_SIZE) / 2;
  return {
    box: { x: CARD_SCREEN.x + inset + offsetX, y: CARD_SCREEN.y + inset, w: ACTOR_SIZE, h: ACTOR_SIZE },
    animation: animations[slot === 0 ? 0 : (hash + slot) % animations.length] ?? animations[0],
    animationElapsed: elapsed % slotMs,
    facesRight: slot === 0 ? startsFacingRight : ((hash >>> 8) & 1) === 1,
  };
}

/** Where the tamer and the partner stand and what they do. The same moment always gives the same result. */
export function tamerCardMotion(elapsed: number, hasPartner: boolean) {
  // An actor alone stands centred at x 64. Half of 32 + 4 is 18, which moves a pair to 46 and 82,
  // with 4 pixels between them.
  const offset = hasPartner ? (ACTOR_SIZE + ACTOR_GAP) / 2 : 0;
  return {
    tamer: actorMotion(TAMER, elapsed, -offset),
    partner: hasPartner ? actorMotion(PARTNER, elapsed, offset) : null,
  };
}
