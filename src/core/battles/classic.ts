/*
 * Runs the classic battle as a state machine on the pet's fields, one frame per call. A turn goes
 * through IDLE, ADVANCE, STRIKE and SHOOT, then DODGE or HIT, then RETURN, after which the other
 * side shoots or the result is shown. The outcome of a shot is settled at launch, and the states
 * after that act it out. Handlers change state through enter, which restarts the timer that
 * progressOf measures.
 */
import { classicHitChance } from "../../battle/classic-hit";
import type { ScreenSide } from "../../data/battle";
import type { BattleSubState, ShotOutcome } from "../../data/battle-scene";
import { deviceOf } from "../../data/device-lines";
import type { Pet } from "../../data/pet";
import { easeOutCubic } from "../../shared/easing";
import { roundHalfUp } from "../../shared/numbers";
import { rollHitRateModifier } from "../device-lines/daily-roll";
import { queueSound } from "../presentation/sounds";
import {
  FORWARD,
  impactX,
  opposite,
  resetOffsets,
  SCREEN_SIDES,
  SIDE_FIELDS,
  setCombatantPose,
  showHurtPose,
  showResult,
} from "./combatants";
import { finishBattleScene } from "./finish";
import { CLASSIC_HITS_TO_WIN } from "./new-fields";

/** In seconds. The banner of a timeline battle lasts as long. */
export const CLASSIC_BATTLE_TIMINGS = {
  BANNER: 1.1,
  IDLE: 0.4,
  ADVANCE: 0.6,
  STRIKE: 0.5,
  HIT: 0.4,
  DODGE: 0.8,
  RETURN: 0.6,
  RESULT: 3,
} as const;

/** In pixels. */
const ADVANCE_DISTANCE = 10;
/**
 * Added on top of the advance distance at the middle of the strike.
 */
const STRIKE_BULGE = 4;
const KNOCKBACK = 10;
const SHAKE_WIDTH = 4;
const RETURN_STEP = 4;
const SHOT_WIDTH = 16;
/** In unscaled pixels before the impact point. */
const DODGE_WINDOW = 16;

/** Pixels per second. */
const SHOT_SPEED = 130;
/** Radians per second. */
const SHAKE_SPEED = 80;
/**
 * Time between two steps of the walk back.
 */
const STEP_SECONDS = 0.2;
const HIT_FRAME_SECONDS = 0.1;
const HIT_FRAMES = 3;
/**
 * Share of the remaining gap that a health bar closes per second, before the cap in easeHealth.
 */
const HEALTH_EASING = 5;
const HEALTH_SNAP = 0.01;

interface Turn {
  shooter: ScreenSide;
  target: ScreenSide;
  dt: number;
  /** Whether the walk back takes a step in this frame. */
  isStep: boolean;
}

/**
 * A state without an entry here only gets the timers and the health bars updated.
 */
const STEPS: Partial<Record<BattleSubState, (pet: Pet, turn: Turn) => void>> = {
  IDLE: wait,
  ADVANCE: advance,
  STRIKE: strike,
  SHOOT: shoot,
  DODGE: dodge,
  HIT: takeHit,
  RETURN: walkBack,
  RESULT: (pet) => {
    // Comparing with 1 works because progressOf caps its result at exactly 1.
    if (progressOf(pet, "RESULT") === 1) finishBattleScene(pet);
  },
};

/** Plays one frame of the classic battle, in which the sides take turns to shoot until one has landed three hits. */
export function updateClassicBattle(pet: Pet, dt: number): void {
  // The state timer restarts with every state, while the step timer runs on across states.
  pet.battleStateTimer += dt;
  pet.battleStepTimer += dt;
  // Runs in every state, so a bar keeps falling after the hit itself is over.
  for (const side of SCREEN_SIDES) easeHealth(pet, side, dt);
  const isStep = pet.battleStepTimer >= STEP_SECONDS;
  if (isStep) pet.battleStepTimer = 0;
  // The player shoots first if no owner is set.
  const shooter = pet.battleProjectileOwner ?? "PLAYER";
  STEPS[pet.battleSubState]?.(pet, { shooter, target: opposite(shooter), dt, isStep });
}

function easeHealth(pet: Pet, side: ScreenSide, dt: number): void {
  const { visualHealth } = SIDE_FIELDS[side];
  // A side loses health by the hits that the opposite side has landed, and never shows less than
  // zero.
  const health = Math.max(0, CLASSIC_HITS_TO_WIN - pet[SIDE_FIELDS[opposite(side)].hits]);
  // A fall from 3 to 2 with a dt of 0.1 covers half the gap and shows 2.5. The cap at 1 keeps a
  // long frame from overshooting.
  const eased = pet[visualHealth] + (health - pet[visualHealth]) * Math.min(1, HEALTH_EASING * dt);
  // Easing alone would only come ever closer to the target, so the last hundredth is skipped.
  pet[visualHealth] = Math.abs(health - eased) < HEALTH_SNAP ? health : eased;
}

/**
 * Only for states with a fixed duration. SHOOT has none, since it ends by distance.
 */
function progressOf(pet: Pet, state: keyof typeof CLASSIC_BATTLE_TIMINGS): number {
  return Math.min(1, pet.battleStateTimer / CLASSIC_BATTLE_TIMINGS[state]);
}

/**
 * Time beyond the end of the old state is dropped and not carried over. Poses are left to the
 * caller.
 */
function enter(pet: Pet, state: BattleSubState): void {
  pet.battleSubState = state;
  pet.battleStateTimer = 0;
}

function wait(pet: Pet, { shooter }: Turn): void {
  if (progressOf(pet, "IDLE") < 1) return;
  enter(pet, "ADVANCE");
  setCombatantPose(pet, shooter, "BATTLE_WALKING");
}

function advance(pet: Pet, { shooter }: Turn): void {
  const progress = progressOf(pet, "ADVANCE");
  // Half way through, the easing has reached 0.875, so the offset is already 9 of the 10 pixels.
  // FORWARD gives it the sign of the shooter's direction.
  pet[SIDE_FIELDS[shooter].x] = FORWARD[shooter] * roundHalfUp(ADVANCE_DISTANCE * easeOutCubic(progress));
  if (progress < 1) return;
  enter(pet, "STRIKE");
  setCombatantPose(pet, shooter, "ATTACK");
}

function strike(pet: Pet, { shooter }: Turn): void {
  const progress = progressOf(pet, "STRIKE");
  // The sine rises from 0 to 1 and falls back, so the offset goes from 10 to 14 and returns to 10.
  // It joins the end of ADVANCE without a jump.
  const offset = roundHalfUp(ADVANCE_DISTANCE + Math.sin(Math.PI * progress) * STRIKE_BULGE);
  pet[SIDE_FIELDS[shooter].x] = FORWARD[shooter] * offset;
  if (progress < 1) return;
  enter(pet, "SHOOT");
  launchClassicProjectile(pet, shooter);
}

function launchClassicProjectile(pet: Pet, shooter: ScreenSide): void {
  // Starts from where the shooter stands after its advance, not from its resting place.
  pet.battleProjectileX = impactX(pet, shooter) + pet[SIDE_FIELDS[shooter].x];
  pet.battleProjectileSpeed = FORWARD[shooter] * SHOT_SPEED;
  pet.battleProjectileVisible = true;
  pet.battleImpactX = null;
  // A script decides the shots for as long as it has entries; without one, or once it is used up,
  // the shot is rolled. Each launch uses up one entry.
  pet.battleRoundResult = pet.battleScript?.shift() ?? rollShot(pet, shooter);
  pet.dodgeActive = false;
  pet.dodgeTimer = 0;
  queueSound(pet, "Attack");
}

function rollShot(pet: Pet, shooter: ScreenSide): ShotOutcome {
  // Without an opponent, its power counts as 0 and its attribute as "Free".
  const [attacker, defender] = shooter === "PLAYER" ? [pet, pet.opponent] : [pet.opponent, pet];
  const chance = classicHitChance({
    attackerPower: attacker?.power ?? 0,
    defenderPower: defender?.power ?? 0,
    attackerAttribute: attacker?.attribute ?? "Free",
    defenderAttribute: defender?.attribute ?? "Free",
    deviceType: deviceOf(pet),
    hitRateModifier: shooter === "PLAYER" ? rollHitRateModifier(pet) : 0,
  });
  // The chance is a percentage: at 75, random values below 0.75 hit.
  return pet.environment.random() < chance / 100 ? "HIT" : "DODGE";
}

function shoot(pet: Pet, { shooter, target, dt }: Turn): void {
  pet.battleProjectileX += pet.battleProjectileSpeed * dt;
  // Positive while the shot is still short of the target, whichever way it flies.
  const distance = FORWARD[shooter] * (impactX(pet, target) - pet.battleProjectileX);
  const isDodged = pet.battleRoundResult === "DODGE";
  // The window grows with the scale: at scale 2 the dodge begins 32 pixels before the impact
  // point.
  if (isDodged && distance <= DODGE_WINDOW * pet.scale) pet.dodgeActive = true;
  if (distance > 0) return;
  // A dodged shot stays visible and flies on during DODGE.
  if (isDodged) {
    enter(pet, "DODGE");
    pet.battleIsJumping = true;
    return;
  }
  enter(pet, "HIT");
  pet.damageActive = true;
  pet.damageTimer = CLASSIC_BATTLE_TIMINGS.HIT;
  pet.battleImpactX = impactX(pet, target);
  pet.battleProjectileVisible = false;
  // Counted once, on the frame of the impact, because the state has already changed by the next
  // frame. The target's health bar follows from this number.
  pet[SIDE_FIELDS[shooter].hits] += 1;
  showHurtPose(pet, target);
}

function dodge(pet: Pet, { shooter, dt }: Turn): void {
  pet.battleProjectileX += pet.battleProjectileSpeed * dt;
  if (progressOf(pet, "DODGE") < 1) return;
  pet.battleIsJumping = false;
  // The jump ends on time, but the turn waits until the shot has left the canvas on either side.
  // Otherwise it would vanish in full view.
  if (pet.battleProjectileX >= -SHOT_WIDTH && pet.battleProjectileX <= pet.canvasWidth) return;
  enter(pet, "RETURN");
  pet.dodgeActive = false;
  pet.battleProjectileVisible = false;
  setCombatantPose(pet, shooter, "BATTLE_WALKING");
}

function takeHit(pet: Pet, { shooter, target }: Turn): void {
  const { battleStateTimer: time } = pet;
  const progress = progressOf(pet, "HIT");
  // The shaking fades from 4 pixels to nothing as the hit ends.
  const shake = roundHalfUp(Math.sin(SHAKE_SPEED * time) * (1 - progress) * SHAKE_WIDTH);
  // The target is pushed the way the shot was flying, up to 10 pixels, and stays there until
  // RETURN.
  pet[SIDE_FIELDS[target].x] = FORWARD[shooter] * roundHalfUp(KNOCKBACK * progress) + shake;
  // Shows frames 0, 1 and 2 for a tenth of a second each, then starts again.
  pet.hitFrame = Math.floor(time / HIT_FRAME_SECONDS) % HIT_FRAMES;
  if (progress < 1) return;
  enter(pet, "RETURN");
  pet.damageActive = false;
  setCombatantPose(pet, shooter, "BATTLE_WALKING");
  setCombatantPose(pet, target, "WALKING");
}

function walkBack(pet: Pet, { target, isStep }: Turn): void {
  // Both sides walk, since the shooter has advanced and a target that was hit has been pushed
  // back.
  for (const side of isStep ? SCREEN_SIDES : []) {
    const { x } = SIDE_FIELDS[side];
    // An offset of 10 goes to 6, 2 and 0. The minimum keeps the last step from passing zero.
    pet[x] -= Math.sign(pet[x]) * Math.min(RETURN_STEP, Math.abs(pet[x]));
  }
  if (progressOf(pet, "RETURN") < 1) return;
  // Clears what is left if the time ran out before the last step.
  resetOffsets(pet);
  pet.battleProjectileOwner = target;
  pet.battleRound += 1;
  // Checked only after the walk back, so the winning hit is played to its end before the result
  // shows.
  if (Math.max(pet.battleHits, pet.opponentHits) >= CLASSIC_HITS_TO_WIN) {
    showResult(pet, { won: pet.battleHits >= CLASSIC_HITS_TO_WIN, winSound: "Happy" });
    return;
  }
  enter(pet, "IDLE");
  for (const side of SCREEN_SIDES) setCombatantPose(pet, side, "WALKING");
}
