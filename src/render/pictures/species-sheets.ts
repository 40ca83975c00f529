import { type SpriteSearch, spriteCandidatesFor } from "../../core/catalogue/sprite-candidates";
import type { SpriteProfile } from "../../data/sprites";
import type { LayoutRect } from "../../shared/rects";
import type { CanvasRenderer } from "../canvas-renderer";
import { drawSilhouette } from "../widgets/widgets";
import type { Picture } from "./assets";
import { spriteDrawBox } from "./sprite-sizing";
import { drawPart, firstCell } from "./sprites";

/** What is known of a creature that is not the player's own: an opponent, or another player's. */
export interface ShownCreature extends Partial<SpriteSearch> {
  spriteProfile?: SpriteProfile;
}

/** A creature's record is shown in many frames, so its pictures are looked up once. */
const candidatesOf = new WeakMap<ShownCreature, readonly string[]>();

/** The sheet of a creature, from wherever the catalogue knows one; null until it has come. */
export function creatureSheet(
  { assets }: CanvasRenderer,
  creature: ShownCreature,
  rosterId = creature.rosterId ?? "",
): Picture | null {
  let candidates = candidatesOf.get(creature);
  if (!candidates) {
    candidates = creature.name || creature.asset ? spriteCandidatesFor({ ...creature, rosterId }) : [];
    candidatesOf.set(creature, candidates);
  }
  for (const path of candidates) {
    const url = assets.getPublicAssetPath(path);
    const sheet = assets.pictureAt(url);
    if (sheet || assets.isOnItsWay(url)) return sheet;
  }
  return null;
}

/** Shows an opponent, standing, in the middle of a box; one that is not met yet as its shadow. */
export function drawOpponent(
  renderer: CanvasRenderer,
  creature: ShownCreature,
  { x, y, w, h }: LayoutRect,
  {
    rosterId = creature.rosterId,
    isHidden = false,
  }: { rosterId?: string | undefined; isHidden?: boolean } = {},
): void {
  const sheet = creatureSheet(renderer, creature, rosterId);
  if (!sheet) return;
  const cell = firstCell(sheet, creature.spriteProfile?.format);
  const { drawSize, dx, dy } = spriteDrawBox(renderer, cell, { x, y, width: w, height: h });
  const box = { x: dx, y: dy, w: drawSize, h: drawSize };
  if (isHidden) drawSilhouette(renderer, sheet, cell, box);
  else drawPart(renderer.ctx, sheet, cell, box);
}
