/*
 * Composes avatar frames from recoloured sprite-sheet layers and paints them onto canvases. A pose
 * becomes a sheet cell, the appearance becomes a list of layers, and each layer's cell is cut out,
 * recoloured and stacked on one square surface. Finished frames are cached per catalogue, keyed by
 * appearance and cell, and the requested size is applied only when a frame is copied to its
 * canvas. Full avatars and badges share this path and differ in cell, target size and visible
 * height.
 */
import { type AvatarLayer, appearanceKey, tamerAvatarLayers } from "../../core/avatar/appearance";
import { tamerAvatarCatalogSnapshot } from "../../core/avatar/catalog";
import type { TamerAvatarCatalog } from "../../data/avatar";
import type { Logger } from "../../shared/logger";
import { cachedByObject } from "../../shared/object-cache";
import type { LoadedImage } from "../images/assets";
import { cachedImageLoader, type ImageLoader } from "../images/image-loader";
import { contextOf, createSurface, resizeCanvas } from "../surfaces";
import { recolorTamerLayer } from "./recolor";

const CELL_MS = 250;
const MAX_CACHED_FRAMES = 180;
const MIN_SIZE = 16;
const DEFAULT_SIZE = 32;
/**
 * Matches the visible part of a square frame: a width of 32 times 11/16 gives 22, so the badge is
 * not distorted.
 */
const BADGE = { width: 32, height: 22 };
/** The part of a frame's height that the badge shows. */
const HEAD_FRACTION = 11 / 16;

export interface SheetCell {
  row: number;
  column: number;
}

export interface AvatarPose {
  animation?: string;
  /** Milliseconds. */
  elapsed?: number;
  /** Defaults to the canvas's width. */
  size?: number;
}

/** Avatars face left. The painters resolve to false if the canvas has no 2D context. */
export interface TamerPainter {
  paintTamerAvatar(canvas: HTMLCanvasElement, appearance: unknown, pose?: AvatarPose): Promise<boolean>;
  /** Paints head and shoulders. */
  paintTamerAvatarBadge(canvas: HTMLCanvasElement, appearance: unknown): Promise<boolean>;
  /** Paints every canvas that holds an appearance as JSON in `data-tamer-avatar`. Never rejects. */
  paintTamerAvatarCanvases(root: ParentNode): Promise<void>;
}

export function tamerSheetCell(animation = "idle", elapsed = 0): SheetCell {
  const { animations, sheetColumns } = tamerAvatarCatalogSnapshot();
  const row = animations[animation] ?? animations["idle"] ?? 0;
  // At least one column, because a remainder by zero would give NaN as the column.
  const columns = Math.max(1, sheetColumns);
  if (animation === "holding") return { row, column: 0 };
  if (animation === "throw") return { row, column: Math.min(1, columns - 1) };
  // Negative times count as 0, since a negative remainder would point left of the sheet. With two
  // columns, 250 ms gives column 1 and 500 ms gives column 0 again.
  return { row, column: Math.floor(Math.max(0, elapsed) / CELL_MS) % columns };
}

/**
 * Each layer gets its own surface, because recolouring needs the layer's pixels before they are
 * blended with those beneath.
 */
function layerCell(sheet: LoadedImage, { category, hsv }: AvatarLayer, cell: SheetCell, size: number) {
  const { canvas, context } = createSurface(size, size);
  context.drawImage(sheet, cell.column * size, cell.row * size, size, size, 0, 0, size, size);
  if (hsv) {
    const pixels = context.getImageData(0, 0, size, size);
    recolorTamerLayer(pixels.data, category, hsv);
    context.putImageData(pixels, 0, 0);
  }
  return canvas;
}

export function createTamerPainter({
  loadImage,
  logger,
}: {
  loadImage: ImageLoader;
  logger: Logger;
}): TamerPainter {
  const loadSheet = cachedImageLoader(loadImage);
  /** Least recently used first. Installing a catalogue starts an empty cache. */
  const framesOf = cachedByObject<TamerAvatarCatalog, Map<string, HTMLCanvasElement>>();

  async function composeTamerAvatarFrame(appearance: unknown, cell: SheetCell): Promise<HTMLCanvasElement> {
    // Read before the await, so that a frame finished after a catalogue change still goes into the
    // cache of the catalogue it was started with.
    const catalog = tamerAvatarCatalogSnapshot();
    const frames = framesOf(catalog, () => new Map());
    const key = `${appearanceKey(appearance)}|${cell.row}|${cell.column}`;
    let frame = frames.get(key);
    if (!frame) {
      const layers = tamerAvatarLayers(appearance);
      // A sheet that fails becomes null at its own index, so the others are still drawn and stay
      // paired with their layers.
      const sheets = await Promise.all(layers.map(({ path }) => loadSheet(path).catch(() => null)));
      const { canvas, context } = createSurface(catalog.frameSize, catalog.frameSize);
      layers.forEach((layer, index) => {
        const sheet = sheets[index];
        if (sheet) context.drawImage(layerCell(sheet, layer, cell, catalog.frameSize), 0, 0);
      });
      // Cached, the frame would lack that layer for the rest of the visit.
      if (sheets.includes(null)) return canvas;
      frame = canvas;
    }
    // A Map iterates in insertion order, so removing and adding the key again marks the frame as
    // the most recently used.
    frames.delete(key);
    frames.set(key, frame);
    const [oldest] = frames.keys();
    // A call adds at most one frame, so dropping one is enough to return to the limit.
    if (frames.size > MAX_CACHED_FRAMES && oldest) frames.delete(oldest);
    return frame;
  }

  async function paint(
    canvas: HTMLCanvasElement,
    appearance: unknown,
    cell: SheetCell,
    { width, height }: typeof BADGE,
    heightFraction = 1,
  ): Promise<boolean> {
    const context = contextOf(canvas);
    const frame = await composeTamerAvatarFrame(appearance, cell);
    // Resizing and clearing wait for the frame, so the canvas keeps its former picture while
    // sheets load. Clearing matters because the frame's transparent pixels would let old ones show
    // through.
    resizeCanvas(context, width, height);
    context.clearRect(0, 0, width, height);
    context.drawImage(
      frame,
      0,
      0,
      frame.width,
      Math.round(frame.height * heightFraction),
      0,
      0,
      width,
      height,
    );
    return true;
  }

  function paintTamerAvatar(canvas: HTMLCanvasElement, appearance: unknown, pose: AvatarPose = {}) {
    // Zero and NaN fall through to the next choice, which lets a missing size attribute arrive as
    // NaN. A size of 40.7 becomes 40, and 10 is raised to 16.
    const size = Math.max(MIN_SIZE, Math.trunc(pose.size || canvas.width || DEFAULT_SIZE));
    return paint(canvas, appearance, tamerSheetCell(pose.animation, pose.elapsed), {
      width: size,
      height: size,
    });
  }

  async function paintFromAttributes(canvas: HTMLCanvasElement): Promise<void> {
    const { tamerAvatar, tamerAvatarSize } = canvas.dataset;
    try {
      // Parsing happens inside the try, so malformed JSON is logged like a failed paint and the
      // other canvases are still painted.
      await paintTamerAvatar(canvas, JSON.parse(tamerAvatar || "{}"), { size: Number(tamerAvatarSize) });
    } catch (error) {
      logger.warn("Tamer avatar could not be painted.", error);
    }
  }

  return {
    paintTamerAvatar,
    paintTamerAvatarBadge: (canvas, appearance) =>
      paint(canvas, appearance, tamerSheetCell(), BADGE, HEAD_FRACTION),
    async paintTamerAvatarCanvases(root) {
      const canvases = root.querySelectorAll<HTMLCanvasElement>("canvas[data-tamer-avatar]");
      await Promise.all([...canvases].map(paintFromAttributes));
    },
  };
}
