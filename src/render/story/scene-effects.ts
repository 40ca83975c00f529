/*
 * Computes and draws the screen-wide effects of a scene's current beat. Shake, flash and fade
 * follow the beat's own `time`, so they come to an end, while glitch and weather follow
 * `animationTime` and keep moving while the beat waits for input. Shake and fade are returned as
 * values for the scene screen to apply; the other effects paint straight onto the context. Nothing
 * is remembered between frames, so the same beat and timers give the same picture.
 */
import { trimmedKey } from "../../shared/names";
import { clamp } from "../../shared/numbers";
import { fillScreen } from "../pixel-shapes";
import { dialoguePageComplete } from "./dialogue-box";
import type { ShownBeat } from "./shown-beat";

const BLACK = "#000000";
/**
 * Keeps `time / duration` finite when a beat sets a duration of 0.
 */
const MIN_DURATION = 0.001;

function fill(ctx: CanvasRenderingContext2D, colour: string, alpha = 1): void {
  ctx.globalAlpha = alpha;
  fillScreen(ctx, colour);
  // `drawGlitchEffect` does not set the alpha itself, so a value left over from here would make
  // its bar too faint.
  ctx.globalAlpha = 1;
}

export function drawBlackout(ctx: CanvasRenderingContext2D, alpha = 1): void {
  if (alpha > 0) fill(ctx, BLACK, alpha);
}

/** Returns the screen shake's current offset, which decays to zero. */
export function sceneShakeOffset({ beat: { shake }, time }: ShownBeat): { x: number; y: number } {
  const duration = Math.max(MIN_DURATION, shake?.duration ?? 0.5);
  if (!shake || time >= duration) return { x: 0, y: 0 };
  // A strength of 0 counts as 1. With strength 4 and the default 0.5 seconds, the reach is 4
  // pixels at the start and 2 after 0.25 seconds.
  const strength = (shake.strength || 1) * (1 - time / duration);
  return { x: Math.round(Math.sin(73 * time) * strength), y: Math.round(Math.cos(91 * time) * strength) };
}

const HEX_COLOUR = /^#[\da-f]{6}$/i;

/** Only six-digit hex colours fade. Any other colour is drawn with its own alpha. */
export function drawFlash(ctx: CanvasRenderingContext2D, { beat: { flash }, time }: ShownBeat): void {
  const duration = Math.max(MIN_DURATION, flash?.duration ?? 0.2);
  if (!flash || time >= duration) return;
  const { color = "#ffffff", alpha = 0.8 } = flash;
  // With the defaults, the alpha is 0.8 at first and 0.4 after 0.1 seconds.
  fill(ctx, color, HEX_COLOUR.test(color) ? clamp(alpha * (1 - time / duration), 0, 1) : 1);
}

export function drawGlitchEffect(
  ctx: CanvasRenderingContext2D,
  { beat: { glitch }, animationTime }: ShownBeat,
): void {
  if (!glitch) return;
  const { width, height } = ctx.canvas;
  ctx.fillStyle = glitch.color ?? "rgba(174, 74, 255, 0.28)";
  // The bar falls 37 pixels a second and wraps 4 pixels short of the bottom, so even the thickest
  // bar, 3 pixels, stays on the canvas.
  const y = Math.floor((37 * animationTime) % Math.max(1, height - 4));
  ctx.fillRect(0, y, width, clamp(glitch.strength || 1, 1, 3));
}

/**
 * Speeds are in pixels per second.
 */
interface Weather {
  speedX: number;
  speedY: number;
  /** From one end of a particle to the other. */
  tail: { x: number; y: number };
  colour: string;
}

/**
 * Also used for a weather type that has no entry in `WEATHERS`.
 */
const RAIN: Weather = { speedX: 18, speedY: 31, tail: { x: -2, y: 5 }, colour: "#88bde8" };
const WEATHERS: Readonly<Record<string, Weather>> = {
  snow: { speedX: 7, speedY: 9, tail: { x: 0, y: 0 }, colour: "#dff7ff" },
  transport: { speedX: 3, speedY: 54, tail: { x: 0, y: 9 }, colour: RAIN.colour },
};

export function drawWeather(
  ctx: CanvasRenderingContext2D,
  { beat: { weather }, animationTime }: ShownBeat,
): void {
  if (!weather) return;
  const { speedX, speedY, tail, colour } = WEATHERS[trimmedKey(weather.type ?? weather.kind)] ?? RAIN;
  ctx.globalAlpha = clamp(weather.alpha ?? 0.65, 0, 1);
  ctx.fillStyle = weather.color ?? colour;
  for (let index = 0; index < clamp(weather.count || 12, 1, 32); index += 1) {
    // Fixed spacing replaces random numbers, so particles need no stored positions. After 1 second
    // on a 96 × 96 canvas, raindrop 2 is at x = 58 + 18 = 76 and y = 34 + 31 = 65.
    const x = (29 * index + Math.floor(animationTime * speedX)) % ctx.canvas.width;
    const y = (17 * index + Math.floor(animationTime * speedY)) % ctx.canvas.height;
    // Draw pixel by pixel: a diagonal stroke would be anti-aliased.
    for (let step = 0; step <= tail.y; step += 1) {
      // Snow has no tail, so it is a single pixel; the divisor of at least 1 avoids 0 / 0, which
      // is NaN.
      ctx.fillRect(x + Math.round((tail.x * step) / Math.max(1, tail.y)), y + step, 1, 1);
    }
  }
  ctx.globalAlpha = 1;
}

/** Returns the opacity, 0 to 1, of the black fade between backgrounds. */
export function sceneFadeAmount(shown: ShownBeat): number {
  const { scene, beat, time, length } = shown;
  const { definition, beatIndex } = scene;
  const { beats = [], fadeSeconds, fadeOut } = definition;
  const seconds = Math.max(0.05, beat.fadeSeconds ?? fadeSeconds ?? 0.45);
  // A blackout counts as a black background, so entering or leaving one fades like any other
  // change. An index outside the beats gives the scene's own background.
  const backgroundAt = (index: number) => {
    const other = beats[index];
    return other?.blackout ? BLACK : other?.background || definition.background || "";
  };
  // `cut` forces a fade even between equal backgrounds.
  const changesAt = (index: number) =>
    backgroundAt(index) !== backgroundAt(index - 1) || beats[index]?.cut === true;

  const comesIn = (beatIndex === 0 || changesAt(beatIndex)) && !beat.seamless;
  const next = beats[beatIndex + 1];
  // A beat with dialogue holds off its fade-out unless it does not wait for input and its page is
  // complete.
  const isRead = !beat.dialogue || (beat.waitForInput === false && dialoguePageComplete(scene));
  const goesOut = isRead && (next ? changesAt(beatIndex + 1) && !next.seamless : fadeOut === true);
  // The larger fade wins, so the two can overlap in a short beat. In a one-second beat that fades
  // out over 0.45 seconds, the opacity at 0.91 is 1 - 0.09 / 0.45 = 0.8.
  return clamp(Math.max(comesIn ? 1 - time / seconds : 0, goesOut ? 1 - (length - time) / seconds : 0), 0, 1);
}
