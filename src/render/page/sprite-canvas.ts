/*
 * Finds canvases by selector, loads a sheet for each and draws one frame of it, fitted and
 * centred. The canvases are handled side by side, while the URLs of one canvas are tried in turn
 * until one decodes. Progress is kept in the canvas's own data attributes: "loading" and "painted"
 * keep later calls away, while "loadError" does not, so a failed canvas gets another attempt.
 */
import { detectSpriteFormat, spriteCellRect } from "../../core/sprites/sheet-formats";
import { toInteger } from "../../shared/numbers";
import type { LayoutRect } from "../../shared/rects";
import { decodeImage, type LoadedImage } from "../images/assets";

const LOAD_TIMEOUT_MS = 15_000;

export interface SpriteCanvasOptions {
  /** Selects the canvases to paint. */
  selector: string;
  /** Enlarges by a whole factor only, which keeps the pixels even. */
  isWholeScale?: boolean;
  decodeImage?: typeof decodeImage;
}

/**
 * Paints one sprite frame on each matching canvas, as given by `data-sprite-url`, `data-sprite-fallbacks`
 * (URLs separated by "|") and `data-sprite-frame-index`. Painted canvases are skipped; failed ones are
 * retried.
 */
export async function paintSpriteCanvases(root: ParentNode, options: SpriteCanvasOptions): Promise<void> {
  const canvases = [...root.querySelectorAll<HTMLCanvasElement>(options.selector)];
  await Promise.all(canvases.map((canvas) => paintSpriteCanvas(canvas, options)));
}

async function paintSpriteCanvas(canvas: HTMLCanvasElement, options: SpriteCanvasOptions): Promise<void> {
  const { dataset } = canvas;
  const { spriteUrl = "", spriteFallbacks = "" } = dataset;
  // The set keeps the order and drops repeats, and the filter drops empty entries: "/a" with the
  // fallbacks "|/a|/b" gives "/a", "/b".
  const urls = [...new Set([spriteUrl, ...spriteFallbacks.split("|")])].filter(Boolean);
  if (urls.length === 0 || dataset["painted"] || dataset["loading"]) return;
  // Set before the first await, so that an overlapping call sees it and does not load the sheet
  // again.
  dataset["loading"] = "1";
  const sheet = await loadFirstImage(urls, options.decodeImage ?? decodeImage);
  delete dataset["loading"];
  if (!sheet) {
    dataset["loadError"] = "1";
    delete dataset["spriteFallbackUsed"];
    return;
  }
  const context = canvas.getContext("2d");
  // Without a context the canvas is marked neither painted nor failed, so the next call tries
  // again.
  if (!context) return;
  const format = detectSpriteFormat(sheet.image);
  // A negative frame index is raised to 0.
  const clip = spriteCellRect(format, Math.max(0, toInteger(dataset["spriteFrameIndex"])), sheet.image);
  drawFitted(context, sheet.image, clip, options.isWholeScale);
  delete dataset["loadError"];
  Object.assign(dataset, {
    painted: "1",
    loadedUrl: sheet.url,
    spriteFormat: format,
    spriteClip: [clip.x, clip.y, clip.w, clip.h].join(),
    spriteFallbackUsed: sheet.url === urls[0] ? "0" : "1",
  });
}

async function loadFirstImage(
  urls: readonly string[],
  decode: typeof decodeImage,
): Promise<{ url: string; image: LoadedImage } | null> {
  for (const url of urls) {
    // Each URL gets a time limit of its own, and a failure or timeout becomes null, so that the
    // next one is tried.
    const image = await decode(url, AbortSignal.timeout(LOAD_TIMEOUT_MS)).catch(() => null);
    if (image) return { url, image };
  }
  return null;
}

/** Scales the clip to fit the canvas and centres it. */
function drawFitted(
  context: CanvasRenderingContext2D,
  image: LoadedImage,
  { x, y, w, h }: LayoutRect,
  isWholeScale = false,
): void {
  const { width, height } = context.canvas;
  const fit = Math.min(width / w, height / h);
  // A 16-pixel frame on a 58-pixel canvas fits 3.625 times; in whole steps that is 3, so 48
  // pixels. A scale below 1 stays as it is, since rounding down would give 0.
  const scale = isWholeScale && fit > 1 ? Math.floor(fit) : fit;
  // At least one pixel is kept, so a very thin clip does not vanish when it is shrunk.
  const [drawnWidth, drawnHeight] = [w, h].map((side) => Math.max(1, Math.floor(side * scale))) as [
    number,
    number,
  ];
  const left = Math.floor((width - drawnWidth) / 2);
  const top = Math.floor((height - drawnHeight) / 2);
  context.clearRect(0, 0, width, height);
  context.imageSmoothingEnabled = false;
  context.drawImage(image, x, y, w, h, left, top, drawnWidth, drawnHeight);
}
