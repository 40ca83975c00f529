/** `min` wins when the bounds cross. */
export function clamp(value: number, min: number, max: number): number {
  return Math.max(min, Math.min(max, value));
}

/** Wraps an index into a list of `length` entries; returns 0 for an empty list. */
export function wrapIndex(value: number, length: number): number {
  return length > 0 ? ((value % length) + length) % length : 0;
}

/** Returns a finite number or numeric string as a number, and the fallback for anything else. */
export function finiteOr<Fallback>(value: unknown, fallback: Fallback): number | Fallback {
  const isNumeric = typeof value === "number" || (typeof value === "string" && value.trim() !== "");
  const number = isNumeric ? Number(value) : Number.NaN;
  return Number.isFinite(number) ? number : fallback;
}

/** Coerces to a number: true is 1, and anything else non-numeric is 0. */
export function numberOrZero(value: unknown): number {
  return value === true ? 1 : finiteOr(value, 0);
}

/** Truncates towards 0; non-numeric values give 0. */
export function toInteger(value: unknown): number {
  return withoutNegativeZero(Math.trunc(numberOrZero(value)));
}

/** Rounds halves towards +Infinity: 2.5 gives 3 and −2.5 gives −2. */
export function roundHalfUp(value: number, decimals = 0): number {
  const scale = 10 ** decimals;
  return withoutNegativeZero(Math.round(value * scale) / scale);
}

/** −0 prints and compares differently from 0 in saved records. */
function withoutNegativeZero(value: number): number {
  return value + 0;
}

/** Groups the thousands with commas, whatever the player's locale. */
export function formatCount(count: number): string {
  return count.toLocaleString("en-US");
}
