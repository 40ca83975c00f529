/*
 * Packs the link between roster species and their generated sprite sheets into compact tables.
 * packSprites looks up the sheet of each species, numbers the distinct sheet names and writes one
 * binding of fixed size per species, in roster order. The profile in a binding selects the
 * animation cells by sheet width, and the frame map translates frame numbers that scenes use. The
 * tables refer to each other by position, so their orders have to change together.
 */
import { createHash } from "node:crypto";
import { basename } from "node:path";
import { ALIEN_CROSSOVER_ROSTER } from "../../src/core/device-lines/alien-lineage";
import type { RosterRecord, SpeciesEntry } from "../../src/data/rosters";
import type { PackedSpriteMetadata } from "../../src/data/sprites";
import { NO_INDEX, NO_SHEET } from "../../src/data/sprites";
import { speciesKey } from "../../src/shared/names";
import { fnv1a } from "../../src/shared/random";
import { GRID_LAYOUTS, STORY_CELLS } from "../creatures/layouts";
import type { ContentFiles } from "../files";
import { sheetOf } from "./records";

const CELL = 16;
/**
 * A PNG begins with an 8-byte signature, then the 4-byte length and 4-byte type of the header
 * chunk, so the width is at byte 16.
 */
const PNG_WIDTH_OFFSET = 16;

/**
 * The position of a name is its column in profileActions, which holds 14 bytes per profile in this
 * order.
 */
const ACTIONS = [
  "angry",
  "attack",
  "battleWalking",
  "dead",
  "eating",
  "happy",
  "hatching",
  "hatchingFinal",
  "refuse",
  "sick",
  "sleeping",
  "standing",
  "training",
  "walking",
] as const;
type Action = (typeof ACTIONS)[number];

const LAYOUTS = [
  "full-with-missing-sleep-start",
  "format-2-full",
  "quac-archive-partial",
  "friend",
  "static",
  "compact-battle",
  "quac-archive-full",
  "battle",
  "format-1-full",
  "full",
  "named-dot-compact-fallback",
  "egg",
  "quac-archive-compact-battle",
];

interface SheetLayout {
  readonly label: string;
  readonly cells: number;
  readonly actions: Readonly<Record<Action, readonly number[]>>;
}

/** The animation frames of each action, by the sheet's cell count. */
const SHEET_LAYOUTS: readonly SheetLayout[] = [
  {
    label: "egg",
    cells: 3,
    actions: {
      angry: [0, 1],
      attack: [0, 1],
      battleWalking: [0, 1],
      dead: [2],
      eating: [0, 1],
      happy: [0, 1],
      hatching: [0, 1],
      hatchingFinal: [2],
      refuse: [0, 1],
      sick: [0, 1],
      sleeping: [0],
      standing: [0],
      training: [0, 1],
      walking: [0, 1],
    },
  },
  {
    label: "full",
    cells: 15,
    actions: {
      angry: [3, 0, 3, 1],
      attack: [6, 7],
      battleWalking: [0, 1],
      dead: [10],
      eating: [8, 9],
      happy: [2, 0, 2, 1],
      hatching: [0, 1],
      hatchingFinal: [2],
      refuse: [10, 0],
      sick: [13, 14],
      sleeping: [11, 12],
      standing: [2],
      training: [4, 5],
      walking: [0, 1, 0, 1, 0, 1, 0, 1, 2],
    },
  },
];

const base64 = (bytes: readonly number[]) => Buffer.from(bytes).toString("base64");
/**
 * Splits a number into bytes, highest first: 300 in two bytes is 1 and 44. The value must not be
 * negative, because & cuts the fraction toward zero.
 */
const bytesOf = (value: number, width: number) =>
  Array.from({ length: width }, (_, at) => (value / 2 ** (8 * (width - 1 - at))) & 0xff);

function packProfiles() {
  const sequences: number[][] = [];
  // Equal frame lists share one entry: the egg's [0, 1] becomes index 0, and battleWalking of the
  // full sheet reuses it.
  const sequenceIndex = (cells: readonly number[]) => {
    const known = sequences.findIndex((sequence) => sequence.join() === cells.join());
    return known < 0 ? sequences.push([...cells]) - 1 : known;
  };
  // Six bytes per profile. The layout is stored as its place in LAYOUTS plus one, so egg is 12 and
  // full is 10. The values have to fit a byte, since Buffer.from keeps just the low eight bits.
  const metadata = SHEET_LAYOUTS.flatMap(({ cells, label }) => [
    0,
    cells,
    CELL,
    LAYOUTS.indexOf(label) + 1,
    0,
    0,
  ]);
  const actions = SHEET_LAYOUTS.flatMap((layout) =>
    ACTIONS.map((name) => sequenceIndex(layout.actions[name])),
  );
  return { sequences, profileMetadata: base64(metadata), profileActions: base64(actions) };
}

/** Finds a species' generated sheet and the profile that matches its width. */
function findSheet(
  files: ContentFiles,
  species: SpeciesEntry,
): { sheet: string; profile: number } | undefined {
  const path = sheetOf(species);
  const image = files.get(`public/${path}`);
  if (!image) return undefined;
  // A width of 48 pixels gives 3 cells and the egg profile, 240 gives 15 and the full one. Any
  // other count throws, since no profile would describe its frames.
  const cells = image.readUInt32BE(PNG_WIDTH_OFFSET) / CELL;
  const profile = SHEET_LAYOUTS.findIndex((layout) => layout.cells === cells);
  if (profile < 0) throw new Error(`The sheet of ${species.name} has ${cells} cells`);
  return { sheet: basename(path), profile };
}

/**
 * The story map stands last in sourceFrameMaps, after the sheet layouts and the grids.
 */
const STORY_FRAME_MAP = SHEET_LAYOUTS.length + Object.keys(GRID_LAYOUTS).length;

/** Scenes number the frames of a species as its own image does, which may be a grid. */
function frameMapOf(format: string | undefined, profile: number): number {
  // The first frame maps stand in the order of the profiles, so a species without a grid format
  // uses its profile number as its map. One without a sheet keeps NO_INDEX even if its format is a
  // grid.
  const grid = Object.keys(GRID_LAYOUTS).indexOf(format ?? "");
  return grid < 0 || profile === NO_INDEX ? profile : SHEET_LAYOUTS.length + grid;
}

export function hasSheet(files: ContentFiles, species: SpeciesEntry): boolean {
  return files.has(`public/${sheetOf(species)}`);
}

/** Data and saves may also refer to a species by the name of its asset file. */
function aliasRows({ id, ombrixData }: RosterRecord): [string, number][] {
  const known = new Set(ombrixData.map(({ name }) => speciesKey(name)));
  return ombrixData.flatMap(({ asset = "" }, index): [string, number][] => {
    const file = asset.replace(/^.*\//, "").replace(/\.[^.]+$/, "");
    const key = speciesKey(file);
    // A file name that matches a species name of the same roster gets no alias, so the name wins.
    return key && !known.has(key) ? [[`${id}:${key}`, index]] : [];
  });
}

/** Binds species to sheets by roster index, so the rosters must not change afterwards. */
export function packSprites(rosters: readonly RosterRecord[], files: ContentFiles): PackedSpriteMetadata {
  // Holds one entry per species, undefined where there is no sheet, in the order in which the
  // bindings are written; found[first + index] relies on that.
  const found = rosters.flatMap(({ ombrixData }) => ombrixData.map((species) => findSheet(files, species)));
  const sheetNames = [...new Set(found.flatMap((entry) => entry?.sheet ?? []))].sort();
  const places = new Map(sheetNames.map((name, index) => [name, index]));

  const rosterOffsets: Record<string, [number, number]> = {};
  const bindings: number[] = [];
  for (const { id, ombrixData } of rosters) {
    // A binding has 8 bytes: 2 for the sheet, 1 each for profile and frame map, and 4 for the name
    // hash. The quotient is thus the number of species written so far, 22 after a first roster of
    // 22.
    const first = bindings.length / 8;
    rosterOffsets[id] = [first, ombrixData.length];
    for (const [index, { name, format }] of ombrixData.entries()) {
      const entry = found[first + index];
      const sheet = entry ? (places.get(entry.sheet) ?? NO_SHEET) : NO_SHEET;
      const profile = entry?.profile ?? NO_INDEX;
      const actsInStories = id === ALIEN_CROSSOVER_ROSTER && SHEET_LAYOUTS[profile]?.label === "full";
      const frameMap = actsInStories ? STORY_FRAME_MAP : frameMapOf(format, profile);
      bindings.push(...bytesOf(sheet, 2), profile, frameMap, ...bytesOf(fnv1a(speciesKey(name)), 4));
    }
  }

  // The sheet hashes take 6 bytes each, in the order of sheetNames, and are made from the name,
  // not from the image.
  return {
    actionNames: [...ACTIONS],
    formats: ["BAZOK", "BAZOK48", "StaticImage"],
    layouts: LAYOUTS,
    actionCycles: [{ eating: 3 }, { eating: 2 }],
    ...packProfiles(),
    profileMirroredActions: {},
    rosterOffsets,
    legacyAliases: Object.fromEntries(rosters.flatMap(aliasRows)),
    sheetNames: sheetNames.join("\n"),
    sheetVariantHashes: base64(
      sheetNames.flatMap((name) => [...createHash("sha256").update(name).digest().subarray(0, 6)]),
    ),
    bindings: base64(bindings),
    sourceFrameMaps: [
      ...SHEET_LAYOUTS.map(({ cells }) => Array.from({ length: cells }, (_, cell) => cell)),
      ...Object.values(GRID_LAYOUTS).map(({ cells }) => [...cells]),
      [...STORY_CELLS],
    ],
  };
}
