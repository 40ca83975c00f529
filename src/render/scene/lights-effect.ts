import type { LightsEffect } from "../../core/clock/lights";
import { markImmutable } from "../immutable-sources";

const DIM_COLOUR = "rgba(0, 0, 0, 0.5)";
const GLOW = "rgba(255, 170, 60, 0.05)";
const LAMP_STOPS = [
  [0, "rgba(255, 226, 160, 0.5)"],
  [0.4, "rgba(255, 150, 60, 0.16)"],
  [1, "rgba(255, 120, 40, 0)"],
] as const;

/** Dims the room when the lights are off by day, or adds a lamp's glow when they are on at night. */
export function drawLightsEffect(
  context: CanvasRenderingContext2D,
  width: number,
  height: number,
  effect: LightsEffect,
): void {
  if (effect === "none") return;
  if (effect === "day-lights-off") {
    context.fillStyle = DIM_COLOUR;
    context.fillRect(0, 0, width, height);
    return;
  }
  const lamp = lampGradient(context, width, height);
  context.globalCompositeOperation = "screen";
  for (const light of [GLOW, lamp]) {
    context.fillStyle = light;
    context.fillRect(0, 0, width, height);
  }
  context.globalCompositeOperation = "source-over";
}

/** Keyed by screen size. A new gradient in every frame would have the whole screen repainted. */
const lamps = new Map<string, CanvasGradient>();

function lampGradient(context: CanvasRenderingContext2D, width: number, height: number): CanvasGradient {
  const size = `${width}x${height}`;
  const cached = lamps.get(size);
  if (cached) return cached;
  const [x, y] = [0.5 * width, 0.12 * height];
  const lamp = context.createRadialGradient(x, y, 0, x, y, 0.92 * Math.max(width, height));
  for (const [place, colour] of LAMP_STOPS) lamp.addColorStop(place, colour);
  lamps.set(size, markImmutable(lamp));
  return lamp;
}
