/*
 * Lays out, hit-tests and draws the popup that refills energy for bits or, when one is owned, with
 * a battery. The battery count changes the layout itself, so the hit test and the drawing must be
 * given the same count as well as the same size, or their rows would no longer line up. Nothing
 * scrolls here: the panel is sized to hold two rows or three. The rows look disabled while a
 * request is running or the energy is full.
 */
import { bitsCostOf } from "../../core/economy/store-items";
import { SKU } from "../../data/economy";
import type { LowEnergyPopup } from "../../data/shop-popups";
import type { CanvasRenderer } from "../../render/canvas-renderer";
import type { ScreenPoint } from "../../render/device-screen";
import type { MenuHitId } from "../../render/hits";
import { ITEM_ICON_PATHS, ITEM_ICON_SIZE, REWARD_ICON_PATHS } from "../../render/images/item-icons";
import { drawFittedText } from "../../render/text/text-fitting";
import { THEME } from "../../render/theme";
import { centred } from "../../render/widgets/menu-layouts";
import { drawListButton } from "../../render/widgets/popup-widgets";
import { clamp, formatCount } from "../../shared/numbers";
import { insideRect, type LayoutRect } from "../../shared/rects";
import { drawInfoBox, drawShopFrame, drawShopIcon, shopFrame } from "./shop-widgets";

export const ENERGY_REFILL_OPTIONS = [
  { sku: SKU.ENERGY_ONE, label: "+1 ENERGY" },
  { sku: SKU.ENERGY_FULL, label: "FULL ENERGY" },
] as const;

const ENERGY_ICON = "assets/common/app/topbar_energy.png";
const ROW_GAP = 2;

/**
 * Without a battery count the layout is the one for two rows.
 */
interface RefillView {
  width: number;
  height: number;
  batteryCount?: number;
}

/** With a battery, the rows are compact to make room for a third. */
export function energyRefillLayout({ width, height, batteryCount = 0 }: RefillView) {
  const compact = batteryCount >= 1;
  // On a canvas 96 high the panel takes 94 pixels with a battery and 84 without.
  const panelHeight = compact ? clamp(height - 2, 88, 94) : clamp(height - 12, 80, 84);
  const panel = centred(clamp(width - 2, 78, 94), panelHeight, { width, height });
  const { x, y, w } = panel;
  const rowHeight = compact ? 17 : 20;
  // The start depends on the shared row height and not on `h`, so the taller battery row still
  // lines up after the others. Without a battery the rows start at 36 and 58 from the panel's top;
  // with one they start at 36 and 55, and the battery at 36 + 2 * 19 = 74.
  const rowAt = (index: number, h: number) => ({
    x: x + 4,
    y: y + 36 + index * (rowHeight + ROW_GAP),
    w: w - 8,
    h,
  });
  return {
    ...shopFrame(panel, 16),
    balance: { x: x + 5, y: y + 22, w: w - 10, h: 10 },
    options: ENERGY_REFILL_OPTIONS.map((option, index) => ({
      ...option,
      compact,
      row: rowAt(index, rowHeight),
    })),
    battery: compact ? rowAt(2, 20) : undefined,
  };
}

/**
 * The close box and the rows are tested before the panel, which contains the rows and would
 * otherwise claim their points.
 */
export function hitEnergyRefill(point: ScreenPoint & RefillView): MenuHitId {
  const { panel, close, options, battery } = energyRefillLayout(point);
  const { x, y } = point;
  if (insideRect(close, x, y)) return "LOW_ENERGY_CLOSE";
  const option = options.find(({ row }) => insideRect(row, x, y));
  if (option) return `LOW_ENERGY_BUY:${option.sku}`;
  // With no battery there is no rectangle to test, so this id can't be returned.
  if (battery && insideRect(battery, x, y)) return "LOW_ENERGY_USE_BATTERY";
  return insideRect(panel, x, y) ? "LOW_ENERGY_PANEL" : "LOW_ENERGY_BACKDROP";
}

export function drawEnergyRefill(renderer: CanvasRenderer, popup: LowEnergyPopup): void {
  const { width, height } = renderer.ctx.canvas;
  const layout = energyRefillLayout({ width, height, batteryCount: popup.batteryCount });
  drawShopFrame(renderer, layout, ["ENERGY", "REFILL"], renderer.hoverMenuHint === "LOW_ENERGY_CLOSE");
  drawEnergyBalance(renderer, layout.balance, popup);
  for (const option of layout.options) drawRefillRow(renderer, option, popup);
  if (layout.battery) drawBatteryRow(renderer, layout.battery, popup);
}

function drawEnergyBalance(renderer: CanvasRenderer, rect: LayoutRect, popup: LowEnergyPopup): void {
  const { x, y, w, h } = rect;
  // Splits the box into energy on the left and bits on the right. With x 6 and w 84 the divider is
  // at 48, and each text gets 30 pixels after its icon.
  const middle = x + Math.floor(w / 2);
  const error = popup.error !== "";
  drawInfoBox(renderer, rect, { error });
  renderer.ctx.fillStyle = THEME.border;
  renderer.ctx.fillRect(middle, y + 2, 1, h - 4);
  drawShopIcon(renderer, ENERGY_ICON, { x: x + 2, y: y + 1, w: 8, h: 8 });
  drawFittedText(renderer, `${popup.energy}/${popup.maxEnergy}`, x + 12, y + 2, middle - x - 12);
  drawShopIcon(renderer, REWARD_ICON_PATHS.bits, { x: middle + 2, y: y + 1, w: 8, h: 8 });
  // An error colours the bits but leaves the energy text as it is.
  const colour = error ? THEME.danger : THEME.text;
  drawFittedText(renderer, formatCount(popup.bits), middle + 12, y + 2, x + w - middle - 12, colour);
}

/**
 * Shared by the refill and battery rows. Full energy disables both, as does a request for any
 * item.
 */
const isIdleAndLow = ({ loading, energy, maxEnergy }: LowEnergyPopup) => !loading && energy < maxEnergy;

function drawRefillRow(
  renderer: CanvasRenderer,
  { sku, label, row, compact }: ReturnType<typeof energyRefillLayout>["options"][number],
  popup: LowEnergyPopup,
): void {
  const cost = bitsCostOf(sku);
  // A balance equal to the cost is enough.
  const disabled = !isIdleAndLow(popup) || popup.bits < cost;
  // Only the row being bought shows "WAIT"; the others keep their price but are dimmed too.
  const price = popup.loadingSku === sku ? "WAIT" : `${formatCount(cost)} BITS`;
  const [x, width] = [row.x + 4, row.w - 8];
  drawListButton(renderer, row, { hovered: renderer.hoverMenuHint === `LOW_ENERGY_BUY:${sku}`, disabled });
  // Both text lines move up in a compact row: 1 and 9 pixels from the top of a 17-pixel row,
  // against 2 and 11 in a 20-pixel one.
  drawFittedText(renderer, label, x, row.y + (compact ? 1 : 2), width, disabled ? THEME.textDim : THEME.text);
  drawFittedText(
    renderer,
    price,
    x,
    row.y + (compact ? 9 : 11),
    width,
    disabled ? THEME.textDim : THEME.success,
  );
}

function drawBatteryRow(renderer: CanvasRenderer, row: LayoutRect, popup: LowEnergyPopup): void {
  // A battery is paid for already, so the bits balance plays no part here.
  const disabled = !isIdleAndLow(popup);
  const icon = { x: row.x + 3, y: row.y + 2, w: ITEM_ICON_SIZE, h: ITEM_ICON_SIZE };
  const x = icon.x + icon.w + 3;
  // The text runs from the icon to 4 pixels short of the row's right edge.
  const width = row.x + row.w - 4 - x;
  // The dots appear only while the battery itself is in use; during a purchase the count stays,
  // dimmed.
  const stock = popup.loadingSku === SKU.BATTERY ? "..." : `FULL  X${popup.batteryCount}`;
  drawListButton(renderer, row, { hovered: renderer.hoverMenuHint === "LOW_ENERGY_USE_BATTERY", disabled });
  drawShopIcon(renderer, ITEM_ICON_PATHS.battery, icon);
  drawFittedText(renderer, "BATTERY", x, row.y + 1, width, disabled ? THEME.textDim : THEME.text);
  drawFittedText(renderer, stock, x, row.y + 10, width, disabled ? THEME.textDim : THEME.success);
}
