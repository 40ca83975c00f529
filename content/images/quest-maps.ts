/*
 * Builds the table of quest pictures: island maps, a circuit-board map, banners and region
 * backgrounds. Island maps come from seeded noise that sets both the height of the land and the
 * wavy borders between terrains, with small marks planted on top. Banners and backgrounds reuse
 * the scene and home painters. The table holds functions, so a picture is drawn only when its
 * entry is called, and the fixed seeds make the noise and the marks repeatable.
 */
import { type Random, randomFromKey } from "../../src/shared/random";
import { padded, placed } from "../drawing/arrange";
import { type Colour, createImage, fillRect, type Image, setPixel } from "../drawing/image";
import { outlined } from "../drawing/letters";
import { mix } from "../drawing/tint";
import { PANORAMA, plant, prop, toneOf } from "./scenes/brushes";
import { drawHome } from "./scenes/homes";
import type { Period } from "./scenes/light";
import { drawScene, type SceneName } from "./scenes/scene";
import type { ImageTable } from "./table";

/**
 * `drawMap` uses the centre of this size, 70 and 48, as plain numbers, so a new size needs new
 * numbers there too.
 */
const MAP = { width: 140, height: 96 };
/** Slightly larger than its viewport, so that it can pan. */
export const QUEST_CARD = { width: 130, height: 40 };

const PEAK = `
  ...hh...
  ..hhlm..
  ..llmm..
  .llmmmd.
  llmmmmdd`;

const WOOD = `
  ..hl..
  .hllm.
  hllmdo
  llmddo
  .oddo.
  ..o...`;

const THORN = `
  .l...
  .l.l.
  .lml.
  .lm..`;

const HUT = `
  ..mm..
  .llmm.
  llmmmd
  .LkLM.
  .LkLM.`;

const KEEP = `
  3....3
  L.LM.M
  LLLMMM
  LLLMMM
  LLkkMM`;

/** Seeded value noise between 0 and 1. */
function heightField(random: Random, cell: number): (x: number, y: number) => number {
  // The last pixel needs a knot to its right, hence the extra columns. With cells of 26, x = 139
  // lies between columns 5 and 6 of the 8 that are made.
  const columns = Math.ceil(MAP.width / cell) + 2;
  // The knots are all drawn here, before any lookup, so the number of random values used depends
  // only on the cell size.
  const knots = Array.from({ length: columns * (Math.ceil(MAP.height / cell) + 2) }, () => random());
  // Flat at 0 and at 1, so neighbouring cells meet without a visible crease; a quarter of the way
  // becomes about 0.16.
  const ease = (part: number) => part * part * (3 - 2 * part);
  const knot = (column: number, row: number) => knots[row * columns + column] ?? 0;
  // Blends the four knots around the point, first across and then down.
  return (x, y) => {
    const [column, row] = [Math.floor(x / cell), Math.floor(y / cell)];
    const [right, down] = [ease(x / cell - column), ease(y / cell - row)];
    const top = knot(column, row) * (1 - right) + knot(column + 1, row) * right;
    const bottom = knot(column, row + 1) * (1 - right) + knot(column + 1, row + 1) * right;
    return top * (1 - down) + bottom * down;
  };
}

/**
 * Both tables below are keyed by this type, so a new terrain does not compile until it has a
 * ground colour and a mark.
 */
type Land = "meadow" | "wood" | "rock" | "sand" | "snow";

const GROUND: Readonly<Record<Land, Colour>> = {
  meadow: toneOf("leaf", 0.66, 0.12),
  wood: toneOf("leaf", 0.48, 0.1),
  rock: toneOf("bark", 0.6, 0.2),
  sand: toneOf("corn", 0.62, 0.2),
  snow: toneOf("sky", 0.95, 0.2),
};

/**
 * Made once when the module loads and planted many times.
 */
const MARKS: Readonly<Record<Land, Image>> = {
  meadow: prop(HUT, ["ember", "cream"]),
  wood: prop(WOOD, ["leaf"]),
  rock: prop(PEAK, ["steel"]),
  sand: prop(THORN, ["leaf"]),
  snow: prop(PEAK, ["sky"]),
};

/**
 * What sets one island apart from another. The size is added to the height everywhere, so a larger
 * value pushes the coast outwards.
 */
interface Island {
  readonly seed: string;
  /** How much of the image is land. */
  readonly size: number;
  /**
   * Equal sectors in order around the centre. Repeating a name gives that terrain more room, and
   * an empty list falls back to meadow.
   */
  readonly lands: readonly Land[];
}

/** A top-down island map; its terrain types are sectors around the centre. */
function drawMap({ seed, size, lands }: Island): Image {
  // One generator feeds the coarse noise, the fine noise and then the marks. Changing the order or
  // number of draws changes the island of every seed.
  const random = randomFromKey("map", seed);
  const [coarse, fine] = [heightField(random, 26), heightField(random, 9)];
  const landAt = (x: number, y: number): Land => {
    // The angle becomes 0 to 1, starting at the left, and noise shifts it by up to 0.08 so that
    // borders are not straight rays. The swapped coordinates keep this wobble from following the
    // height, and the remainders keep them inside the knots.
    const turn =
      Math.atan2(y - 48, x - 70) / (Math.PI * 2) + 0.5 + (coarse(y % MAP.width, x % MAP.height) - 0.5) * 0.16;
    // Adding 1 keeps the index positive after the shift. Directly right of the centre, with
    // neutral noise and five lands, 1.5 * 5 gives 7, which wraps to the third land.
    return lands[Math.floor((turn + 1) * lands.length) % lands.length] ?? "meadow";
  };
  // Zero is the coastline. The squared distance grows from 0 at the centre to 1 on an ellipse near
  // the image border. With average noise and a size of 0.4, land ends at about 0.88 of that
  // radius.
  const heightAt = (x: number, y: number) =>
    coarse(x, y) * 0.5 + fine(x, y) * 0.25 + size - Math.hypot((x - 70) / 70, (y - 48) / 46) ** 2;
  const image = createImage(MAP.width, MAP.height);
  for (let y = 0; y < MAP.height; y++) {
    for (let x = 0; x < MAP.width; x++) {
      const height = heightAt(x, y);
      const isWave = (x + Math.round(Math.sin(y / 3) * 3)) % 11 < 3 && y % 6 === 0;
      const sea = toneOf("sky", height > -0.12 ? 0.66 : isWave ? 0.62 : 0.53, 0.12);
      // Land with sea two rows further down, which gives south-facing coasts a dark edge.
      const isCliff = height > 0 && heightAt(x, y + 2) < 0;
      const ground = GROUND[landAt(x, y)];
      const shore =
        height < 0.05
          ? toneOf("cream", 0.68)
          : height > 0.42
            ? mix(ground, toneOf("leaf", 0.3), 0.12)
            : ground;
      // The cliff is tested before the shore, otherwise the pale beach colour would cover it.
      setPixel(image, x, y, height < 0 ? sea : isCliff ? toneOf("bark", 0.4, 0.1) : shore);
    }
  }
  // A loose grid whose start shifts from row to row: 8 for y = 10, then 9 for y = 15. Going
  // downwards lets nearer marks overlap those behind.
  for (let y = 10; y < MAP.height - 4; y += 5) {
    for (let x = 6 + ((y * 3) % 7); x < MAP.width - 6; x += 8) {
      const [left, bottom] = [x + Math.floor(random() * 4), y + Math.floor(random() * 3)];
      const land = landAt(left, bottom);
      const isRare = land === "meadow" || land === "sand";
      // Marks stay off water and beach. About 18 percent of the places on meadow and sand are
      // kept, and 55 percent elsewhere. Low ground skips the second draw, so a change in height
      // also alters later marks.
      if (heightAt(left, bottom) < 0.12 || random() < (isRare ? 0.82 : 0.45)) continue;
      plant(image, MARKS[land], left, bottom);
    }
  }
  // Planted last, so no scattered mark can cover the keep.
  plant(image, outlined(padded(prop(KEEP, ["steel", "cream", "ember"]))), 70, 50);
  return image;
}

/** A circuit board: tracks run from a grid of pads towards the chip in the middle. */
function drawNetMap(): Image {
  const random = randomFromKey("map", "net");
  const image = createImage(MAP.width, MAP.height, toneOf("lagoon", 0.12));
  const [middleX, middleY] = [MAP.width / 2, MAP.height / 2];
  const pads: (readonly [number, number])[] = [];
  for (let y = 6; y < MAP.height; y += 12)
    for (let x = 4; x < MAP.width; x += 12) if (random() < 0.55) pads.push([x, y]);
  for (const pad of pads) {
    let [x, y] = pad;
    // Six steps sideways, twelve diagonally, then six vertically. A track that reaches a middle
    // line stays on it, because the sign is 0 there.
    for (let step = 0; step < 24; step++) {
      setPixel(image, x, y, toneOf("lagoon", 0.42));
      if (step >= 6) y += Math.sign(middleY - y);
      if (step < 18) x += Math.sign(middleX - x);
    }
  }
  // A second pass, so that tracks from other pads cannot run over a finished pad.
  for (const [x, y] of pads) {
    fillRect(image, x - 1, y - 1, 3, 3, toneOf(random() < 0.3 ? "corn" : "lagoon", 0.75));
    setPixel(image, x, y, toneOf("lagoon", 0.12));
  }
  // Each bar is 27 long and passes through the middle. The chip drawn next covers 21 of that,
  // leaving pins of 3 pixels on both sides.
  for (let pin = -8; pin <= 8; pin += 4) {
    fillRect(image, middleX + pin, middleY - 13, 1, 27, toneOf("steel", 0.8));
    fillRect(image, middleX - 13, middleY + pin, 27, 1, toneOf("steel", 0.8));
  }
  fillRect(image, middleX - 10, middleY - 10, 21, 21, toneOf("coal", 0.3));
  fillRect(image, middleX - 3, middleY - 3, 7, 7, toneOf("corn", 0.7));
  return image;
}

/** Crops a scene to a wide strip for a quest card. */
export function drawQuestBanner(seed: string, scene: SceneName, period: Period = "day"): Image {
  return placed(drawScene(scene, period, seed, PANORAMA), QUEST_CARD.width, QUEST_CARD.height, -30, -22);
}

/** The first quest's regions reuse the home scenes of these rosters. */
const REGIONS: Readonly<Record<string, string>> = {
  Grasslands: "bazok-v1",
  Desert: "bazok-v2",
  Forest: "bazok-v3",
  Mountains: "bazok-v4",
  Beach: "bazok-v5",
};
/**
 * The keys end the file name and the values choose the light, as in `GrasslandsDusk.png`.
 */
const PERIOD_NAMES = { Day: "day", Dusk: "dusk", Night: "night" } as const;

const REGION_IMAGES: ImageTable = Object.fromEntries(
  Object.entries(REGIONS).flatMap(([region, roster]) =>
    Object.entries(PERIOD_NAMES).map(([name, period]) => [
      `adventures/bazok/backgrounds/${region}${name}.png`,
      () => drawHome(roster, period),
    ]),
  ),
);

/**
 * The position sets both the file number and the seed, so reordering the rows redraws the maps.
 */
const QUORL_LANDS: readonly (readonly Land[])[] = [
  ["meadow", "wood", "sand", "meadow", "rock"],
  ["sand", "wood", "rock", "sand", "meadow"],
  ["snow", "rock", "meadow", "rock", "snow"],
  ["rock", "sand", "wood", "rock"],
  ["snow", "snow", "rock"],
];

const QUORL_MAPS: ImageTable = Object.fromEntries(
  QUORL_LANDS.map((lands, index) => [
    `adventures/quorl/maps/map${index}.png`,
    () => drawMap({ seed: `quorl${index}`, size: 0.4, lands }),
  ]),
);

export const QUEST_IMAGES: ImageTable = {
  ...QUORL_MAPS,
  "adventures/bazok/Banner.png": () => drawQuestBanner("zabro", "island"),
  "adventures/quac/Banner.png": () => drawQuestBanner("gintra", "castle"),
  "adventures/gruvo/Banner.png": () => drawQuestBanner("gruvo", "forest", "dusk"),
  "adventures/fodekc/Banner.png": () => drawQuestBanner("fodekc", "town", "dusk"),
  "adventures/banners/qasseth.png": () => drawQuestBanner("qasseth", "volcano", "dusk"),
  "adventures/banners/quorl-wars.png": () => drawQuestBanner("quorl", "starfield"),
  "adventures/bazok/bg_zi_day.png": () =>
    drawMap({ seed: "zabro", size: 0.28, lands: ["meadow", "wood", "rock", "sand", "wood"] }),
  "adventures/quac/bg_gintra_day.png": () =>
    drawMap({ seed: "gintra", size: 0.52, lands: ["wood", "meadow", "rock", "snow", "meadow", "sand"] }),
  "adventures/quac/bg_qasseth.png": () =>
    drawMap({ seed: "qasseth", size: 0.4, lands: ["rock", "sand", "rock", "wood"] }),
  "adventures/gruvo/maps/map0.png": () =>
    drawMap({ seed: "gruvo", size: 0.46, lands: ["wood", "wood", "sand", "rock", "snow"] }),
  "adventures/fodekc/maps/area0.png": () =>
    drawMap({ seed: "fodekc", size: 0.5, lands: ["meadow", "wood", "meadow", "rock"] }),
  "adventures/quac/bg_net.png": drawNetMap,
  "adventures/bazok/backgrounds/TheGrid.png": () => drawScene("starfield", "day", "grid"),
  "adventures/gruvo/backgrounds/JungleTroop.png": () => drawScene("swamp", "day", "jungle"),
  "adventures/gruvo/backgrounds/gruvo-zabro-island/02-lake.png": () => drawScene("lakeside", "day", "gruvo"),
  ...REGION_IMAGES,
};
