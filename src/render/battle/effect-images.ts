import type { ScreenSide } from "../../data/battle";
import type { LayoutRect } from "../../shared/rects";
import type { CanvasRenderer } from "../canvas-renderer";
import type { LoadedImage } from "../images/assets";
import { drawPart } from "../images/sprites";

const frames = (id: number, count: number, variant = 0) =>
  Array.from({ length: count }, (_, frame) => `assets/common/battle/gruvo/${id}_${frame}_${variant}.png`);

export const CLASH_FRAMES = frames(72, 3);
export const STRUGGLE_FRAMES = frames(69, 4);
export const GUARD_FRAMES = frames(73, 3);
/** The speed lines behind an intro or a cut-in. */
const STREAK_FRAMES: Record<ScreenSide, string[]> = {
  PLAYER: frames(70, 3, 0),
  OPPONENT: frames(70, 3, 1),
};

export const EFFECT_IMAGES = [
  ...STREAK_FRAMES.PLAYER,
  ...STREAK_FRAMES.OPPONENT,
  ...CLASH_FRAMES,
  ...STRUGGLE_FRAMES,
  ...GUARD_FRAMES,
];

/** Draws an image unscaled, centred in a box and cropped to it. */
export function drawCenteredCrop(renderer: CanvasRenderer, path: string | undefined, box: LayoutRect): void {
  const image = path ? renderer.image(path) : null;
  if (image) drawNativeImage(renderer.ctx, image, box);
}

/** Like `drawCenteredCrop`, for an image at hand. */
export function drawNativeImage(
  ctx: CanvasRenderingContext2D,
  image: LoadedImage | HTMLCanvasElement,
  box: LayoutRect,
  isMirrored = false,
): void {
  const [w, h] = [Math.min(image.width, box.w), Math.min(image.height, box.h)];
  const [sourceX, sourceY] = [Math.floor((image.width - w) / 2), Math.floor((image.height - h) / 2)];
  const [x, y] = [Math.floor(box.x + (box.w - w) / 2), Math.floor(box.y + (box.h - h) / 2)];
  drawPart(ctx, image, { x: sourceX, y: sourceY, w, h }, { x, y, w, h }, isMirrored);
}

/** Fills a band with a side's speed lines, over a colour that shows while they load. */
export function drawStreaks(
  renderer: CanvasRenderer,
  band: LayoutRect,
  { side, frame, colour }: { side: ScreenSide; frame: number; colour: string },
): void {
  renderer.ctx.fillStyle = colour;
  renderer.ctx.fillRect(band.x, band.y, band.w, band.h);
  const streaks = STREAK_FRAMES[side];
  drawCenteredCrop(renderer, streaks[frame % streaks.length], band);
}
