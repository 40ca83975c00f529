/*
 * Builds the frozen catalogue of avatar parts: the item ids of each slot, the ones open from the
 * start, the colour groups they can tint, their image folders and their stacking depth. The ids
 * join these sections, so an id must be spelled the same wherever it appears.
 */
import { deepFreeze } from "../../shared/records";
import { COLOR_GROUPS, type TamerAvatarCatalog } from "../avatar";

/**
 * One object serves for each slot of the default appearance, so a write through one slot would
 * show in the others.
 */
const NEUTRAL = { h: 0, s: 1, v: 1 };
const NEUTRAL_GROUPS = { main: NEUTRAL, details: NEUTRAL, details2: NEUTRAL };
/**
 * A copy goes into the catalogue, so freezing the catalogue leaves the imported list itself alone.
 */
const ALL_GROUPS = [...COLOR_GROUPS];

function numbered(prefix: string, first: number, last: number): string[] {
  // Both ends are included, hence the + 1: ("shirt", 0, 7) gives eight ids, shirt0 to shirt7.
  return Array.from({ length: last - first + 1 }, (_, index) => `${prefix}${first + index}`);
}

/**
 * Yestle has its own depth of 100, above the accessories at 60, while other suits share 30 with
 * hair.
 */
export const BUILT_IN_AVATAR_CATALOG: TamerAvatarCatalog = deepFreeze({
  version: 1,
  assetRoot: "/assets/tamer/skins",
  frameSize: 16,
  sheetColumns: 2,
  animations: { idle: 0, walk: 1, holding: 2, throw: 2, sleep: 3 },
  items: {
    base: numbered("Base", 1, 5),
    eyes: [
      "Eyes_Blue",
      "Eyes_Blue2",
      ...numbered("Eyes_green", 1, 2),
      ...numbered("Eyes_hazel", 1, 3),
      "Eyes_purple",
      "Glass1",
    ],
    hair: [...numbered("hair", 1, 13), "hair0", "Beard1"],
    shirt: numbered("shirt", 0, 7),
    pants: numbered("pants", 1, 4),
    suit: ["Cubbet", "Yestle", "Lorvek"],
    hat: ["Cubbet_hat1"],
    accessory: ["Goggles1", "Gloves1", "Gloves2"],
  },
  defaultUnlocked: {
    base: "*",
    eyes: "*",
    hair: "*",
    shirt: "*",
    pants: "*",
    suit: ["Cubbet"],
    hat: ["Cubbet_hat1"],
    accessory: ["Goggles1", "Gloves1", "Gloves2"],
  },
  colorGroups: {
    shirt: {
      shirt0: ["main"],
      shirt1: ["main", "details"],
      shirt2: ALL_GROUPS,
      shirt3: ["main", "details2"],
      shirt4: ["details", "details2"],
      shirt5: ALL_GROUPS,
      shirt6: ["details", "details2"],
      shirt7: ALL_GROUPS,
    },
    pants: { pants1: ALL_GROUPS, pants2: ALL_GROUPS, pants3: ALL_GROUPS, pants4: ALL_GROUPS },
    hat: { Cubbet_hat1: ALL_GROUPS },
  },
  aliases: {
    hair: { bear1: "Beard1", beard1: "Beard1" },
    hat: { "cubbet_hat1.png": "Cubbet_hat1" },
    accessory: { "goggles1.png": "Goggles1" },
  },
  folders: {
    base: "Base",
    eyes: "Eyes",
    hair: "Hair",
    shirt: "Shirt",
    pants: "Pants",
    suit: "Suit",
    hat: "Hat",
    accessory: "Accessories",
  },
  layerZ: {
    base: 0,
    pants: 10,
    shirt: 20,
    hair: 30,
    suit: { default: 30, items: { Yestle: 100 } },
    eyes: 40,
    hat: 50,
    accessory: 60,
  },
  defaultAppearance: {
    v: 1,
    mode: "outfit",
    base: "Base1",
    eyes: "Eyes_Blue",
    hair: "hair1",
    shirt: "shirt1",
    pants: "pants1",
    suit: null,
    hat: null,
    accessories: [],
    hsv: {
      eyes: NEUTRAL,
      hair: NEUTRAL,
      shirt: NEUTRAL_GROUPS,
      pants: NEUTRAL_GROUPS,
      hat: NEUTRAL_GROUPS,
      accessory: NEUTRAL,
      accessories: {},
    },
  },
});
