import { findSpeciesInRoster } from "../../core/device-lines/device-encounters";
import type { VPet } from "../../core/vpet";
import { clamp } from "../../shared/numbers";
import type { LayoutRect } from "../../shared/rects";
import type { CanvasRenderer } from "../canvas-renderer";
import type { Picture } from "../pictures/assets";
import {
  drawPose,
  drawPoseTint,
  facesRight,
  type SpritePose,
  standingBox,
} from "../pictures/creature-sprites";
import { firstCell } from "../pictures/sprites";
import {
  EVOLUTION_SHEET,
  easeInOutSine,
  getEvolutionAnimationFrame,
  getEvolutionBackgroundFade,
  getEvolutionFrameClip,
} from "./evolution-timeline";

/** Until then the new creature only comes up inside the old one, which shrinks away afterwards. */
const TURNING_POINT = 0.35;
/** The effect is drawn for creatures of this size. */
const EFFECT_CELL = 16;

/** The darkness before and after the change; the creature itself stays in sight. */
export function drawEvolutionBlackout({ ctx }: CanvasRenderer, pet: VPet): void {
  const { blackAlpha } = getEvolutionBackgroundFade(pet.evolutionTimer);
  ctx.fillStyle = `rgba(0, 0, 0, ${blackAlpha})`;
  ctx.fillRect(0, 0, ctx.canvas.width, ctx.canvas.height);
}

/** The old creature glows, gives way to the new one and lets it cool down. */
export function drawEvolutionMorph(renderer: CanvasRenderer, pet: VPet, box: LayoutRect): void {
  const frame = getEvolutionAnimationFrame(pet.evolutionTimer);
  const glow = frame.glowStrength;
  const target = findSpeciesInRoster(pet, pet.evolutionTargetName ?? "");
  const before = renderer.picture(`assets/${pet.asset}`);
  const after = target?.asset ? renderer.picture(`assets/${target.asset}`) : null;
  const morph = after ? frame.morphProgress : 0;
  const turn = easeInOutSine((morph - TURNING_POINT) / (1 - TURNING_POINT));

  const isMirrored = facesRight(pet);
  if (before) {
    const pose = { clip: firstCell(before, pet.format), isMirrored };
    const alpha = 1 - 0.55 * turn;
    drawGlowing(renderer, before, pose, box, { scale: 1 - turn, alpha, glow: glow * alpha * (1 - turn) });
  }
  if (after) {
    const pose = { clip: firstCell(after, target?.format), isMirrored };
    const scale = (easeOutQuad(morph / TURNING_POINT) + turn) / 2;
    drawGlowing(renderer, after, pose, box, { scale, alpha: 0.12 + 0.88 * easeOutQuad(morph), glow });
  }
  if (frame.effectVisible) drawEffect(renderer, frame.frameIndex, box);
}

function drawGlowing(
  renderer: CanvasRenderer,
  picture: Picture,
  pose: SpritePose,
  box: LayoutRect,
  { scale, alpha, glow }: { scale: number; alpha: number; glow: number },
): void {
  if (scale === 0) return;
  const place = standingBox(box, box.w * scale, box.h * scale);
  renderer.ctx.globalAlpha = alpha;
  drawPose(renderer, picture, pose, place);
  renderer.ctx.globalAlpha = 1;
  drawPoseTint(renderer, picture, pose, place, "#ffffff", glow);
}

/** Stands on the creature's ground and reaches beyond it. */
function drawEffect(renderer: CanvasRenderer, frameIndex: number, box: LayoutRect): void {
  const sheet = renderer.picture(EVOLUTION_SHEET);
  if (!sheet) return;
  const { x, y, w, h } = getEvolutionFrameClip(frameIndex, sheet);
  const factor = box.w / EFFECT_CELL;
  const place = standingBox(box, w * factor, h * factor);
  renderer.ctx.drawImage(sheet, x, y, w, h, place.x, place.y, place.w, place.h);
}

function easeOutQuad(value: number): number {
  return 1 - (1 - clamp(value, 0, 1)) ** 2;
}
