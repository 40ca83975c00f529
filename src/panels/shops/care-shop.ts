/*
 * Lays out, hit-tests and draws the shop for the two care items, each of which can be bought or,
 * if already owned, used. Both the hit test and the drawing start from the same layout function
 * and need the same size and scroll offset. One hit id per item covers buying and using; the row's
 * label and price show which applies, judged by the owned count in the popup. Errors colour the
 * balance and take over the footer.
 */
import { bitsCostOf } from "../../core/economy/store-items";
import { SKU } from "../../data/economy";
import type { CareCleanerPopup } from "../../data/shop-popups";
import type { CanvasRenderer } from "../../render/canvas-renderer";
import type { ScreenPoint } from "../../render/device-screen";
import type { MenuHitId } from "../../render/hits";
import { ITEM_ICON_PATHS, ITEM_ICON_SIZE } from "../../render/images/item-icons";
import { drawCenteredFittedText, drawFittedText } from "../../render/text/text-fitting";
import { THEME } from "../../render/theme";
import { centred } from "../../render/widgets/menu-layouts";
import { drawActionButton, drawFooterStatus, drawListButton } from "../../render/widgets/popup-widgets";
import { clamp, formatCount } from "../../shared/numbers";
import { insideRect } from "../../shared/rects";
import {
  drawInfoBox,
  drawShopFrame,
  drawShopIcon,
  drawShopList,
  formatItemCost,
  type ShopView,
  scrolledList,
  shopFrame,
} from "./shop-widgets";

/**
 * `count` names the popup field that holds the number owned. `as const` keeps these names as
 * literal types, which lets the row drawing index the popup with them.
 */
export const CARE_ITEM_OPTIONS = [
  { sku: SKU.CARE_CLEANER, label: "CLEANER", effect: "REMOVE 1", count: "cleanerCount" },
  { sku: SKU.CARE_RESETTER, label: "RESETTER", effect: "CLEAR ALL", count: "resetterCount" },
] as const;

const ROW_HEIGHT = 38;
const ROW_PITCH = 42;
const SCROLLBAR_ROOM = 4;

/**
 * Keyed by the popup's error codes. The empty string, meaning no error, has no entry and must be
 * ruled out before the lookup.
 */
const ERROR_TEXTS = {
  NO_BITS: "NOT ENOUGH BITS",
  USE_FAILED: "USE FAILED",
  PURCHASE_FAILED: "PURCHASE FAILED",
};

/**
 * On a 96 by 96 canvas the panel is 94 by 94 and the list 94 - 38 = 56 high, while the two rows
 * need 42 + 38 = 80.
 */
export function careItemShopLayout({ width, height, scrollY = 0 }: ShopView) {
  const panel = centred(clamp(width - 2, 78, 94), clamp(height - 2, 88, 94), { width, height });
  const { x, y, w, h } = panel;
  const scrolled = scrolledList({ x: x + 4, y: y + 27, w: w - 8, h: h - 38 }, scrollY);
  const { list } = scrolled;
  const rowWidth = list.w - (scrolled.maxScroll > 0 ? SCROLLBAR_ROOM : 0);
  return {
    ...shopFrame(panel, 8),
    ...scrolled,
    balance: { x: x + 5, y: y + 13, w: w - 10, h: 10 },
    footer: { x: x + 5, y: y + h - 9, w: w - 10, h: 7 },
    options: CARE_ITEM_OPTIONS.map((option, index) => {
      // The offset is subtracted here, and the icon and button are placed from the row, so all
      // three scroll as one.
      const row = { x: list.x, y: list.y + index * ROW_PITCH - scrolled.scrollY, w: rowWidth, h: ROW_HEIGHT };
      const icon = { x: row.x + 4, y: row.y + 21, w: ITEM_ICON_SIZE, h: ITEM_ICON_SIZE };
      return { ...option, row, icon, buy: { x: row.x + row.w - 30, y: row.y + 24, w: 28, h: 13 } };
    }),
  };
}

export function hitCareItemShop(point: ScreenPoint & ShopView): MenuHitId {
  const { panel, close, list, options } = careItemShopLayout(point);
  const { x, y } = point;
  if (insideRect(close, x, y)) return "CARE_CLEANER_CLOSE";
  // Rows scrolled past the edge of the list keep their rectangles, so a point outside the list
  // must be settled before they are searched.
  if (!insideRect(list, x, y))
    return insideRect(panel, x, y) ? "CARE_CLEANER_PANEL" : "CARE_CLEANER_BACKDROP";
  // The whole row is the target, not just the button drawn in it.
  const option = options.find(({ row }) => insideRect(row, x, y));
  return option ? `CARE_CLEANER_BUY:${option.sku}` : "CARE_CLEANER_LIST";
}

export function careItemStatusText({ error, loading, loadingMode }: CareCleanerPopup): string {
  // An error is shown even while something is loading.
  if (error) return ERROR_TEXTS[error];
  if (!loading) return "CHOOSE ITEM";
  // Every mode other than "USE" reads as a purchase, which goes on to use the item.
  return loadingMode === "USE" ? "USING ITEM" : "BUYING AND USING";
}

export function drawCareItemShop(renderer: CanvasRenderer, shop: CareCleanerPopup): void {
  const { width, height } = renderer.ctx.canvas;
  const layout = careItemShopLayout({ width, height, scrollY: shop.scrollY });
  const { balance } = layout;
  const error = shop.error !== "";
  drawShopFrame(renderer, layout, "CARE ITEMS", renderer.hoverMenuHint === "CARE_CLEANER_CLOSE");
  drawInfoBox(renderer, balance, { error });
  const colour = error ? THEME.danger : THEME.text;
  drawCenteredFittedText(
    renderer,
    `BITS ${formatCount(shop.bits)}`,
    balance.x + 2,
    balance.y + 2,
    balance.w - 4,
    colour,
  );
  drawShopList(renderer, layout, () => {
    for (const option of layout.options) drawCareItemRow(renderer, option, shop);
  });
  drawFooterStatus(renderer, layout.footer, careItemStatusText(shop), { error });
}

function drawCareItemRow(
  renderer: CanvasRenderer,
  { sku, label, effect, count, row, icon, buy }: ReturnType<typeof careItemShopLayout>["options"][number],
  shop: CareCleanerPopup,
): void {
  // `count` is a field name here, so `shop[count]` reads the number owned of this item.
  const [owned, cost] = [shop[count], bitsCostOf(sku)];
  // Loading dims both rows, whichever item it is for; the "..." label below marks the one
  // concerned.
  const look = { hovered: renderer.hoverMenuHint === `CARE_CLEANER_BUY:${sku}`, disabled: shop.loading };
  drawListButton(renderer, row, look);
  drawShopIcon(renderer, ITEM_ICON_PATHS[sku], icon);
  drawFittedText(renderer, label, row.x + 4, row.y + 3, row.w - 8);
  drawFittedText(renderer, effect, row.x + 4, row.y + 12, row.w - 8, THEME.textDim);
  // The text gets the space between the icon and the button, ending 1 pixel before the button.
  const left = icon.x + icon.w + 2;
  // An owned item costs nothing to use, so a low balance matters only when there is none. With 0
  // owned, 5 bits and a cost of 10 the price is red; with 2 owned the row shows a green "X2"
  // whatever the balance. Having exactly the cost is enough.
  const colour = owned === 0 && shop.bits < cost ? THEME.danger : THEME.success;
  drawFittedText(
    renderer,
    owned > 0 ? `X${owned}` : `${formatItemCost(cost)}B`,
    left,
    row.y + 28,
    buy.x - 1 - left,
    colour,
  );
  drawActionButton(renderer, buy, shop.loadingSku === sku ? "..." : owned > 0 ? "USE" : "BUY", look);
}
