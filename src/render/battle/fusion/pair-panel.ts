/*
 * Plays a pair's fusion over a scrolling backdrop, in three phases picked from `localElapsed`: the
 * components one by one, their shared orbit, and the blast that swaps them for the result. The
 * blast phase keeps drawing the orbit until the blast covers the middle, so the motion runs on
 * across the boundary. Sprites, backdrop and labels follow `elapsed` and do not restart with a
 * phase. Later layers hide earlier ones, so the order of the draw calls matters, with white
 * flashes over the sprites.
 */
import { fusionKindTimeline, KINVEX_INTRO_TIMING as TIMING } from "../../../battle/fusion-timing";
import { easeInCubic, easeOutCubic } from "../../../shared/easing";
import { clamp, wrapIndex } from "../../../shared/numbers";
import type { LayoutRect } from "../../../shared/rects";
import type { CanvasRenderer } from "../../canvas-renderer";
import { drawPart } from "../../images/sprites";
import { drawBattleSpriteFrame } from "../combatants";
import { drawNativeImage } from "../effect-images";
import { INTRO_SPRITE_SIZE } from "../intro-layout";
import { BATTLE_COLOURS } from "../text";
import { drawGlowSilhouette, spriteGlowColor, tintImage } from "./image-effects";
import { drawBattleFusionLabel, type FusionClock, type FusionPanel, fusionSprite } from "./panels";
import {
  centreSquare,
  drawFusionResult,
  frameByProgress,
  getComponentSlide,
  progressBetween,
  SLIDE,
} from "./transformation";

const FOLDER = "assets/common/battle/fodek-kinvex";
const BACKDROP = `${FOLDER}/1713_0_0a.png`;
const BLAST = `${FOLDER}/1702_0_0.png`;
/**
 * Seven paths, numbered 1704 to 1710, in playing order.
 */
const DEPTH_FRAMES = Array.from({ length: 7 }, (_, index) => `${FOLDER}/${1704 + index}_0_0.png`);
export const PAIR_FUSION_IMAGES = [BACKDROP, BLAST, ...DEPTH_FRAMES];

/** In pixels per second. */
const BACKDROP_SPEED = 28;
const BLAST_SIZE = { w: 192, h: 64 };
/** The share of the merge at which the blast hides the change. */
const COVERED = 0.56;
/** The blast mirrors itself this often during the merge. */
const FLICKERS = 18;
/** A flash reaches full white after this share of its time. */
const FLASH_PEAK = 0.2;
/** The pair circles on under the blast until progress `end`, where it would meet. */
const ORBIT = { turns: 1.5, end: 1.45, glow: 0.72, flatness: 0.3 };

/** Each partner slides in and dissolves into light; the two circle each other, and a blast leaves the result. */
export function drawPairFusionPanel(renderer: CanvasRenderer, record: FusionPanel, clock: FusionClock): void {
  // `mergeEnd` is the timeline's `effectEnd`; the result stays on screen after it.
  const { elapsed, localElapsed: time } = clock;
  const { componentSeconds, componentEnd, orbitEnd, effectEnd: mergeEnd } = fusionKindTimeline(record.fusion);
  drawPairFusionBackdrop(renderer, record.panel, elapsed);
  if (time < componentEnd) {
    const index = Math.floor(time / componentSeconds);
    drawPairFusionComponent(renderer, record, index, {
      elapsed,
      localElapsed: time - index * componentSeconds,
    });
  } else if (time < orbitEnd) {
    drawFusionOrbit(renderer, record, elapsed, progressBetween(time, componentEnd, orbitEnd));
    drawPanelFlash(renderer.ctx, record.panel, time - componentEnd);
  } else drawFusionBlast(renderer, record, elapsed, (time - orbitEnd) / (mergeEnd - orbitEnd));
}

function drawPairFusionBackdrop(renderer: CanvasRenderer, panel: LayoutRect, elapsed: number): void {
  const image = renderer.image(BACKDROP);
  if (!image) return;
  // Scrolling by `elapsed` keeps the backdrop moving steadily through the phases.
  for (const { x, y } of tileBackdrop(image, panel, elapsed * BACKDROP_SPEED))
    renderer.ctx.drawImage(image, x, y);
}

/** A column of copies, centred in the panel and covering its height. */
export function tileBackdrop(
  { width, height }: { width: number; height: number },
  panel: LayoutRect,
  offsetY: number,
) {
  const x = Math.floor(panel.x + (panel.w - width) / 2);
  // Wrapping turns any offset into the rows of the first copy that lie above the panel, from 0 up
  // to one height. For a panel 46 high, a copy 320 high and an offset of 150, the sum is 13, and
  // -13 wraps to 307.
  const above = wrapIndex(-Math.floor((panel.h - height) / 2 + offsetY), height);
  // The copies have to span the hidden rows and the panel: (307 + 46) / 320 rounds up to 2.
  const length = Math.ceil((above + panel.h) / height);
  return Array.from({ length }, (_, index) => ({ x, y: panel.y - above + index * height }));
}

/** `localElapsed` counts from this component's entrance. */
function drawPairFusionComponent(
  renderer: CanvasRenderer,
  record: FusionPanel,
  index: number,
  { elapsed, localElapsed: time }: FusionClock,
): void {
  const { fusion, panel } = record;
  const component = fusion.components[index];
  if (!component) return;
  const glowEnd = TIMING.slideSeconds + TIMING.glowSeconds;
  // Scaling by `SLIDE.arrives` plays just the entrance, so the component stops in the middle and
  // waits there to glow.
  const slide = getComponentSlide(
    index,
    panel,
    SLIDE.arrives * progressBetween(time, 0, TIMING.slideSeconds),
  );
  const sprite = fusionSprite(renderer, component, elapsed, slide.facesRight);
  if (time >= glowEnd) {
    // Halfway through the depth time, 0.5 * 7 rounds down to index 3, the fourth frame.
    const path = frameByProgress(DEPTH_FRAMES, (time - glowEnd) / TIMING.depthSeconds);
    const frame = path && renderer.image(path);
    // While the sprite's sheet is not loaded, `spriteGlowColor` falls back to cyan, so the frame
    // can still be drawn.
    if (frame)
      drawNativeImage(renderer.ctx, tintImage(frame, spriteGlowColor(sprite)), panel, slide.facesRight);
    drawPanelFlash(renderer.ctx, panel, time - glowEnd);
  } else if (sprite) {
    drawBattleSpriteFrame(renderer, sprite, slide);
    // The opacity is 0 during the slide and grows to 1 by `glowEnd`, when the tinted frames take
    // over.
    drawGlowSilhouette(
      renderer.ctx,
      sprite,
      slide,
      easeOutCubic(progressBetween(time, TIMING.slideSeconds, glowEnd)),
    );
  }
  drawBattleFusionLabel(renderer, component.name, record, elapsed);
}

/** A flat ellipse that narrows as the components speed up. `depth` is 1 at its front. */
function getOrbitPosition(index: number, count: number, panel: LayoutRect, progress: number) {
  // The 0.5 puts the first of two components on the left and the second, half a turn on, on the
  // right. The power of 1.5 starts the turning slowly.
  const angle = 2 * Math.PI * (0.5 + index / count + ORBIT.turns * progress ** 1.5);
  // In a panel 96 wide with 32-pixel sprites, the radius is 28 at first and about 15 at progress
  // 1. It would reach 0 at `ORBIT.end`.
  const radius = ((panel.w - INTRO_SPRITE_SIZE) / 2 - 4) * (1 - (progress / ORBIT.end) ** 2);
  const depth = Math.sin(angle);
  const { x, y, size } = centreSquare(panel);
  // Limits the rise to the free space above and below: in a panel 46 high, 28 * 0.3 = 8.4 becomes
  // 7.
  const rise = Math.min(radius * ORBIT.flatness, (panel.h - size) / 2);
  return { x: Math.round(x + Math.cos(angle) * radius), y: Math.round(y + depth * rise), size, depth };
}

function drawFusionOrbit(
  renderer: CanvasRenderer,
  record: FusionPanel,
  elapsed: number,
  progress: number,
): void {
  const { components } = record.fusion;
  // Places are worked out before sorting, since the angle depends on the component's index.
  // Sorting then reorders this new array and leaves the fusion's own list alone.
  const places = components.map((component, index) => ({
    component,
    ...getOrbitPosition(index, components.length, record.panel, progress),
  }));
  // The farthest is drawn first, so that the nearer sprite passes in front.
  for (const place of places.sort((one, other) => one.depth - other.depth)) {
    // The far side of the orbit moves to the right.
    const sprite = fusionSprite(renderer, place.component, elapsed, place.depth <= 0);
    if (!sprite) continue;
    drawBattleSpriteFrame(renderer, sprite, place);
    drawGlowSilhouette(renderer.ctx, sprite, place, ORBIT.glow);
  }
  drawBattleFusionLabel(renderer, "KINVEX", record, elapsed);
}

/** `progress` goes on past 1, where only the result is left. */
function drawFusionBlast(
  renderer: CanvasRenderer,
  record: FusionPanel,
  elapsed: number,
  progress: number,
): void {
  const { fusion, panel } = record;
  // Negative until the blast covers the middle, then the seconds for which the result has been
  // showing.
  const resultSeconds = (progress - COVERED) * TIMING.mergeSeconds;
  // Carries the orbit on from where its own phase ended. At the change, progress 0.56 gives 1.252,
  // still short of the 1.45 where the pair would meet.
  if (resultSeconds < 0) drawFusionOrbit(renderer, record, elapsed, 1 + progress * (ORBIT.end - 1));
  else drawFusionResult(renderer, record, elapsed, resultSeconds);
  const blast = progress < 1 && renderer.image(BLAST);
  if (blast) {
    const { isMirrored, ...box } = getBlastCover(progress, panel);
    drawPart(renderer.ctx, blast, { x: 0, y: 0, ...BLAST_SIZE }, box, isMirrored);
  }
  // Until the change, `drawFusionOrbit` has already drawn the label, and no flash is due.
  if (resultSeconds < 0) return;
  drawBattleFusionLabel(renderer, fusion.result.name || "PARTNER", record, elapsed);
  // Starts fully white in the frame of the change and fades out; past `flashSeconds` the negative
  // value is clamped to 0.
  fillWhite(renderer.ctx, panel, 1 - resultSeconds / TIMING.flashSeconds);
}

/** The blast falls from above the panel into its middle, and then out through the bottom. */
export function getBlastCover(progress: number, panel: LayoutRect) {
  const { w, h } = BLAST_SIZE;
  // Runs from 0 to 2, one for each half of the fall. The first term has to stay at 1 after
  // `COVERED`, so this relies on `easeInCubic` limiting its input.
  const halves = easeInCubic(progress / COVERED) + easeInCubic(progressBetween(progress, COVERED, 1));
  const y = Math.round(panel.y - h + (halves * (panel.h + h)) / 2);
  const isMirrored = Math.floor(progress * FLICKERS) % 2 === 0;
  return { x: Math.floor(panel.x + (panel.w - w) / 2), y, w, h, isMirrored };
}

function drawPanelFlash(ctx: CanvasRenderingContext2D, panel: LayoutRect, seconds: number): void {
  const progress = seconds / TIMING.flashSeconds;
  // The lower of a rising and a falling line: 0.1 of the time gives 0.5, 0.2 gives 1, and 0.6
  // gives 0.5 again.
  fillWhite(ctx, panel, Math.min(progress / FLASH_PEAK, (1 - progress) / (1 - FLASH_PEAK)));
}

function fillWhite(ctx: CanvasRenderingContext2D, { x, y, w, h }: LayoutRect, alpha: number): void {
  // A canvas ignores an opacity outside 0 to 1 and keeps the previous one, so callers'
  // overshooting values are clamped here.
  ctx.globalAlpha = clamp(alpha, 0, 1);
  ctx.fillStyle = BATTLE_COLOURS.white;
  ctx.fillRect(x, y, w, h);
  ctx.globalAlpha = 1;
}
