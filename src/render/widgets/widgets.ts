/*
 * Draws small interface parts directly on the renderer's canvas context. Each function takes its
 * place and state as arguments and keeps nothing between calls, so the caller passes the current
 * state with every redraw. Later fills cover earlier ones, which makes the order of calls inside a
 * function matter: background first, then border or track, then marks and text. Colours come
 * mostly from the shared theme.
 */
import { clamp } from "../../shared/numbers";
import type { LayoutRect } from "../../shared/rects";
import type { CanvasRenderer } from "../canvas-renderer";
import type { Picture } from "../pictures/assets";
import { drawPoseTint } from "../pictures/creature-sprites";
import { toPixelFontText, truncateToWidth } from "../text/text-fitting";
import { drawTriangle, fillPixelRoundedRect, strokePixelRoundedRect } from "./pixel-shapes";
import { THEME } from "./theme";

const CLOSE_SIZE = 8;
const HEART_COUNT = 4;

/** A cross in a box of 8 × 8 pixels; red under the pointer. */
export function drawCloseButton({ ctx }: CanvasRenderer, { x, y, w, h }: LayoutRect, hovered = false): void {
  fillPixelRoundedRect(ctx, x, y, w, h, 1, hovered ? THEME.danger : "#e4e7ea");
  ctx.fillStyle = hovered ? "#ffffff" : THEME.textDim;
  // Both strokes run from step 2 to 5, which leaves a margin of two pixels. At step 2 the pixels
  // lie at x + 2 and x + 5, at step 5 they have swapped sides.
  for (let step = 2; step < CLOSE_SIZE - 2; step += 1) {
    ctx.fillRect(x + step, y + step, 1, 1);
    ctx.fillRect(x + CLOSE_SIZE - 1 - step, y + step, 1, 1);
  }
}

/** The double arrow in the lower right corner that invites to go on; `bob` moves it down by a pixel. */
export function drawMoreIndicator({ ctx }: CanvasRenderer, { bob = 0 } = {}): void {
  // Placed from the canvas size, not from a rectangle: the 8 × 8 backing ends 4 pixels from the
  // right edge and 3 from the bottom, or 2 when bobbing.
  const x = ctx.canvas.width - 10;
  const y = ctx.canvas.height - 9 + (bob ? 1 : 0);
  fillPixelRoundedRect(ctx, x - 2, y - 2, 8, 8, 1, THEME.bg);
  drawTriangle(ctx, x, y + 2, 3, "right", THEME.accent);
  drawTriangle(ctx, x + 4, y + 2, 3, "right", "#a5d8f5");
}

/**
 * Either `hovered` or `focused` colours the border, but only `focused` colours the lens.
 */
export interface SearchBoxOptions {
  query?: string;
  hovered?: boolean;
  focused?: boolean;
}

/** Shows what is typed, its end in sight, or an invitation to search. */
export function drawSearchBox(
  renderer: CanvasRenderer,
  rect: LayoutRect,
  options: SearchBoxOptions = {},
): void {
  const { ctx, font } = renderer;
  const { hovered = false, focused = false } = options;
  fillPixelRoundedRect(ctx, rect.x, rect.y, rect.w, rect.h, 1, "#ffffff");
  const border = hovered || focused ? THEME.accent : THEME.border;
  strokePixelRoundedRect(ctx, rect.x, rect.y, rect.w, rect.h, 1, border);

  // Centres the lens in the height, at least one pixel down so that it stays off the top border in
  // a low box: a height of 13 gives an offset of 3.
  const lens = { x: rect.x + 4, y: rect.y + Math.max(1, Math.floor((rect.h - 7) / 2)) };
  ctx.fillStyle = focused ? THEME.accent : THEME.textDim;
  ctx.fillRect(lens.x, lens.y, 4, 4);
  ctx.fillRect(lens.x + 4, lens.y + 4, 2, 2);
  // Hollows out the square just drawn into a ring one pixel wide, so it has to come after that
  // fill.
  ctx.fillStyle = "#ffffff";
  ctx.fillRect(lens.x + 1, lens.y + 1, 2, 2);

  const x = rect.x + 13;
  const y = rect.y + Math.max(1, Math.round((rect.h - font.height) / 2));
  // Text starts 13 pixels in and stops 3 short of the right edge: a box 60 wide leaves 44. Boxes
  // narrower than 16 give 0 instead of a negative width.
  const width = Math.max(0, rect.x + rect.w - x - 3);
  const query = toPixelFontText(options.query);
  // Typed text keeps its tail, so the newest characters stay visible; the invitation keeps its
  // start.
  const shown = truncateToWidth(font, query || "SEARCH", width, { keepTail: query !== "" });
  font.drawText(ctx, shown, x, y, query ? THEME.text : THEME.textDim);
}

/**
 * `scrollY` and `maxScroll` place the thumb, while `viewportHeight` and `totalHeight` set its
 * length.
 */
export interface ScrollbarOptions {
  x: number;
  y: number;
  height: number;
  scrollY: number;
  maxScroll: number;
  viewportHeight: number;
  totalHeight: number;
}

const SCROLLBAR_WIDTH = 3;
const SCROLLBAR_ARROW = 4;
const RESTING_ARROW = "rgba(112, 125, 138, 0.35)";

/** Shows how far a list is scrolled; nothing when all of it is in sight. */
export function drawScrollbar({ ctx }: CanvasRenderer, options: ScrollbarOptions): void {
  const { maxScroll, viewportHeight, totalHeight } = options;
  // Also protects the division by `maxScroll` below.
  if (maxScroll <= 0) return;
  const [x, y] = [Math.floor(options.x), Math.floor(options.y)];
  // With 12 as the minimum, 4 pixels of track remain between the arrows. The thumb is at least 5
  // long, hence the `Math.max(0, …)` on its travel.
  const height = Math.max(12, Math.floor(options.height));
  const top = y + SCROLLBAR_ARROW;
  const length = height - 2 * SCROLLBAR_ARROW;
  const position = clamp(options.scrollY, 0, maxScroll);
  // Example: height 60 gives a track of 52. With 100 of 400 in sight the thumb is 13 long, and
  // scrolled 150 of 300 it starts floor(39 × 150 / 300) = 19 below the top of the track.
  const thumb = Math.max(5, Math.floor(length * clamp(viewportHeight / Math.max(1, totalHeight), 0.1, 1)));
  const thumbTop = top + Math.floor((Math.max(0, length - thumb) * position) / maxScroll);

  ctx.fillStyle = "rgba(35, 38, 41, 0.18)";
  ctx.fillRect(x + 1, top, 1, length);
  ctx.fillStyle = THEME.accent;
  ctx.fillRect(x, thumbTop, SCROLLBAR_WIDTH, thumb);
  ctx.fillStyle = "rgba(255, 255, 255, 0.64)";
  ctx.fillRect(x + 1, thumbTop + 1, 1, 1);
  // An arrow is lit only while there is something left to scroll to in its direction.
  drawTriangle(ctx, x + 1, y + 2, 2, "up", position > 0 ? THEME.accent : RESTING_ARROW);
  drawTriangle(ctx, x + 1, y + height - 3, 2, "down", position < maxScroll ? THEME.accent : RESTING_ARROW);
}

/** A thin bar that tells which part of a list is in sight; both figures are parts of the list: 0 to 1. */
export function drawListPosition(
  { ctx }: CanvasRenderer,
  { x, y, h }: Pick<LayoutRect, "x" | "y" | "h">,
  { inSight, position }: { inSight: number; position: number },
  track: string = THEME.border,
): void {
  // `position` is a share of the free travel, not of the track, so 1 puts the thumb's end at the
  // bottom. With h 40, a quarter in sight and position 0.5, the thumb is 10 long and starts at 15.
  // Neither figure is clamped here.
  const thumb = Math.max(6, Math.floor(h * inSight));
  ctx.fillStyle = track;
  ctx.fillRect(x, y, 2, h);
  ctx.fillStyle = THEME.accent;
  ctx.fillRect(x, y + Math.round((h - thumb) * position), 2, thumb);
}

/** Four hearts; a part of one fills it from below. */
export function drawHearts(renderer: CanvasRenderer, value: number, x: number, y: number, size = 8): void {
  const { ctx } = renderer;
  const full = renderer.picture("assets/Counter/full.png");
  const empty = renderer.picture("assets/Counter/empty.png");
  const hearts = clamp(value, 0, HEART_COUNT);
  for (let index = 0; index < HEART_COUNT; index += 1) {
    const left = Math.floor(x + index * (size + 1));
    const top = Math.floor(y);
    // The share of this heart that is filled: a value of 2.5 gives 1, 1, 0.5 and 0.
    const filled = clamp(hearts - index, 0, 1);
    if (full && empty) {
      ctx.drawImage(filled === 1 ? full : empty, left, top, size, size);
      if (filled === 0 || filled === 1) continue;
      // A started heart shows at least one row. At size 8, half a heart copies the lower half of
      // the full picture over the bottom 4 rows of the empty one.
      const rows = Math.max(1, Math.round(size * filled));
      const from = full.height * (1 - rows / size);
      ctx.drawImage(full, 0, from, full.width, full.height - from, left, top + size - rows, size, rows);
    } else {
      strokePixelRoundedRect(ctx, left, top, size, size, 0, THEME.border);
      // `filled &&` keeps an empty heart at 0 rows; otherwise the minimum of 1 would mark it as
      // started.
      const rows = filled && Math.max(1, Math.round((size - 2) * filled));
      ctx.fillStyle = THEME.danger;
      ctx.fillRect(left + 1, top + size - 1 - rows, size - 2, rows);
    }
  }
}

/** Draws a part of a picture as a black shape: what the player has not met yet. */
export function drawSilhouette(
  renderer: CanvasRenderer,
  picture: Picture,
  clip: LayoutRect,
  box: LayoutRect,
): void {
  drawPoseTint(renderer, picture, { clip, isMirrored: false }, box, "#000000");
}
