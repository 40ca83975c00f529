/** `min` wins when the bounds cross. */
export function clamp(value: number, min: number, max: number): number {
  return Math.max(min, Math.min(max, value));
}

/** Moves an index round a list of `length` entries; an empty list answers 0. */
export function wrapIndex(value: number, length: number): number {
  return length > 0 ? ((value % length) + length) % length : 0;
}

/** Reads outside data: a finite number or numeric text; absent, null, blank and anything else give the fallback. */
export function finiteOr<Fallback>(value: unknown, fallback: Fallback): number | Fallback {
  const isNumeric = typeof value === "number" || (typeof value === "string" && value.trim() !== "");
  const number = isNumeric ? Number(value) : Number.NaN;
  return Number.isFinite(number) ? number : fallback;
}

/** Reads outside data where whatever is no number counts as 0, and true as 1. */
export function numberOrZero(value: unknown): number {
  return value === true ? 1 : finiteOr(value, 0);
}

/** The number without its fraction, cut towards 0; whatever is no number counts as 0. */
export function wholePart(value: unknown): number {
  return withoutNegativeZero(Math.trunc(numberOrZero(value)));
}

/** Halves go up, below 0 too: 2.5 gives 3 and −2.5 gives −2. */
export function roundHalfUp(value: number, decimals = 0): number {
  const scale = 10 ** decimals;
  return withoutNegativeZero(Math.round(value * scale) / scale);
}

/** −0 prints and compares differently from 0 in saved records. */
function withoutNegativeZero(value: number): number {
  return value + 0;
}
