import { clamp } from "../../shared/numbers";
import { fnv1a } from "../../shared/random";
import type { LayoutRect } from "../../shared/rects";
import type { CanvasRenderer } from "../canvas-renderer";
import { clipped } from "../text/text-fitting";

const CYCLE_MS = 11_000;
/** How far the view sways, as a part of what lies outside it. */
const SWAY = { x: 0.12, y: 0.1 };

/** A point of a picture; both are parts of its size. */
export interface PictureFocus {
  x: number;
  y: number;
}

const MIDDLE: PictureFocus = { x: 0.5, y: 0.5 };

export interface PannedPicture {
  path: string | null | undefined;
  /** Which part to keep in sight. */
  focus?: PictureFocus;
  /** Pictures of different names sway out of step. */
  seed: string;
  /** Not open to the creature yet. */
  isLocked?: boolean;
}

/** Fills a box with a picture whose view sways gently over what is larger than the box. */
export function drawPannedPicture(
  renderer: CanvasRenderer,
  box: LayoutRect,
  { path, focus, seed, isLocked = false }: PannedPicture,
): void {
  const { ctx } = renderer;
  ctx.fillStyle = "#24313b";
  ctx.fillRect(box.x, box.y, box.w, box.h);
  const picture = path ? renderer.picture(`assets/${path}`) : null;
  if (!picture) return;
  const { x, y, w, h } = panPicture(picture, box, { focus, seed, now: renderer.now() });
  clipped(ctx, box, () => {
    ctx.globalAlpha = isLocked ? 0.46 : 0.86;
    ctx.drawImage(picture, x, y, w, h);
    ctx.globalAlpha = 1;
    ctx.fillStyle = "rgba(8, 17, 24, 0.08)";
    ctx.fillRect(box.x, box.y, box.w, box.h);
  });
}

/** Where a picture lies that covers the box at this moment. */
export function panPicture(
  { width, height }: { width: number; height: number },
  box: LayoutRect,
  { focus = MIDDLE, seed, now }: { focus?: PictureFocus | undefined; seed: string; now: number },
): LayoutRect {
  const scale = Math.max(1, box.w / width, box.h / height);
  const [w, h] = [width * scale, height * scale];
  const [roomX, roomY] = [w - box.w, h - box.h];
  const phase = (fnv1a(seed) / 0xffffffff) * 2 * Math.PI;
  const angle = (now / CYCLE_MS) * 2 * Math.PI;
  const shiftX = roomX * (focus.x + SWAY.x * Math.sin(angle + phase));
  const shiftY = roomY * (focus.y + SWAY.y * Math.cos(0.83 * angle + phase));
  // Whole pixels, or the picture would blur and its edges flicker.
  return {
    x: box.x - Math.round(clamp(shiftX, 0, roomX)),
    y: box.y - Math.round(clamp(shiftY, 0, roomY)),
    w,
    h,
  };
}
