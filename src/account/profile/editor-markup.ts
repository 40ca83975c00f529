/*
 * Builds the HTML of the avatar editor: a fixed shell with preview, tabs, color panel and buttons,
 * and a separate section of item buttons for one category. The shell leaves its catalog element
 * empty, since the sections depend on the current look and on what is unlocked. An item button
 * carries its category and id as data attributes, and its thumbnail canvas carries the look to
 * paint as JSON.
 */
import type { UnlockedItems } from "../../core/avatar/appearance";
import { tamerItemIds, tamerItemLabel } from "../../core/avatar/catalog";
import type { AvatarCategory, TamerAppearance } from "../../data/avatar";
import { html, type Markup } from "../../shared/markup";
import { COLOR_PANEL_MARKUP } from "./color-panel";
import { isWorn, NO_HAT, OUTFIT, thumbnailLook } from "./wardrobe";

/** A whole multiple of the frame size, so that all pixels are equally large. */
const THUMBNAIL_SIZE = 64;

/**
 * The keys become the values of the tab buttons, and their order here is the order on the page. A
 * tab can gather several categories, as Face does with base and eyes.
 */
export const TABS: Readonly<Record<string, { label: string; categories: readonly AvatarCategory[] }>> = {
  face: { label: "Face", categories: ["base", "eyes"] },
  hair: { label: "Hair", categories: ["hair"] },
  top: { label: "Top", categories: ["shirt"] },
  bottom: { label: "Bottom", categories: ["pants"] },
  suits: { label: "Suits", categories: ["suit"] },
  extras: { label: "Extras", categories: ["hat", "accessory"] },
};

interface Item {
  id: string;
  label: string;
}

/**
 * A category without an entry, such as hair, has no heading. The none item is an extra first
 * choice that does not come from the catalog.
 */
const SECTIONS: Partial<Record<AvatarCategory, { heading: string; none?: Item }>> = {
  base: { heading: "Skin" },
  eyes: { heading: "Eyes" },
  suit: { heading: "Full Look", none: { id: OUTFIT, label: "Custom Outfit" } },
  hat: { heading: "Hat", none: { id: NO_HAT, label: "No Hat" } },
  accessory: { heading: "Extras" },
};

export const EDITOR_MARKUP = html`
  <div id="tamer-avatar-dialog">
    <div class="tamer-avatar-stage">
      <canvas id="tamer-avatar-preview" width="192" height="192" role="img" aria-label="Animated Tamer preview"></canvas>
      <div>
        <p class="tamer-kicker">TAMER PROFILE</p>
        <p id="tamer-avatar-status" role="status"></p>
        <p class="tamer-avatar-hint">Your Tamer represents you in battles and social screens. You can change it later.</p>
      </div>
    </div>
    <div class="tamer-avatar-tabs" role="tablist" aria-label="Tamer customization categories">
      ${Object.entries(TABS).map(
        ([id, { label }]) => html`
          <button type="button" role="tab" value="${id}" data-tamer-avatar-tab="${id}"
            aria-controls="tamer-avatar-catalog">${label}</button>`,
      )}
    </div>
    <div id="tamer-avatar-catalog" role="tabpanel"></div>
    ${COLOR_PANEL_MARKUP}
    <footer>
      <button id="tamer-avatar-reset" class="button" type="button">RESET</button>
      <button id="tamer-avatar-default" class="button" type="button">USE DEFAULT</button>
      <button id="tamer-avatar-confirm" class="button button-main" type="button">CONFIRM</button>
    </footer>
  </div>`;

/**
 * Lists the catalog ids that are in the category's unlocked set. The none item skips that test:
 * with nothing unlocked, the hat section still offers "No Hat", while the eyes section has no
 * buttons.
 */
export function itemSection(
  category: AvatarCategory,
  look: TamerAppearance,
  unlocked: UnlockedItems,
): Markup {
  const { heading, none } = SECTIONS[category] ?? {};
  const items = tamerItemIds(category)
    .filter((id) => unlocked.get(category)?.has(id))
    .map((id) => ({ id, label: tamerItemLabel(id) }));
  // The JSON contains double quotes, so the attribute depends on html escaping them. The canvas is
  // hidden from screen readers because the label beside it already names the item.
  const button = ({ id, label }: Item) => html`
    <button type="button" data-category="${category}" data-item-id="${id}"
      aria-pressed="${String(isWorn(look, category, id))}">
      <canvas width="${THUMBNAIL_SIZE}" height="${THUMBNAIL_SIZE}" aria-hidden="true"
        data-tamer-avatar="${JSON.stringify(thumbnailLook(look, category, id))}"></canvas>
      ${label}
    </button>`;
  return html`
    ${heading && html`<h3>${heading}</h3>`}
    <div class="tamer-avatar-items">${(none ? [none, ...items] : items).map(button)}</div>`;
}
