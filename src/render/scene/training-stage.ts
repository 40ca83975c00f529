import { skillEffectAssetPath } from "../../battle/skill-effects";
import type { PetFields } from "../../data/pet-fields";
import { clamp } from "../../shared/numbers";
import type { LayoutRect } from "../../shared/rects";
import type { CanvasRenderer } from "../canvas-renderer";
import { drawPose, petPose } from "../pictures/creature-sprites";
import { spriteDisplaySize } from "../pictures/sprite-sizing";
import { drawPart } from "../pictures/sprites";

/** Where the creature and what it trains with stand, and how much their pictures are enlarged. */
export interface TrainingStage {
  /** On the left, facing right. */
  creature: LayoutRect;
  target: LayoutRect;
  scale: number;
}

const MOST_OF_SCREEN = 0.52;
const SKILL_SIZE = 8;

export function trainingStage(renderer: CanvasRenderer, pet: PetFields): TrainingStage {
  const { activeRosterSettings, bufferCanvas } = renderer;
  const { width, height } = bufferCanvas;
  const ui = activeRosterSettings?.settings?.ui;
  const scale = Math.max(1, ui?.scale || 1);
  const { clip } = petPose(pet);
  const side = spriteDisplaySize({ clip, ui, width, height, scale, maxRatio: MOST_OF_SCREEN });
  const floorY = Math.min(height - 18, Math.max(Math.floor(0.62 * height), side + 14));
  const place = Math.max(side + 4, Math.floor(0.3 * width));
  const inset = Math.floor((place - side) / 2);
  const left = Math.max(5, Math.floor(0.08 * width));
  const right = Math.min(width - place - 5, Math.floor(0.62 * width));
  const box = { y: Math.max(13, floorY - side + 1), w: side, h: side };
  return { creature: { ...box, x: left + inset }, target: { ...box, x: right + inset }, scale };
}

/** It looks at what stands on the right; another one that stands there looks back. */
export function drawTrainee(
  renderer: CanvasRenderer,
  pet: PetFields,
  box: LayoutRect,
  looksRight = true,
): void {
  const sheet = renderer.picture(`assets/${pet.asset}`);
  if (sheet) drawPose(renderer, sheet, petPose(pet, looksRight), box);
}

/** How far the bag is thrown aside while it is hit. */
const WOBBLE = [3, -3, 1];

/** Two pictures side by side: at rest, and hit. */
export function drawPunchbag(
  renderer: CanvasRenderer,
  { target, scale }: TrainingStage,
  hitFrame: number | null,
): void {
  const picture = renderer.picture("assets/legacy/Punchbag.png");
  if (!picture) return;
  const frames = picture.width > picture.height ? 2 : 1;
  const [w, h] = [picture.width / frames, picture.height];
  const source = { x: hitFrame === null ? 0 : w * (frames - 1), y: 0, w, h };
  const wobble = WOBBLE[hitFrame ?? -1] ?? 0;
  const x = target.x + Math.floor((target.w - w * scale) / 2) + wobble;
  const box = { x, y: target.y + target.h - h * scale, w: w * scale, h: h * scale };
  drawPart(renderer.ctx, picture, source, box);
}

/** The flash of a hit: square pictures side by side. */
export function drawImpact(
  renderer: CanvasRenderer,
  scale: number,
  x: number,
  y: number,
  frame: number,
): void {
  const picture = renderer.picture("assets/Hit.png");
  if (!picture) return;
  const cell = Math.min(picture.width, picture.height);
  const source = { x: frame * cell, y: 0, w: cell, h: cell };
  const side = cell * scale;
  const box = { x: Math.floor(x - side / 2), y: Math.floor(y - side / 2), w: side, h: side };
  drawPart(renderer.ctx, picture, source, box);
}

/** What the creature's skill throws, on its way to the right. `y` is its middle. */
export function drawShot(
  renderer: CanvasRenderer,
  pet: PetFields,
  scale: number,
  x: number,
  y: number,
): void {
  const { ctx } = renderer;
  const picture = renderer.picture(skillEffectAssetPath(pet));
  const side = SKILL_SIZE * scale;
  const box = { x: Math.floor(x), y: Math.floor(y - side / 2), w: side, h: side };
  if (picture) {
    drawPart(ctx, picture, { x: 0, y: 0, w: picture.width, h: picture.height }, box, true);
    return;
  }
  ctx.fillStyle = "#ffffff";
  ctx.fillRect(box.x + scale, box.y + 2 * scale, 4 * scale, 4 * scale);
}

/** Covers one of two lanes in front of the opponent; 1 is the upper one. */
export function drawShield(renderer: CanvasRenderer, { target, scale }: TrainingStage, lane: 0 | 1): void {
  const picture = renderer.picture("assets/legacy/Shield.png");
  if (!picture) return;
  const side = SKILL_SIZE * scale;
  const y = target.y + Math.floor(target.h * (lane === 1 ? 0.12 : 0.58));
  renderer.ctx.drawImage(picture, target.x + 1 - Math.floor(side / 4), y, side, side);
}

export interface AttackView {
  /** How far the shot has come, 0 to 1; null when none flies. */
  flight: number | null;
  /** The picture of the impact; null before and after it. */
  impact: number | null;
}

const IMPACT_SECONDS = 0.36;
const IMPACT_FRAME_SECONDS = 0.13;
const IMPACT_FRAMES = 3;

/** What an attack on the bag has come to: a good one flies to the bag, a bad one past it. Null without an attack. */
export function attackView(pet: PetFields): AttackView | null {
  const {
    trainingAttackTimer: timer,
    trainingAttackDuration: duration,
    trainingAttackImpactAt: impactAt,
  } = pet;
  if (!["TRAINING_POWER_ATTACK", "TRAINING_TIMING_ATTACK"].includes(pet.currentAction)) return null;
  const way = duration * (pet.trainingAttackSuccess ? impactAt : 1);
  const sinceImpact = timer - duration * impactAt;
  return {
    flight: pet.trainingProjectileActive ? clamp(timer / way, 0, 1) : null,
    impact: sinceImpact >= 0 && sinceImpact <= IMPACT_SECONDS ? impactFrame(sinceImpact) : null,
  };
}

export function impactFrame(secondsSinceImpact: number): number {
  return clamp(Math.floor(secondsSinceImpact / IMPACT_FRAME_SECONDS), 0, IMPACT_FRAMES - 1);
}
