/*
 * Draws the burst, hit mark and badge that show where an attack lands. One FightFrame supplies the
 * renderer, the pet's battle state and the layout, and the code only reads them. One choice picks
 * the large effect and a second, independent one picks the hit mark, so both can appear in the
 * same frame. Timers are first turned into elapsed seconds, which then select an animation frame.
 */
import { opposite } from "../../core/battles/combatants";
import type { BattleCollision, BattleDamagePopup } from "../../data/battle-scene";
import { clamp } from "../../shared/numbers";
import type { CanvasRenderer } from "../canvas-renderer";
import { actingSide, ENTITY_SCALE, type FightFrame } from "./combatants";
import { CLASH_FRAMES, drawCenteredCrop, GUARD_FRAMES, STRUGGLE_FRAMES } from "./effect-images";
import type { Square } from "./layout";
import { elapsedOf, frameAt } from "./timing";

const HIT = { path: "assets/Hit.png", cell: 16, lastFrame: 2, frameSeconds: 0.13 };
const BADGE_GAP = 3;
const HIT_SIZE = HIT.cell * ENTITY_SCALE;

export function drawBattleImpactEffects(frame: FightFrame): void {
  const { renderer, pet } = frame;
  const { battleCollision: collision, battleDamagePopup: popup } = pet;
  const { width, height } = renderer.bufferCanvas;
  const square = getHitSquare(frame);
  if (collision) {
    drawEffect(renderer, clashFrame(collision), collision.impactX, height / 2);
  } else if (popup?.guarded) {
    const path = GUARD_FRAMES[Math.min(frameAt(elapsedOf(popup)), GUARD_FRAMES.length - 1)];
    if (square) drawEffect(renderer, path, square.x + HIT_SIZE / 2, square.y + HIT_SIZE / 2);
    else drawEffect(renderer, path, width / 2, height / 2);
  }

  // This mark follows the collision's own impact point, so it needs no hit square. The timers hold
  // the time left, so duration minus timer gives the age: 0.5 - 0.4 is 0.1 seconds.
  if (collision && collision.hitTimer > 0) {
    const mark = hitSquareAt(collision.impactX, height / 2);
    drawHitMark(renderer, mark, collision.hitDuration - collision.hitTimer);
  } else if (square && !pet.battleStrategicResult) {
    drawHitMark(renderer, square, pet.battleStateTimer);
  } else if (square && popup) {
    drawHitMark(renderer, square, popup.duration - pet.damageTimer);
    drawHitBadge(frame, popup, square);
  }
}

/** A clash or a break bursts once. A large collision then loops the struggle until it ends. */
function clashFrame(collision: BattleCollision): string | undefined {
  const frame = frameAt(elapsedOf(collision));
  if (collision.large) {
    // Past the last clash frame the lookup is undefined and the struggle takes over, with its
    // index counted from 0 again. The modulo makes it loop.
    return CLASH_FRAMES[frame] ?? STRUGGLE_FRAMES[(frame - CLASH_FRAMES.length) % STRUGGLE_FRAMES.length];
  }
  return collision.outcome === "CLASH" || collision.outcome === "BREAK" ? CLASH_FRAMES[frame] : undefined;
}

function getHitSquare({ pet, layout }: FightFrame): Square | null {
  if (pet.battleSubState !== "HIT" && !pet.damageActive) return null;
  // Without a popup, the side that is not acting counts as the one hit.
  const { x, y, size } = layout[pet.battleDamagePopup?.target ?? opposite(actingSide(pet))];
  return hitSquareAt(pet.battleImpactX ?? x + size / 2, y + size / 2);
}

function hitSquareAt(centerX: number, centerY: number): Square {
  return { x: Math.floor(centerX - HIT_SIZE / 2), y: Math.floor(centerY - HIT_SIZE / 2), size: HIT_SIZE };
}

function drawEffect(
  renderer: CanvasRenderer,
  path: string | undefined,
  centerX: number,
  centerY: number,
): void {
  const { width: w, height: h } = renderer.bufferCanvas;
  // The crop is as large as the canvas and is shifted to centre on the point: on a canvas 96 wide,
  // a centerX of 60 gives x 12.
  drawCenteredCrop(renderer, path, { x: centerX - w / 2, y: centerY - h / 2, w, h });
}

function drawHitMark(renderer: CanvasRenderer, { x, y, size }: Square, seconds: number): void {
  const { path, cell, lastFrame, frameSeconds } = HIT;
  const sheet = renderer.image(path);
  const frame = Math.min(lastFrame, frameAt(seconds, frameSeconds));
  if (sheet) renderer.ctx.drawImage(sheet, frame * cell, 0, cell, cell, x, y, size, size);
}

/** Goes under the target's feet, as the damage number is over its head. */
function drawHitBadge({ renderer, layout }: FightFrame, popup: BattleDamagePopup, square: Square): void {
  // A guard outranks a critical hit, and absorbed damage counts as a guard.
  const isGuard = popup.guarded || popup.absorbed > 0;
  if (!isGuard && !popup.critical) return;
  const badge = renderer.image(isGuard ? "assets/Guard.png" : "assets/Critical.png");
  if (!badge) return;
  const left = Math.floor(square.x + (square.size - badge.width) / 2);
  // The badge is centred on the hit mark but stays a pixel inside the canvas: a badge 30 wide on a
  // canvas 96 wide has x from 1 to 65.
  const x = clamp(left, 1, renderer.bufferCanvas.width - badge.width - 1);
  const { y, size } = layout[popup.target];
  renderer.ctx.drawImage(badge, x, y + size + BADGE_GAP);
}
