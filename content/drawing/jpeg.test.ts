/*
 * Checks the encoder by decoding its output far enough to recover the colours. `readBlocks` walks
 * the file's segments, rebuilds the Huffman tables it meets, then reads the scan data bit by bit
 * into three running values per block, which the test compares with known YCbCr colours.
 */
import { describe, expect, it } from "vitest";
import { colour, imageFromRows } from "./image";
import { encodeJpeg } from "./jpeg";

/** Decodes the DC coefficient of every block, using the file's own Huffman tables. */
function readBlocks(file: Buffer, count: number): number[] {
  const codes = [new Map<string, number>(), new Map<string, number>()];
  let at = 2;
  while (file[at + 1] !== 0xda) {
    const end = at + 2 + file.readUInt16BE(at + 2);
    for (let table = at + 4; file[at + 1] === 0xc4 && table < end; ) {
      const lengths = [...file.subarray(table + 1, table + 17)];
      let [code, value] = [0, table + 17];
      lengths.forEach((amount, length) => {
        for (let index = 0; index < amount; index++) {
          // The id's high nibble picks the map: 0 for DC, 1 for AC. Leading zeros are part of a
          // code, so the keys are padded to full length.
          codes[(file[table] ?? 0) >> 4]?.set(code.toString(2).padStart(length + 1, "0"), file[value++] ?? 0);
          code++;
        }
        code <<= 1;
      });
      table = value;
    }
    at = end;
  }
  at += 2 + file.readUInt16BE(at + 2);
  // A 0 follows each 0xff of scan data so that it cannot pass for a marker; these zeros must go
  // before the bits are joined.
  const data = [...file.subarray(at, -2)].filter((byte, index, all) => byte !== 0 || all[index - 1] !== 0xff);
  const bits = data.map((byte) => byte.toString(2).padStart(8, "0")).join("");
  let place = 0;
  const symbol = (table: number) => {
    let length = 1;
    while (!codes[table]?.has(bits.slice(place, place + length))) length++;
    place += length;
    return codes[table]?.get(bits.slice(place - length, place)) ?? 0;
  };
  const last = [0, 0, 0];
  return Array.from({ length: count * 3 }, (_, index) => {
    const length = symbol(0);
    const value = Number.parseInt(bits.slice(place, place + length) || "0", 2);
    place += length;
    expect(symbol(1)).toBe(0);
    // A leading 0 bit marks a negative difference: the first block's six bits 001011 are 11, and
    // 11 - 64 + 1 = -52.
    last[index % 3] =
      (last[index % 3] ?? 0) + (length && value < 2 ** (length - 1) ? value - 2 ** length + 1 : value);
    return last[index % 3] ?? 0;
  });
}

describe("encodeJpeg", () => {
  it("keeps the colour of every pixel", () => {
    const colours = {
      r: colour("#ff0000"),
      w: colour("#ffffff"),
      k: colour("#000000"),
      b: colour("#0000ff"),
    };
    const file = encodeJpeg(imageFromRows(["rrwk", "bkwr"], colours));
    const parts = readBlocks(file, 8);
    const [red, white, black, blue] = [
      [-52, -43, 127],
      [127, 0, 0],
      [-128, 0, 0],
      [-99, 127, -21],
    ];
    expect(parts).toEqual([red, red, white, black, blue, black, white, red].flat());
  });
});
