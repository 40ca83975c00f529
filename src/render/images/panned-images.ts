import { clamp } from "../../shared/numbers";
import { fnv1a } from "../../shared/random";
import type { LayoutRect } from "../../shared/rects";
import type { CanvasRenderer } from "../canvas-renderer";
import { clipped } from "../text/text-fitting";

const CYCLE_MS = 11_000;
/** Pan amplitude, as a fraction of the overflow. */
const SWAY = { x: 0.12, y: 0.1 };

/** A point in an image, as fractions of its size. */
export interface ImageFocus {
  x: number;
  y: number;
}

const MIDDLE: ImageFocus = { x: 0.5, y: 0.5 };

export interface PannedImage {
  path: string | null | undefined;
  /** The point to keep in view. */
  focus?: ImageFocus;
  /** Sets the phase, so that different images pan out of step. */
  seed: string;
  /** Dims the image. */
  isLocked?: boolean;
}

/** Fills a box with an image, panning slowly across any overflow. */
export function drawPannedBackground(
  renderer: CanvasRenderer,
  box: LayoutRect,
  { path, focus, seed, isLocked = false }: PannedImage,
): void {
  const { ctx } = renderer;
  ctx.fillStyle = "#24313b";
  ctx.fillRect(box.x, box.y, box.w, box.h);
  const image = path ? renderer.image(`assets/${path}`) : null;
  if (!image) return;
  const { x, y, w, h } = panBackgroundRect(image, box, { focus, seed, now: renderer.now() });
  clipped(ctx, box, () => {
    ctx.globalAlpha = isLocked ? 0.46 : 0.86;
    ctx.drawImage(image, x, y, w, h);
    ctx.globalAlpha = 1;
    ctx.fillStyle = "rgba(8, 17, 24, 0.08)";
    ctx.fillRect(box.x, box.y, box.w, box.h);
  });
}

/** Returns where to draw the image at `now` so that it covers the box. */
export function panBackgroundRect(
  { width, height }: { width: number; height: number },
  box: LayoutRect,
  { focus = MIDDLE, seed, now }: { focus?: ImageFocus | undefined; seed: string; now: number },
): LayoutRect {
  const scale = Math.max(1, box.w / width, box.h / height);
  const [w, h] = [width * scale, height * scale];
  const [roomX, roomY] = [w - box.w, h - box.h];
  const phase = (fnv1a(seed) / 0xffffffff) * 2 * Math.PI;
  const angle = (now / CYCLE_MS) * 2 * Math.PI;
  const shiftX = roomX * (focus.x + SWAY.x * Math.sin(angle + phase));
  const shiftY = roomY * (focus.y + SWAY.y * Math.cos(0.83 * angle + phase));
  // Round to whole pixels to avoid blur and flickering edges.
  return {
    x: box.x - Math.round(clamp(shiftX, 0, roomX)),
    y: box.y - Math.round(clamp(shiftY, 0, roomY)),
    w,
    h,
  };
}
