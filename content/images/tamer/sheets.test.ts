/*
 * Tests that a change to any editable colour of the avatar can be seen. The cases are gathered
 * while the module loads: one for each colour group of each item that has an editable shift. A
 * case draws its look twice, the second time with the `v` of that group at 0, and needs one pixel
 * that clearly differs.
 */
import { expect, it } from "vitest";
import { colorGroupsOf, editedShift, withItem } from "../../../src/account/profile/wardrobe";
import { defaultTamerAppearance, tamerAvatarLayers } from "../../../src/core/avatar/appearance";
import { tamerItemIds } from "../../../src/core/avatar/catalog";
import { AVATAR_CATEGORIES, type TamerAppearance } from "../../../src/data/avatar";
import { recolorTamerLayer } from "../../../src/render/avatar/recolor";
import { type Colour, createImage, type Image, stamp } from "../../drawing/image";
import { TAMER_IMAGES } from "./sheets";

/** The smallest difference that a player notices, summed over red, green and blue. */
const VISIBLE = 60;
const CHANNEL_SHIFTS = [24, 16, 8, 0];

/**
 * A colour is one number with red in its top byte and alpha in its lowest, so 0x102030ff becomes
 * [16, 32, 48, 255].
 */
const channelsOf = (value: Colour) => CHANNEL_SHIFTS.map((shift) => (value >>> shift) & 255);
const differenceOf = (one: Colour, other: Colour) =>
  channelsOf(one).reduce((sum, value, at) => sum + Math.abs(value - (channelsOf(other)[at] ?? 0)), 0);

/** Stacks the recoloured layers, in every pose. */
function drawAvatar(look: TamerAppearance): Image {
  const avatar = createImage(32, 64);
  for (const { category, path, hsv } of tamerAvatarLayers(look)) {
    // Layer paths start with "/assets/" while the table's keys do not. An unknown path gives
    // undefined here and the error below.
    const sheet = TAMER_IMAGES[path.replace("/assets/", "")]?.();
    if (!sheet) throw new Error(`Missing ${path}`);
    const rgba = new Uint8ClampedArray([...sheet.pixels].flatMap(channelsOf));
    recolorTamerLayer(rgba, category, hsv);
    const { buffer } = rgba;
    // `getUint32` reads the highest byte first on every machine, which restores the packed order
    // of `channelsOf`.
    const pixels = sheet.pixels.map((_, at) => new DataView(buffer).getUint32(4 * at));
    stamp(avatar, { ...sheet, pixels }, 0, 0);
  }
  return avatar;
}

const colours = AVATAR_CATEGORIES.flatMap((category) =>
  tamerItemIds(category).flatMap((id) => {
    const look = withItem(defaultTamerAppearance(), category, id);
    return colorGroupsOf(look, category)
      .filter((group) => editedShift(look, category, group))
      .map((group) => ({ id, group, category, look }));
  }),
);

it.each(colours)("shows a change of the $group colour of $id", ({ category, group, look }) => {
  const { pixels } = drawAvatar(look);
  // All groups of one item share the same `look`, so changing it in place would leak into the
  // other cases.
  const changed = structuredClone(look);
  Object.assign(editedShift(changed, category, group) ?? {}, { v: 0 });
  const differences = drawAvatar(changed).pixels.map((value, at) => differenceOf(value, pixels[at] ?? 0));
  expect(Math.max(...differences)).toBeGreaterThan(VISIBLE);
});
