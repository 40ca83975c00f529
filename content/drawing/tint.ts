import type { Colour, Picture } from "./picture";

function channel(value: Colour, shift: number): number {
  return (value >>> shift) & 0xff;
}

/** A colour on the way from one to another; 0 is the first, 1 the second. */
export function mix(from: Colour, to: Colour, amount: number): Colour {
  const [red = 0, green = 0, blue = 0] = [24, 16, 8].map((shift) =>
    Math.round(channel(from, shift) + (channel(to, shift) - channel(from, shift)) * amount),
  );
  return ((red << 24) | (green << 16) | (blue << 8) | 0xff) >>> 0;
}

/** The same picture, every filled pixel in another colour. */
export function recoloured(picture: Picture, change: (value: Colour) => Colour): Picture {
  return { ...picture, pixels: picture.pixels.map((value) => (value === 0 ? 0 : change(value))) };
}
