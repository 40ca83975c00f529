import { cachedByObject } from "../../../shared/object-cache";
import type { LayoutRect } from "../../../shared/rects";
import type { LoadedImage } from "../../images/assets";
import { drawPart } from "../../images/sprites";
import { createSurface, tintSurface } from "../../surfaces";
import type { BattleSprite } from "../combatants";
import { fitClipInSquare, type Square } from "../layout";
import { BATTLE_COLOURS } from "../text";

/** Returns a cache of one value per image and key, which is released with the image. */
function cachedByImage<Value>() {
  const variants = cachedByObject<LoadedImage, Map<string, Value>>();
  return (image: LoadedImage, key: string, compute: () => Value): Value => {
    const values = variants(image, () => new Map());
    const value = values.get(key) ?? compute();
    values.set(key, value);
    return value;
  };
}

const tints = cachedByImage<HTMLCanvasElement>();
const silhouettes = cachedByImage<HTMLCanvasElement>();
const glowColours = cachedByImage<string>();

/** The image in the colour's hue and saturation, with its own luminosity and coverage. */
export function tintImage(image: LoadedImage, colour: string): HTMLCanvasElement {
  return tints(image, colour, () => {
    const { canvas, context } = createSurface(image.width, image.height);
    context.drawImage(image, 0, 0);
    context.globalCompositeOperation = "color";
    context.fillStyle = colour;
    context.fillRect(0, 0, canvas.width, canvas.height);
    context.globalCompositeOperation = "destination-in";
    context.drawImage(image, 0, 0);
    return canvas;
  });
}

function copyClip(sheet: LoadedImage, clip: LayoutRect) {
  const surface = createSurface(clip.w, clip.h);
  drawPart(surface.context, sheet, clip, { ...clip, x: 0, y: 0 });
  return surface;
}

/** One colour per sheet, so that it stays the same from frame to frame. */
export function spriteGlowColor(sprite: BattleSprite | null): string {
  if (!sprite) return BATTLE_COLOURS.cyan;
  const { sheet, pose } = sprite;
  return glowColours(sheet, "", () =>
    glowColourOf(copyClip(sheet, pose.clip).context.getImageData(0, 0, pose.clip.w, pose.clip.h).data),
  );
}

/** The mean of the visible pixels, weighted by how colourful they are, at full brightness and more saturated. */
export function glowColourOf(rgba: Uint8ClampedArray): string {
  let sums = [0, 0, 0];
  for (let index = 0; index < rgba.length; index += 4) {
    const channels = [...rgba.subarray(index, index + 3)];
    const weight = rgba[index + 3] ? Math.max(...channels) - Math.min(...channels) : 0;
    sums = channels.map((value, channel) => (sums[channel] ?? 0) + value * weight);
  }
  const peak = Math.max(...sums);
  return peak > 0
    ? `rgb(${sums.map((sum) => Math.round(255 * (sum / peak) ** 4)).join(" ")})`
    : BATTLE_COLOURS.cyan;
}

/** Brightens a sprite that has just been drawn in the same square. */
export function drawGlowSilhouette(
  ctx: CanvasRenderingContext2D,
  sprite: BattleSprite,
  square: Square,
  alpha: number,
): void {
  const { clip, isMirrored } = sprite.pose;
  const shape = silhouettes(sprite.sheet, [clip.x, clip.y, clip.w, clip.h].join(":"), () => {
    const surface = copyClip(sprite.sheet, clip);
    tintSurface(surface, spriteGlowColor(sprite));
    return surface.canvas;
  });
  ctx.save();
  ctx.globalCompositeOperation = "lighter";
  ctx.globalAlpha = alpha;
  drawPart(ctx, shape, { ...clip, x: 0, y: 0 }, fitClipInSquare(clip, square), isMirrored);
  ctx.restore();
}
