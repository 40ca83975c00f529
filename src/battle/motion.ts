/*
 * Computes where an attacker and a clash stand at a given moment, without keeping any state
 * between calls. An attack runs through approach, optional collision hold and return, with
 * separate approach curves for strikes and shots. A clash gets a damped sway plus either a push or
 * a breakthrough towards the loser. Offsets are rounded, while progress values stay fractional.
 */
import type { BattleMoveKind, CollisionOutcome, ScreenSide } from "../data/battle";
import type { AttackMotion, ClashSway } from "../data/battle-scene";
import { clamp, roundHalfUp } from "../shared/numbers";
import { BATTLE_TIMING } from "./timing";

/** An animated move; times are on the presentation clock. */
export interface AnimatedMove {
  readonly moveKind: BattleMoveKind;
  readonly launchedAt: number;
  readonly impactAt: number;
  /** When the attacker is back in its place. */
  readonly resolvedAt: number;
  /**
   * Counted from the impact; zero lets the return start at once.
   */
  readonly collisionHoldMs: number;
}

/** An animated collision; `timer` counts down from `duration`, in seconds. */
export interface AnimatedCollision {
  readonly outcome: Uppercase<CollisionOutcome>;
  readonly winner: ScreenSide | null;
  readonly large: boolean;
  readonly timer: number;
  readonly duration: number;
}

const STILL: AttackMotion = {
  phase: "idle",
  progress: 0,
  offset: 0,
  verticalOffset: 0,
  projectileProgress: 0,
};

const NO_SWAY: ClashSway = { progress: 0, swayX: 0, pushX: 0, breakthrough: 0, impactOffsetX: 0 };
const SWAYS = 3.5;
const SWAY_WIDTH = 3;
const PUSH_WIDTH = 20;
const BREAKTHROUGH_WIDTH = 8;

/** Runs or recoils up to the impact, holds through a collision, then returns. */
export function attackMotionAt(move: AnimatedMove, time: number): AttackMotion {
  // The impact is at least 1 ms after the launch and the end at least 1 ms after the impact, so
  // neither division below can be by zero.
  const impactAt = Math.max(move.launchedAt + 1, move.impactAt);
  const endsAt = Math.max(impactAt + 1, move.resolvedAt);
  if (time < move.launchedAt) return STILL;
  if (time > endsAt) return { ...STILL, progress: 1 };

  const shoots = move.moveKind === "projectile";
  if (time <= impactAt) {
    const progress = (time - move.launchedAt) / (impactAt - move.launchedAt);
    return shoots ? shotMotion(progress) : strikeMotion(progress);
  }

  // A shooter is pushed back, hence the negative reach.
  const reach = shoots ? -BATTLE_TIMING.projectileRecoilOffset : BATTLE_TIMING.physicalImpactOffset;
  const holdsUntil = impactAt + move.collisionHoldMs;
  if (time <= holdsUntil) {
    return { ...STILL, phase: "strike", progress: 1, offset: reach, projectileProgress: shoots ? 1 : 0 };
  }
  // A hold that lasts beyond the end would make the return's length zero or negative; this keeps
  // at least 1 ms.
  const returnsAt = Math.min(endsAt - 1, holdsUntil);
  const progress = (time - returnsAt) / (endsAt - returnsAt);
  // The attacker leaves quickly and settles slowly: halfway through, one eighth of the reach is
  // left.
  return { ...STILL, phase: "return", progress, offset: roundHalfUp(reach * (1 - progress) ** 3) };
}

function strikeMotion(progress: number): AttackMotion {
  const { physicalRunLungeRatio, physicalRunContactOffset, physicalImpactOffset } = BATTLE_TIMING;
  if (progress < physicalRunLungeRatio) {
    return {
      ...STILL,
      phase: "advance",
      progress,
      offset: roundHalfUp(physicalRunContactOffset * (progress / physicalRunLungeRatio) ** 2),
    };
  }
  // The lunge restarts at 0 from the contact offset, so the two curves join without a jump.
  const lunge = (progress - physicalRunLungeRatio) / (1 - physicalRunLungeRatio);
  const offset = roundHalfUp(
    physicalRunContactOffset + lunge ** 2 * (physicalImpactOffset - physicalRunContactOffset),
  );
  return { ...STILL, phase: "strike", progress, offset };
}

function shotMotion(progress: number): AttackMotion {
  const { projectileRecoilRatio, projectileRecoilOffset, projectileRecoilHeight, projectileLaunchRatio } =
    BATTLE_TIMING;
  // Recoil reaches 1 early in the approach and stays there, so the shooter remains pushed back
  // until the impact.
  const recoil = Math.min(1, progress / projectileRecoilRatio);
  // The hop is a parabola that peaks at half recoil and is back to zero at full recoil.
  // Subtracting from 0, rather than negating, avoids -0 at rest.
  return {
    phase: recoil < 1 ? "recoil" : "strike",
    progress,
    offset: 0 - roundHalfUp((1 - (1 - recoil) ** 2) * projectileRecoilOffset),
    verticalOffset: 0 - roundHalfUp(projectileRecoilHeight * 4 * recoil * (1 - recoil)),
    projectileProgress: progressAfter(projectileLaunchRatio, progress),
  };
}

export function clashSwayAt({ outcome, winner, large, timer, duration }: AnimatedCollision): ClashSway {
  if (!large) return NO_SWAY;
  const progress = 1 - clamp(timer / duration, 0, 1);
  const breakthrough = outcome === "BREAK" ? progressAfter(0.66, progress) : 0;
  // Push and breakthrough belong to different outcomes, so at most one of them is nonzero.
  const push = outcome === "CLASH" ? progressAfter(0.18, progress) : 0;
  // Without a winner the direction is 0, which leaves only the sway.
  const direction = winner === null ? 0 : winner === "PLAYER" ? 1 : -1;

  // Three and a half swings that shrink linearly and end at zero.
  const swayX = roundHalfUp(Math.sin(progress * SWAYS * 2 * Math.PI) * (1 - progress) * SWAY_WIDTH);
  const pushX = roundHalfUp(direction * push * PUSH_WIDTH);
  const impactOffsetX = swayX + pushX + roundHalfUp(direction * breakthrough * BREAKTHROUGH_WIDTH);
  return { progress, swayX, pushX, breakthrough, impactOffsetX };
}

/** Maps `progress` from the range `start`-1 to 0-1. */
function progressAfter(start: number, progress: number): number {
  // From a start of 0.66, a progress of 0.83 becomes 0.17 / 0.34 = 0.5; anything before the start
  // gives 0.
  return clamp((progress - start) / (1 - start), 0, 1);
}
