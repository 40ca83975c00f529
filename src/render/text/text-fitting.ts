import type { LayoutRect } from "../../shared/rects";
import type { CanvasRenderer } from "../canvas-renderer";
import { THEME } from "../theme";
import type { BitmapFont } from "./fonts";

const MARQUEE_GAP = 24;
const MARQUEE_PIXELS_PER_SECOND = 15;
const TITLE_PAUSE_MS = 1300;
const TITLE_PIXELS_PER_SECOND = 8;
const MIN_TITLE_TRAVEL_MS = 1000;
const UNPRINTABLE = /[^\x20-\x7e]/g;

/** Draws text, scrolling it in a loop if it is wider than `width`. */
export function drawFittedText(
  renderer: CanvasRenderer,
  text: string,
  x: number,
  y: number,
  width: number,
  colour: string = THEME.text,
): void {
  const { ctx, font } = renderer;
  const textWidth = font.getTextWidth(text);
  if (textWidth <= width) {
    font.drawText(ctx, text, x, y, colour);
    return;
  }
  const period = textWidth + MARQUEE_GAP;
  const offset = ((renderer.now() / 1000) * MARQUEE_PIXELS_PER_SECOND) % period;
  clipped(ctx, { x, y, w: width, h: font.height + 2 }, () => {
    font.drawText(ctx, text, Math.floor(x - offset), y, colour);
    if (offset > period - width) font.drawText(ctx, text, Math.floor(x + period - offset), y, colour);
  });
}

/** Draws text, sliding it back and forth if it is wider than `width`. */
export function drawPingPongText(
  renderer: CanvasRenderer,
  text: string,
  x: number,
  y: number,
  width: number,
  colour: string = THEME.text,
): void {
  const { ctx, font } = renderer;
  const overflow = font.getTextWidth(text) - width;
  if (overflow <= 0) {
    font.drawText(ctx, text, x, y, colour);
    return;
  }
  const shift = pingPongShift(overflow, renderer.now());
  clipped(ctx, { x, y, w: width, h: font.height + 2 }, () => {
    font.drawText(ctx, text, Math.floor(x - shift), y, colour);
  });
}

/** Returns the offset of text that is `overflow` pixels too wide. It pauses at both ends. */
export function pingPongShift(overflow: number, nowMs: number): number {
  const travel = Math.max(MIN_TITLE_TRAVEL_MS, (overflow / TITLE_PIXELS_PER_SECOND) * 1000);
  const half = TITLE_PAUSE_MS + travel;
  const moment = nowMs % (2 * half);
  const progress = Math.max(0, (moment % half) - TITLE_PAUSE_MS) / travel;
  return overflow * (moment < half ? progress : 1 - progress);
}

/** Centres text within `width`, or scrolls it if it is too wide. */
export function drawCenteredFittedText(
  renderer: CanvasRenderer,
  text: string,
  x: number,
  y: number,
  width: number,
  colour: string = THEME.text,
): void {
  const room = Math.max(0, Math.floor((width - renderer.font.getTextWidth(text)) / 2));
  drawFittedText(renderer, text, x + room, y, width, colour);
}

/** Centres text by its visible pixels, for button labels. */
export function drawInkCenteredText(
  renderer: CanvasRenderer,
  text: string,
  x: number,
  y: number,
  w: number,
  h: number,
  colour: string = THEME.text,
): void {
  const { ctx, font } = renderer;
  const innerWidth = Math.max(1, w - 2);
  if (font.getTextWidth(text) > innerWidth) {
    const top = y + Math.floor((h - font.height) / 2);
    drawFittedText(renderer, text, Math.floor(x + 1), top, innerWidth, colour);
    return;
  }
  const ink = textInkBounds(font, text);
  const left = x + Math.floor((w - ink.w) / 2) - ink.x;
  const top = y + Math.floor((h - ink.h) / 2) - ink.y;
  font.drawText(ctx, text, left, top, colour);
}

/** Returns the bounds of the visible pixels, relative to the text's origin. */
function textInkBounds(font: BitmapFont, text: string): LayoutRect {
  let advance = 0;
  let [left, top, right, bottom] = [Number.POSITIVE_INFINITY, Number.POSITIVE_INFINITY, 0, 0];
  for (const character of text) {
    const glyph = font.glyph(character);
    if (glyph?.ink) {
      const { x, y, w, h } = glyph.ink;
      left = Math.min(left, advance + x);
      top = Math.min(top, y);
      right = Math.max(right, advance + x + w);
      bottom = Math.max(bottom, y + h);
    }
    advance += glyph?.advance ?? 0;
  }
  if (right === 0) return { x: 0, y: 0, w: Math.max(1, advance), h: Math.max(1, font.height) };
  return { x: left, y: top, w: right - left, h: bottom - top };
}

/** Drops characters from the end until the text fits, or from the start with `keepTail`. */
export function truncateToWidth(
  font: Pick<BitmapFont, "getTextWidth">,
  text: string,
  width: number,
  { keepTail = false } = {},
): string {
  const letters = [...text];
  while (letters.length > 0 && (width <= 0 || font.getTextWidth(letters.join("")) > width)) {
    if (keepTail) letters.shift();
    else letters.pop();
  }
  return letters.join("");
}

/** Truncates text that does not fit and appends a dot. */
export function truncateWithDot(font: Pick<BitmapFont, "getTextWidth">, text: string, width: number): string {
  if (font.getTextWidth(text) <= width) return text;
  return `${truncateToWidth(font, text, width - font.getTextWidth("."))}.`;
}

/** Converts text for the pixel font: upper-case printable ASCII, without accents. */
export function toPixelFontText(value: string | null | undefined): string {
  return (value ?? "").normalize("NFKD").replace(UNPRINTABLE, "").toUpperCase();
}

/** Converts a name for the pixel font. Returns `fallback` if no letter or digit is left. */
export function pixelFontName(name: string | undefined, fallback: string): string {
  const text = toPixelFontText(name).trim();
  return /[A-Z0-9]/.test(text) ? text : fallback;
}

/** Runs `draw` clipped to a box. */
export function clipped(
  context: CanvasRenderingContext2D,
  { x, y, w, h }: LayoutRect,
  draw: () => void,
): void {
  context.save();
  context.beginPath();
  context.rect(x, y, w, h);
  context.clip();
  draw();
  context.restore();
}
