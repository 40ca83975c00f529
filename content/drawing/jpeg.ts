import { clamp } from "../../src/shared/numbers";
import { type Image, pixelAt } from "./image";

/**
 * A JPEG encoder for pixel art. Every pixel becomes a flat 8 × 8 block, which needs only one DC coefficient
 * per colour component, so edges stay sharp and files stay small.
 */

const BLOCK = 8;
/** Huffman codes for the bit length (0 to 8) of a DC difference; "no change" is the shortest. */
const LENGTH_CODES = ["0", "1000", "1001", "1010", "1011", "1100", "1101", "1110", "11110"];
/** The end-of-block code: there are no AC coefficients. */
const BLOCK_END = "0";

function segment(marker: number, bytes: readonly number[]): Buffer {
  const length = bytes.length + 2;
  return Buffer.from([0xff, marker, length >> 8, length & 0xff, ...bytes]);
}

/** A Huffman table: the number of codes of each length, then their symbols. */
function huffmanTable(id: number, codes: readonly string[]): number[] {
  const counts = Array.from(
    { length: 16 },
    (_, index) => codes.filter((code) => code.length === index + 1).length,
  );
  return [id, ...counts, ...codes.map((_, value) => value)];
}

/** Converts to YCbCr, each component centred on zero. */
function toYCbCr(value: number): [number, number, number] {
  const [red, green, blue] = [value >>> 24, (value >>> 16) & 0xff, (value >>> 8) & 0xff];
  const signedByte = (part: number) => clamp(Math.round(part), -128, 127);
  return [
    signedByte(0.299 * red + 0.587 * green + 0.114 * blue - 128),
    signedByte(-0.168736 * red - 0.331264 * green + 0.5 * blue),
    signedByte(0.5 * red - 0.418688 * green - 0.081312 * blue),
  ];
}

function encodeDifference(change: number): string {
  if (change === 0) return LENGTH_CODES[0] ?? "";
  const length = 32 - Math.clz32(Math.abs(change));
  const bits = change > 0 ? change : change + 2 ** length - 1;
  return `${LENGTH_CODES[length]}${bits.toString(2).padStart(length, "0")}`;
}

function encodeBlocks(image: Image): Buffer {
  const last: [number, number, number] = [0, 0, 0];
  const bytes: number[] = [];
  let pendingBits = "";
  for (let y = 0; y < image.height; y++) {
    for (let x = 0; x < image.width; x++) {
      toYCbCr(pixelAt(image, x, y)).forEach((part, index) => {
        pendingBits += encodeDifference(part - (last[index] ?? 0)) + BLOCK_END;
        last[index] = part;
      });
      for (; pendingBits.length >= 8; pendingBits = pendingBits.slice(8))
        bytes.push(Number.parseInt(pendingBits.slice(0, 8), 2));
    }
  }
  if (pendingBits) bytes.push(Number.parseInt(pendingBits.padEnd(8, "1"), 2));
  return Buffer.from(bytes.flatMap((byte) => (byte === 0xff ? [0xff, 0] : [byte])));
}

/** The JPEG is eight times the size of the source image. */
export function encodeJpeg(image: Image): Buffer {
  const [width, height] = [image.width * BLOCK, image.height * BLOCK];
  const parts = [1, 2, 3];
  return Buffer.concat([
    Buffer.from([0xff, 0xd8]),
    segment(0xe0, [...Buffer.from("JFIF\0", "latin1"), 1, 1, 0, 0, 1, 0, 1, 0, 0]),
    segment(0xdb, [0, ...Array<number>(64).fill(BLOCK)]),
    segment(0xc0, [
      8,
      height >> 8,
      height & 0xff,
      width >> 8,
      width & 0xff,
      3,
      ...parts.flatMap((id) => [id, 0x11, 0]),
    ]),
    segment(0xc4, [...huffmanTable(0x00, LENGTH_CODES), ...huffmanTable(0x10, [BLOCK_END])]),
    segment(0xda, [3, ...parts.flatMap((id) => [id, 0]), 0, 63, 0]),
    encodeBlocks(image),
    Buffer.from([0xff, 0xd9]),
  ]);
}
