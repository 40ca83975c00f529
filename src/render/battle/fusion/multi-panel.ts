/*
 * Plays a fusion of several components in one panel, choosing the phase from `localElapsed` alone,
 * so a frame can be drawn for any moment without stored state. The boundaries come from
 * `fusionKindTimeline`: components up to `componentEnd`, effect frames up to `effectEnd`, then the
 * result behind a curtain that opens until `curtainEnd`. `elapsed` runs through the phases and
 * keeps sprite animation and scrolling text from restarting at a boundary.
 */
import { fusionKindTimeline } from "../../../battle/fusion-timing";
import type { FusionIntroDescriptor } from "../../../data/battle-scene";
import { easeOutCubic } from "../../../shared/easing";
import { alphanumericKey } from "../../../shared/names";
import type { LayoutRect } from "../../../shared/rects";
import type { CanvasRenderer } from "../../canvas-renderer";
import { drawBattleSpriteFrame } from "../combatants";
import { drawCenteredCrop } from "../effect-images";
import { BATTLE_COLOURS, drawMarqueeText } from "../text";
import { drawBattleFusionLabel, type FusionClock, type FusionPanel, fusionSprite } from "./panels";
import { drawFusionResult, frameByProgress, getComponentSlide, progressBetween } from "./transformation";

const effectFrame = (number: number) => `assets/rosters/wendal/OmbriQuorl${number}.png`;
const EFFECT_FRAMES = [1, 2, 3, 4, 5].map(effectFrame);
/** The emblem of each egg's line, and a word that the names of that line contain. */
const EMBLEMS = [
  ["quorl-heart", "crestel"],
  ["vantor", "torvane2010"],
] as const;
/** A component's name shows between these shares of its time. */
const NAME_SHOWN = { from: 0.24, to: 0.76 };

/**
 * Lists the backdrops that the later phases draw. When no emblem matches, the art is frame 5
 * again, so that path appears twice.
 */
export function multiFusionImages(fusion: FusionIntroDescriptor): string[] {
  return [...EFFECT_FRAMES, getMultiFusionArt(fusion)];
}

/** The components pass by one after another, a vortex plays, and a curtain opens on the result. */
export function drawMultiFusionPanel(
  renderer: CanvasRenderer,
  record: FusionPanel,
  clock: FusionClock,
): void {
  const { fusion, panel } = record;
  const { elapsed, localElapsed: time } = clock;
  const { componentSeconds, componentEnd, effectEnd, curtainEnd } = fusionKindTimeline(fusion);
  if (time < componentEnd) {
    drawFusionComponentSequence(renderer, record, elapsed, time / componentSeconds);
  } else if (time < effectEnd) {
    drawCenteredCrop(
      renderer,
      frameByProgress(EFFECT_FRAMES, progressBetween(time, componentEnd, effectEnd)),
      panel,
    );
    drawBattleFusionLabel(renderer, "OMBRIQUORL", record, elapsed);
  } else {
    drawCenteredCrop(renderer, getMultiFusionArt(fusion), panel);
    drawFusionResult(renderer, record, elapsed, time - effectEnd);
    drawBattleFusionLabel(renderer, fusion.result.name || "PARTNER", record, elapsed);
    // The curtain comes last because it has to hide the art, the creature and the label alike.
    drawCurtain(renderer.ctx, panel, progressBetween(time, effectEnd, curtainEnd));
  }
}

/** `position` counts components: 1.5 is halfway through the second. */
function drawFusionComponentSequence(
  renderer: CanvasRenderer,
  { fusion, panel }: FusionPanel,
  elapsed: number,
  position: number,
): void {
  // A position of 1.5 gives index 1 and progress 0.5.
  const [index, progress] = [Math.floor(position), position % 1];
  const component = fusion.components[index];
  // A timeline that runs longer than the list leaves the panel undrawn here.
  if (!component) return;
  const slide = getComponentSlide(index, panel, progress);
  const sprite = fusionSprite(renderer, component, elapsed, slide.facesRight);
  if (sprite) drawBattleSpriteFrame(renderer, sprite, slide);
  // The name appears just before the component comes to rest at 0.3 and goes just after it starts
  // to leave at 0.7.
  if (progress < NAME_SHOWN.from || progress > NAME_SHOWN.to) return;
  const line = { x: panel.x + 2, y: slide.y + slide.size + 2, width: panel.w - 4 };
  drawMarqueeText(renderer, component.name, { ...line, align: "center", elapsedMs: 1000 * elapsed });
}

/**
 * Matches on the names of the result and the components together, so a component can bring in an
 * emblem that the result's name does not show.
 */
export function getMultiFusionArt({ result, components }: FusionIntroDescriptor): string {
  const names = [result, ...components].map(({ name }) => alphanumericKey(name));
  // The file name follows the order of `EMBLEMS`, not that of the names: both matches give
  // "quorl-heart-vantor", whichever name came first.
  const lines = EMBLEMS.filter(([, word]) => names.some((name) => name.includes(word))).map(([line]) => line);
  return lines.length > 0 ? `assets/common/battle/wendal-fusion/${lines.join("-")}.png` : effectFrame(5);
}

/** Opens from the middle outwards. */
function drawCurtain(ctx: CanvasRenderingContext2D, { x, y, w, h }: LayoutRect, progress: number): void {
  // At progress 0 the two rectangles meet at `half` and cover the panel. With a width of 96 and 12
  // pixels opened, they cover 0 to 36 and 60 to 96.
  const half = Math.floor(w / 2);
  const opened = Math.floor(half * easeOutCubic(progress));
  ctx.fillStyle = BATTLE_COLOURS.night;
  ctx.fillRect(x, y, half - opened, h);
  ctx.fillRect(x + half + opened, y, w - half - opened, h);
}
