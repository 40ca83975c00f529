/*
 * Draws the shared parts of the panels: backdrops, title bar, name plate, buttons and the fill of
 * selectable items. The functions keep no state; the caller passes in what is hovered, disabled or
 * selected on every draw. They paint straight over what is there, so a page draws its backdrop
 * first, then the header, then its controls.
 */
import type { RosterRecord } from "../data/rosters";
import type { CanvasRenderer } from "../render/canvas-renderer";
import { drawArrow, drawBox, fillPixelRoundedRect } from "../render/pixel-shapes";
import { drawCenteredFittedText, drawFittedText } from "../render/text/text-fitting";
import { THEME } from "../render/theme";
import { drawCloseButton, headerCloseBox } from "../render/widgets/close-button";
import { HEADER_HEIGHT } from "../render/widgets/menu-layouts";
import type { LayoutRect } from "../shared/rects";
import { drawImageCover, publicImage, rosterImage } from "./panel-images";

const HOVERED = "#dff7ff";
const PLAIN_BACKGROUND = "#f7f8f9";
const NO_ROSTER_BACKGROUND = "assets/common/SystemBackground.png";
const DEFAULT_BACKGROUND = "assets/DefaultBanner.png";

export function drawPlainBackground({ ctx }: CanvasRenderer): void {
  const { width, height } = ctx.canvas;
  ctx.fillStyle = PLAIN_BACKGROUND;
  ctx.fillRect(0, 0, width, height);
}

/** Draws a roster's day background, lightened to keep text readable. */
export function drawRosterBackdrop(renderer: CanvasRenderer, roster: RosterRecord | null): void {
  const { ctx } = renderer;
  const { width, height } = ctx.canvas;
  // The `||` also passes over an empty day background, so the banner gets its turn.
  const scene = roster?.settings?.backgrounds?.day || roster?.banner;
  // There are three cases: the roster's own scene, the default banner for a roster without one,
  // and the system background when there is no roster. An image that is not available leaves the
  // plain background.
  const image =
    roster && scene
      ? rosterImage(renderer, roster, scene)
      : publicImage(renderer, roster ? DEFAULT_BACKGROUND : NO_ROSTER_BACKGROUND);
  if (image) drawImageCover(ctx, image, { x: 0, y: 0, w: width, h: height });
  else drawPlainBackground(renderer);
  ctx.fillStyle = "rgba(255, 255, 255, 0.18)";
  // The wash starts below the header, which `drawPanelHeader` fills with an opaque colour of its
  // own.
  ctx.fillRect(0, HEADER_HEIGHT, width, height - HEADER_HEIGHT);
}

/** Draws the title bar, with a close button unless `close` is "hidden". */
export function drawPanelHeader(
  renderer: CanvasRenderer,
  title: string,
  close: "hidden" | "plain" | "hovered",
): void {
  const { ctx } = renderer;
  const { width } = ctx.canvas;
  ctx.fillStyle = "#eef0f2";
  ctx.fillRect(0, 0, width, HEADER_HEIGHT);
  ctx.fillStyle = "#ffffff";
  ctx.fillRect(0, 0, width, 1);
  ctx.fillStyle = THEME.border;
  ctx.fillRect(0, HEADER_HEIGHT - 1, width, 1);
  // The text starts 4 pixels in. Without a close button it may run to 4 pixels from the right
  // edge, and with one it stops 14 pixels short to leave room.
  drawFittedText(renderer, title.toUpperCase(), 4, 4, width - (close === "hidden" ? 8 : 18));
  if (close !== "hidden") drawCloseButton(renderer, headerCloseBox(width), close === "hovered");
}

const PLATE_FILL = "rgba(255, 255, 255, 0.74)";

/** Draws a name on a translucent plate, readable over any background. */
export function drawNamePlate(renderer: CanvasRenderer, { x, y, w, h }: LayoutRect, name: string): void {
  fillPixelRoundedRect(renderer.ctx, x, y, w, h, 1, PLATE_FILL);
  drawCenteredFittedText(renderer, name, x + 2, y + 3, w - 4);
}

export interface ControlState {
  hovered?: boolean;
  disabled?: boolean;
}

export function drawPanelButton(
  renderer: CanvasRenderer,
  { x, y, w, h }: LayoutRect,
  label: string,
  { hovered = false, disabled = false }: ControlState = {},
): void {
  const { ctx, font } = renderer;
  // Disabled outranks hovered here and in the border, so a disabled button does not light up under
  // the pointer.
  const fill = disabled ? "#eef0f2" : hovered ? HOVERED : "#f6f7f8";
  drawBox(ctx, { x, y, w, h }, 1, fill, disabled ? "#d4d8dd" : hovered ? THEME.accent : THEME.border);
  // Centres the label, with an odd spare pixel going above it. A button 12 high with a font 5 high
  // gives floor(8 / 2) = 4 pixels above and 3 below.
  const top = y + Math.floor((h - font.height + 1) / 2);
  drawCenteredFittedText(renderer, label, x + 2, top, w - 4, disabled ? THEME.textDim : THEME.text);
}

/** Draws a paging arrow: -1 points left, 1 right. */
export function drawArrowButton(
  { ctx }: CanvasRenderer,
  box: LayoutRect,
  direction: -1 | 1,
  hovered = false,
): void {
  drawBox(ctx, box, 1, hovered ? HOVERED : PLATE_FILL, hovered ? THEME.accent : THEME.border);
  drawArrow(ctx, box, direction, hovered ? THEME.accent : THEME.text);
}

/** Returns the fill of a selectable row or card. */
export function choiceFill(hovered: boolean, selected: boolean, plain: string): string {
  if (hovered) return HOVERED;
  return selected ? "#eef6fb" : plain;
}
