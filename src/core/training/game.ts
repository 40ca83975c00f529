/*
 * Runs the three training games as a state machine over plain data, without drawing, sound or
 * randomness. `trainingAction` is the state, and null means that no game is running. Callers set a
 * game up, then alternate between advancing its clock and applying inputs that
 * `acceptsTrainingInput` allows; the outcome is final once the action is null. Live play and the
 * judge's replay share these functions, so a change to a rule or to the order of steps affects
 * both.
 */
import type { TrainingGame, TrainingInput, TrainingModeName, TrainingOutcome } from "../../data/training";
import {
  ATTACK_IMPACT_FRACTION,
  ATTACK_SECONDS,
  POWER_DECAY_PER_SECOND,
  POWER_PER_TAP,
  POWER_SECONDS,
  POWER_SUCCESS_THRESHOLD,
  REFLEX_PAUSE_SECONDS,
  REFLEX_POINTER_SPEED,
  REFLEX_SUCCESS_HITS,
  REFLEX_TARGET_ZONE,
  SHOOT_HINT_SECONDS,
  SHOOT_PATTERNS,
  SHOOT_SUCCESS_HITS,
  SHOOT_TIMEOUT_SECONDS,
  SHOT_END_X,
  SHOT_IMPACT_SECONDS,
  SHOT_REACTION_SECONDS,
  SHOT_SPEED,
  SHOT_START_X,
  TRAINING_ATTEMPTS,
  type TrainingDifficulty,
  trainingDifficultyAt,
} from "./constants";

/**
 * The games advance in fixed 1 ms steps, the resolution of recorded inputs. The result therefore depends only on
 * the inputs and their times, and the server's replay matches the page at any frame rate.
 */
const STEP_SECONDS = 0.001;

/** Values of `trainingMode`; 2 is the reflex game. */
const POWER = 0;
const SHOOT = 1;

/**
 * The order matters: a mode's index is its `trainingMode`, so "easy" is the power game (0),
 * "medium" the shoot game (1) and "hard" the reflex game (2). The two-phase "zurgo" has no index
 * here.
 */
export const TRAINING_MODES: readonly TrainingModeName[] = ["easy", "medium", "hard"];

export interface TrainingSetup {
  mode: TrainingModeName;
  difficulty: number;
  /** Index into `SHOOT_PATTERNS`. */
  pattern: number;
}

/**
 * An idle game: with a null action, advancing it runs no steps. The target zone is copied so that
 * games do not share one object.
 */
export function newTrainingGame(): TrainingGame {
  return {
    trainingMode: POWER,
    trainingDifficulty: 1,
    zurgoTrainingPhase: 0,
    trainingAction: null,
    _trainingProtocolElapsedMs: 0,
    trainingTimer: 0,
    trainingPower: 0,
    currentTraining: 0,
    offsetTraining: 0,
    trainingMissedShots: 0,
    correctTrainingGuess: 0,
    trainingHintTimer: 0,
    trainingProjectileX: 0,
    trainingImpactTimer: 0,
    trainingImpactLane: 0,
    trainingPointer: 0,
    trainingDirection: 1,
    trainingTargetZone: { ...REFLEX_TARGET_ZONE },
    trainingAttempts: 0,
    trainingBoundaryHits: 0,
    trainingPaused: false,
    trainingPauseTimer: 0,
    trainingAttackTimer: 0,
    trainingAttackDuration: ATTACK_SECONDS,
    trainingAttackImpactAt: ATTACK_IMPACT_FRACTION,
    trainingAttackSuccess: false,
    trainingProjectileActive: false,
  };
}

/**
 * Overwrites every game field, including the clock, so nothing carries over from the previous
 * game. `game` may be a whole pet, whose other fields stay untouched.
 */
export function setUpTrainingGame(game: TrainingGame, { mode, difficulty, pattern }: TrainingSetup): void {
  const isTwoPhase = mode === "zurgo";
  Object.assign(game, newTrainingGame(), {
    trainingMode: isTwoPhase ? SHOOT : TRAINING_MODES.indexOf(mode),
    trainingDifficulty: difficulty,
    zurgoTrainingPhase: isTwoPhase ? 1 : 0,
    trainingAction: "TRAINING",
    trainingTimer: mode === "easy" ? POWER_SECONDS : 0,
    trainingHintTimer: SHOOT_HINT_SECONDS,
    currentTraining: pattern,
  } satisfies Partial<TrainingGame>);
}

/** Advances the game to `untilMs`. Without input every game eventually ends, and its clock stops there. */
export function advanceTrainingGame(game: TrainingGame, untilMs: number): void {
  const difficulty = trainingDifficultyAt(game.trainingDifficulty);
  // Only whole milliseconds are stepped, while the clock keeps the fraction. Advancing to 16.7
  // runs 16 steps; advancing from there to 33.4 runs 17, so short frames lose no time.
  const end = Math.floor(untilMs);
  let elapsed = Math.floor(game._trainingProtocolElapsedMs);
  while (game.trainingAction && elapsed < end) {
    step(game, difficulty);
    elapsed += 1;
  }
  // A running game's clock never moves back, even if `untilMs` lies in the past. A finished game
  // keeps the millisecond at which it ended, which the judge reports as the duration.
  game._trainingProtocolElapsedMs = game.trainingAction
    ? Math.max(game._trainingProtocolElapsedMs, untilMs)
    : elapsed;
}

/**
 * Each mode takes one input type, found by its index. Inputs are refused while a shot or attack is
 * under way, during the reaction to a shot and during the reflex game's pause.
 */
export function acceptsTrainingInput(game: TrainingGame, type: TrainingInput["type"]): boolean {
  const isOpen = game.trainingAction === "TRAINING" && !game.trainingPaused;
  return isOpen && type === (["tap", "choice", "press"] as const)[game.trainingMode];
}

/**
 * Does not check whether the game is open to the input, so callers must ask `acceptsTrainingInput`
 * first. A choice other than "up", even a missing one, shoots down.
 */
export function applyTrainingInput(
  game: TrainingGame,
  { type, value }: Omit<TrainingInput, "sequence" | "offsetMs">,
): void {
  if (type === "tap") game.trainingPower = Math.min(100, game.trainingPower + POWER_PER_TAP);
  else if (type === "press") strike(game, isOnTarget(game));
  else shoot(game, value === "up" ? 1 : 0);
}

/** The outcome of a finished game. In the two-phase training, passing only the shoot phase is "partial". */
export function trainingOutcomeOf(game: TrainingGame): TrainingOutcome {
  const { trainingMode, zurgoTrainingPhase, correctTrainingGuess } = game;
  if (hasWon(game)) return "success";
  // In the two-phase training the phase decides, not the hits: two correct shots are "partial" in
  // the plain shoot game, but a "failure" if they end phase 1.
  const isHalfDone = zurgoTrainingPhase
    ? zurgoTrainingPhase === 2
    : trainingMode !== POWER && correctTrainingGuess > 0;
  return isHalfDone ? "partial" : "failure";
}

/**
 * The outcome of a training of which only its last game and success are known. The two-phase training reaches the power
 * game only by passing the shoot phase; on other device lines a partial outcome counts as a failure.
 */
export function reportedTrainingOutcome(mode: number, success: boolean): TrainingOutcome {
  if (success) return "success";
  return mode === POWER ? "partial" : "failure";
}

/**
 * The mode is checked first because the second phase of the two-phase training still holds the
 * correct shots of the first, which must not win the power game.
 */
function hasWon({ trainingMode, trainingAttackSuccess, correctTrainingGuess }: TrainingGame): boolean {
  if (trainingMode === POWER) return trainingAttackSuccess;
  return correctTrainingGuess >= (trainingMode === SHOOT ? SHOOT_SUCCESS_HITS : REFLEX_SUCCESS_HITS);
}

function step(game: TrainingGame, difficulty: TrainingDifficulty): void {
  // Runs down in every state, because the impact effect outlasts the shot and overlaps the
  // reaction that follows it.
  game.trainingImpactTimer = Math.max(0, game.trainingImpactTimer - STEP_SECONDS);
  switch (game.trainingAction) {
    case "TRAINING":
      if (game.trainingMode === POWER) charge(game, difficulty);
      else if (game.trainingMode === SHOOT) awaitShot(game, difficulty);
      else swing(game, difficulty);
      break;
    case "TRAINING_UP":
    case "TRAINING_DOWN":
      fly(game, difficulty);
      break;
    case "TRAINING_POWER_ATTACK":
      if (advanceAttack(game)) game.trainingAction = null;
      break;
    case "TRAINING_TIMING_ATTACK":
      if (advanceAttack(game)) countStrike(game);
      break;
    // The reactions "HAPPY" and "ANGRY" that `countShot` sets between shots. They last equally
    // long at every difficulty, since this timer is not scaled by speed.
    default:
      game.trainingPauseTimer -= STEP_SECONDS;
      if (game.trainingPauseTimer <= 0) game.trainingAction = "TRAINING";
  }
}

function charge(game: TrainingGame, { speed, powerSpeed = speed }: TrainingDifficulty): void {
  // Speed scales the countdown and the decay alike. At a speed of 2 the game lasts half as long
  // and loses the same power if it never hits zero, which leaves half the time for tapping.
  const passed = STEP_SECONDS * powerSpeed;
  game.trainingTimer = Math.max(0, game.trainingTimer - passed);
  game.trainingPower = Math.max(0, game.trainingPower - POWER_DECAY_PER_SECOND * passed);
  if (game.trainingTimer > 0) return;
  game.trainingAction = "TRAINING_POWER_ATTACK";
  // Success is fixed here, before the attack plays; the attack only shows it.
  startAttack(game, game.trainingPower >= POWER_SUCCESS_THRESHOLD);
}

function awaitShot(game: TrainingGame, { speed }: TrainingDifficulty): void {
  game.trainingHintTimer -= STEP_SECONDS * speed;
  // The hint timer keeps running below zero, at game speed; scaling the limit keeps it in real time.
  if (game.trainingHintTimer <= -SHOOT_TIMEOUT_SECONDS * speed) countShot(game, false);
}

/**
 * The chosen lane is kept only in the action, from which `fly` reads it on impact. Leaving
 * "TRAINING" also blocks a second shot during the flight.
 */
function shoot(game: TrainingGame, lane: 0 | 1): void {
  game.trainingAction = lane === 1 ? "TRAINING_UP" : "TRAINING_DOWN";
  game.trainingProjectileX = SHOT_START_X;
}

function fly(game: TrainingGame, { speed }: TrainingDifficulty): void {
  game.trainingProjectileX += SHOT_SPEED * STEP_SECONDS * speed;
  if (game.trainingProjectileX < SHOT_END_X) return;
  const lane = game.trainingAction === "TRAINING_UP" ? 1 : 0;
  game.trainingImpactTimer = SHOT_IMPACT_SECONDS;
  game.trainingImpactLane = lane;
  // If the pattern or the shot does not exist, the lookup gives undefined, which equals neither
  // lane and counts as a miss.
  countShot(game, lane === SHOOT_PATTERNS[game.currentTraining]?.[game.offsetTraining]);
}

function countShot(game: TrainingGame, isCorrect: boolean): void {
  // Misses are kept as bits by shot index: missing shots 0 and 2 gives 1 + 4 = 5. The index must
  // therefore be raised only afterwards.
  if (isCorrect) game.correctTrainingGuess += 1;
  else game.trainingMissedShots |= 1 << game.offsetTraining;
  game.offsetTraining += 1;
  if (game.offsetTraining < TRAINING_ATTEMPTS) {
    game.trainingHintTimer = SHOOT_HINT_SECONDS;
    game.trainingPauseTimer = SHOT_REACTION_SECONDS;
    game.trainingAction = isCorrect ? "HAPPY" : "ANGRY";
  } else if (game.zurgoTrainingPhase === 1 && hasWon(game)) {
    // Turns the same game into the power game. The timer has to be set here because the setup
    // fills it only for "easy"; the power is still 0, since the shoot game accepts no taps.
    game.zurgoTrainingPhase = 2;
    game.trainingMode = POWER;
    game.trainingTimer = POWER_SECONDS;
    game.trainingAction = "TRAINING";
  } else {
    game.trainingAction = null;
  }
}

/** The pointer sweeps back and forth; a full round trip without a press costs an attempt. */
function swing(game: TrainingGame, { speed, reflexSpeed = speed }: TrainingDifficulty): void {
  if (game.trainingPaused) {
    game.trainingPauseTimer -= STEP_SECONDS;
    game.trainingPaused = game.trainingPauseTimer > 0;
    return;
  }
  game.trainingPointer += game.trainingDirection * REFLEX_POINTER_SPEED * STEP_SECONDS * reflexSpeed;
  const isAtEnd = game.trainingPointer >= 100;
  // A sweep starts at 0 but is not counted there, because the first step has already moved the
  // pointer above 0.
  if (!isAtEnd && game.trainingPointer > 0) return;
  game.trainingPointer = isAtEnd ? 100 : 0;
  game.trainingDirection = isAtEnd ? -1 : 1;
  game.trainingBoundaryHits += 1;
  if (game.trainingBoundaryHits >= 2) strike(game, false);
}

function isOnTarget({ trainingPointer, trainingTargetZone: { start, end } }: TrainingGame): boolean {
  return trainingPointer >= start && trainingPointer <= end;
}

/**
 * The attempt counts at once, but a hit is added only by `countStrike`, when the attack is over.
 */
function strike(game: TrainingGame, isHit: boolean): void {
  game.trainingAttempts += 1;
  game.trainingBoundaryHits = 0;
  game.trainingAction = "TRAINING_TIMING_ATTACK";
  startAttack(game, isHit);
}

/** Resets the pointer: if it stayed in the target zone, the next press would be a free hit. */
function countStrike(game: TrainingGame): void {
  if (game.trainingAttackSuccess) game.correctTrainingGuess += 1;
  game.trainingPointer = 0;
  game.trainingDirection = 1;
  // The action returns to "TRAINING" straight away, so this flag is what holds back the pointer
  // and the input until the pause ends.
  game.trainingPaused = true;
  game.trainingPauseTimer = REFLEX_PAUSE_SECONDS;
  game.trainingAction = game.trainingAttempts < TRAINING_ATTEMPTS ? "TRAINING" : null;
}

function startAttack(game: TrainingGame, isHit: boolean): void {
  game.trainingAttackTimer = 0;
  game.trainingAttackSuccess = isHit;
  game.trainingProjectileActive = true;
}

/** Returns true when the attack is over. */
function advanceAttack(game: TrainingGame): boolean {
  const { trainingAttackDuration, trainingAttackImpactAt, trainingAttackSuccess } = game;
  game.trainingAttackTimer = Math.min(trainingAttackDuration, game.trainingAttackTimer + STEP_SECONDS);
  const progress = game.trainingAttackTimer / trainingAttackDuration;
  // A hit removes the projectile at the impact point, while a miss lets it fly until the attack
  // ends.
  game.trainingProjectileActive = progress < (trainingAttackSuccess ? trainingAttackImpactAt : 1);
  return progress >= 1;
}
