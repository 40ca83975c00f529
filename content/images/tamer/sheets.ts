/*
 * Joins the layer tables of heads and clothes into one image table. Folder and item names together
 * form the key, as in `tamer/skins/Hat/` plus the item and `.png`, so renaming either moves the
 * image. A sheet is drawn anew at each call.
 */
import type { ImageTable } from "../table";
import { BOTTOM_LAYERS, EXTRA_LAYERS, SUIT_LAYERS, TOP_LAYERS } from "./clothes";
import { drawLayerSheet, type Layer } from "./figure";
import { EYE_LAYERS, HAIR_LAYERS, HAT_LAYERS, SKIN_LAYERS } from "./heads";

const FOLDERS: Readonly<Record<string, Readonly<Record<string, Layer>>>> = {
  Base: SKIN_LAYERS,
  Eyes: EYE_LAYERS,
  Hair: HAIR_LAYERS,
  Shirt: TOP_LAYERS,
  Pants: BOTTOM_LAYERS,
  Suit: SUIT_LAYERS,
  Hat: HAT_LAYERS,
  Accessories: EXTRA_LAYERS,
};

/** The layers of a player's avatar. */
export const TAMER_IMAGES: ImageTable = Object.fromEntries(
  Object.entries(FOLDERS).flatMap(([folder, layers]) =>
    Object.entries(layers).map(([item, layer]) => [
      `tamer/skins/${folder}/${item}.png`,
      () => drawLayerSheet(layer),
    ]),
  ),
);
