import { findRoster } from "../../core/catalogue/current-catalogue";
import { findRosterEntry } from "../../core/catalogue/find-species";
import { type SpriteSearch, spriteCandidatesFor } from "../../core/catalogue/sprite-candidates";
import { type IdleAnimationOptions, idleAnimationFrame } from "../../core/sprites/idle-animation";
import { detectSpriteFormat, spriteCellRect } from "../../core/sprites/sheet-formats";
import type { SpriteProfile } from "../../data/sprites";
import type { LayoutRect } from "../../shared/rects";
import type { CanvasRenderer } from "../canvas-renderer";
import { drawBox } from "../pixel-shapes";
import { THEME } from "../theme";
import type { Picture } from "./assets";
import { drawSilhouette } from "./creature-sprites";
import { drawMenuSign } from "./menu-signs";
import { spriteDrawBox } from "./sprite-sizing";
import { drawPart, firstCell, fitIntoSquare } from "./sprites";

/** What is known of a creature that is not the player's own: an opponent, or another player's. */
export interface ShownCreature extends Partial<SpriteSearch> {
  spriteProfile?: SpriteProfile;
}

interface Looks {
  /** Where its sheet may be, the best first. */
  paths: readonly string[];
  profile: SpriteProfile | undefined;
}

/** A creature's record is shown in many frames, so its looks are found once. */
const knownLooks = new WeakMap<ShownCreature, Looks>();

function looksOf(creature: ShownCreature, rosterId = creature.rosterId ?? ""): Looks {
  let looks = knownLooks.get(creature);
  if (!looks) {
    const roster = findRoster(rosterId);
    looks = {
      paths: creature.name || creature.asset ? spriteCandidatesFor({ ...creature, rosterId }) : [],
      profile: creature.spriteProfile ?? (roster && findRosterEntry(roster, creature))?.spriteProfile,
    };
    knownLooks.set(creature, looks);
  }
  return looks;
}

/** The first sheet that can be had; null until it has come. */
function sheetAt({ assets }: CanvasRenderer, { paths }: Looks): Picture | null {
  for (const path of paths) {
    const url = assets.getPublicAssetPath(path);
    const sheet = assets.pictureAt(url);
    if (sheet || assets.isOnItsWay(url)) return sheet;
  }
  return null;
}

/** A creature's sheet and how it is cut; null until it has come. */
export function speciesSheet(
  renderer: CanvasRenderer,
  creature: ShownCreature,
  rosterId?: string,
): { sheet: Picture; format: string } | null {
  const looks = looksOf(creature, rosterId);
  const sheet = sheetAt(renderer, looks);
  return sheet && { sheet, format: looks.profile?.format ?? detectSpriteFormat(sheet) };
}

export interface OpponentOptions {
  /** For one that does not know its roster. */
  rosterId?: string;
  /** One that is not met yet shows as its shadow. */
  isHidden?: boolean;
}

/** Shows an opponent, standing, in the middle of a box. */
export function drawOpponent(
  renderer: CanvasRenderer,
  creature: ShownCreature,
  { x, y, w, h }: LayoutRect,
  { rosterId, isHidden = false }: OpponentOptions = {},
): void {
  const looks = looksOf(creature, rosterId);
  const sheet = sheetAt(renderer, looks);
  if (!sheet) return;
  const cell = firstCell(sheet, looks.profile?.format);
  const { drawSize, dx, dy } = spriteDrawBox(renderer, cell, { x, y, width: w, height: h });
  const box = { x: dx, y: dy, w: drawSize, h: drawSize };
  if (isHidden) drawSilhouette(renderer, sheet, cell, box);
  else drawPart(renderer.ctx, sheet, cell, box);
}

export const PARTNER_SIZE = 16;

/** Shows another player's creature in a list; it moves when it is told who it is. */
export function drawPartner(
  renderer: CanvasRenderer,
  creature: ShownCreature | null | undefined,
  { x, y }: { x: number; y: number },
  animation?: Pick<IdleAnimationOptions, "rank" | "animationKey">,
): void {
  const looks = creature && looksOf(creature);
  const sheet = looks && sheetAt(renderer, looks);
  if (!sheet) {
    drawBox(renderer.ctx, { x, y, w: PARTNER_SIZE, h: PARTNER_SIZE }, 1, "#eef4f7", THEME.border);
    drawMenuSign(renderer.ctx, "creature", x + 4, y + 4, THEME.textDim);
    return;
  }
  const { profile } = looks;
  const format = profile?.format ?? detectSpriteFormat(sheet);
  const frame = animation
    ? idleAnimationFrame(format, { ...animation, now: renderer.now(), spriteProfile: profile }).frameIndex
    : 0;
  const cell = spriteCellRect(format, frame, sheet);
  const box = fitIntoSquare({ width: cell.w, height: cell.h }, x, y, PARTNER_SIZE);
  drawPart(renderer.ctx, sheet, cell, box);
}
