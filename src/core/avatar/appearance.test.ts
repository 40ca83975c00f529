/*
 * Pins down how untrusted appearance data becomes a complete look, which layers that look paints
 * and in what order, and how catalogues, unlocks and labels behave. The catalogue is shared module
 * state, so each test must leave the built-in one in place.
 */
import { afterEach, expect, test } from "vitest";
import { BUILT_IN_AVATAR_CATALOG } from "../../data/built-in/avatar-catalog";
import {
  defaultTamerAppearance,
  normalizeTamerAppearance,
  tamerAvatarLayers,
  tamerUnlockedItems,
} from "./appearance";
import { setTamerAvatarCatalog, tamerItemLabel } from "./catalog";

// Null installs the built-in catalogue again; otherwise the server catalogue of one test would
// leak into the next.
afterEach(() => void setTamerAvatarCatalog(null));

const layerIds = (appearance: unknown) =>
  tamerAvatarLayers(appearance)
    .map(({ id }) => id)
    .join(" ");

// Covers values that are no record, ids that no category lists, and an object where a number
// belongs.
test.each([
  null,
  [],
  "hair2",
  { hair: "../secret", hat: "constructor", accessories: {}, hsv: { eyes: { h: {} } } },
])("%j normalises to the default look", (input) => {
  expect(normalizeTamerAppearance(input)).toEqual(BUILT_IN_AVATAR_CATALOG.defaultAppearance);
});

// An unknown suit also forces the outfit mode, and two spellings of one accessory collapse into
// one. A null saturation becomes 0 and not the default 1, because Number(null) is 0.
test.each([
  [
    { mode: "suit", suit: "Tuxedo" },
    { mode: "outfit", suit: null },
  ],
  [
    { hair: "bear1", hat: "cubbet_hat1.png" },
    { hair: "Beard1", hat: "Cubbet_hat1" },
  ],
  [
    { accessories: ["goggles1.png", "Goggles1", "GLOVES1", "cape"] },
    { accessories: ["Goggles1", "Gloves1"] },
  ],
  [{ hsv: { eyes: { h: 500, s: -2 } } }, { hsv: { eyes: { h: 360, s: 0, v: 1 } } }],
  [{ hsv: { hair: { h: "red", s: null } } }, { hsv: { hair: { h: 0, s: 0, v: 1 } } }],
])("%j normalises to %j", (input, expected) => {
  const look = normalizeTamerAppearance(input);
  expect(look).toMatchObject(expected);
  // Normalising twice must change nothing, since looks are normalised again wherever they are
  // used.
  expect(normalizeTamerAppearance(look)).toEqual(look);
});

test("only worn accessories have a shift, by default the shared one", () => {
  // Goggles1 has no shift of its own and takes the shared hue of 40; Gloves2 is not worn, so its
  // shift is dropped.
  const hsv = { accessory: { h: 40 }, accessories: { Gloves1: { h: 90 }, Gloves2: { h: 10 } } };
  expect(normalizeTamerAppearance({ accessories: ["Goggles1", "Gloves1"], hsv }).hsv.accessories).toEqual({
    Goggles1: { h: 40, s: 1, v: 1 },
    Gloves1: { h: 90, s: 1, v: 1 },
  });
});

// The last case shows that the layer depth beats the listing order: that suit is painted over the
// goggles.
test.each([
  [{}, "Base1 pants1 shirt1 hair1 Eyes_Blue"],
  [{ hat: "Cubbet_hat1", accessories: ["Gloves1"] }, "Base1 pants1 shirt1 Eyes_Blue Cubbet_hat1 Gloves1"],
  [{ mode: "suit", suit: "Cubbet", hat: "Cubbet_hat1" }, "Base1 Cubbet Eyes_Blue"],
  [{ mode: "suit", suit: "Yestle", accessories: ["Goggles1"] }, "Base1 Eyes_Blue Goggles1 Yestle"],
])("%j is painted as %s", (appearance, order) => {
  expect(layerIds(appearance)).toBe(order);
});

test("a server's catalogue replaces only the categories that it lists", () => {
  setTamerAvatarCatalog({ items: { hair: ["hair2"] }, assetRoot: "/skins/" });
  // The default hair stays in the look, but the new list lacks it, so it has no path and no layer.
  expect(layerIds({ hair: "hair1" })).toBe("Base1 pants1 shirt1 Eyes_Blue");
  // Index 3 is the hair, after base, pants and shirt. The trailing slash of the asset root must
  // not be doubled.
  expect(tamerAvatarLayers({ hair: "hair2" })[3]?.path).toBe("/skins/Hair/hair2.png");
});

test("grants unlock items, and the current look is always available", () => {
  // One grant in each accepted form. The 1 for hair2 is not true and grants nothing, so hair1 is
  // there only because it is worn.
  const grants = { suit: ["Lorvek"], hat: { Cubbet_hat1: true }, accessory: "ALL", hair: { hair2: 1 } };
  const unlocked = [...tamerUnlockedItems(grants, defaultTamerAppearance()).values()].flatMap((ids) => [
    ...ids,
  ]);
  expect(unlocked.join(" ")).toBe(
    "Base1 Eyes_Blue hair1 shirt1 pants1 Lorvek Cubbet_hat1 Goggles1 Gloves1 Gloves2",
  );
});

test.each([
  ["shirt1", "Top 1"],
  ["Eyes_hazel2", "Hazel 2"],
  ["Glass1", "Glasses 1"],
  ["hair10", "Hair 10"],
  ["Cubbet_hat1", "Cubbet Hat 1"],
])("%s is labelled %s", (id, label) => {
  expect(tamerItemLabel(id)).toBe(label);
});
