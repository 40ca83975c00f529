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
import type { LoadedImage } from "./assets";
import { drawSilhouette } from "./pet-sprites";
import { drawSmallIcon } from "./small-icons";
import { spriteDrawBox } from "./sprite-sizing";
import { drawPart, firstCell, fitIntoSquare } from "./sprites";

/** Identifies the sprite of an opponent or of another player's pet. */
export interface SpriteSubject extends Partial<Omit<SpriteSearch, "rosterId">> {
  rosterId?: string | null;
  spriteProfile?: Partial<SpriteProfile> | null;
}

interface SpriteSource {
  /** Candidate sheet paths, preferred first. */
  paths: readonly string[];
  profile: Partial<SpriteProfile> | undefined;
}

/** Cached because the same record is drawn every frame. */
const sourceCache = new WeakMap<SpriteSubject, SpriteSource>();

function spriteSourceOf(subject: SpriteSubject, rosterId = subject.rosterId ?? ""): SpriteSource {
  let source = sourceCache.get(subject);
  if (!source) {
    const roster = findRoster(rosterId);
    source = {
      paths: subject.name || subject.asset ? spriteCandidatesFor({ ...subject, rosterId }) : [],
      profile: subject.spriteProfile ?? (roster && findRosterEntry(roster, subject))?.spriteProfile,
    };
    sourceCache.set(subject, source);
  }
  return source;
}

/** Returns the first candidate sheet that loads; null while it is loading or if all fail. */
function sheetAt({ assets }: CanvasRenderer, { paths }: SpriteSource): LoadedImage | null {
  for (const path of paths) {
    const url = assets.getPublicAssetPath(path);
    const sheet = assets.imageAt(url);
    if (sheet || assets.isLoading(url)) return sheet;
  }
  return null;
}

/** Returns the sheet and its cell format; null until it has loaded. */
export function speciesSheet(
  renderer: CanvasRenderer,
  subject: SpriteSubject,
  rosterId?: string,
): { sheet: LoadedImage; format: string; spriteProfile: SpriteSource["profile"] } | null {
  const source = spriteSourceOf(subject, rosterId);
  const sheet = sheetAt(renderer, source);
  const { profile: spriteProfile } = source;
  return sheet && { sheet, format: spriteProfile?.format ?? detectSpriteFormat(sheet), spriteProfile };
}

/** Distinguishes a sheet that is still loading from one that does not exist. */
export function isSpeciesSheetLoading({ assets }: CanvasRenderer, subject: SpriteSubject): boolean {
  return spriteSourceOf(subject).paths.some((path) => assets.isLoading(assets.getPublicAssetPath(path)));
}

export interface OpponentOptions {
  /** Overrides the record's own roster. */
  rosterId?: string;
  /** Draws a silhouette instead. */
  isHidden?: boolean;
}

/** Draws an opponent's standing frame centred in a box. */
export function drawOpponent(
  renderer: CanvasRenderer,
  subject: SpriteSubject,
  { x, y, w, h }: LayoutRect,
  { rosterId, isHidden = false }: OpponentOptions = {},
): void {
  const source = spriteSourceOf(subject, rosterId);
  const sheet = sheetAt(renderer, source);
  if (!sheet) return;
  const cell = firstCell(sheet, source.profile?.format);
  const { drawSize, dx, dy } = spriteDrawBox(renderer, cell, { x, y, width: w, height: h });
  const box = { x: dx, y: dy, w: drawSize, h: drawSize };
  if (isHidden) drawSilhouette(renderer, sheet, cell, box);
  else drawPart(renderer.ctx, sheet, cell, box);
}

export const PARTNER_SIZE = 16;

/** Draws another player's pet at 16 × 16, or a placeholder. Animated if `animation` is given. */
export function drawPartner(
  renderer: CanvasRenderer,
  subject: SpriteSubject | null | undefined,
  { x, y }: { x: number; y: number },
  animation?: Pick<IdleAnimationOptions, "rank" | "animationKey">,
): void {
  const source = subject && spriteSourceOf(subject);
  const sheet = source && sheetAt(renderer, source);
  if (!sheet) {
    drawBox(renderer.ctx, { x, y, w: PARTNER_SIZE, h: PARTNER_SIZE }, 1, "#eef4f7", THEME.border);
    drawSmallIcon(renderer.ctx, "pet", x + 4, y + 4, THEME.textDim);
    return;
  }
  const { profile } = source;
  const format = profile?.format ?? detectSpriteFormat(sheet);
  const frame = animation
    ? idleAnimationFrame(format, { ...animation, monotonicNow: renderer.now(), spriteProfile: profile })
        .frameIndex
    : 0;
  const cell = spriteCellRect(format, frame, sheet);
  const box = fitIntoSquare({ width: cell.w, height: cell.h }, x, y, PARTNER_SIZE);
  drawPart(renderer.ctx, sheet, cell, box);
}
