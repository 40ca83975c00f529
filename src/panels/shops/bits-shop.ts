/*
 * Lays out, hit-tests and draws the shop that sells packs of bits. The hit test and the drawing
 * both build their rectangles with the same layout function, so they must be given the same size
 * and scroll offset to agree. Hits come back as string ids, and the drawing compares the
 * renderer's hover hint with those same ids to light up a button. The state of the popup decides
 * the footer text and whether the packs look available.
 */
import { formatPrice, STORE_SKU_EFFECTS } from "../../core/economy/store-items";
import { PRICE_CENTS, SKU } from "../../data/economy";
import type { BitsShopPopup } from "../../data/shop-popups";
import type { CanvasRenderer } from "../../render/canvas-renderer";
import type { ScreenPoint } from "../../render/device-screen";
import type { MenuHitId } from "../../render/hits";
import { REWARD_ICON_PATHS } from "../../render/images/item-icons";
import { drawCenteredFittedText, drawFittedText } from "../../render/text/text-fitting";
import { THEME } from "../../render/theme";
import { centred } from "../../render/widgets/menu-layouts";
import { drawActionButton, drawFooterStatus, drawListButton } from "../../render/widgets/popup-widgets";
import { clamp, formatCount, toInteger } from "../../shared/numbers";
import { insideRect } from "../../shared/rects";
import {
  drawHighlight,
  drawInfoBox,
  drawShopFrame,
  drawShopIcon,
  drawShopList,
  type ShopView,
  scrolledList,
  shopFrame,
} from "./shop-widgets";

/**
 * Built once when the module loads. A pack with no bits among its effects counts as 0 rather than
 * failing.
 */
export const BITS_PACKS = [SKU.BITS_PACK, SKU.BITS_PACK_PLUS, SKU.BITS_PACK_MAX].map((sku) => ({
  sku,
  amount: STORE_SKU_EFFECTS.get(sku)?.bits ?? 0,
  usd: formatPrice(PRICE_CENTS[sku]),
}));

const ROW_HEIGHT = 24;
const ROW_PITCH = 28;
const SCROLLBAR_ROOM = 5;

/**
 * On a 96 by 96 canvas the panel is 94 by 92 and the list 92 - 43 = 49 high, while the three rows
 * need 2 * 28 + 24 = 80. The width and height are clamped, so on a very small canvas the panel can
 * be larger than the canvas.
 */
export function bitsShopLayout({ width, height, scrollY = 0 }: ShopView) {
  const panel = centred(clamp(width - 2, 78, 94), clamp(height - 4, 76, 92), { width, height });
  const { x, y, w, h } = panel;
  const scrolled = scrolledList({ x: x + 4, y: y + 33, w: w - 8, h: h - 43 }, scrollY);
  const { list } = scrolled;
  // Rows give up room on the right only when there is something to scroll.
  const rowWidth = list.w - (scrolled.maxScroll > 0 ? SCROLLBAR_ROOM : 0);
  return {
    ...shopFrame(panel, 12),
    ...scrolled,
    balance: { x: x + 5, y: y + 19, w: w - 10, h: 10 },
    footer: { x: x + 5, y: y + h - 8, w: w - 10, h: 7 },
    packs: BITS_PACKS.map((pack, index) => {
      const row = { x: list.x, y: list.y + index * ROW_PITCH - scrolled.scrollY, w: rowWidth, h: ROW_HEIGHT };
      // Placed relative to the row, so the button scrolls with it. It ends 32 - 28 = 4 pixels
      // short of the row's right edge.
      const buy = { x: row.x + row.w - 32, y: row.y + 9, w: 28, h: 14 };
      return { ...pack, row, buy, icon: { x: row.x + 4, y: row.y + 13, w: 8, h: 8 } };
    }),
  };
}

export function hitBitsShop(point: ScreenPoint & ShopView): MenuHitId {
  const { panel, close, list, packs } = bitsShopLayout(point);
  const { x, y } = point;
  if (insideRect(close, x, y)) return "BITS_SHOP_CLOSE";
  // Settled before the packs are searched, because a button scrolled out of view still has a
  // rectangle that may lie under the balance or footer.
  if (!insideRect(list, x, y)) return insideRect(panel, x, y) ? "BITS_SHOP_PANEL" : "BITS_SHOP_BACKDROP";
  // Only the button buys; the rest of a row counts as the list.
  const pack = packs.find(({ buy }) => insideRect(buy, x, y));
  return pack ? `BITS_SHOP_BUY:${pack.sku}` : "BITS_SHOP_LIST";
}

/**
 * Rounds down, so the text never shows more than the real count: 1,250,000 becomes 12 / 10 =
 * "1.2M" and 12,999 becomes "12K". Below 10,000 the count is written in full, and a negative one
 * is treated as 0.
 */
export function formatBitsShort(bits: number): string {
  const count = Math.max(0, toInteger(bits));
  if (count >= 1_000_000) return `${Math.floor(count / 100_000) / 10}M`;
  return count >= 10_000 ? `${Math.floor(count / 1000)}K` : formatCount(count);
}

export function bitsShopFooter(shop: BitsShopPopup, now: number): { text: string; error: boolean } {
  const { feedback, feedbackUntil, error } = shop;
  // Feedback comes before the other states and brings its own error flag. An end time of 0 means
  // it doesn't expire; otherwise it still shows at the exact end time.
  if (feedback && (feedbackUntil === 0 || now <= feedbackUntil)) return { text: feedback, error };
  // Tested before `paymentsEnabled`, so that a check still under way doesn't read as an offline
  // store.
  if (shop.availabilityLoading) return { text: "CHECKING", error: false };
  if (!shop.paymentsEnabled) return { text: "STORE OFFLINE", error: true };
  return { text: shop.paymentMode === "test" ? "SANDBOX" : "PICK PACK", error: false };
}

export function drawBitsShop(renderer: CanvasRenderer, shop: BitsShopPopup, now: number): void {
  const { width, height } = renderer.ctx.canvas;
  const layout = bitsShopLayout({ width, height, scrollY: shop.scrollY });
  const { balance } = layout;
  drawShopFrame(renderer, layout, "BITS SHOP", renderer.hoverMenuHint === "BITS_SHOP_CLOSE");
  drawInfoBox(renderer, balance);
  drawCenteredFittedText(
    renderer,
    `HAVE ${formatBitsShort(shop.bits)}`,
    balance.x + 2,
    balance.y + 2,
    balance.w - 4,
  );
  drawShopList(renderer, layout, () => {
    for (const pack of layout.packs) drawBitsPackRow(renderer, pack, shop);
  });
  const { text, error } = bitsShopFooter(shop, now);
  drawFooterStatus(renderer, layout.footer, text, { error });
}

function drawBitsPackRow(
  renderer: CanvasRenderer,
  { sku, amount, usd, row, buy, icon }: ReturnType<typeof bitsShopLayout>["packs"][number],
  shop: BitsShopPopup,
): void {
  const isLoading = shop.loading || shop.availabilityLoading;
  // Shared by the row and its button, so both light up and dim together. The hover id must match
  // the one `hitBitsShop` returns.
  const look = {
    hovered: renderer.hoverMenuHint === `BITS_SHOP_BUY:${sku}`,
    disabled: isLoading || !shop.paymentsEnabled,
  };
  drawListButton(renderer, row, look);
  drawHighlight(renderer.ctx, row);
  drawShopIcon(renderer, REWARD_ICON_PATHS.bits, icon);
  drawFittedText(renderer, `${formatBitsShort(amount)} BITS`, row.x + 4, row.y + 2, row.w - 8);
  renderer.font.drawText(renderer.ctx, usd, row.x + 15, row.y + 13, THEME.success);
  // Loading wins over the other two labels, whether it is a purchase or the availability check.
  drawActionButton(renderer, buy, isLoading ? "..." : shop.paymentsEnabled ? "BUY" : "OFF", look);
}
