/*
 * Lays out, draws and hit-tests two rows of five icons. One slot calculation serves the drawing,
 * the hit test and the brightness reading, which keeps the three aligned. Drawing settles the slot
 * size first and stores it on the renderer, where the hit test reads it, so hits follow the size
 * last drawn. Icons take a theme and opacity from the style for the current background, and active
 * ones are drawn opaque.
 */
import type { PetFields } from "../../data/pet-fields";
import { insideRect, type LayoutRect } from "../../shared/rects";
import type { CanvasRenderer } from "../canvas-renderer";
import { type IconStyle, meanLuminance } from "../scene/icon-contrast";
import { contextOf } from "../surfaces";
import type { CanvasSize } from "../view-modes";

/** Five along the top edge, five along the bottom. */
export const MENU_ICON_NAMES = [
  "status",
  "food",
  "training",
  "battle",
  "settings",
  "clean",
  "sleep",
  "heal",
  "storage",
  "call",
] as const;

export type MenuIconName = (typeof MENU_ICON_NAMES)[number];

const COLUMNS = 5;
const DEFAULT_WIDTH = 96;
const ICON_SLOT_MIN = 18;
const CALL_ICON = MENU_ICON_NAMES.indexOf("call");
const ICON_PATHS = {
  dark: MENU_ICON_NAMES.map((name) => `assets/icon_${name}_dark.png`),
  light: MENU_ICON_NAMES.map((name) => `assets/icon_${name}_light.png`),
};
const DEFAULT_STYLE: IconStyle = { theme: "dark", alpha: 0.25 };
/** Offsets at which the opposite theme's icon is drawn to outline an active one. */
const OUTLINE_OFFSETS = [
  [-1, 0],
  [1, 0],
  [0, -1],
  [0, 1],
] as const;

/** Returns an icon's slot. Larger screens add gaps and a margin. */
export function iconSlotRect(index: number, { width, height }: CanvasSize, side: number): LayoutRect {
  // Width 128 with side 16 needs 5 * 16 + 32 = 112, which fits, so the gap is 8, the step 24 and
  // the left edge 8; slot 6 lands at x 32. Width 100 with side 18 would need 122, so the gap is 0
  // while the border stays 4.
  const isWide = width > DEFAULT_WIDTH;
  const gap = isWide && COLUMNS * side + 8 * (COLUMNS - 1) <= width ? 8 : 0;
  const border = isWide ? 4 : 0;
  const step = side + gap;
  const left = Math.floor((width - (COLUMNS * step - gap)) / 2);
  const y = index < COLUMNS ? border : height - side - border;
  return { x: left + (index % COLUMNS) * step, y, w: side, h: side };
}

/** Returns the index of the slot under a point; -1 for none. */
export function getIconAt(
  { bufferCanvas, iconLayoutSize }: Pick<CanvasRenderer, "bufferCanvas" | "iconLayoutSize">,
  x: number,
  y: number,
): number {
  return MENU_ICON_NAMES.findIndex((_, index) =>
    insideRect(iconSlotRect(index, bufferCanvas, iconLayoutSize), x, y),
  );
}

/** Draws the ten care icons. `background` is the cache key for their contrast; null while the background loads. */
export function drawIcons(
  renderer: CanvasRenderer,
  pet: PetFields,
  menuIndex: number,
  background: string | null,
): void {
  const { ctx, bufferCanvas, hoverIndex } = renderer;
  const spriteSize = renderer.activeRosterSettings?.settings?.ui?.spriteSize;
  // Until the status icon has loaded, the side is the roster's sprite size, but at least 18;
  // afterwards the icon's own width decides.
  const side =
    renderer.image("assets/icon_status_dark.png")?.width ?? Math.max(ICON_SLOT_MIN, spriteSize || 0);
  renderer.iconLayoutSize = side;
  const style = background === null ? DEFAULT_STYLE : styleFor(renderer, background, side);
  const outlines = ICON_PATHS[style.theme === "dark" ? "light" : "dark"];
  for (let index = 0; index < MENU_ICON_NAMES.length; index += 1) {
    const icon = renderer.image(ICON_PATHS[style.theme][index] ?? "");
    if (!icon) continue;
    const slot = iconSlotRect(index, bufferCanvas, side);
    const x = slot.x + Math.floor((side - icon.width) / 2);
    const y = slot.y + Math.floor((side - icon.height) / 2);
    // A dead pet has no chosen icon, by menu or by hover, but the call icon still lights up while
    // `isCalling` is set.
    const isChosen = !pet.isDead && (index === menuIndex || index === hoverIndex);
    const isActive = isChosen || (index === CALL_ICON && pet.isCalling);
    const outline = isActive ? renderer.image(outlines[index] ?? "") : null;
    ctx.globalAlpha = isActive ? 1 : style.alpha;
    // The four shifted copies go first, so that the icon covers their middle and leaves a
    // one-pixel rim.
    if (outline) for (const [left, top] of OUTLINE_OFFSETS) ctx.drawImage(outline, x + left, y + top);
    ctx.drawImage(icon, x, y);
  }
  // Later drawing on this context would otherwise inherit the last icon's opacity.
  ctx.globalAlpha = 1;
}

function styleFor(renderer: CanvasRenderer, background: string, side: number): IconStyle {
  const { iconStyles } = renderer;
  // Pixels are read back only when the lookup finds no style for this background.
  return (
    iconStyles.find(background) ??
    iconStyles.compute(background, readLuminances(renderer.bufferPixels(), side))
  );
}

function readLuminances(buffer: HTMLCanvasElement, side: number): number[] {
  const context = contextOf(buffer);
  return MENU_ICON_NAMES.map((_, index) => {
    const { x, y, w, h } = iconSlotRect(index, buffer, side);
    return meanLuminance(context.getImageData(x, y, w, h));
  });
}
