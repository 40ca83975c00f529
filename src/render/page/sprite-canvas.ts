import { detectSpriteFormat, spriteCellRect } from "../../core/sprites/sheet-formats";
import { wholePart } from "../../shared/numbers";
import type { LayoutRect } from "../../shared/rects";
import { decodePicture, type Picture } from "../pictures/assets";

const LOAD_LIMIT_MS = 15_000;

export interface SpriteCanvasOptions {
  /** Which canvases below the root show creatures. */
  selector: string;
  decodePicture?: typeof decodePicture;
}

/**
 * Draws one frame of a creature's sheet on every canvas whose markup names one: `data-sprite-url`, more addresses in
 * `data-sprite-fallbacks` parted by "|", and `data-sprite-frame-index`. What has been drawn stays; what could not be had
 * is tried again.
 */
export async function paintSpriteCanvases(root: ParentNode, options: SpriteCanvasOptions): Promise<void> {
  const decode = options.decodePicture ?? decodePicture;
  const canvases = [...root.querySelectorAll<HTMLCanvasElement>(options.selector)];
  await Promise.all(canvases.map((canvas) => paintSpriteCanvas(canvas, decode)));
}

async function paintSpriteCanvas(canvas: HTMLCanvasElement, decode: typeof decodePicture): Promise<void> {
  const { dataset } = canvas;
  const { spriteUrl = "", spriteFallbacks = "" } = dataset;
  const urls = [...new Set([spriteUrl, ...spriteFallbacks.split("|")])].filter(Boolean);
  if (urls.length === 0 || dataset["painted"] || dataset["loading"]) return;
  dataset["loading"] = "1";
  const sheet = await firstPicture(urls, decode);
  delete dataset["loading"];
  if (!sheet) {
    dataset["loadError"] = "1";
    delete dataset["spriteFallbackUsed"];
    return;
  }
  const context = canvas.getContext("2d");
  if (!context) return;
  const format = detectSpriteFormat(sheet.picture);
  const clip = spriteCellRect(format, Math.max(0, wholePart(dataset["spriteFrameIndex"])), sheet.picture);
  drawFitted(context, sheet.picture, clip);
  delete dataset["loadError"];
  Object.assign(dataset, {
    painted: "1",
    loadedUrl: sheet.url,
    spriteFormat: format,
    spriteClip: [clip.x, clip.y, clip.w, clip.h].join(),
    spriteFallbackUsed: sheet.url === urls[0] ? "0" : "1",
  });
}

async function firstPicture(
  urls: readonly string[],
  decode: typeof decodePicture,
): Promise<{ url: string; picture: Picture } | null> {
  for (const url of urls) {
    const picture = await decode(url, AbortSignal.timeout(LOAD_LIMIT_MS)).catch(() => null);
    if (picture) return { url, picture };
  }
  return null;
}

/** As large as the canvas allows, in its middle. */
function drawFitted(context: CanvasRenderingContext2D, picture: Picture, { x, y, w, h }: LayoutRect): void {
  const { width, height } = context.canvas;
  const scale = Math.min(width / w, height / h);
  const [drawnWidth, drawnHeight] = [w, h].map((side) => Math.max(1, Math.floor(side * scale))) as [
    number,
    number,
  ];
  const left = Math.floor((width - drawnWidth) / 2);
  const top = Math.floor((height - drawnHeight) / 2);
  context.clearRect(0, 0, width, height);
  context.imageSmoothingEnabled = false;
  context.drawImage(picture, x, y, w, h, left, top, drawnWidth, drawnHeight);
}
