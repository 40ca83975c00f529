/*
 * Offers two foods in a small panel and feeds the pet the one tapped. The menu page on the pet
 * doubles as the choice: a tap sets it and then presses button B, so touch and buttons share one
 * path. Hit testing, drawing and the panel bounds all use the same layout.
 */
import type { VPet } from "../../core/vpet";
import { insideRect, type LayoutRect } from "../../shared/rects";
import type { CanvasRenderer } from "../canvas-renderer";
import type { DeviceScreen } from "../device-screen";
import { drawBox } from "../pixel-shapes";
import { THEME } from "../theme";
import type { CanvasSize } from "../view-modes";
import { closeBoxOf, hitsCloseBox } from "../widgets/close-button";
import { drawTitledPanel, isMenuFeedbackShown, WARNING_STYLE } from "../widgets/menu-controls";
import { smallPanel } from "../widgets/menu-layouts";

const AMBER = "#f1c96b";
const MEAT_PAGE = 0;
const PROTEIN_PAGE = 1;

/** Offers meat or protein. */
export const foodMenu: DeviceScreen = {
  draw: drawFoodMenu,

  speak: ({ menuPage }) => `Feed: ${menuPage === MEAT_PAGE ? "meat" : "protein"}`,

  hit(point) {
    const { close, rows } = foodMenuLayout(point);
    // The close box is tested first, so it wins if it ever overlaps a row. Its hit is not handled
    // by act below, which returns null for it.
    if (hitsCloseBox(close, point)) return "CLOSE";
    if (insideRect(rows.meat, point.x, point.y)) return "FOOD_MEAT";
    return insideRect(rows.protein, point.x, point.y) ? "FOOD_PROTEIN" : null;
  },

  act(hit, pet) {
    if (hit !== "FOOD_MEAT" && hit !== "FOOD_PROTEIN") return null;
    // Button B is given no argument, so the page has to name the food before the press. Swapping
    // these lines would feed whatever was selected earlier.
    pet.menuPage = hit === "FOOD_MEAT" ? MEAT_PAGE : PROTEIN_PAGE;
    pet.handleButtonB();
    // The menu stays open when the pet refuses.
    return { handled: true, shouldSave: pet.screen !== "FOOD_SELECT" };
  },

  bounds: (size) => foodMenuLayout(size).panel,
};

export function foodMenuLayout(size: Partial<CanvasSize>) {
  const panel = smallPanel(size, 0.5);
  const row = { x: panel.x + 2, w: panel.w - 4, h: 14 };
  return {
    panel,
    close: closeBoxOf(panel),
    rows: { meat: { ...row, y: panel.y + 14 }, protein: { ...row, y: panel.y + 30 } },
  };
}

function drawFoodMenu(renderer: CanvasRenderer, pet: VPet): void {
  const { panel, rows } = foodMenuLayout(renderer.bufferCanvas);
  const hint = renderer.hoverMenuHint;
  const hovered = hint === "FOOD_MEAT" ? MEAT_PAGE : hint === "FOOD_PROTEIN" ? PROTEIN_PAGE : null;
  // Hovering takes over the highlight without changing the pet's page. This needs ?? rather than
  // ||, because the meat page is 0 and would be skipped as falsy.
  const selected = hovered ?? pet.menuPage;
  // Only the meat row reports a full pet; the protein row has no such state.
  const isFull = isMenuFeedbackShown(renderer, pet, "FOOD_FULL");
  drawTitledPanel(renderer, panel, "FEED");
  drawFoodRow(renderer, rows.meat, {
    label: isFull ? "FULL" : "MEAT",
    icon: "assets/Meat1.png",
    selected: selected === MEAT_PAGE,
    accent: THEME.success,
    warns: isFull,
  });
  drawFoodRow(renderer, rows.protein, {
    label: "PROTEIN",
    icon: "assets/Protein1.png",
    selected: selected === PROTEIN_PAGE,
    accent: AMBER,
  });
}

interface FoodRow {
  label: string;
  icon: string;
  selected: boolean;
  accent: string;
  /** The pet has just refused it. */
  warns?: boolean;
}

const ICON_SIZE = 8;

function drawFoodRow(renderer: CanvasRenderer, { x, y, w, h }: LayoutRect, row: FoodRow): void {
  const { ctx, font } = renderer;
  // A warning outranks the selection, so a refused row looks the same whether or not it is
  // selected.
  const style = row.warns
    ? WARNING_STYLE
    : row.selected
      ? { fill: THEME.selected, border: row.accent, label: THEME.text }
      : { fill: "#ffffff", border: THEME.border, label: THEME.text };
  drawBox(ctx, { x, y, w, h }, 2, style.fill, style.border);
  const icon = renderer.image(row.icon);
  // The icon is always drawn at 8 by 8, whatever its own size. In a row 14 high it sits 3 pixels
  // from the top.
  if (icon) ctx.drawImage(icon, x + 4, y + Math.floor((h - ICON_SIZE) / 2), ICON_SIZE, ICON_SIZE);
  // The label starts at x + 16, which is 4 of margin, 8 of icon and 4 of gap. It stays there when
  // the icon is unavailable.
  font.drawText(ctx, row.label, x + 16, y + Math.floor((h - font.height) / 2), style.label);
}
