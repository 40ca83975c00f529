import { adventureArt } from "../../data/built-in/roster-tables";
import type { QuestFamily } from "../../data/quests";
import { randomFromKey } from "../../shared/random";
import type { LayoutRect } from "../../shared/rects";
import type { CanvasRenderer } from "../canvas-renderer";
import { clipped } from "../text/text-fitting";
import type { Picture } from "./assets";

const PIXELS_PER_MS = 0.008;
const LEAST_ANGLE = 25;
const ANGLE_RANGE = 40;

/** The banner under the pointer and since when it is there. */
const hovered = new WeakMap<CanvasRenderer, { id: string; since: number }>();

/** Draws a campaign's banner in its own size; what does not fit wanders by while the pointer rests on it. */
export function drawBanner(
  renderer: CanvasRenderer,
  box: LayoutRect,
  family: QuestFamily,
  isHovered: boolean,
): void {
  const elapsed = hoverTime(renderer, family.id, isHovered);
  clipped(renderer.ctx, box, () => {
    bannerLayers(renderer, family).forEach((layer, place) => {
      const { x, y } = bannerPosition(layer, box, elapsed, `${family.id}:${place}`);
      renderer.ctx.drawImage(layer, x, y);
    });
  });
}

function hoverTime(renderer: CanvasRenderer, id: string, isHovered: boolean): number {
  const present = hovered.get(renderer);
  const now = renderer.now();
  if (isHovered && present?.id !== id) hovered.set(renderer, { id, since: now });
  else if (!isHovered && present?.id === id) hovered.delete(renderer);
  return isHovered && present?.id === id ? Math.max(0, now - present.since) : 0;
}

/** The pictures of the first kind of banner that is there, the lowest first. */
function bannerLayers(renderer: CanvasRenderer, { id, customBanner, banner }: QuestFamily): Picture[] {
  const drawn = adventureArt.bannerLayers[id] ?? adventureArt.banners[id];
  for (const paths of [customBanner, drawn, banner]) {
    const urls = [paths ?? []].flat().map((path) => renderer.assets.getAssetPath(`assets/${path}`));
    const layers = urls.flatMap((url) => renderer.assets.pictureAt(url) ?? []);
    if (layers.length > 0 || urls.some(renderer.assets.isOnItsWay)) return layers;
  }
  return [];
}

/** Centred at first; then it goes back and forth without ever showing an edge, each banner in its own direction. */
export function bannerPosition(
  { width, height }: { width: number; height: number },
  box: LayoutRect,
  elapsedMs: number,
  seed: string,
): { x: number; y: number } {
  const [roomX, roomY] = [Math.max(0, width - box.w) / 2, Math.max(0, height - box.h) / 2];
  const random = randomFromKey(seed);
  const [signX, signY] = [random() < 0.5 ? -1 : 1, random() < 0.5 ? -1 : 1];
  const angle = ((LEAST_ANGLE + random() * ANGLE_RANGE) * Math.PI) / 180;
  const way = elapsedMs * PIXELS_PER_MS;
  const wayX = roomY > 0 ? way * Math.cos(angle) : way;
  const wayY = roomX > 0 ? way * Math.sin(angle) : way;
  return {
    x: Math.floor(box.x + (box.w - width) / 2 + signX * pingPong(wayX, roomX)),
    y: Math.floor(box.y + (box.h - height) / 2 + signY * pingPong(wayY, roomY)),
  };
}

/** From 0 to the limit, back through 0 to the limit on the other side, and again. */
export function pingPong(way: number, limit: number): number {
  if (limit <= 0) return 0;
  const place = way % (4 * limit);
  if (place <= limit) return place;
  return place <= 3 * limit ? 2 * limit - place : place - 4 * limit;
}
