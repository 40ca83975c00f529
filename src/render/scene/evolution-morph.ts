import { findSpeciesInRoster } from "../../core/device-lines/device-encounters";
import type { VPet } from "../../core/vpet";
import { easeInOutSine, easeOutQuad } from "../../shared/easing";
import type { LayoutRect } from "../../shared/rects";
import type { CanvasRenderer } from "../canvas-renderer";
import type { LoadedImage } from "../images/assets";
import { drawPose, drawPoseTint, facesRight, type SpritePose, standingBox } from "../images/pet-sprites";
import { firstCell } from "../images/sprites";
import { fillScreen } from "../pixel-shapes";
import {
  EVOLUTION_SHEET,
  getEvolutionAnimationFrame,
  getEvolutionBackgroundFade,
  getEvolutionFrameClip,
} from "./evolution-timeline";

/** Morph progress at which the old sprite starts to shrink. Until then the new one only grows inside it. */
const TURNING_POINT = 0.35;
/** The sprite size that the effect sheet was drawn for. */
const EFFECT_CELL = 16;
const EFFECT_ALPHA = 0.96;

/** Fades the background before and after the morph. Draw the pet afterwards, so that it stays visible. */
export function drawEvolutionBlackout({ ctx }: CanvasRenderer, pet: VPet): void {
  const { blackAlpha } = getEvolutionBackgroundFade(pet.evolutionTimer);
  fillScreen(ctx, `rgba(0, 0, 0, ${blackAlpha})`);
}

/** The old sprite glows and morphs into the new one, then the glow fades. */
export function drawEvolutionMorph(renderer: CanvasRenderer, pet: VPet, box: LayoutRect): void {
  const frame = getEvolutionAnimationFrame(pet.evolutionTimer);
  const glow = frame.glowStrength;
  const target = findSpeciesInRoster(pet, pet.evolutionTargetName ?? "");
  const before = renderer.image(`assets/${pet.asset}`);
  const after = target?.asset ? renderer.image(`assets/${target.asset}`) : null;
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
  if (frame.effectVisible) drawEvolutionEffect(renderer, frame.frameIndex, box);
}

function drawGlowing(
  renderer: CanvasRenderer,
  image: LoadedImage,
  pose: SpritePose,
  box: LayoutRect,
  { scale, alpha, glow }: { scale: number; alpha: number; glow: number },
): void {
  if (scale === 0) return;
  const place = standingBox(box, box.w * scale, box.h * scale);
  renderer.ctx.globalAlpha = alpha;
  drawPose(renderer, image, pose, place);
  renderer.ctx.globalAlpha = 1;
  drawPoseTint(renderer, image, pose, place, "#ffffff", glow);
}

/** The effect is larger than the pet and shares its baseline. */
export function drawEvolutionEffect(renderer: CanvasRenderer, frameIndex: number, box: LayoutRect): void {
  const sheet = renderer.image(EVOLUTION_SHEET);
  if (!sheet) return;
  const { x, y, w, h } = getEvolutionFrameClip(frameIndex, sheet);
  const factor = box.w / EFFECT_CELL;
  const place = standingBox(box, w * factor, h * factor);
  renderer.ctx.globalAlpha = EFFECT_ALPHA;
  renderer.ctx.drawImage(sheet, x, y, w, h, place.x, place.y, place.w, place.h);
  renderer.ctx.globalAlpha = 1;
}
