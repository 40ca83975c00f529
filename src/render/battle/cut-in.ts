/*
 * Draws the close-up shown before a special move: a streaked band with the attacker sliding in,
 * the move's name, a label and the health bars. Art is chosen once per portrait object and the
 * band's height follows from it; without art, the combatant's battle sprite fills the band. All
 * movement derives from the portrait's timer and duration, so apart from that choice no animation
 * state is kept here.
 */
import { FORWARD } from "../../core/battles/combatants";
import type { BattleSpecialPortrait } from "../../data/battle-scene";
import { easeOutCubic } from "../../shared/easing";
import { cachedByObject } from "../../shared/object-cache";
import type { LayoutRect } from "../../shared/rects";
import type { CanvasRenderer } from "../canvas-renderer";
import type { LoadedImage } from "../images/assets";
import { fillScreen } from "../pixel-shapes";
import { drawBattleSpriteFrame, type FightFrame } from "./combatants";
import type { CutInSheet, CutInSource } from "./cut-in-sources";
import { drawStreaks } from "./effect-images";
import { drawBattleHpBars } from "./health-bars";
import { loadBattleCutIns } from "./lazy-modules";
import { BATTLE_COLOURS, drawMarqueeText, drawOutlinedText } from "./text";
import { elapsedOf, frameAt, progressOf } from "./timing";

const BAND_COLOURS = { PLAYER: "#7d2441", OPPONENT: "#16447e" };
const DEFAULT_BAND_HEIGHT = 48;
/** As fractions of the cut-in's duration. */
const SLIDE_END = 0.28;
const ATTACK_START = 0.72;
const STREAK_STEPS = 12;
const ATTACK_FRAME = 10;
const STANDING_FRAME_SECONDS = 0.43;

interface CutInArt {
  source: CutInSource;
  image: LoadedImage;
}

/** Chosen in the first frame, so that art that arrives late does not replace the sprite halfway through. */
const cutInSource = cachedByObject<BattleSpecialPortrait, CutInArt | null>();

function chooseArt(
  renderer: CanvasRenderer,
  { ombrixName, cutInRoll }: BattleSpecialPortrait,
): CutInArt | null {
  // Gives null while the cut-in module or the image is still loading, as well as for a species
  // without art. The battle sprite is then used.
  const source = loadBattleCutIns()?.selectBattleCutIn(ombrixName, cutInRoll);
  const image = source && renderer.image(source.assetPath);
  return image ? { source, image } : null;
}

/** The full-screen close-up that announces a special move. */
export function drawBattleSpecialPortrait(frame: FightFrame, portrait: BattleSpecialPortrait): void {
  const { renderer, pet } = frame;
  const { width, height } = renderer.bufferCanvas;
  const { side } = portrait;
  const progress = progressOf(portrait);
  const art = cutInSource(portrait, () => chooseArt(renderer, portrait));
  // Sheet art sets its own band height; other art and the battle sprite use 48. Neither may exceed
  // the screen.
  const h = Math.min(
    height,
    art && "frameHeight" in art.source ? art.source.frameHeight : DEFAULT_BAND_HEIGHT,
  );
  const band = { x: 0, y: Math.floor((height - h) / 2), w: width, h };
  // Starts one full width behind the attacker's own edge and reaches 0 at 28% of the duration.
  // Halfway there, the cubic ease leaves 0.5³, an eighth of the width.
  const slide = Math.round(-FORWARD[side] * width * (1 - easeOutCubic(progress / SLIDE_END)));

  fillScreen(renderer.ctx, BATTLE_COLOURS.outline);
  drawStreaks(renderer, band, {
    side,
    frame: Math.floor(progress * STREAK_STEPS),
    colour: BAND_COLOURS[side],
  });
  // The streaks keep the resting band, while the portrait gets a copy moved by the slide.
  drawPortrait(frame, portrait, art, { ...band, x: slide });

  const [x, y] = [slide + 4, band.y + h + 2];
  drawMarqueeText(renderer, portrait.name, { x, y, width: width - 8, elapsedMs: 1000 * elapsedOf(portrait) });
  drawOutlinedText(renderer, "SPECIAL", x, y + 9, BATTLE_COLOURS.gold);
  drawBattleHpBars(renderer, pet);
}

function drawPortrait(
  { renderer, sprites }: FightFrame,
  portrait: BattleSpecialPortrait,
  art: CutInArt | null,
  band: LayoutRect,
): void {
  const isPlayer = portrait.side === "PLAYER";
  // Measures the inset from the left edge for the player and from the right for the opponent. In a
  // band 160 wide at x 0, a width of 48 with an inset of 2 starts at 2 or at 110.
  const leftAt = (width: number, inset: number) => band.x + (isPlayer ? inset : band.w - width - inset);
  if (!art) {
    const sprite = sprites[portrait.side];
    const size = band.h - 4;
    if (sprite) drawBattleSpriteFrame(renderer, sprite, { x: leftAt(size, 2), y: band.y + 2, size });
    return;
  }
  const { source, image } = art;
  if ("frameHeight" in source) {
    const clip = getCutInSheetFrame(source, portrait);
    const size = Math.max(clip.w, clip.h);
    // The negative inset pushes the art 6 pixels past the band's edge. The square stands on the
    // clip's bottom line: a 48 × 32 clip gets a square of 48 that starts 16 above the band and
    // ends level with it.
    const square = { x: leftAt(size, -6), y: band.y + clip.h - size, size };
    drawBattleSpriteFrame(renderer, { sheet: image, pose: { clip, isMirrored: isPlayer } }, square);
  } else if (source.kind === "wendal") {
    // Stretched over the whole band, whereas the remaining kind keeps its own size and is centred
    // vertically.
    renderer.ctx.drawImage(image, band.x, band.y, band.w, band.h);
  } else {
    renderer.ctx.drawImage(image, leftAt(image.width, 3), band.y + Math.floor((band.h - image.height) / 2));
  }
}

/** The species stands, then strikes. A short sheet strikes with its last frame. */
export function getCutInSheetFrame(
  { frameWidth, frameHeight, frameCount }: Omit<CutInSheet, "kind" | "assetPath">,
  portrait: Pick<BattleSpecialPortrait, "timer" | "duration">,
): LayoutRect {
  const isAttacking = progressOf(portrait) >= ATTACK_START;
  const frame = isAttacking ? ATTACK_FRAME : frameAt(elapsedOf(portrait), STANDING_FRAME_SECONDS) % 2;
  // Limiting the index keeps the clip on the sheet: the strike uses frame 10 of 12, but frame 1 on
  // a sheet of two. A single frame serves for both standing and striking.
  return { x: Math.min(frame, frameCount - 1) * frameWidth, y: 0, w: frameWidth, h: frameHeight };
}
