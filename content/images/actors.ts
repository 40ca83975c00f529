import { GRID_LAYOUTS, type GridFormat, packGrid, STORY_CELLS } from "../creatures/layouts";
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

function dyed(layer: Layer, hair: string): Layer {
  const shades: Record<string, Colour> = { h: colour(hair), m: colour(hair), d: colour("#2c1a37") };
  return { ...layer, colours: shades };
}

function drawDressed(...layers: readonly (Layer | undefined)[]): Image {
  return drawPerson(layers.filter((layer) => layer !== undefined));
}

function person([skin, bottom, top, hair, eyes, hairColour]: Outfit): () => Image {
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

const CAST: Readonly<Record<string, Outfit>> = {
  Nerrit: ["Base3", "pants4", "shirt5", "hair8", "Eyes_green1", "#6b3b38"],
  Tammik: ["Base2", "pants1", "shirt2", "hair3", "Eyes_hazel1", "#d94f3d"],
  Ovelle: ["Base1", "pants3", "shirt4", "hair10", "Eyes_Blue2", "#eebb3c"],
  Brissa: ["Base5", "pants2", "shirt0", "hair7", "Eyes_hazel2", "#352c54"],
  Dorrick: ["Base4", "pants1", "shirt6", "hair11", "Eyes_green2", "#4a5272"],
  Yselle: ["Base1", "pants4", "shirt7", "hair4", "Eyes_purple", "#8558cc"],
};

function animal(format: GridFormat, look: CreatureLook): Image {
  const cells = format === "GGG" ? STORY_CELLS : GRID_LAYOUTS[format].cells;
  return packGrid(format, drawCreatureCells(loadStamps(), look, cells));
}

const TAMERS = "tamer/characters/Adventure";
const CROSSOVER = "rosters/original/alien-crossover";

export const ACTOR_IMAGES: ImageTable = {
  [`${TAMERS}/Lorvek.png`]: () =>
    drawDressed(SKIN_LAYERS["Base4"], SUIT_LAYERS["Lorvek"], EYE_LAYERS["Eyes_purple"]),
  ...Object.fromEntries(
    Object.entries(CAST).map(([name, outfit]) => [`${TAMERS}/${name}.png`, person(outfit)]),
  ),
  [`${CROSSOVER}/Astronaut.png`]: () => drawPerson([VISOR_SUIT]),
  [`${CROSSOVER}/Engineer.png`]: () =>
    animal("Actor2x5", lookOf("moai", { ramps: ["steel", "cream", "lagoon"] })),
  [`${CROSSOVER}/Sevrath.png`]: () =>
    animal("Actor2x5", lookOf("fiend", { ramps: ["bark", "steel", "ember"], eye: "glare" })),
  [`${CROSSOVER}/Sheep.png`]: () => animal("GGG", lookOf("lamb", { ramps: ["coal", "cream", "bark"] })),
};
