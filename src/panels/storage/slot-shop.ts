/*
 * Lays out, hit-tests and draws the shop that sells storage slots. One layout function serves both
 * drawing and tapping, fed with the canvas or with a point that carries the screen size, so the
 * two must describe the same screen. Rows follow the order of the pack list; buying itself happens
 * elsewhere, with the pack's `sku` as the only link.
 */
import { STORAGE_PACKS } from "../../core/economy/store-items";
import type { CanvasRenderer } from "../../render/canvas-renderer";
import type { ScreenPoint } from "../../render/device-screen";
import { drawCenteredFittedText, drawFittedText } from "../../render/text/text-fitting";
import { THEME } from "../../render/theme";
import { hitsCloseBox } from "../../render/widgets/close-button";
import { centred } from "../../render/widgets/menu-layouts";
import { drawActionButton, drawListButton } from "../../render/widgets/popup-widgets";
import { clamp, formatCount } from "../../shared/numbers";
import { insideRect } from "../../shared/rects";
import { drawInfoBox, drawShopFrame, formatItemCost, shopFrame } from "../shops/shop-widgets";
import type { SlotShop, StorageHit } from "./storage-state";

/**
 * Rows are 17 high, which leaves 2 pixels between them.
 */
const ROW_PITCH = 19;

export function storageShopLayout({ width, height }: { width: number; height: number }) {
  // Keeps a 1 pixel margin around the panel within its size limits: a 96 by 96 screen gives 94 by
  // 94. On a screen narrower than 80 the width stays at 78.
  const panel = centred(clamp(width - 2, 78, 94), clamp(height - 2, 88, 94), { width, height });
  const { x, y, w } = panel;
  return {
    ...shopFrame(panel, 16),
    balance: { x: x + 5, y: y + 22, w: w - 10, h: 10 },
    packs: STORAGE_PACKS.map((pack, index) => {
      const row = { x: x + 4, y: y + 35 + index * ROW_PITCH, w: w - 8, h: 17 };
      // Spreads the pack first, so a row keeps its `sku`, price and slot count next to its
      // rectangles. The button ends 2 pixels before the right edge of the row.
      return { ...pack, row, buy: { x: row.x + row.w - 30, y: row.y + 2, w: 28, h: 14 } };
    }),
  };
}

/** The shop takes every point, so that nothing reaches the grid below it. */
export function hitStorageShop(point: ScreenPoint): StorageHit {
  const { close, packs } = storageShopLayout(point);
  if (hitsCloseBox(close, point)) return { type: "storage-shop-close" };
  // Just the BUY button buys; a tap elsewhere on the row counts as the panel.
  const pack = packs.find(({ buy }) => insideRect(buy, point.x, point.y));
  return pack ? { type: "storage-shop-buy", sku: pack.sku } : { type: "storage-shop-panel" };
}

export function drawStorageShop(
  renderer: CanvasRenderer,
  { loading, feedback, error }: SlotShop,
  { bits, hoverHit }: { bits: number; hoverHit: StorageHit | null },
): void {
  const { ctx } = renderer;
  const layout = storageShopLayout(ctx.canvas);
  const { balance, packs } = layout;
  drawShopFrame(renderer, layout, ["STORAGE", "SHOP"], hoverHit?.type === "storage-shop-close");
  drawInfoBox(renderer, balance, { error, fill: "#ffffff" });
  // Feedback takes the place of the balance, in the danger colour when `error` is set and the
  // success colour otherwise.
  const text = feedback || `BITS ${formatCount(bits)}`;
  const colour = error ? THEME.danger : feedback ? THEME.success : THEME.text;
  drawCenteredFittedText(renderer, text, balance.x + 2, balance.y + 2, balance.w - 4, colour);

  for (const { sku, storageSlots, bitsCost, row, buy } of packs) {
    const isChosen = hoverHit?.type === "storage-shop-buy" && hoverHit.sku === sku;
    // Loading disables every row together, not just the pack being bought.
    const look = { hovered: isChosen, disabled: loading };
    // The text starts 4 pixels into the row and ends 1 pixel before the BUY button.
    const [x, width] = [row.x + 4, buy.x - row.x - 5];
    drawListButton(renderer, row, look);
    drawFittedText(renderer, `+${storageSlots} SLOT`, x, row.y + 1, width);
    drawFittedText(renderer, `${formatItemCost(bitsCost)} B`, x, row.y + 9, width, THEME.success);
    drawActionButton(renderer, buy, loading ? "..." : "BUY", look);
  }
}
