/*
 * Crossfades a battle panel's sprite from the fusion's first component to its result, on the
 * evolution scene's timing. `localElapsed` drives the morph, the glow and the tag, while `elapsed`
 * drives the sprites' own animation and the label. Both sprites share one square, so neither jumps
 * as the other takes over.
 */
import { clamp } from "../../../shared/numbers";
import type { CanvasRenderer } from "../../canvas-renderer";
import { drawEvolutionEffect } from "../../scene/evolution-morph";
import { EVOLUTION_INTRO_SECONDS, getEvolutionAnimationFrame } from "../../scene/evolution-timeline";
import { clipped } from "../../text/text-fitting";
import { type BattleSprite, drawBattleSpriteFrame } from "../combatants";
import { drawCenteredCrop } from "../effect-images";
import { INTRO_SPRITE_SIZE } from "../intro-layout";
import type { Square } from "../layout";
import { drawBattleBlastTag } from "./blast-tag";
import { drawBattleFusionLabel, type FusionClock, type FusionPanel, fusionSprite } from "./panels";

/**
 * With `glow` at 1, the second pass adds the sprite to itself at this opacity.
 */
const GLOW_ALPHA = 0.55;

/** The pet morphs into the remembered one, as in an evolution. */
export function drawBattleOmbriMemoryEntry(
  renderer: CanvasRenderer,
  record: FusionPanel,
  { elapsed, localElapsed }: FusionClock,
): void {
  const { side, fusion, panel } = record;
  // The offset skips the evolution's intro: a `localElapsed` of 0 reads the timeline at the moment
  // that the intro ends.
  const frame = getEvolutionAnimationFrame(localElapsed + EVOLUTION_INTRO_SECONDS);
  const { morphProgress: morph, glowStrength: glow } = frame;
  // A panel 30 high gives a size of 25; a taller one stops at the intro size.
  const size = clamp(panel.h - 5, 16, INTRO_SPRITE_SIZE);
  const [x, y] = [Math.floor(panel.x + (panel.w - size) / 2), Math.floor(panel.y + (panel.h - size) / 2)];
  const square = { x, y, size };
  const source = fusionSprite(renderer, fusion.components[0] ?? fusion.result, elapsed, side === "PLAYER");
  const result = fusionSprite(renderer, fusion.result, elapsed, side === "PLAYER");

  clipped(renderer.ctx, panel, () => {
    drawCenteredCrop(renderer, "assets/common/EvoBG.png", panel);
    // Opacity falls only towards 0.25, so the source has to be dropped once the morph reaches 1.
    if (source && morph < 1) drawGlowingSprite(renderer, source, square, 1 - 0.75 * morph, glow);
    if (result && morph > 0) drawGlowingSprite(renderer, result, square, Math.max(0.12, morph), glow);
    if (morph > 0) {
      drawBattleBlastTag(renderer, square, {
        kind: fusion.kind,
        elapsed: localElapsed,
        clip: result?.pose.clip,
      });
    }
    if (frame.effectVisible) drawEvolutionEffect(renderer, frame.frameIndex, { x, y, w: size, h: size });
  });
  drawBattleFusionLabel(renderer, fusion.kind, record, elapsed);
}

function drawGlowingSprite(
  renderer: CanvasRenderer,
  sprite: BattleSprite,
  square: Square,
  alpha: number,
  glow: number,
): void {
  const { ctx } = renderer;
  ctx.save();
  ctx.globalAlpha = alpha;
  drawBattleSpriteFrame(renderer, sprite, square);
  // "lighter" adds the second copy's colours to the first, which brightens the sprite without
  // changing its shape.
  ctx.globalCompositeOperation = "lighter";
  ctx.globalAlpha = glow * GLOW_ALPHA;
  drawBattleSpriteFrame(renderer, sprite, square);
  ctx.restore();
}
