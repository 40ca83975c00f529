/*
 * Blends and replaces colours packed as 0xRRGGBBAA numbers; `recoloured` returns a new image and
 * leaves its input as it was.
 */
import type { Colour, Image } from "./image";

function channel(value: Colour, shift: number): number {
  return (value >>> shift) & 0xff;
}

/** Linear interpolation: 0 returns `from`, 1 returns `to`. */
export function mix(from: Colour, to: Colour, amount: number): Colour {
  const [red = 0, green = 0, blue = 0] = [24, 16, 8].map((shift) =>
    Math.round(channel(from, shift) + (channel(to, shift) - channel(from, shift)) * amount),
  );
  // The result is opaque whatever the inputs' alpha. `<< 24` can turn negative, and `>>> 0` makes
  // it unsigned again.
  return ((red << 24) | (green << 16) | (blue << 8) | 0xff) >>> 0;
}

/** Maps the colour of every non-transparent pixel. */
export function recoloured(image: Image, change: (value: Colour) => Colour): Image {
  return { ...image, pixels: image.pixels.map((value) => (value === 0 ? 0 : change(value))) };
}
