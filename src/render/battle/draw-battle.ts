import { hasFusionIntro } from "../../battle/fusion-intro";
import { opposite, presentationSide, SCREEN_SIDES } from "../../core/battles/combatants";
import type { PetFields } from "../../data/pet-fields";
import type { CanvasRenderer } from "../canvas-renderer";
import { drawMoreIndicator } from "../widgets/scrolling";
import { drawBattleBanner } from "./banner";
import {
  actingSide,
  bothAttackWith,
  combatantSheet,
  createFightFrame,
  drawCombatant,
  ENTITY_SCALE,
  type FightFrame,
} from "./combatants";
import { EFFECT_IMAGES } from "./effect-images";
import { drawBattleHpBars } from "./health-bars";
import { drawBattleImpactEffects } from "./impacts";
import { drawBattleIntro } from "./intro";
import { loadBattleCutIns, loadBattleOverlayModules } from "./lazy-modules";
import { drawStrategicOverlays } from "./overlays";
import { drawBattleProjectiles, isShotInFlight, shotArt } from "./projectiles";
import type { AvatarPainter } from "./tamers";

const EMOJI_CELL = 12;
const EMOJI_BOUNCE = 2;

export function drawBattleScreen(renderer: CanvasRenderer, pet: PetFields, paintAvatar: AvatarPainter): void {
  if (pet.battleIntroActive) drawBattleIntro(renderer, pet, paintAvatar);
  else if (pet.battleBannerActive) drawBattleBanner(renderer, pet.battleBannerTimer);
  else drawFight(createFightFrame(renderer, pet));
  requestBattleArt(renderer, pet);
}

/** The timelines whose art has all been requested. */
const preparedTimelines = new WeakSet<object>();

/** Requests everything that the battle will show, so that no effect is missing the first time it plays. */
function requestBattleArt(renderer: CanvasRenderer, pet: PetFields): void {
  const timeline = pet.battlePresentationTimeline;
  if (timeline && preparedTimelines.has(timeline)) return;
  for (const side of SCREEN_SIDES) combatantSheet(renderer, pet, side);
  if (!timeline) {
    for (const side of SCREEN_SIDES) shotArt(renderer, pet, side);
    return;
  }
  for (const path of EFFECT_IMAGES) renderer.image(path);
  const cutIns = loadBattleCutIns();
  for (const event of timeline) {
    if (event.type !== "action") continue;
    const side = presentationSide(pet, event.side);
    if (event.moveKind === "projectile") shotArt(renderer, pet, side, event);
    const name = (side === "PLAYER" ? pet.battlePlayerSnapshot : pet.battleOpponentSnapshot)?.name;
    if (event.special)
      for (const { assetPath } of cutIns?.cutInsOf(name ?? "") ?? []) renderer.image(assetPath);
  }
  if (cutIns) preparedTimelines.add(timeline);
}

function drawFight(frame: FightFrame): void {
  const { renderer, pet } = frame;
  drawBattleResultEmojis(frame);
  // A shot comes out from behind its shooter and passes over its target. In melee the target is in front.
  const back = isShotInFlight(pet) ? opposite(actingSide(pet)) : actingSide(pet);
  // Shots that miss or meet each other stay behind both.
  const isMiss = SCREEN_SIDES.some((side) => pet.battleActiveActions?.[side]?.missesScreen);
  const areShotsBehind = isMiss || bothAttackWith(pet, "projectile");
  if (areShotsBehind) drawBattleProjectiles(frame);
  drawCombatant(frame, back);
  if (!areShotsBehind) drawBattleProjectiles(frame);
  drawCombatant(frame, opposite(back));
  if (hasFusionIntro(pet.battleIntroFusions)) loadBattleOverlayModules()?.drawFusionBlastTags(frame);
  drawBattleImpactEffects(frame);
  drawBattleHpBars(renderer, pet);
  if (pet.battleStrategicResult) drawStrategicOverlays(frame);
  if (pet.battleSubState === "RESULT") drawMoreIndicator(renderer, { bob: pet._popupIndex });
}

/** Each emoji bobs below its combatant: there is no room between a tall one and the health bars. */
function drawBattleResultEmojis({ renderer, pet, layout: { PLAYER, OPPONENT } }: FightFrame): void {
  const { battleResultEmoji: emoji, happyEmojiTimer, happyBounceTimer } = pet;
  if (!emoji || happyEmojiTimer <= 0) return;
  const { width, height } = renderer.bufferCanvas;
  const size = EMOJI_CELL * ENTITY_SCALE;
  const middle = Math.floor(width / 2);
  const ground = Math.max(PLAYER.y + PLAYER.size, OPPONENT.y + OPPONENT.size);
  const bounce = Math.floor(Math.sin(happyBounceTimer * 6) * EMOJI_BOUNCE);
  const y = Math.min(ground + EMOJI_BOUNCE, height - size - 1) + bounce;
  const draw = (name: string, x: number) => {
    const image = renderer.image(`assets/Emojis/${name}.png`);
    if (image) renderer.ctx.drawImage(image, 0, 0, EMOJI_CELL, EMOJI_CELL, x, y, size, size);
  };
  // At the combatants' front edges they stay clear of the continue indicator.
  draw(emoji, Math.min(PLAYER.x + PLAYER.size, middle - 1) - size);
  draw(emoji === "Happy" ? "Mad" : "Happy", Math.max(OPPONENT.x, middle + 1));
}
