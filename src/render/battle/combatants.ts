/*
 * Works out who fights on each side, with which sprite, at what size and where, and draws them.
 * Each frame starts with createFightFrame, which looks up both sheets, chooses poses, builds the
 * layout and then adjusts it in place for vertical offsets, charges and dodges. The drawing
 * functions take the finished result and change no positions. The player's side may show a helper
 * or a battle form instead of the pet's usual sheet, so names, sheets and poses each check the
 * snapshot.
 */
import { isAssistedBattleSnapshot } from "../../battle/outcome";
import { BATTLE_TIMING } from "../../battle/timing";
import { FORWARD, opposite, SCREEN_SIDES } from "../../core/battles/combatants";
import { detectSpriteFormat } from "../../core/sprites/sheet-formats";
import type { BattleMoveKind, BattleSnapshot, ScreenSide } from "../../data/battle";
import type { PetFields } from "../../data/pet-fields";
import { easeInOutSine } from "../../shared/easing";
import { clamp } from "../../shared/numbers";
import type { LayoutRect } from "../../shared/rects";
import type { CanvasRenderer } from "../canvas-renderer";
import type { LoadedImage } from "../images/assets";
import { drawPose, type SpritePose } from "../images/pet-sprites";
import { isSpeciesSheetLoading, speciesSheet } from "../images/species-sheets";
import { spriteDisplaySize } from "../images/sprite-sizing";
import { toPixelFontText } from "../text/text-fitting";
import { THEME } from "../theme";
import { type BattleSheet, getOpponentBattleClip, getPlayerBattleClip, poseFrame } from "./frames";
import { type BattleLayout, fitClipInSquare, getBattleLayout, type Square } from "./layout";

export interface CombatantSheet extends BattleSheet {
  sheet: LoadedImage;
}

export interface BattleSprite {
  sheet: LoadedImage;
  pose: SpritePose;
}

/** What every step of a fight frame is given. A sprite is null until its sheet has loaded. */
export interface FightFrame {
  renderer: CanvasRenderer;
  pet: PetFields;
  layout: BattleLayout;
  sprites: Record<ScreenSide, BattleSprite | null>;
}

/** Battle art is drawn at twice its size. */
export const ENTITY_SCALE = 2;
const MAX_SCREEN_RATIO = 0.5;
/** In pixels. */
const CHARGE = { overlap: 4, min: 12 };
const DODGE = { seconds: 0.8, height: 8 };

/** The pet, unless another combatant fights in its place. */
export function getPlayerBattleIdentity(pet: PetFields): PetFields | BattleSnapshot {
  const snapshot = pet.battlePlayerSnapshot;
  return snapshot && isAssistedBattleSnapshot(snapshot) ? snapshot : pet;
}

export function combatantName(pet: PetFields, side: ScreenSide): string {
  // An empty name also falls back to the label.
  return side === "PLAYER"
    ? getPlayerBattleIdentity(pet).name || "PARTNER"
    : pet.opponent?.name || "OPPONENT";
}

export function combatantSheet(
  renderer: CanvasRenderer,
  pet: PetFields,
  side: ScreenSide,
): CombatantSheet | null {
  if (side === "OPPONENT") return pet.opponent && speciesSheet(renderer, pet.opponent);
  const snapshot = pet.battlePlayerSnapshot;
  // A helper or a battle form may come from another roster.
  if (snapshot && (isAssistedBattleSnapshot(snapshot) || snapshot.battleForm)) {
    return speciesSheet(renderer, snapshot);
  }
  // The pet's own sheet is looked up by asset path. Its format is detected from the image if the
  // profile names none.
  const sheet = renderer.image(`assets/${pet.asset}`);
  const { spriteProfile } = pet;
  return sheet && { sheet, format: spriteProfile?.format ?? detectSpriteFormat(sheet), spriteProfile };
}

export function createFightFrame(renderer: CanvasRenderer, pet: PetFields): FightFrame {
  const player = combatantSheet(renderer, pet, "PLAYER");
  const opponent = combatantSheet(renderer, pet, "OPPONENT");
  const sprites = {
    PLAYER: player && { sheet: player.sheet, pose: playerPose(player, pet) },
    OPPONENT: opponent && {
      sheet: opponent.sheet,
      pose: getOpponentBattleClip(opponent, pet, renderer.now()),
    },
  };
  // Until the sheet has loaded, the current animation's clip stands in, so that the layout has a
  // size to work with. The opponent in turn borrows the player's clip.
  const playerClip = sprites.PLAYER?.pose.clip ?? pet.currentAnimation?.currentFrame.clip;
  const layout = getBattleLayout(renderer.bufferCanvas, {
    playerDrawSize: battleSpriteSize(renderer, playerClip),
    opponentDrawSize: battleSpriteSize(renderer, sprites.OPPONENT?.pose.clip ?? playerClip),
    playerOffsetX: pet.playerBattleXOffset,
    opponentOffsetX: pet.opponentBattleXOffset,
  });
  layout.PLAYER.y += Math.round(pet.playerBattleYOffset);
  layout.OPPONENT.y += Math.round(pet.opponentBattleYOffset);
  // Has to follow getBattleLayout, because it corrects the positions computed there.
  fitCharges(pet, layout);
  if (pet.battleIsJumping) {
    // Half a sine wave: the jump peaks at 8 pixels after 0.4 seconds and is back on the ground at
    // 0.8. Capping progress at 1 keeps a longer state from sinking the sprite below its place.
    const progress = Math.min(1, pet.battleStateTimer / DODGE.seconds);
    // The side that is not acting dodges. Canvas y grows downwards, so subtracting lifts it.
    layout[opposite(actingSide(pet))].y -= Math.floor(Math.sin(progress * Math.PI) * DODGE.height);
  }
  return { renderer, pet, layout, sprites };
}

/**
 * A full charge crosses the usual gap. Shortens it where large combatants stand closer and where both charge, so
 * that they touch instead of running through each other.
 */
function fitCharges(pet: PetFields, layout: BattleLayout): void {
  const { PLAYER, OPPONENT } = layout;
  // Taking out the current offsets gives the distance between the resting places, so the share
  // stays the same while the combatants move.
  const gap = OPPONENT.x - pet.opponentBattleXOffset - (PLAYER.x - pet.playerBattleXOffset + PLAYER.size);
  const isMutual = bothAttackWith(pet, "physical");
  const full = BATTLE_TIMING.physicalImpactOffset;
  // The part of a full charge that is kept. If full were 60 and the gap 40, it would be 44 / 60,
  // about 0.73, and half that when both charge. The minimum keeps some movement even where the
  // squares overlap.
  const share = clamp(gap + CHARGE.overlap, CHARGE.min, full) / full / (isMutual ? 2 : 1);
  for (const side of SCREEN_SIDES) {
    const action = pet.battleActiveActions?.[side];
    const motion = action?.moveKind === "physical" && action.presentationMotion;
    if (!motion) continue;
    // Takes back the part of the charge that is not kept: an offset of 60 at a share of 0.5 moves
    // the combatant 30 pixels back towards its own side.
    layout[side].x -= FORWARD[side] * Math.floor(motion.offset * (1 - share));
    // Ground won in a struggle is given up on the way back, not all at once when the struggle ends.
    if (isMutual && motion.phase === "return") {
      // The push has no FORWARD factor, so it moves both combatants the same way across the
      // screen. Easing removes none of it at progress 0 and all of it at 1.
      layout[side].x -= Math.round(
        easeInOutSine(motion.progress) * (pet.battleCollision?.motion?.pushX ?? 0),
      );
    }
  }
}

/** A helper's sheet may order its cells differently from the pet's, even if they have the same size. */
function playerPose(source: CombatantSheet, pet: PetFields): SpritePose {
  // Compares by reference: the identity is the pet object itself unless an assisting snapshot has
  // taken its place. A pet in a battle form therefore still uses the pet's own clips.
  return getPlayerBattleIdentity(pet) === pet
    ? getPlayerBattleClip(source, pet)
    : poseFrame(source, pet.currentAction, pet.currentAnimation?.currentFrameIndex ?? 0, true);
}

export function bothAttackWith({ battleActiveActions: actions }: PetFields, kind: BattleMoveKind): boolean {
  return actions?.PLAYER?.moveKind === kind && actions.OPPONENT?.moveKind === kind;
}

export function actingSide(pet: PetFields): ScreenSide {
  // Without a projectile owner the player counts as acting, which makes the opponent the one that
  // dodges.
  return pet.battleProjectileOwner ?? "PLAYER";
}

function battleSpriteSize(renderer: CanvasRenderer, clip: LayoutRect | undefined): number {
  const { width, height } = renderer.bufferCanvas;
  const ui = renderer.activeRosterSettings?.settings?.ui;
  return spriteDisplaySize({ clip, ui, width, height, scale: ENTITY_SCALE, maxRatio: MAX_SCREEN_RATIO });
}

export function drawBattleSpriteFrame(
  renderer: CanvasRenderer,
  { sheet, pose }: BattleSprite,
  square: Square,
): void {
  drawPose(renderer, sheet, pose, fitClipInSquare(pose.clip, square));
}

export function drawCombatant({ renderer, pet, layout, sprites }: FightFrame, side: ScreenSide): void {
  const sprite = sprites[side];
  if (sprite) drawBattleSpriteFrame(renderer, sprite, layout[side]);
  else if (side === "OPPONENT" && pet.opponent && !isSpeciesSheetLoading(renderer, pet.opponent)) {
    drawOpponentPlaceholder(renderer, pet.opponent.name, layout.OPPONENT);
  }
}

function drawOpponentPlaceholder({ ctx, battleFont }: CanvasRenderer, name: string, square: Square): void {
  const size = clamp(square.size, 16, 32);
  // Centres the creature in a larger square: 48 gives a size of 32 and an inset of 8. In a square
  // below 16 the inset stays 0 and the creature extends to the right and down.
  const inset = Math.max(0, Math.floor((square.size - size) / 2));
  const [x, y] = [Math.floor(square.x) + inset, square.y + inset];
  drawPlaceholderCreature(ctx, { x, y, size });
  const text = toPixelFontText(name);
  // Capping the width at the canvas less 2 keeps the upper bound of the next clamp from dropping
  // below 1. A longer name starts at 1.
  const width = Math.min(battleFont.getTextWidth(text), ctx.canvas.width - 2);
  const left = clamp(x + Math.floor((size - width) / 2), 1, ctx.canvas.width - width - 1);
  battleFont.drawText(ctx, text, left, y + size + 1, THEME.textDim);
}

/** Rectangles on an 8 × 8 grid. */
const PLACEHOLDER_CELLS = [
  [3, 1, 2, 1, THEME.textDim],
  [2, 2, 4, 3, THEME.textDim],
  [1, 3, 1, 2, THEME.textDim],
  [6, 3, 1, 2, THEME.textDim],
  [2, 5, 1, 2, THEME.textDim],
  [5, 5, 1, 2, THEME.textDim],
  [3, 3, 1, 1, "#ffffff"],
  [5, 3, 1, 1, "#ffffff"],
] as const;

function drawPlaceholderCreature(ctx: CanvasRenderingContext2D, { x, y, size }: Square): void {
  // Whole pixels per cell keep the edges sharp: a size of 30 gives cells of 3 and leaves 6 pixels
  // unused at the right and bottom.
  const unit = Math.floor(size / 8);
  for (const [column, row, columns, rows, colour] of PLACEHOLDER_CELLS) {
    ctx.fillStyle = colour;
    ctx.fillRect(x + column * unit, y + row * unit, columns * unit, rows * unit);
  }
}
