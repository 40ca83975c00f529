/*
 * Derives the rhythm gauges, sprite offsets and poses of both sides from the battle clock and the
 * state that the event handlers left on the pet. Offsets are rebuilt from zero on each call, so
 * nothing drifts when frames are long or uneven. The steps depend on their order:
 * updateBattleMotion stores each action's current motion, and updateCombatantActions then picks
 * the pose from it.
 */
import { attackMotionAt, clashSwayAt } from "../../battle/motion";
import type { HitCollision, ScreenSide } from "../../data/battle";
import type { AttackMotion, RhythmGauge, Timed } from "../../data/battle-scene";
import type { Pet } from "../../data/pet";
import type { PetAction } from "../../data/screens";
import { clamp, roundHalfUp } from "../../shared/numbers";
import {
  FORWARD,
  presentationSide,
  resetOffsets,
  SCREEN_SIDES,
  SIDE_FIELDS,
  setCombatantPose,
  showHurtPose,
} from "./combatants";

/** The gauge shows "ready" this long before a side's next move. */
const READY_LEAD_MS = 160;

/** In pixels. */
const DODGE_HEIGHT = 6;
const DEFAULT_KNOCKBACK = 6;
const KNOCKBACK: Partial<Record<HitCollision, number>> = { overpower: 12, "projectile-intercept": 0 };

const MOTION_POSES: Readonly<Record<AttackMotion["phase"], PetAction>> = {
  idle: "WALKING",
  advance: "BATTLE_WALKING",
  recoil: "BATTLE_WALKING",
  strike: "ATTACK",
  return: "BATTLE_WALKING",
};

export function updateBattleRhythms(pet: Pet): void {
  for (const side of SCREEN_SIDES) pet[SIDE_FIELDS[side].rhythm] = rhythmOf(pet, side);
}

function rhythmOf(pet: Pet, side: ScreenSide): RhythmGauge {
  const time = pet.battleStrategicElapsedMs;
  const action = pet.battleActiveActions?.[side];
  // While a move runs, the gauge follows its motion. Afterwards it fills towards the side's next
  // move.
  if (action && time <= action.resolvedAt) {
    const { phase, progress } = attackMotionAt(action, time);
    return { phase: phase === "return" ? "recovery" : "windup", progress };
  }
  const nextAt = nextActionAt(pet, side);
  if (nextAt === null) return { phase: "done", progress: 1 };
  const since = pet.battleRhythmPhaseAt[side];
  // With since = 1000 and nextAt = 3000, a time of 2000 gives "recovery" at 0.5, and 2840 gives
  // "ready" at 0.92. The minimum of 1 prevents a division by zero when both times are equal.
  return {
    phase: nextAt - time <= READY_LEAD_MS ? "ready" : "recovery",
    progress: clamp((time - since) / Math.max(1, nextAt - since), 0, 1),
  };
}

function nextActionAt(pet: Pet, side: ScreenSide): number | null {
  const schedule = pet.battlePresentationTimeline ?? [];
  // Starts at the first event not yet applied. The first match is the nearest one only if the
  // schedule is in time order, which applyDueEvents relies on as well.
  for (let index = pet.battlePresentationTimelineIndex; index < schedule.length; index += 1) {
    const event = schedule[index];
    if (event?.type === "action" && presentationSide(pet, event.side) === side) return event.atMs;
  }
  return null;
}

/** Recomputes both sprites' offsets from the clock. */
export function updateBattleMotion(pet: Pet): void {
  // The steps below add to the offsets, so they must start from zero in every frame.
  resetOffsets(pet);
  pet.battleProjectileVisible = false;
  for (const side of SCREEN_SIDES) moveAttacker(pet, side);
  swayInCollision(pet);
  moveTarget(pet);
}

function moveAttacker(pet: Pet, side: ScreenSide): void {
  const { battleActiveActions: actions, battleStrategicElapsedMs: time } = pet;
  const action = actions?.[side];
  if (!action) return;
  if (time > action.resolvedAt) {
    actions[side] = null;
    return;
  }
  const motion = attackMotionAt(action, time);
  action.presentationMotion = motion;
  pet[SIDE_FIELDS[side].x] += FORWARD[side] * motion.offset;
  pet[SIDE_FIELDS[side].y] += motion.verticalOffset;
  // A projectile stays hidden for as long as a collision is shown.
  if (motion.projectileProgress > 0 && !pet.battleCollision) pet.battleProjectileVisible = true;
}

function swayInCollision(pet: Pet): void {
  const { battleCollision: collision } = pet;
  if (!collision) return;
  collision.motion = clashSwayAt(collision);
  const { large, attackerMoveKind, defenderMoveKind, motion } = collision;
  // Only a large clash of two physical moves shifts the sprites. Both get the same push, so they
  // move in the same direction.
  if (!large || attackerMoveKind !== "physical" || defenderMoveKind !== "physical") return;
  pet.playerBattleXOffset += motion.pushX;
  pet.opponentBattleXOffset += motion.pushX;
  collision.impactX = collision.baseImpactX + motion.impactOffsetX;
  pet.battleImpactX = collision.impactX;
}

/** The target of the popup is knocked back or jumps over the attack. */
function moveTarget(pet: Pet): void {
  const { battleDamagePopup: popup } = pet;
  if (!popup) return;
  const { x, y } = SIDE_FIELDS[popup.target];
  if (popup.damage > 0) {
    // The `??` keeps the 0 of "projectile-intercept". No collision, or a kind without an entry,
    // gives the default of 6.
    const distance = (popup.collision && KNOCKBACK[popup.collision]) ?? DEFAULT_KNOCKBACK;
    pet[x] -= FORWARD[popup.target] * arc(popup, distance);
  } else if (pet.dodgeActive) {
    pet[y] -= arc(popup, DODGE_HEIGHT);
  }
}

/** Rises to `height` and falls back to 0 as the timer runs out. */
function arc({ timer, duration }: Timed, height: number): number {
  // For a duration of 0.46 and a height of 6, the result is 0 at the start, 6 when 0.23 s are left
  // and 0 at the end.
  return roundHalfUp(Math.sin(Math.PI * (1 - clamp(timer / duration, 0, 1))) * height);
}

export function updateCombatantActions(pet: Pet): void {
  // The result screen keeps the poses it was given.
  if (pet.battleSubState === "RESULT") return;
  for (const side of SCREEN_SIDES) {
    const popup = pet.battleDamagePopup?.target === side ? pet.battleDamagePopup : null;
    const phase = pet.battleActiveActions?.[side]?.presentationMotion?.phase ?? "idle";
    // A portrait overrides the other poses and makes both sides stand still.
    if (pet.battleSpecialPortrait) setCombatantPose(pet, side, "STANDING");
    else if (popup && pet.damageActive && popup.damage > 0) showHurtPose(pet, side);
    else setCombatantPose(pet, side, popup && pet.dodgeActive ? "BATTLE_WALKING" : MOTION_POSES[phase]);
  }
}
