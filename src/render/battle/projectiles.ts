/*
 * Places and draws the shots of a battle. Without a strategic result there is a single shot at a
 * position the pet already stores. With one, each side's projectile action is turned into a track,
 * a progress and an opacity. That placement also writes the contact point back to the collision
 * and the pet, so code that draws at the impact point sees this frame's value only after placement
 * has run.
 */
import { clashSwayAt } from "../../battle/motion";
import { type SkillReference, skillEffectAssetPath } from "../../battle/skill-effects";
import { FORWARD, opposite, SCREEN_SIDES } from "../../core/battles/combatants";
import type { ScreenSide } from "../../data/battle";
import type { ActiveBattleAction, BattleCollision } from "../../data/battle-scene";
import type { PetFields } from "../../data/pet-fields";
import { clamp } from "../../shared/numbers";
import { cachedByObject } from "../../shared/object-cache";
import type { CanvasRenderer } from "../canvas-renderer";
import type { LoadedImage } from "../images/assets";
import { drawFittedIcon } from "../images/sprites";
import { actingSide, type FightFrame, getPlayerBattleIdentity } from "./combatants";
import {
  getProjectileReach,
  getProjectileTrack,
  getRushMeetingPoint,
  type Track,
  trackPosition,
} from "./layout";
import { BATTLE_COLOURS } from "./text";
import { elapsedOf } from "./timing";

const DEFAULT_SIZE = 16;
const BRACELET_SCALE = 2;
const SPECIAL_SCALE = 4;
const GHOST = { distance: 6, alpha: 0.35 };
/** In a break, how far the winning shot pushes on and how fast the losing one fades. */
const BREAK = { distance: 26, fade: 1.7 };
const SMALL_COLLISION_SHOT_SECONDS = 0.22;
const FADE_SECONDS = 0.11;
const MISSING_ART_COLOURS = { PLAYER: BATTLE_COLOURS.gold, OPPONENT: "#5be2ff" };

type Shooter = SkillReference & { special?: boolean };

interface ShotArt {
  image: LoadedImage | null;
  size: number;
}

export interface PlacedShot extends ShotArt {
  side: ScreenSide;
  centerX: number;
  alpha: number;
}

/** A shot keeps the path of its first frame while the combatants move. */
const projectileTrack = cachedByObject<ActiveBattleAction, Track>();

export function projectileDrawSizeFor(
  image: { width: number; height: number } | null,
  { effectAssetRef, special }: Shooter,
  path: string,
): number {
  // The added slash lets a path that begins with the folder name match too.
  const isBraceletArt = effectAssetRef?.startsWith("skill/xelcord/") || `/${path}`.includes("/xelcord/");
  if (!image || !(isBraceletArt || special)) return DEFAULT_SIZE;
  // Art of 8 by 12 is drawn at 24 if it is bracelet art and at 48 if it is merely special.
  // Bracelet art takes precedence when both apply. Without an image the size stays 16.
  return Math.max(image.width, image.height) * (isBraceletArt ? BRACELET_SCALE : SPECIAL_SCALE);
}

/** Returns the art of a side's shot. A move's own skill overrides the combatant's. */
export function shotArt(
  renderer: CanvasRenderer,
  pet: PetFields,
  side: ScreenSide,
  move: Shooter = {},
): ShotArt {
  const own = side === "PLAYER" ? getPlayerBattleIdentity(pet) : pet.opponent;
  // Each field falls back separately, so a move that names just one of them still takes the others
  // from the combatant. The special flag comes from the move alone.
  const shooter = {
    skill: move.skill ?? own?.skill,
    skillId: move.skillId ?? own?.skillId,
    effectAssetRef: move.effectAssetRef ?? own?.effectAssetRef,
    special: move.special,
  };
  const path = skillEffectAssetPath(shooter);
  const image = renderer.image(path);
  return { image, size: projectileDrawSizeFor(image, shooter, path) };
}

export function isShotInFlight({
  battleStrategicResult,
  battleActiveActions,
  battleProjectileVisible,
}: PetFields) {
  // With a strategic result, a projectile action counts as in flight for as long as it is active,
  // even before its shot has left the shooter.
  if (!battleStrategicResult) return battleProjectileVisible;
  return SCREEN_SIDES.some((side) => battleActiveActions?.[side]?.moveKind === "projectile");
}

export function drawBattleProjectiles(frame: FightFrame): void {
  const shots = frame.pet.battleStrategicResult ? placeStrategicShots(frame) : placeClassicShot(frame);
  for (const shot of shots) drawShot(frame.renderer.ctx, shot);
}

function placeClassicShot({ renderer, pet }: FightFrame): PlacedShot[] {
  if (!pet.battleProjectileVisible) return [];
  const side = actingSide(pet);
  const shot = { ...shotArt(renderer, pet, side), side, centerX: pet.battleProjectileX, alpha: 1 };
  // The ghost trails 6 pixels behind the shot and comes first in the list, so the shot is painted
  // over it.
  const ghost = { ...shot, centerX: shot.centerX - FORWARD[side] * GHOST.distance, alpha: GHOST.alpha };
  return shot.image ? [ghost, shot] : [];
}

/** Also moves the collision's impact point to where the shots meet, or to where a shot meets a rush. */
export function placeStrategicShots({ renderer, pet, layout }: FightFrame): PlacedShot[] {
  const { battleActiveActions: actions, battleCollision: collision } = pet;
  const flights = SCREEN_SIDES.flatMap((side) => {
    const action = actions?.[side];
    if (action?.moveKind !== "projectile") return [];
    const { image, size } = shotArt(renderer, pet, side, action);
    const { missesScreen } = action;
    const canvasWidth = renderer.bufferCanvas.width;
    const track = projectileTrack(action, () =>
      getProjectileTrack(layout, { side, projectileSize: size, missesScreen, canvasWidth }),
    );
    return { side, action, image, size, track };
  });
  // A meeting needs two colliding shots. They keep the order of SCREEN_SIDES, and
  // getRushMeetingPoint expects the player's shot first, so that order matters.
  const [first, second] = flights.filter(({ action }) => action.collisionAt !== null);
  const meeting = first && second && getRushMeetingPoint(first, second);
  const sway = collision && clashSwayAt(collision);
  let contactX = meeting?.impactX;

  const shots = flights.flatMap(({ side, action, image, size, track }) => {
    const willCollide = action.collisionAt !== null;
    const isColliding = willCollide && collision !== null;
    // A shot stays at the collision while its shooter returns.
    const progress = isColliding ? 1 : (action.presentationMotion?.projectileProgress ?? 0);
    // A shot that has not started is left out. One in a collision has progress 1 and is kept.
    if (progress <= 0) return [];
    // Progress is scaled so that 1 means the point of contact. On a track from 20 to 60 with a
    // meeting at 0.5, the shot stops at 40, and a size of 16 puts its front at 48.
    const centerX = trackPosition(track, progress * (meeting?.progress ?? 1));
    const shot = { side, image, size, centerX, alpha: isColliding ? collidingAlpha(collision) : 1 };

    // Against a rush there is no second shot to meet, so the rusher's front edge is the limit. It
    // becomes the contact point once the shot gets there.
    if (willCollide && actions?.[opposite(side)]?.moveKind === "physical") {
      const reach = getProjectileReach(layout, side, centerX);
      shot.centerX = reach.centerX;
      if (reach.reached) contactX = reach.centerX;
    } else if (meeting && collision && sway) {
      shot.centerX += sway.swayX + sway.pushX;
      // The winning shot pushes on by up to 26 pixels. The other is fully faded at a breakthrough
      // of about 0.59, as 1 / 1.7, and the max keeps its alpha from going negative.
      if (collision.winner === side)
        shot.centerX += Math.round(FORWARD[side] * sway.breakthrough * BREAK.distance);
      else shot.alpha *= Math.max(0, 1 - sway.breakthrough * BREAK.fade);
    }
    return shot;
  });

  // Without a contact the stored impact point is left as it is.
  if (collision && sway && contactX !== undefined) {
    collision.baseImpactX = Math.round(contactX);
    // The offset is added to the base and not to the previous impactX, so the shaking does not
    // build up from frame to frame.
    collision.impactX = collision.baseImpactX + sway.impactOffsetX;
    pet.battleImpactX = collision.impactX;
  }
  return shots;
}

/** Shots burn up in a small collision at once, and in a large one as it ends. */
function collidingAlpha(collision: BattleCollision): number {
  // A small collision keeps its shots opaque for 0.11 seconds, then fades them: at 0.165 seconds,
  // 0.055 / 0.11 gives 0.5. A large one fades them in its last 0.11 seconds.
  const left = collision.large ? collision.timer : SMALL_COLLISION_SHOT_SECONDS - elapsedOf(collision);
  return clamp(left / FADE_SECONDS, 0, 1);
}

function drawShot(ctx: CanvasRenderingContext2D, { side, image, size, centerX, alpha }: PlacedShot): void {
  const [x, y] = [Math.floor(centerX - size / 2), Math.floor((ctx.canvas.height - size) / 2)];
  // A coloured square stands in for a strategic shot without an image. It ignores alpha.
  if (!image) {
    ctx.fillStyle = MISSING_ART_COLOURS[side];
    ctx.fillRect(x, y, size, size);
    return;
  }
  ctx.globalAlpha = alpha;
  drawFittedIcon(ctx, image, { x, y, size, isMirrored: side === "PLAYER" });
  // Reset, or whatever is drawn next on this context would be translucent too.
  ctx.globalAlpha = 1;
}
