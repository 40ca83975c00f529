import { easeInCubic, easeOutCubic } from "../../../shared/easing";
import { clamp } from "../../../shared/numbers";
import type { LayoutRect } from "../../../shared/rects";
import type { CanvasRenderer } from "../../canvas-renderer";
import { drawEvolutionEffect } from "../../scene/evolution-morph";
import { EVOLUTION_FRAME_COUNT, EVOLUTION_FRAME_SECONDS } from "../../scene/evolution-timeline";
import { drawBattleSpriteFrame } from "../combatants";
import { INTRO_SPRITE_SIZE as SIZE } from "../intro-layout";
import type { Square } from "../layout";
import { drawBattleBlastTag } from "./blast-tag";
import { type FusionPanel, fusionSprite } from "./panels";

/** A component is in the middle between these shares of its time. */
export const SLIDE = { arrives: 0.3, leaves: 0.7 };
/** A sprite with its name under it. */
const NAMED_HEIGHT = 39;

/** From 0 at `start` to 1 at `end`. */
export function progressBetween(time: number, start: number, end: number): number {
  return clamp((time - start) / (end - start), 0, 1);
}

/** The one of several frames that shows at this progress. */
export function frameByProgress<Frame>(frames: readonly Frame[], progress: number): Frame | undefined {
  return frames[Math.min(frames.length - 1, Math.floor(progress * frames.length))];
}

/** Components cross the panel from alternating sides and rest in its middle. */
export function getComponentSlide(index: number, panel: LayoutRect, progress: number) {
  const facesRight = index % 2 === 0;
  const [left, right] = [panel.x - SIZE, panel.x + panel.w];
  const [start, exit] = facesRight ? [left, right] : [right, left];
  const middle = Math.floor(panel.x + (panel.w - SIZE) / 2);
  const toGo = 1 - easeOutCubic(progress / SLIDE.arrives);
  const gone = easeInCubic(progressBetween(progress, SLIDE.leaves, 1));
  const x = Math.round(middle + (start - middle) * toGo + (exit - middle) * gone);
  return { x, y: Math.floor(panel.y + Math.max(1, (panel.h - NAMED_HEIGHT) / 2)), size: SIZE, facesRight };
}

export function centreSquare({ x, y, w, h }: LayoutRect): Square {
  return { x: Math.floor(x + (w - SIZE) / 2), y: Math.floor(y + (h - SIZE) / 2), size: SIZE };
}

/** The fused creature, under the evolution effect and its halo. `resultSeconds` count from when it appeared. */
export function drawFusionResult(
  renderer: CanvasRenderer,
  { side, fusion, panel }: FusionPanel,
  elapsed: number,
  resultSeconds: number,
): void {
  const square = centreSquare(panel);
  const sprite = fusionSprite(renderer, fusion.result, elapsed, side === "PLAYER");
  if (sprite) drawBattleSpriteFrame(renderer, sprite, square);
  const frame = Math.floor(resultSeconds / EVOLUTION_FRAME_SECONDS);
  if (frame < EVOLUTION_FRAME_COUNT) drawEvolutionEffect(renderer, frame, { ...square, w: SIZE, h: SIZE });
  drawBattleBlastTag(renderer, square, {
    kind: fusion.kind,
    elapsed: resultSeconds,
    clip: sprite?.pose.clip,
  });
}
