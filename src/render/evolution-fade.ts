import { clamp } from "../shared/numbers";

/** The screen fades to black, the animation's own background shows, and the way back is the same. */
const FADE_SECONDS = 0.45;
const ANIMATION_ENDS = 2.79;

export interface EvolutionFade {
  background: "normal" | "evolution";
  blackAlpha: number;
}

/** What lies behind an evolving creature, and how dark it is, after so many seconds. */
export function getEvolutionBackgroundFade(seconds: number): EvolutionFade {
  const time = Math.max(0, seconds);
  const isOutro = time >= ANIMATION_ENDS;
  const step = (isOutro ? time - ANIMATION_ENDS : time) / FADE_SECONDS;
  const isNormal = isOutro ? step >= 1 : step < 1;
  return {
    background: isNormal ? "normal" : "evolution",
    blackAlpha: easeInOutSine(step < 1 ? step : 2 - step),
  };
}

/** Slow at both ends; clamped to 0 and 1. */
export function easeInOutSine(value: number): number {
  return (1 - Math.cos(Math.PI * clamp(value, 0, 1))) / 2;
}
