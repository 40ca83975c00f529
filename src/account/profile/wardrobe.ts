import { heldItems, normalizeTamerAppearance } from "../../core/avatar/appearance";
import { tamerAvatarCatalogSnapshot } from "../../core/avatar/catalog";
import {
  type AvatarCategory,
  COLOR_GROUPS,
  type ColorGroup,
  MAX_ACCESSORIES,
  type TamerAppearance,
  type TamerColorShift,
} from "../../data/avatar";

/** The entries that take off a suit or a hat. */
export const OUTFIT = "__outfit__";
export const NO_HAT = "__no_hat__";

export function isWorn(look: TamerAppearance, category: AvatarCategory, id: string): boolean {
  if (category === "suit") return id === (look.mode === "suit" ? look.suit : OUTFIT);
  if (category === "hat") return id === (look.hat ?? NO_HAT);
  return heldItems(look, category).includes(id);
}

/** Choosing an item also takes off whatever would hide it. */
function changesFor({ accessories }: TamerAppearance, category: AvatarCategory, id: string) {
  switch (category) {
    case "accessory": {
      const others = accessories.filter((worn) => worn !== id);
      return { accessories: (accessories.includes(id) ? others : [...others, id]).slice(0, MAX_ACCESSORIES) };
    }
    case "suit":
      return id === OUTFIT ? { mode: "outfit" } : { mode: "suit", suit: id };
    case "hat":
      return { mode: "outfit", hat: id === NO_HAT ? null : id };
    case "hair":
      return { mode: "outfit", hair: id, hat: null };
    case "shirt":
    case "pants":
      return { mode: "outfit", [category]: id };
    default:
      return { [category]: id };
  }
}

/** Returns the look after choosing an item. Choosing a worn accessory takes it off. */
export function withItem(look: TamerAppearance, category: AvatarCategory, id: string): TamerAppearance {
  return normalizeTamerAppearance({ ...look, ...changesFor(look, category, id) });
}

/** The look on an item's button. An accessory is shown without the others. */
export function thumbnailLook(look: TamerAppearance, category: AvatarCategory, id: string): TamerAppearance {
  return withItem(category === "accessory" ? { ...look, accessories: [] } : look, category, id);
}

function hasColorGroups(category: AvatarCategory) {
  return category === "shirt" || category === "pants" || category === "hat";
}

export function colorGroupsOf(look: TamerAppearance, category: AvatarCategory): readonly ColorGroup[] {
  if (!hasColorGroups(category)) return ["main"];
  const listed = tamerAvatarCatalogSnapshot().colorGroups[category]?.[look[category] ?? ""] ?? [];
  const groups = listed.filter((group) => COLOR_GROUPS.includes(group));
  return groups.length > 0 ? groups : COLOR_GROUPS;
}

/**
 * The shift, inside `look`, that the colour controls edit; null if there is nothing to colour. Among accessories,
 * that of the last one put on.
 */
export function editedShift(
  look: TamerAppearance,
  category: AvatarCategory,
  group: ColorGroup,
): TamerColorShift | null {
  if (category === "base" || category === "suit") return null;
  if (category === "accessory") return look.hsv.accessories[look.accessories.at(-1) ?? ""] ?? null;
  if (hasColorGroups(category)) return look[category] ? look.hsv[category][group] : null;
  return look.hsv[category];
}
