/*
 * Loads hand-drawn text stamps into a book of maps, one map per kind, and looks them up by name
 * and animation frame. Each text file is split into blocks, whose header gives the name, anchor
 * points and settings and whose rows become a flat list of tones. The files fill one shared book
 * in turn, so a frame can inherit only from a stamp that was parsed before it. Malformed headers,
 * unknown letters and duplicate names throw while loading.
 */
import { readFileSync } from "node:fs";
import { TONES, type Tone } from "../drawing/tones";
import { filesIn } from "../species/table";

export interface Point {
  readonly x: number;
  readonly y: number;
}

/** A hand-drawn part: rows of tones and the anchor points for other parts. */
export interface Stamp {
  readonly name: string;
  readonly width: number;
  readonly height: number;
  readonly tones: readonly Tone[];
  /** The point that is aligned with the parent's anchor. */
  readonly pin: Point;
  readonly points: Readonly<Record<string, Point>>;
  readonly settings: Readonly<Record<string, string>>;
}

/**
 * StampKind is derived from this list, and the book type needs a map for each kind, so a kind
 * added here must also be added in loadStamps.
 */
const STAMP_KINDS = [
  "torso",
  "head",
  "legs",
  "tail",
  "top",
  "back",
  "arm",
  "mark",
  "eye",
  "mouth",
  "egg",
  "shell",
] as const;
export type StampKind = (typeof STAMP_KINDS)[number];
export type StampBook = Readonly<Record<StampKind, ReadonlyMap<string, Stamp>>>;

const STAMP_FOLDER = new URL("./stamps/", import.meta.url);
const ORIGIN: Point = { x: 0, y: 0 };

function isStampKind(text: string): text is StampKind {
  return (STAMP_KINDS as readonly string[]).includes(text);
}

function parseHeader(line: string): Pick<Stamp, "name" | "points" | "settings"> & { kind: StampKind } {
  const [kind = "", name = "", ...pairs] = line.slice(1).trim().split(/\s+/);
  if (!isStampKind(kind) || name === "") throw new Error(`Invalid stamp header "${line}".`);
  const points: Record<string, Point> = {};
  const settings: Record<string, string> = {};
  for (const pair of pairs) {
    const [key = "", value = ""] = pair.split("=");
    // Only two whole numbers joined by a comma make a point; other values, such as "3", stay text
    // settings.
    const point = /^(-?\d+),(-?\d+)$/.exec(value);
    if (point) points[key] = { x: Number(point[1]), y: Number(point[2]) };
    else settings[key] = value;
  }
  return { kind, name, points, settings };
}

/** Parses stamps into `book`. Each is a header line that starts with "@", then rows of letters. */
function parseStamps(text: string, book: Record<StampKind, Map<string, Stamp>>): void {
  // The lookahead splits before each "@" that starts a line and keeps it in the block. Text ahead
  // of the first header forms a block of its own, which is skipped below.
  for (const block of text.split(/^(?=@)/m)) {
    const [header = "", ...lines] = block
      .split("\n")
      .filter((line) => line.trim() !== "" && !line.startsWith("//"));
    if (!header.startsWith("@")) continue;
    const { kind, ...head } = parseHeader(header);
    const rows = lines.map((line) => line.trim());
    const width = Math.max(...rows.map((row) => row.length));
    // Padding short rows with "." makes the stamp rectangular, so that row * width + column finds
    // a tone.
    const tones = rows.flatMap((row) =>
      [...row.padEnd(width, ".")].map((letter) => {
        const tone = TONES[letter];
        if (tone === undefined)
          throw new Error(`Stamp "${kind} ${head.name}" contains the unknown letter "${letter}".`);
        return tone;
      }),
    );
    // Later frames inherit the first frame's points and settings.
    const first = book[kind].get(head.name.replace(/\.\d$/, ""));
    if (book[kind].has(head.name)) throw new Error(`Duplicate stamp "${kind} ${head.name}".`);
    // The stamp's own header wins over inherited values. "wing.1" inherits from "wing", whose name
    // is what remains without the digit suffix.
    book[kind].set(head.name, {
      name: head.name,
      pin: head.points["pin"] ?? first?.pin ?? ORIGIN,
      points: { ...first?.points, ...head.points },
      settings: { ...first?.settings, ...head.settings },
      width,
      height: rows.length,
      tones,
    });
  }
}

export function loadStamps(): StampBook {
  const book: Record<StampKind, Map<string, Stamp>> = {
    torso: new Map(),
    head: new Map(),
    legs: new Map(),
    tail: new Map(),
    top: new Map(),
    back: new Map(),
    arm: new Map(),
    mark: new Map(),
    eye: new Map(),
    mouth: new Map(),
    egg: new Map(),
    shell: new Map(),
  };
  for (const file of filesIn(STAMP_FOLDER, ".txt")) parseStamps(readFileSync(file, "utf8"), book);
  return book;
}

/** Returns the requested frame of a stamp, falling back to its first frame. Throws if the name is unknown. */
export function getStamp(book: StampBook, kind: StampKind, name: string, frame = 0): Stamp {
  const stamps = book[kind];
  // Frame 1 of "wing" tries "wing.1", then "wing", then "wing.0".
  const stamp = stamps.get(`${name}.${frame}`) ?? stamps.get(name) ?? stamps.get(`${name}.0`);
  if (!stamp) throw new Error(`Unknown stamp "${kind} ${name}".`);
  return stamp;
}
