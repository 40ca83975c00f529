/*
 * Turns the pixel glyphs into a TrueType font in memory. `buildWebFont` removes duplicate glyphs,
 * converts each to outline data with `drawLetter`, maps characters to glyph numbers, and hands the
 * tables to `joinTables`, which adds the directory. The order of the `letters` array is the glyph
 * numbering, so the metrics, offsets, outlines and character map must all follow it.
 */
import type { Glyph } from "./glyphs";
import { outlineGlyph } from "./outlines";
import { glyphAdvance, SPACE_WIDTH, TEXT_CHARACTERS, textGlyph } from "./sheets";

/** Font units per glyph pixel. An em is eight pixels, so at 16px each glyph pixel is two CSS pixels wide. */
const PIXEL = 128;
const EM_PIXELS = 8;
const ASCENT = 6;
const DESCENT = EM_PIXELS - ASCENT;
/** Glyph rows above the baseline. */
const LETTER_ROWS = 5;
/** Seconds since 1904; fixed to keep the build reproducible. */
const CREATED_AT = 3_800_000_000;

const MAGIC = 0x5f0f3cf5;
const WINDOWS_UNICODE = [3, 1] as const;
const ENGLISH = 0x409;
/**
 * Flag for a point on the contour itself, with both coordinate steps stored as 16-bit values; the
 * contours consist of straight lines.
 */
const ON_CURVE = 1;

type Field = readonly [bytes: 1 | 2 | 4 | 8, value: number];

/** Packs numbers as big-endian bytes. */
function pack(...fields: readonly Field[]): Buffer {
  return Buffer.concat(
    fields.map(([bytes, value]) => {
      const buffer = Buffer.alloc(bytes);
      // The number-based writers below handle at most six bytes, so eight-byte fields go through
      // BigInt.
      if (bytes === 8) buffer.writeBigInt64BE(BigInt(value));
      else if (value < 0) buffer.writeIntBE(value, 0, bytes);
      else buffer.writeUIntBE(value, 0, bytes);
      return buffer;
    }),
  );
}
const shorts = (...values: readonly number[]) => pack(...values.map((value): Field => [2, value]));

/**
 * Fills up to a multiple of four bytes with zeros: for 5 bytes, `-5 & 3` adds 3.
 */
function padded(data: Buffer): Buffer {
  return Buffer.concat([data, Buffer.alloc(-data.length & 3)]);
}

interface Letter {
  width: number;
  left: number;
  data: Buffer;
  points: number;
  outlines: number;
}

function drawLetter(glyph: Glyph): Letter {
  // Rows count downwards but font units upwards, so y is flipped: the top of row 0 becomes 5 * 128
  // = 640, and the bottom of row 4 becomes 0.
  const outlines = outlineGlyph(glyph).map((outline) =>
    outline.map(({ x, y }) => ({ x: x * PIXEL, y: (LETTER_ROWS - y) * PIXEL })),
  );
  const points = outlines.flat();
  const [xs, ys] = [points.map(({ x }) => x), points.map(({ y }) => y)];
  // Points are stored as steps from the previous one, running on across contours; the first step
  // starts at 0.
  const steps = (values: readonly number[]) => values.map((value, place) => value - (values[place - 1] ?? 0));
  let last = -1;
  // Index of each contour's last point: two contours of four points give 3 and 7.
  const ends = outlines.map(({ length }) => {
    last += length;
    return last;
  });
  const bounds = [Math.min(...xs), Math.min(...ys), Math.max(...xs), Math.max(...ys)];
  const data = Buffer.concat([
    shorts(outlines.length, ...bounds, ...ends, 0),
    Buffer.alloc(points.length, ON_CURVE),
    shorts(...steps(xs), ...steps(ys)),
  ]);
  return {
    width: glyphAdvance(glyph) * PIXEL,
    left: Math.min(...xs),
    data: padded(data),
    points: points.length,
    outlines: outlines.length,
  };
}

/** Builds the cmap table, with one segment per character. */
function mapCharacters(letterOf: ReadonlyMap<number, number>): Buffer {
  // The format wants ascending codes and a closing segment at 0xffff, which maps to glyph 0.
  const codes = [...letterOf.keys(), 0xffff].sort((a, b) => a - b);
  // Code plus delta, modulo 65536, is the glyph: code 32 with glyph 10, for instance, gets 65514.
  const deltas = codes.map((code) => ((letterOf.get(code) ?? 0) - code) & 0xffff);
  const fit = 2 ** Math.floor(Math.log2(codes.length));
  const search = [fit * 2, Math.log2(fit), (codes.length - fit) * 2];
  const table = shorts(
    ...[codes.length * 2, ...search, ...codes, 0],
    ...[...codes, ...deltas, ...codes.map(() => 0)],
  );
  const header = shorts(0, 1, ...WINDOWS_UNICODE);
  return Buffer.concat([header, pack([4, 12]), shorts(4, table.length + 6, 0), table]);
}

function nameFont(family: string): Buffer {
  // Record ids run from 1 to 6 in this order; the text has to be big-endian, hence the byte swap.
  const texts = [family, "Regular", family, family, "1.0", family].map((text) =>
    Buffer.from(text, "utf16le").swap16(),
  );
  let offset = 0;
  const records = texts.map((text, id) => {
    offset += text.length;
    return shorts(...WINDOWS_UNICODE, ENGLISH, id + 1, text.length, offset - text.length);
  });
  return Buffer.concat([shorts(0, texts.length, 6 + texts.length * 12), ...records, ...texts]);
}

/**
 * Needs a length divisible by four, since `readUInt32BE` throws past the end; `joinTables` pads
 * the data first.
 */
function checksum(data: Buffer): number {
  let sum = 0;
  for (let place = 0; place < data.length; place += 4) sum = (sum + data.readUInt32BE(place)) >>> 0;
  return sum;
}

/** Assembles a TrueType file: the table directory, then the tables. */
function joinTables(tables: Readonly<Record<string, Buffer>>): Buffer {
  const entries = Object.entries(tables).sort(([a], [b]) => (a < b ? -1 : 1));
  const fit = 2 ** Math.floor(Math.log2(entries.length));
  let offset = 12 + entries.length * 16;
  const directory = entries.map(([tag, data]) => {
    // The checksum covers the padding, but the recorded length leaves it out.
    const entry = pack([4, checksum(padded(data))], [4, offset], [4, data.length]);
    offset += padded(data).length;
    return Buffer.concat([Buffer.from(tag), entry]);
  });
  const search = shorts(entries.length, fit * 16, Math.log2(fit), (entries.length - fit) * 16);
  return Buffer.concat([
    pack([4, 0x10000]),
    search,
    ...directory,
    ...entries.map(([, data]) => padded(data)),
  ]);
}

/** Builds a TrueType version of the device's font for use in the page. */
export function buildWebFont(): Buffer {
  // The set compares arrays by identity, so characters that share a glyph object share one
  // outline.
  const glyphs = [...new Set(TEXT_CHARACTERS.map(textGlyph))];
  // Built by hand because `drawLetter` would get infinite bounds from a glyph without points.
  const space: Letter = {
    width: SPACE_WIDTH * PIXEL,
    left: 0,
    data: Buffer.alloc(0),
    points: 0,
    outlines: 0,
  };
  // Glyph 0 is the fallback for missing characters.
  const letters = [textGlyph("?"), ...glyphs].map(drawLetter).concat(space);
  const letterOf = new Map([[32, letters.length - 1]]);
  for (const character of TEXT_CHARACTERS) {
    // Adding 1 skips the fallback at index 0.
    letterOf.set(character.codePointAt(0) ?? 0, glyphs.indexOf(textGlyph(character)) + 1);
  }
  const codes = [...letterOf.keys()];
  const widest = Math.max(...letters.map(({ width }) => width));
  const [top, bottom] = [ASCENT * PIXEL, DESCENT * PIXEL];

  let end = 0;
  // Each glyph's end offset is the next one's start; the space has no data, so it starts and ends
  // at the same place.
  const ends = letters.map(({ data }): Field => {
    end += data.length;
    return [4, end];
  });
  const none = (count: number) => Array<number>(count).fill(0);
  return joinTables({
    head: Buffer.concat([
      pack([4, 0x10000], [4, 0x10000], [4, 0], [4, MAGIC]),
      shorts(0b1011, EM_PIXELS * PIXEL),
      pack([8, CREATED_AT], [8, CREATED_AT]),
      shorts(0, -bottom, widest, top, 0, EM_PIXELS, 2, 1, 0),
    ]),
    hhea: Buffer.concat([
      pack([4, 0x10000]),
      shorts(top, -bottom, 0, widest, 0, 0, widest, 1, ...none(7), letters.length),
    ]),
    maxp: Buffer.concat([
      pack([4, 0x10000]),
      shorts(
        letters.length,
        Math.max(...letters.map(({ points }) => points)),
        Math.max(...letters.map(({ outlines }) => outlines)),
        ...[0, 0, 2, ...none(8)],
      ),
    ]),
    "OS/2": Buffer.concat([
      shorts(4, 4 * PIXEL, 400, 5, 0, ...none(8), PIXEL, 2 * PIXEL, 0),
      Buffer.alloc(26),
      Buffer.from("ZLVO"),
      shorts(0x40, Math.min(...codes), Math.max(...codes), top, -bottom, 0, top, bottom),
      pack([4, 1], [4, 0]),
      shorts(LETTER_ROWS * PIXEL, LETTER_ROWS * PIXEL, 0, 32, 0),
    ]),
    hmtx: shorts(...letters.flatMap(({ width, left }) => [width, left])),
    cmap: mapCharacters(letterOf),
    loca: pack([4, 0], ...ends),
    glyf: Buffer.concat(letters.map(({ data }) => data)),
    name: nameFont("Zelvo"),
    post: Buffer.concat([pack([4, 0x30000], [4, 0]), shorts(-PIXEL, PIXEL), Buffer.alloc(20)]),
  });
}
