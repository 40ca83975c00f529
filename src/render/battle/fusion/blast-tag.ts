/*
 * Draws an animated halo at the top of each fused combatant during a fight. drawFusionBlastTags
 * picks the sides that have a fusion and passes their square, clip and elapsed time to
 * drawBattleBlastTag, which cuts one frame from the sheet. Kinds with a hue get a recoloured copy
 * of the whole sheet, made once by recolourPixels and then reused.
 */
import { SCREEN_SIDES } from "../../../core/battles/combatants";
import type { FusionIntroDescriptor } from "../../../data/battle-scene";
import { clamp } from "../../../shared/numbers";
import { cachedByObject } from "../../../shared/object-cache";
import type { LayoutRect } from "../../../shared/rects";
import type { CanvasRenderer } from "../../canvas-renderer";
import type { LoadedImage } from "../../images/assets";
import { spriteClipSize } from "../../images/sprite-sizing";
import { drawPart } from "../../images/sprites";
import { createSurface } from "../../surfaces";
import type { FightFrame } from "../combatants";
import type { Square } from "../layout";
import { frameAt } from "../timing";
import { fusionOf } from "./panels";

export const BATTLE_BLAST_TAG_PATH = "assets/common/battle/blast-tag.png";
const BATTLE_BLAST_TAG_FRAME_COUNT = 3;
const BATTLE_BLAST_TAG_FRAME_WIDTH = 32;
const BATTLE_BLAST_TAG_FRAME_HEIGHT = 16;
const BATTLE_BLAST_TAG_FRAME_DURATION = 0.12;

type FusionKind = FusionIntroDescriptor["kind"];

/** From 0 to 1. A kind without a hue keeps the sheet's colours. */
const HUES: Partial<Record<FusionKind, number>> = { ombriquorl: 0, kinvex: 0.52 };

export function drawFusionBlastTags({ renderer, pet, layout, sprites }: FightFrame): void {
  // The strategic clock is in milliseconds and the state timer in seconds. Taking the larger keeps
  // the halo moving when just one of them advances.
  const elapsed = Math.max(pet.battleStrategicElapsedMs / 1000, pet.battleStateTimer);
  for (const side of SCREEN_SIDES) {
    const fusion = fusionOf(pet, side);
    if (fusion)
      drawBattleBlastTag(renderer, layout[side], {
        kind: fusion.kind,
        elapsed,
        clip: sprites[side]?.pose.clip,
      });
  }
}

/** Draws the halo of a fused combatant, at the pixel scale of its sprite's `clip`. */
export function drawBattleBlastTag(
  renderer: CanvasRenderer,
  { x, y, size }: Square,
  { kind, elapsed, clip }: { kind: FusionKind; elapsed: number; clip: LayoutRect | undefined },
): void {
  const sheet = renderer.image(BATTLE_BLAST_TAG_PATH);
  if (!sheet) return;
  // For a clip size of 16 drawn at 48 the scale is 3, so the 32 by 16 frame becomes 96 by 48. It
  // is centred across the combatant, and half of its height rises above the top edge.
  const scale = size / spriteClipSize(clip);
  const [frameWidth, frameHeight] = [BATTLE_BLAST_TAG_FRAME_WIDTH, BATTLE_BLAST_TAG_FRAME_HEIGHT];
  // The frames are stacked vertically, starting at 0, 16 and 32, and repeat after three.
  const top =
    (frameAt(elapsed, BATTLE_BLAST_TAG_FRAME_DURATION) % BATTLE_BLAST_TAG_FRAME_COUNT) * frameHeight;
  const [w, h] = [Math.round(frameWidth * scale), Math.round(frameHeight * scale)];
  const target = { x: Math.round(x + (size - w) / 2), y: Math.round(y - h / 2), w, h };
  drawPart(
    renderer.ctx,
    tintBlastTagImage(sheet, kind),
    { x: 0, y: top, w: frameWidth, h: frameHeight },
    target,
  );
}

const tints = cachedByObject<LoadedImage, Partial<Record<FusionKind, HTMLCanvasElement>>>();

function tintBlastTagImage(sheet: LoadedImage, kind: FusionKind): CanvasImageSource {
  const hue = HUES[kind];
  // Tests for undefined because 0 is a valid hue; a plain falsy check would leave ombriquorl
  // untinted.
  if (hue === undefined) return sheet;
  // Reading back and rewriting all pixels is too slow to repeat on every frame, so each sheet
  // keeps one canvas per kind.
  const cached = tints(sheet, () => ({}));
  if (cached[kind]) return cached[kind];
  const { canvas, context } = createSurface(sheet.width, sheet.height);
  context.drawImage(sheet, 0, 0);
  const pixels = context.getImageData(0, 0, sheet.width, sheet.height);
  recolourPixels(pixels.data, hue);
  context.putImageData(pixels, 0, 0);
  cached[kind] = canvas;
  return canvas;
}

/** Gives every coloured pixel the fully saturated hue, with its luminance as the value. Greys are kept. */
export function recolourPixels(rgba: Uint8ClampedArray, hue: number): void {
  // Gives the strength of red, green and blue for the hue, each from 0 to 1. For 0.52 the sectors
  // are 2.12, 0.12 and 4.12, which yields 0, 0.88 and 1. A luminance of 117.65 then becomes 0,
  // 104, 118.
  const tint = [5, 3, 1].map((offset) => {
    const sector = (offset + hue * 6) % 6;
    return 1 - clamp(Math.min(sector, 4 - sector), 0, 1);
  });
  for (let index = 0; index < rgba.length; index += 4) {
    const [red = 0, green = 0, blue = 0] = rgba.subarray(index, index + 3);
    if (red === green && green === blue) continue;
    const luminance = 0.2126 * red + 0.7152 * green + 0.0722 * blue;
    // Three values are written, so the alpha at index + 3 stays as it was.
    rgba.set(
      tint.map((channel) => Math.round(channel * luminance)),
      index,
    );
  }
}
