import { adventureArt } from "../../data/built-in/roster-tables";
import type { QuestFamily } from "../../data/quests";
import { randomFromKey } from "../../shared/random";
import type { LayoutRect } from "../../shared/rects";
import type { CanvasRenderer } from "../canvas-renderer";
import { clipped } from "../text/text-fitting";
import type { LoadedImage } from "./assets";

const PIXELS_PER_MS = 0.008;
const MIN_ANGLE = 25;
const ANGLE_RANGE = 40;

/** The hovered banner and when the hover began. */
const hovered = new WeakMap<CanvasRenderer, { id: string; since: number }>();

/** Draws a campaign's banner unscaled. One that overflows its box drifts while hovered. */
export function drawBanner(
  renderer: CanvasRenderer,
  box: LayoutRect,
  family: QuestFamily,
  isHovered: boolean,
): void {
  const elapsed = bannerHoverElapsed(renderer, family.id, isHovered);
  clipped(renderer.ctx, box, () => {
    bannerLayers(renderer, family).forEach((layer, step) => {
      const { x, y } = bannerLayerPosition(layer, box, elapsed, `${family.id}:${step}`);
      renderer.ctx.drawImage(layer, x, y);
    });
  });
}

function bannerHoverElapsed(renderer: CanvasRenderer, id: string, isHovered: boolean): number {
  const current = hovered.get(renderer);
  const now = renderer.now();
  if (isHovered && current?.id !== id) hovered.set(renderer, { id, since: now });
  else if (!isHovered && current?.id === id) hovered.delete(renderer);
  return isHovered && current?.id === id ? Math.max(0, now - current.since) : 0;
}

/** Returns the layers of the first banner source that loads, bottom layer first. */
function bannerLayers(renderer: CanvasRenderer, { id, customBanner, banner }: QuestFamily): LoadedImage[] {
  const drawn = adventureArt.bannerLayers[id] ?? adventureArt.banners[id];
  for (const paths of [customBanner, drawn, banner]) {
    const urls = [paths ?? []].flat().map((path) => renderer.assets.getAssetPath(`assets/${path}`));
    const layers = urls.flatMap((url) => renderer.assets.imageAt(url) ?? []);
    if (layers.length > 0 || urls.some(renderer.assets.isLoading)) return layers;
  }
  return [];
}

/** Starts centred, then drifts back and forth without exposing an edge. The seed picks the direction. */
export function bannerLayerPosition(
  { width, height }: { width: number; height: number },
  box: LayoutRect,
  elapsedMs: number,
  seed: string,
): { x: number; y: number } {
  const [roomX, roomY] = [Math.max(0, width - box.w) / 2, Math.max(0, height - box.h) / 2];
  const random = randomFromKey(seed);
  const [signX, signY] = [random() < 0.5 ? -1 : 1, random() < 0.5 ? -1 : 1];
  const angle = ((MIN_ANGLE + random() * ANGLE_RANGE) * Math.PI) / 180;
  const distance = elapsedMs * PIXELS_PER_MS;
  const distanceX = roomY > 0 ? distance * Math.cos(angle) : distance;
  const distanceY = roomX > 0 ? distance * Math.sin(angle) : distance;
  return {
    x: Math.floor(box.x + (box.w - width) / 2 + signX * pingPong(distanceX, roomX)),
    y: Math.floor(box.y + (box.h - height) / 2 + signY * pingPong(distanceY, roomY)),
  };
}

/** A triangle wave between -limit and limit that starts at 0. */
function pingPong(distance: number, limit: number): number {
  if (limit <= 0) return 0;
  const step = distance % (4 * limit);
  if (step <= limit) return step;
  return step <= 3 * limit ? 2 * limit - step : step - 4 * limit;
}
