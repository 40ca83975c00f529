/*
 * Maps the image paths of story characters to functions that draw them, so no figure is drawn
 * until its entry is called. The people in `CAST` are assembled from named layers for skin,
 * clothes, hair and eyes, with the hair recoloured for each person. The crossover figures each use
 * one complete layer written out here, and the sheep is drawn by the creature code and packed into
 * a grid.
 */
import { packGrid, STORY_CELLS } from "../creatures/layouts";
import { type CreatureLook, lookOf } from "../creatures/look";
import { drawCreatureCells } from "../creatures/sheet";
import { loadStamps } from "../creatures/stamps";
import { type Colour, colour, type Image } from "../drawing/image";
import type { ImageTable } from "./table";
import { BOTTOM_LAYERS, SUIT_LAYERS, TOP_LAYERS } from "./tamer/clothes";
import { drawPerson, type Layer } from "./tamer/figure";
import { EYE_LAYERS, HAIR_LAYERS, SKIN_LAYERS } from "./tamer/heads";

/** People and animals of the story scenes. */

type Outfit = readonly [
  skin: string,
  bottom: string,
  top: string,
  hair: string,
  eyes: string,
  hairColour: string,
];

/**
 * Returns a copy, because the hair layers are shared between people. The new colours replace the
 * old set completely: `h` and `m` both get the hair colour, `d` stays dark, and any other letter
 * of the layer loses its entry.
 */
function dyed(layer: Layer, hair: string): Layer {
  const shades: Record<string, Colour> = { h: colour(hair), m: colour(hair), d: colour("#2c1a37") };
  return { ...layer, colours: shades };
}

/**
 * Drops undefined layers, so a name that is missing from a layer table leaves that part out
 * instead of failing.
 */
function drawDressed(...layers: readonly (Layer | undefined)[]): Image {
  return drawPerson(layers.filter((layer) => layer !== undefined));
}

/**
 * The tuple is read by position, so its order must match `Outfit`.
 */
function person([skin, bottom, top, hair, eyes, hairColour]: Outfit): () => Image {
  // Looked up and dyed once, when the image table is built; the other layers are looked up when
  // the returned function runs.
  const hairLayer = HAIR_LAYERS[hair];
  return () =>
    drawDressed(
      SKIN_LAYERS[skin],
      BOTTOM_LAYERS[bottom],
      TOP_LAYERS[top],
      hairLayer && dyed(hairLayer, hairColour),
      EYE_LAYERS[eyes],
    );
}

/**
 * Letters in the rows below are keys of `colours`, so a new letter needs an entry there. The head
 * is 9 rows of 12 cells and the trunk 3 rows of 5, as in the two layers that follow.
 */
const VISOR_SUIT: Layer = {
  colours: {
    l: colour("#eef4ee"),
    m: colour("#b9c3cc"),
    d: colour("#8089a3"),
    k: colour("#1a1f4d"),
    s: colour("#8ccff2"),
    o: colour("#e8863a"),
  },
  head: [
    "............",
    "....llll....",
    "...llllllm..",
    "..llllllmmm.",
    "..lkkkkkmmm.",
    "..kskkkkkmd.",
    "..kkkkkkkmd.",
    "..lkkkkkmmd.",
    "...mmmmmmd..",
  ],
  trunk: ["lolmd", "llomd", "lmmmd"],
  sleeve: "l",
  hand: "o",
  legs: { h: "m", a: "l", b: "m", p: "d", q: "d" },
};

/** A stone lamplighter under a bell-shaped hood. */
const VAULT_KEEPER: Layer = {
  colours: {
    l: colour("#d9c9a3"),
    m: colour("#a8926c"),
    d: colour("#6f5d4a"),
    g: colour("#7fdcb0"),
    c: colour("#c9763c"),
    k: colour("#2c1a37"),
  },
  head: [
    ".....cc.....",
    "....cccc....",
    "...cccccc...",
    "..cccccccc..",
    ".cccccccccc.",
    "..kgkkgkmd..",
    "..llllllmd..",
    "..lldllmmd..",
    "...lmmmmd...",
  ],
  trunk: ["lmgmd", "lmcmd", "ccccc"],
  sleeve: "m",
  hand: "l",
  legs: { h: "m", a: "l", b: "m", p: "d", q: "d" },
};

/** A curator in a long-nosed mask and a tall hat. */
const COLLECTOR: Layer = {
  colours: {
    l: colour("#eef4ee"),
    m: colour("#b9c3cc"),
    v: colour("#3f8f6b"),
    d: colour("#24564a"),
    y: colour("#fbe271"),
    k: colour("#1a1f4d"),
    w: colour("#eef4ee"),
  },
  head: [
    "....vvvvd...",
    "....vvvvd...",
    "....yyyyy...",
    "..vvvvvvddd.",
    "...lllllm...",
    "...ykyllmm..",
    "..lllllmmm..",
    ".llmllllm...",
    "lm..lmmm....",
  ],
  trunk: ["vwwvd", "vwyvd", "vvvdd"],
  sleeve: "v",
  hand: "w",
  legs: { h: "d", a: "v", b: "d", p: "y", q: "y" },
};

/**
 * The key becomes the file name, and the strings must match keys of the layer tables. `Nerrit`,
 * for example, ends up as `tamer/characters/Adventure/Nerrit.png`.
 */
const CAST: Readonly<Record<string, Outfit>> = {
  Nerrit: ["Base3", "pants4", "shirt5", "hair8", "Eyes_green1", "#6b3b38"],
  Tammik: ["Base2", "pants1", "shirt2", "hair3", "Eyes_hazel1", "#d94f3d"],
  Ovelle: ["Base1", "pants3", "shirt4", "hair10", "Eyes_Blue2", "#eebb3c"],
  Brissa: ["Base5", "pants2", "shirt0", "hair7", "Eyes_hazel2", "#352c54"],
  Dorrick: ["Base4", "pants1", "shirt6", "hair11", "Eyes_green2", "#4a5272"],
  Yselle: ["Base1", "pants4", "shirt7", "hair4", "Eyes_purple", "#8558cc"],
};

/**
 * The stamps are requested on each call, not while the module loads.
 */
function animal(look: CreatureLook): Image {
  return packGrid("GGG", drawCreatureCells(loadStamps(), look, STORY_CELLS));
}

const TAMERS = "tamer/characters/Adventure";
const CROSSOVER = "rosters/original/alien-crossover";

export const ACTOR_IMAGES: ImageTable = {
  [`${TAMERS}/Lorvek.png`]: () =>
    drawDressed(SKIN_LAYERS["Base4"], SUIT_LAYERS["Lorvek"], EYE_LAYERS["Eyes_purple"]),
  ...Object.fromEntries(
    Object.entries(CAST).map(([name, outfit]) => [`${TAMERS}/${name}.png`, person(outfit)]),
  ),
  // A single layer is enough here, since it brings its own head, trunk, limbs and colours.
  [`${CROSSOVER}/Astronaut.png`]: () => drawPerson([VISOR_SUIT]),
  [`${CROSSOVER}/Engineer.png`]: () => drawPerson([VAULT_KEEPER]),
  [`${CROSSOVER}/Sevrath.png`]: () => drawPerson([COLLECTOR]),
  [`${CROSSOVER}/Sheep.png`]: () => animal(lookOf("lamb", { ramps: ["coal", "cream", "bark"] })),
};
