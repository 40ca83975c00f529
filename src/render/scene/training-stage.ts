import { skillEffectAssetPath } from "../../battle/skill-effects";
import type { PetFields } from "../../data/pet-fields";
import { clamp } from "../../shared/numbers";
import type { LayoutRect } from "../../shared/rects";
import type { CanvasRenderer } from "../canvas-renderer";
import { drawPose, petPose } from "../images/pet-sprites";
import { spriteDisplaySize } from "../images/sprite-sizing";
import { drawPart } from "../images/sprites";

/** Positions of the pet and its target, and the scale of the sprites. */
export interface TrainingStage {
  /** On the left, facing right. */
  trainee: LayoutRect;
  target: LayoutRect;
  scale: number;
}

const MAX_SCREEN_RATIO = 0.52;
const SKILL_SIZE = 8;

export function trainingStage(renderer: CanvasRenderer, pet: PetFields): TrainingStage {
  const { activeRosterSettings, bufferCanvas } = renderer;
  const { width, height } = bufferCanvas;
  const ui = activeRosterSettings?.settings?.ui;
  const scale = Math.max(1, ui?.scale || 1);
  const { clip } = petPose(pet);
  const side = spriteDisplaySize({ clip, ui, width, height, scale, maxRatio: MAX_SCREEN_RATIO });
  const floorY = Math.min(height - 18, Math.max(Math.floor(0.62 * height), side + 14));
  const place = Math.max(side + 4, Math.floor(0.3 * width));
  const inset = Math.floor((place - side) / 2);
  const left = Math.max(5, Math.floor(0.08 * width));
  const right = Math.min(width - place - 5, Math.floor(0.62 * width));
  const box = { y: Math.max(13, floorY - side + 1), w: side, h: side };
  return { trainee: { ...box, x: left + inset }, target: { ...box, x: right + inset }, scale };
}

/** Faces right by default. A sparring partner on the right passes `looksRight = false`. */
export function drawTrainee(
  renderer: CanvasRenderer,
  pet: PetFields,
  box: LayoutRect,
  looksRight = true,
): void {
  const sheet = renderer.image(`assets/${pet.asset}`);
  if (sheet) drawPose(renderer, sheet, petPose(pet, looksRight), box);
}

/** The bag's sideways offset in each hit frame. */
const WOBBLE = [3, -3, 1];

/** The sheet has two frames side by side: idle and hit. */
export function drawPunchbag(
  renderer: CanvasRenderer,
  { target, scale }: TrainingStage,
  hitFrame: number | null,
): void {
  const image = renderer.image("assets/legacy/Punchbag.png");
  if (!image) return;
  const frames = image.width > image.height ? 2 : 1;
  const [w, h] = [image.width / frames, image.height];
  const source = { x: hitFrame === null ? 0 : w * (frames - 1), y: 0, w, h };
  const wobble = WOBBLE[hitFrame ?? -1] ?? 0;
  const x = target.x + Math.floor((target.w - w * scale) / 2) + wobble;
  const box = { x, y: target.y + target.h - h * scale, w: w * scale, h: h * scale };
  drawPart(renderer.ctx, image, source, box);
}

/** The sheet is a row of square frames. */
export function drawImpact(
  renderer: CanvasRenderer,
  scale: number,
  x: number,
  y: number,
  frame: number,
): void {
  const image = renderer.image("assets/Hit.png");
  if (!image) return;
  const cell = Math.min(image.width, image.height);
  const source = { x: frame * cell, y: 0, w: cell, h: cell };
  const side = cell * scale;
  const box = { x: Math.floor(x - side / 2), y: Math.floor(y - side / 2), w: side, h: side };
  drawPart(renderer.ctx, image, source, box);
}

/** Draws the pet's skill projectile, flying right. `y` is its centre. */
export function drawShot(
  renderer: CanvasRenderer,
  pet: PetFields,
  scale: number,
  x: number,
  y: number,
): void {
  const { ctx } = renderer;
  const image = renderer.image(skillEffectAssetPath(pet));
  const side = SKILL_SIZE * scale;
  const box = { x: Math.floor(x), y: Math.floor(y - side / 2), w: side, h: side };
  if (image) {
    drawPart(ctx, image, { x: 0, y: 0, w: image.width, h: image.height }, box, true);
    return;
  }
  ctx.fillStyle = "#ffffff";
  ctx.fillRect(box.x + scale, box.y + 2 * scale, 4 * scale, 4 * scale);
}

/** Covers one of two lanes in front of the opponent; 1 is the upper one. */
export function drawShield(renderer: CanvasRenderer, { target, scale }: TrainingStage, lane: 0 | 1): void {
  const image = renderer.image("assets/legacy/Shield.png");
  if (!image) return;
  const side = SKILL_SIZE * scale;
  const y = target.y + Math.floor(target.h * (lane === 1 ? 0.12 : 0.58));
  renderer.ctx.drawImage(image, target.x + 1 - Math.floor(side / 4), y, side, side);
}

export interface AttackView {
  /** The shot's progress from 0 to 1; null when none is in flight. */
  flight: number | null;
  /** The impact frame; null before and after the impact. */
  impact: number | null;
}

const IMPACT_SECONDS = 0.36;
const IMPACT_FRAME_SECONDS = 0.13;
const IMPACT_FRAMES = 3;

/** A successful attack flies to the bag, a failed one past it. Returns null if the pet is not attacking. */
export function attackView(pet: PetFields): AttackView | null {
  const {
    trainingAttackTimer: timer,
    trainingAttackDuration: duration,
    trainingAttackImpactAt: impactAt,
  } = pet;
  if (!["TRAINING_POWER_ATTACK", "TRAINING_TIMING_ATTACK"].includes(pet.currentAction)) return null;
  const flightTime = duration * (pet.trainingAttackSuccess ? impactAt : 1);
  const sinceImpact = timer - duration * impactAt;
  return {
    flight: pet.trainingProjectileActive ? clamp(timer / flightTime, 0, 1) : null,
    impact: sinceImpact >= 0 && sinceImpact <= IMPACT_SECONDS ? impactFrame(sinceImpact) : null,
  };
}

export function impactFrame(secondsSinceImpact: number): number {
  return clamp(Math.floor(secondsSinceImpact / IMPACT_FRAME_SECONDS), 0, IMPACT_FRAMES - 1);
}
