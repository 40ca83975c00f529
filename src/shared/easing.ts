import { clamp } from "./numbers";

/** Starts fast and slows down. The input is clamped to the range 0 to 1. */
export function easeOutCubic(value: number): number {
  return 1 - (1 - clamp(value, 0, 1)) ** 3;
}

/** The input is clamped to the range 0 to 1. */
export function easeInOutSine(value: number): number {
  return (1 - Math.cos(Math.PI * clamp(value, 0, 1))) / 2;
}

/** Starts slowly and speeds up. The input is clamped to the range 0 to 1. */
export function easeInCubic(value: number): number {
  return clamp(value, 0, 1) ** 3;
}

/** A gentler `easeOutCubic`. */
export function easeOutQuad(value: number): number {
  return 1 - (1 - clamp(value, 0, 1)) ** 2;
}
