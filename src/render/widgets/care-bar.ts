import type { PetFields } from "../../data/pet-fields";
import { insideRect, type LayoutRect } from "../../shared/rects";
import type { CanvasRenderer } from "../canvas-renderer";
import { type IconLook, meanLuminance } from "../scene/icon-contrast";
import { createSurface } from "../surfaces";
import type { CanvasSize } from "../view-modes";

/** Five along the upper edge, five along the lower. */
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
const USUAL_WIDTH = 96;
const LEAST_SLOT = 18;
const CALL_ICON = MENU_ICON_NAMES.indexOf("call");
const ICON_PATHS = {
  dark: MENU_ICON_NAMES.map((name) => `assets/icon_${name}_dark.png`),
  light: MENU_ICON_NAMES.map((name) => `assets/icon_${name}_light.png`),
};
const UNREAD_LOOK: IconLook = { theme: "dark", alpha: 0.25 };
/** Where the other theme's icon shows round a chosen one. */
const RIM = [
  [-1, 0],
  [1, 0],
  [0, -1],
  [0, 1],
] as const;

/** The place of an icon; larger screens leave room between the icons and round them. */
export function iconSlot(index: number, { width, height }: CanvasSize, side: number): LayoutRect {
  const isWide = width > USUAL_WIDTH;
  const gap = isWide && COLUMNS * side + 8 * (COLUMNS - 1) <= width ? 8 : 0;
  const border = isWide ? 4 : 0;
  const step = side + gap;
  const left = Math.floor((width - (COLUMNS * step - gap)) / 2);
  const y = index < COLUMNS ? border : height - side - border;
  return { x: left + (index % COLUMNS) * step, y, w: side, h: side };
}

/** The place of the care bar under a point; -1 for none. */
export function getIconAt(
  { bufferCanvas, iconLayoutSize }: Pick<CanvasRenderer, "bufferCanvas" | "iconLayoutSize">,
  x: number,
  y: number,
): number {
  return MENU_ICON_NAMES.findIndex((_, index) =>
    insideRect(iconSlot(index, bufferCanvas, iconLayoutSize), x, y),
  );
}

/**
 * Draws the ten care icons. `background` names what lies behind them, so that their contrast is measured once;
 * null while that is still loading.
 */
export function drawIcons(
  renderer: CanvasRenderer,
  pet: PetFields,
  menuIndex: number,
  background: string | null,
): void {
  const { ctx, bufferCanvas, hoverIndex } = renderer;
  const spriteSize = renderer.activeRosterSettings?.settings?.ui?.spriteSize;
  const side =
    renderer.picture("assets/icon_status_dark.png")?.width ?? Math.max(LEAST_SLOT, spriteSize || 0);
  renderer.iconLayoutSize = side;
  const look = background === null ? UNREAD_LOOK : lookOver(renderer, background, side);
  const rims = ICON_PATHS[look.theme === "dark" ? "light" : "dark"];
  for (let index = 0; index < MENU_ICON_NAMES.length; index += 1) {
    const icon = renderer.picture(ICON_PATHS[look.theme][index] ?? "");
    if (!icon) continue;
    const slot = iconSlot(index, bufferCanvas, side);
    const x = slot.x + Math.floor((side - icon.width) / 2);
    const y = slot.y + Math.floor((side - icon.height) / 2);
    const isChosen = !pet.isDead && (index === menuIndex || index === hoverIndex);
    const isActive = isChosen || (index === CALL_ICON && pet.isCalling);
    const rim = isActive ? renderer.picture(rims[index] ?? "") : null;
    ctx.globalAlpha = isActive ? 1 : look.alpha;
    if (rim) for (const [left, top] of RIM) ctx.drawImage(rim, x + left, y + top);
    ctx.drawImage(icon, x, y);
  }
  ctx.globalAlpha = 1;
}

function lookOver(renderer: CanvasRenderer, background: string, side: number): IconLook {
  const { iconLooks, bufferCanvas } = renderer;
  return iconLooks.find(background) ?? iconLooks.learn(background, readLuminances(bufferCanvas, side));
}

/** Reads from a copy: a canvas that was once read itself is slow to draw into from then on. */
function readLuminances(buffer: HTMLCanvasElement, side: number): number[] {
  const { width, height } = buffer;
  const { context } = createSurface(width, height, { willReadFrequently: true });
  context.drawImage(buffer, 0, 0);
  return MENU_ICON_NAMES.map((_, index) => {
    const { x, y, w, h } = iconSlot(index, buffer, side);
    return meanLuminance(context.getImageData(x, y, w, h));
  });
}
