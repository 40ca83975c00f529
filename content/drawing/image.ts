/*
 * Holds images as flat arrays of packed colours, with basic drawing operations and a PNG encoder.
 * Drawing goes through setPixel, which clips at the edges, so callers can pass positions partly or
 * wholly outside the target. encodePng collects the distinct colours, chooses palette or RGBA
 * rows, compresses them and wraps each part in a chunk with a checksum.
 */
import { deflateSync } from "node:zlib";

/** A colour as 0xRRGGBBAA; 0 is transparent. */
export type Colour = number;

/** One colour per pixel, row by row. */
export interface Image {
  readonly width: number;
  readonly height: number;
  readonly pixels: Uint32Array;
}

export function createImage(width: number, height: number, fill: Colour = 0): Image {
  return { width, height, pixels: new Uint32Array(width * height).fill(fill) };
}

/** Parses "#rrggbb" or "#rrggbbaa". */
export function colour(hex: string): Colour {
  const digits = hex.slice(1);
  // "#a9bcae" becomes 0xa9bcaeff, fully opaque. The unsigned shift also turns NaN, from text that
  // doesn't start with a hex digit, into 0.
  return Number.parseInt(digits.length === 6 ? `${digits}ff` : digits, 16) >>> 0;
}

export function pixelAt(image: Image, x: number, y: number): Colour {
  // Without the check on x, a column past the right edge would read a pixel of the next row.
  if (x < 0 || y < 0 || x >= image.width || y >= image.height) return 0;
  return image.pixels[y * image.width + x] ?? 0;
}

/** Ignores coordinates outside the image, so shapes can overhang an edge. */
export function setPixel(image: Image, x: number, y: number, value: Colour): void {
  if (x < 0 || y < 0 || x >= image.width || y >= image.height) return;
  image.pixels[y * image.width + x] = value;
}

export function fillRect(image: Image, x: number, y: number, w: number, h: number, value: Colour): void {
  for (let row = y; row < y + h; row++)
    for (let col = x; col < x + w; col++) setPixel(image, col, row, value);
}

/** Draws one image onto another, skipping transparent pixels. */
export function stamp(target: Image, source: Image, x: number, y: number, mirrored = false): void {
  for (let row = 0; row < source.height; row++) {
    for (let col = 0; col < source.width; col++) {
      const value = pixelAt(source, mirrored ? source.width - 1 - col : col, row);
      // Pixels are replaced, not blended. Only the value 0 is skipped, so a colour with zero alpha
      // but nonzero RGB still overwrites the target.
      if (value !== 0) setPixel(target, x + col, y + row, value);
    }
  }
}

/** Draws rows of letters, each a key of `colours`; any other character is transparent. */
export function imageFromRows(rows: readonly string[], colours: Readonly<Record<string, Colour>>): Image {
  const image = createImage(Math.max(...rows.map((row) => row.length)), rows.length);
  rows.forEach((row, y) => {
    [...row].forEach((letter, x) => {
      setPixel(image, x, y, colours[letter] ?? 0);
    });
  });
  return image;
}

/**
 * Remainders for all 256 byte values, so that crc32 handles a whole byte per step instead of eight
 * single bits.
 */
const CRC_TABLE = Uint32Array.from({ length: 256 }, (_, n) => {
  let value = n;
  for (let bit = 0; bit < 8; bit++) value = value & 1 ? 0xedb88320 ^ (value >>> 1) : value >>> 1;
  return value >>> 0;
});

function crc32(bytes: Uint8Array): number {
  let crc = 0xffffffff;
  for (const byte of bytes) crc = (CRC_TABLE[(crc ^ byte) & 0xff] ?? 0) ^ (crc >>> 8);
  // XOR yields a signed number, and writeUInt32BE throws on negative values, hence the unsigned
  // shift.
  return (crc ^ 0xffffffff) >>> 0;
}

/**
 * The 8 extra bytes are the length and the checksum. The length counts only the data, while the
 * checksum covers the type as well.
 */
function chunk(type: string, data: Uint8Array): Buffer {
  const body = Buffer.concat([Buffer.from(type, "latin1"), data]);
  const framed = Buffer.alloc(body.length + 8);
  framed.writeUInt32BE(data.length, 0);
  body.copy(framed, 4);
  framed.writeUInt32BE(crc32(body), body.length + 4);
  return framed;
}

const SIGNATURE = Buffer.from([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a]);

/** Pixel art is mostly runs of one colour, so only the first pixel of each run is looked up. */
function coloursOf(pixels: Uint32Array): Set<Colour> {
  const colours = new Set<Colour>();
  for (let at = 0; at < pixels.length; at++)
    if (at === 0 || pixels[at] !== pixels[at - 1]) colours.add(pixels[at] ?? 0);
  return colours;
}

/** Uses a palette for up to 256 colours, otherwise RGBA. */
export function encodePng(image: Image): Buffer {
  const { width, height, pixels } = image;
  // Sorting by alpha, then by value, makes the palette independent of where colours occur in the
  // image. If 0 is present, it gets index 0.
  const palette = [...coloursOf(pixels)].sort((a, b) => (a & 0xff) - (b & 0xff) || a - b);
  const indexed = palette.length <= 256;
  const size = indexed ? 1 : 4;
  const places = new Map(palette.map((value, index) => [value, index]));
  // Each row starts with a filter byte, which stays 0 for no filter. In an indexed image 16 pixels
  // wide a row takes 17 bytes, so pixel (2, 1) is at 17 + 1 + 2 = 20.
  const rows = Buffer.alloc(height * (width * size + 1));
  for (let y = 0; y < height; y++) {
    for (let x = 0; x < width; x++) {
      const value = pixels[y * width + x] ?? 0;
      const at = y * (width * size + 1) + 1 + x * size;
      // Big-endian order stores 0xRRGGBBAA as R, G, B, A. For indexed rows, a repeated colour
      // copies the previous index; x > 0 keeps that from copying the filter byte.
      if (!indexed) rows.writeUInt32BE(value, at);
      else if (x > 0 && value === pixels[y * width + x - 1]) rows[at] = rows[at - 1] ?? 0;
      else rows[at] = places.get(value) ?? 0;
    }
  }
  const header = Buffer.alloc(13);
  header.writeUInt32BE(width, 0);
  header.writeUInt32BE(height, 4);
  // Eight bits per sample, then colour type 3 for a palette or 6 for RGBA; the zeros select
  // standard compression, standard filtering and no interlacing.
  header.set([8, indexed ? 3 : 6, 0, 0, 0], 8);
  const chunks = [SIGNATURE, chunk("IHDR", header)];
  if (indexed) {
    const colours = Buffer.from(
      palette.flatMap((value) => [value >>> 24, (value >>> 16) & 0xff, (value >>> 8) & 0xff]),
    );
    // PNG requires the palette before its transparency table, and both before the pixel data.
    chunks.push(chunk("PLTE", colours));
    chunks.push(chunk("tRNS", Buffer.from(palette.map((value) => value & 0xff))));
  }
  chunks.push(chunk("IDAT", deflateSync(rows, { level: 9 })), chunk("IEND", Buffer.alloc(0)));
  return Buffer.concat(chunks);
}
