import type { CanvasRenderer } from "../canvas-renderer";
import { createSurface } from "../surfaces";
import type { BitmapFont } from "../text/fonts";
import { clipped, toPixelFontText } from "../text/text-fitting";

export const BATTLE_COLOURS = {
  outline: "#05080c",
  white: "#ffffff",
  gold: "#ffd34f",
  cyan: "#65e3ff",
  /** Behind intros. */
  night: "#02070b",
} as const;

const MARQUEE_GAP = 8;
const MARQUEE_MS_PER_PIXEL = 90;
const LINE_HEIGHT = 10;
/** Changing numbers add entries without end, so the cache starts over at this size. */
const MAX_CACHED_TEXTS = 200;

/** Outlining draws every letter nine times, so each text is drawn once and then copied. */
const outlinedTexts = new Map<string, HTMLCanvasElement>();

function outlinedImage(font: BitmapFont, text: string, colour: string): HTMLCanvasElement {
  const width = font.getTextWidth(text);
  // The width changes when a font arrives late.
  const key = `${colour}|${width}|${text}`;
  const cached = outlinedTexts.get(key);
  if (cached) return cached;
  const { canvas, context } = createSurface(width + 2, LINE_HEIGHT);
  for (let place = 0; place < 9; place += 1) {
    font.drawText(context, text, place % 3, Math.floor(place / 3), BATTLE_COLOURS.outline);
  }
  font.drawText(context, text, 1, 1, colour);
  if (outlinedTexts.size >= MAX_CACHED_TEXTS) outlinedTexts.clear();
  outlinedTexts.set(key, canvas);
  return canvas;
}

/** Until the battle font has loaded, text uses the proportional one. */
export function getBattleFont({ battleFont, font }: CanvasRenderer): BitmapFont {
  return battleFont.loaded ? battleFont : font;
}

/** `text` must be pixel-font text. */
export function drawOutlinedText(
  renderer: CanvasRenderer,
  text: string,
  x: number,
  y: number,
  colour: string = BATTLE_COLOURS.white,
): void {
  if (!text) return;
  const image = outlinedImage(getBattleFont(renderer), text, colour);
  renderer.ctx.drawImage(image, Math.floor(x) - 1, Math.floor(y) - 1);
}

export interface MarqueeLine {
  x: number;
  width: number;
  /** Right-aligned text scrolls to the right. */
  align?: "left" | "center" | "right";
  elapsedMs: number;
  forceScroll?: boolean;
}

/** Returns the x of the text if it fits, or of its two scrolling copies. */
export function marqueePositions(textWidth: number, line: MarqueeLine): number[] {
  const { x, width, align = "left", elapsedMs, forceScroll = false } = line;
  const room = width - textWidth;
  if (room >= 0 && !forceScroll) return [x + { left: 0, center: Math.floor(room / 2), right: room }[align]];
  const cycle = textWidth + MARQUEE_GAP;
  const shift = Math.floor(elapsedMs / MARQUEE_MS_PER_PIXEL) % cycle;
  return align === "right" ? [x + room + shift, x + room + shift - cycle] : [x - shift, x - shift + cycle];
}

export function drawMarqueeText(
  renderer: CanvasRenderer,
  label: string,
  line: MarqueeLine & { y: number; colour?: string },
): void {
  const { x, y, width, colour } = line;
  const text = toPixelFontText(label);
  const positions = marqueePositions(getBattleFont(renderer).getTextWidth(text), line);
  const draw = () => {
    for (const left of positions) drawOutlinedText(renderer, text, left, y, colour);
  };
  if (positions.length === 1) draw();
  else clipped(renderer.ctx, { x, y: y - 1, w: width, h: LINE_HEIGHT }, draw);
}
