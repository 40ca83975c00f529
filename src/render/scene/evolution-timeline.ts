import { easeInOutSine } from "../../shared/easing";
import { clamp } from "../../shared/numbers";
import type { LayoutRect } from "../../shared/rects";

/** A 4 × 4 sheet played over the evolving pet. */
export const EVOLUTION_SHEET = "assets/legacy/evolution.png";
const SHEET_SIDE = 4;
export const EVOLUTION_FRAME_COUNT = 16;
export const EVOLUTION_FRAME_SECONDS = 0.09;

/** The intro fades to black and then to the evolution background. The outro does the reverse. */
const FADE_SECONDS = 0.45;
export const EVOLUTION_INTRO_SECONDS = 2 * FADE_SECONDS;
const CHARGE_SECONDS = 4 * EVOLUTION_FRAME_SECONDS;
/** One frame longer than the sheet, so that the new form shows briefly without the effect. */
const FRAMES_END =
  EVOLUTION_INTRO_SECONDS + CHARGE_SECONDS + (EVOLUTION_FRAME_COUNT + 1) * EVOLUTION_FRAME_SECONDS;

/** The morph runs between these frames. The glow starts to fade at the last one. */
const MORPH_FRAMES = { first: 2, last: 12 };

export interface EvolutionAnimationFrame {
  phase: "intro" | "charging" | "animating" | "post";
  frameIndex: number;
  chargeProgress: number;
  glowStrength: number;
  /** 0 is the old form, 1 the new one. */
  morphProgress: number;
  effectVisible: boolean;
}

/** Returns the animation state `seconds` after an evolution starts. */
export function getEvolutionAnimationFrame(seconds: number): EvolutionAnimationFrame {
  const still = { frameIndex: 0, chargeProgress: 0, glowStrength: 0, morphProgress: 0, effectVisible: false };
  if (seconds < EVOLUTION_INTRO_SECONDS) return { ...still, phase: "intro" };
  if (seconds >= FRAMES_END) {
    return {
      ...still,
      phase: "post",
      frameIndex: EVOLUTION_FRAME_COUNT,
      chargeProgress: 1,
      morphProgress: 1,
    };
  }
  const chargeProgress = (seconds - EVOLUTION_INTRO_SECONDS) / CHARGE_SECONDS;
  if (chargeProgress < 1) {
    const glowStrength = chargeProgress < 0.02 ? 0 : chargeProgress;
    return { ...still, phase: "charging", chargeProgress, glowStrength };
  }
  const frameIndex = clamp(
    Math.floor((seconds - EVOLUTION_INTRO_SECONDS - CHARGE_SECONDS) / EVOLUTION_FRAME_SECONDS),
    0,
    EVOLUTION_FRAME_COUNT,
  );
  const { first, last } = MORPH_FRAMES;
  return {
    phase: "animating",
    frameIndex,
    chargeProgress: 1,
    glowStrength:
      frameIndex < last ? 1 : 1 - easeInOutSine((frameIndex - last + 1) / (EVOLUTION_FRAME_COUNT - last)),
    morphProgress: easeInOutSine((frameIndex - first) / (last - first)),
    effectVisible: frameIndex < EVOLUTION_FRAME_COUNT,
  };
}

export function getEvolutionFrameClip(
  frameIndex: number,
  sheet: { width: number; height: number },
): LayoutRect {
  const place = clamp(frameIndex, 0, EVOLUTION_FRAME_COUNT - 1);
  const w = Math.floor(sheet.width / SHEET_SIDE);
  const h = Math.floor(sheet.height / SHEET_SIDE);
  return { x: (place % SHEET_SIDE) * w, y: Math.floor(place / SHEET_SIDE) * h, w, h };
}

export interface EvolutionFade {
  background: "normal" | "evolution";
  blackAlpha: number;
}

/** Returns the background and its darkness `seconds` after an evolution starts. */
export function getEvolutionBackgroundFade(seconds: number): EvolutionFade {
  const time = Math.max(0, seconds);
  const isOutro = time >= FRAMES_END;
  const step = (isOutro ? time - FRAMES_END : time) / FADE_SECONDS;
  const isNormal = isOutro ? step >= 1 : step < 1;
  return {
    background: isNormal ? "normal" : "evolution",
    blackAlpha: easeInOutSine(step < 1 ? step : 2 - step),
  };
}
