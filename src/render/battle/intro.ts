/*
 * Paints one frame of a battle's opening, from back to front: night background, streaks for each
 * half, divider, then the figures. Everything is derived from battleIntroTimer, so no animation
 * state is kept between frames. Battles with a fusion intro hand the figures to a lazily loaded
 * module, and others use the sliding creatures here.
 */
import { hasFusionIntro } from "../../battle/fusion-intro";
import { fusionIntroDuration } from "../../battle/fusion-timing";
import { SCREEN_SIDES } from "../../core/battles/combatants";
import type { PetFields } from "../../data/pet-fields";
import { easeOutCubic } from "../../shared/easing";
import type { CanvasRenderer } from "../canvas-renderer";
import { fillScreen } from "../pixel-shapes";
import { drawBattleBanner } from "./banner";
import { combatantName, combatantSheet, drawBattleSpriteFrame } from "./combatants";
import { drawStreaks } from "./effect-images";
import { resolveBattleIntroFrame } from "./frames";
import { drawIntroDivider, drawIntroTamer, INTRO_SPRITE_SIZE, introFigureY, introHalf } from "./intro-layout";
import { loadBattleOverlayModules } from "./lazy-modules";
import type { AvatarPainter } from "./tamers";
import { BATTLE_COLOURS } from "./text";
import { frameAt } from "./timing";

const HALF_COLOURS = { PLAYER: "#8c4522", OPPONENT: "#472277" };
const DIVIDER_COLOUR = "#f4fbff";
/** The creatures slide in this much faster than the intro runs. */
const SLIDE_SPEED = 1.55;
const SLIDE_START = -36;
const SLIDE_DISTANCE = 68;
const BANNER_START = 0.55;

export function drawBattleIntro(renderer: CanvasRenderer, pet: PetFields, paintAvatar: AvatarPainter): void {
  const frame = frameAt(pet.battleIntroTimer);
  fillScreen(renderer.ctx, BATTLE_COLOURS.night);
  for (const side of SCREEN_SIDES) {
    drawStreaks(renderer, introHalf(renderer.bufferCanvas, side), {
      side,
      frame,
      colour: HALF_COLOURS[side],
    });
  }
  drawIntroDivider(renderer, DIVIDER_COLOUR);
  // While the loader returns nothing, the frame shows just the background, streaks and divider.
  if (hasFusionIntro(pet.battleIntroFusions))
    loadBattleOverlayModules()?.drawFusionIntro(renderer, pet, paintAvatar);
  else drawOnlineIntro(renderer, pet, paintAvatar);
}

/** Both creatures slide in from behind their tamers. */
function drawOnlineIntro(renderer: CanvasRenderer, pet: PetFields, paintAvatar: AvatarPainter): void {
  const screen = renderer.bufferCanvas;
  const seconds = pet.battleIntroTimer;
  const progress = seconds / fusionIntroDuration(null);
  // An eased value of 0 gives -36, which hides a sprite 32 wide beyond the edge, and 1 gives -36 +
  // 68 = 32, just beside the avatar. With the speed factor that is reached at about 0.65 of the
  // intro.
  const inset = Math.round(SLIDE_START + SLIDE_DISTANCE * easeOutCubic(progress * SLIDE_SPEED));
  // The parity of the seed picks one pose for both sides. A missing result counts as 0 and so
  // gives ATTACK.
  const action = (pet.battleStrategicResult?.seed ?? 0) % 2 === 0 ? "ATTACK" : "ANGRY";
  const size = INTRO_SPRITE_SIZE;
  for (const side of SCREEN_SIDES) {
    const isPlayer = side === "PLAYER";
    const source = combatantSheet(renderer, pet, side);
    if (source) {
      const pose = resolveBattleIntroFrame(source, action, seconds, isPlayer);
      // The opponent's inset is measured from the right edge. On a canvas 96 wide, an inset of 32
      // puts both sprites at x 32, one above the other.
      const square = {
        x: isPlayer ? inset : screen.width - size - inset,
        y: introFigureY(screen, side),
        size,
      };
      drawBattleSpriteFrame(renderer, { sheet: source.sheet, pose }, square);
    }
    // Drawn after the creature so that the avatar covers it during the slide.
    drawIntroTamer(renderer, pet, { side, label: combatantName(pet, side), paintAvatar });
  }
  if (progress > BANNER_START) drawBattleBanner(renderer, seconds);
}
