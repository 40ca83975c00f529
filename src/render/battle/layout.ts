import { FORWARD, opposite } from "../../core/battles/combatants";
import type { ScreenSide } from "../../data/battle";
import { clamp } from "../../shared/numbers";
import type { LayoutRect } from "../../shared/rects";
import type { CanvasSize } from "../view-modes";

/** The square that a sprite is fitted into. */
export interface Square {
  x: number;
  y: number;
  size: number;
}

/** The player stands on the left and faces right. */
export type BattleLayout = Record<ScreenSide, Square>;

const MARGIN = 2;
const MIN_GAP = 12;
const GAP_RATIO = 0.22;

export interface LayoutOptions {
  playerDrawSize: number;
  opponentDrawSize: number;
  playerOffsetX?: number;
  opponentOffsetX?: number;
}

/** Centres the two combatants. If they do not fit with the usual gap, they stand at the edges. */
export function getBattleLayout(
  { width, height }: CanvasSize,
  { playerDrawSize, opponentDrawSize, playerOffsetX = 0, opponentOffsetX = 0 }: LayoutOptions,
): BattleLayout {
  const total = playerDrawSize + opponentDrawSize + Math.max(MIN_GAP, Math.floor(width * GAP_RATIO));
  const fits = total <= width - 2 * MARGIN;
  const left = fits ? Math.floor((width - total) / 2) : MARGIN;
  const right = fits ? left + total : width - MARGIN;
  const square = (x: number, size: number) => ({ x, y: Math.floor((height - size) / 2), size });
  return {
    PLAYER: square(left + playerOffsetX, playerDrawSize),
    OPPONENT: square(right - opponentDrawSize + opponentOffsetX, opponentDrawSize),
  };
}

/** Scales a clip to fit a square, centred and standing on its bottom edge. */
export function fitClipInSquare(clip: Pick<LayoutRect, "w" | "h">, { x, y, size }: Square): LayoutRect {
  const scale = size / Math.max(clip.w, clip.h, 1);
  const w = Math.max(1, Math.round(clip.w * scale));
  const h = Math.max(1, Math.round(clip.h * scale));
  return { x: Math.floor(x) + Math.floor((size - w) / 2), y: Math.floor(y) + size - h, w, h };
}

/** The horizontal path of a projectile's centre. */
export interface Track {
  readonly startX: number;
  readonly targetX: number;
}

export interface TrackOptions {
  side: ScreenSide;
  projectileSize: number;
  /** A missed shot flies on until it has left the screen. */
  missesScreen: boolean;
  canvasWidth: number;
}

export function getProjectileTrack(
  layout: BattleLayout,
  { side, projectileSize, missesScreen, canvasWidth }: TrackOptions,
): Track {
  const { x, size } = layout[side];
  const exitX = side === "PLAYER" ? canvasWidth + projectileSize / 2 : -projectileSize / 2;
  return { startX: x + size / 2, targetX: missesScreen ? exitX : frontEdge(layout, opposite(side)) };
}

export function trackPosition({ startX, targetX }: Track, progress: number): number {
  return startX + (targetX - startX) * clamp(progress, 0, 1);
}

interface Projectile {
  track: Track;
  size: number;
}

/** Returns where the fronts of two projectiles touch, if both advance by the same progress. */
export function getRushMeetingPoint(
  player: Projectile,
  opponent: Projectile,
): { progress: number; impactX: number } {
  const travel = ({ track }: Projectile) => track.targetX - track.startX;
  const distance = opponent.track.startX - player.track.startX - (player.size + opponent.size) / 2;
  const closing = travel(player) - travel(opponent);
  const progress = closing > 0 ? clamp(distance / closing, 0, 1) : 1;
  const playerFront = trackPosition(player.track, progress) + player.size / 2;
  const opponentFront = trackPosition(opponent.track, progress) - opponent.size / 2;
  return { progress, impactX: (playerFront + opponentFront) / 2 };
}

/** Stops a projectile of `side` at the front edge of the other combatant. */
export function getProjectileReach(
  layout: BattleLayout,
  side: ScreenSide,
  projectileCenter: number,
): { reached: boolean; centerX: number } {
  const edge = frontEdge(layout, opposite(side));
  const reached = (projectileCenter - edge) * FORWARD[side] >= 0;
  return { reached, centerX: reached ? edge : projectileCenter };
}

function frontEdge(layout: BattleLayout, side: ScreenSide): number {
  const { x, size } = layout[side];
  return side === "PLAYER" ? x + size : x;
}
