import { clamp } from "../../shared/numbers";

/** The page and the server must use the same rules: bump the rules version when changing anything below. */
export const TRAINING_PROTOCOL_VERSION = "zelvo-training-1";
export const TRAINING_RULES_VERSION = "zelvo-training-rules-2";

export const FIRST_TRAINING_STAGE = 2;

/** Far more inputs than anyone can enter in the longest game. */
export const MAX_TRANSCRIPT_EVENTS = 512;

export interface TrainingDifficulty {
  id: "easy" | "medium" | "hard";
  trainingCountGain: number;
  strengthGain: number;
  weightLoss: number;
  careBonus: number;
  /** Speed multiplier for the game's timers and movement. */
  speed: number;
  powerSpeed?: number;
  reflexSpeed?: number;
}

const EASY: TrainingDifficulty = {
  id: "easy",
  trainingCountGain: 2,
  strengthGain: 1,
  weightLoss: 1,
  careBonus: 0,
  speed: 0.4,
  powerSpeed: 0.6,
  reflexSpeed: 0.5,
};

/** Twelve sessions (a full energy bar pays for twenty) meet the highest training requirement of any evolution. */
const MEDIUM: TrainingDifficulty = {
  id: "medium",
  trainingCountGain: 4,
  strengthGain: 1,
  weightLoss: 2,
  careBonus: 1,
  speed: 1,
};

const HARD: TrainingDifficulty = {
  id: "hard",
  trainingCountGain: 6,
  strengthGain: 2,
  weightLoss: 3,
  careBonus: 2,
  speed: 3,
  powerSpeed: 1.45,
  reflexSpeed: 1.8,
};

const TRAINING_DIFFICULTIES: readonly TrainingDifficulty[] = [EASY, MEDIUM, HARD];

export function trainingDifficultyAt(index: number): TrainingDifficulty {
  return TRAINING_DIFFICULTIES[clamp(index, 0, TRAINING_DIFFICULTIES.length - 1)] ?? MEDIUM;
}

/** The power game: at speed 1 it is won with a little more than four taps a second. */
export const POWER_SECONDS = 10;
export const POWER_PER_TAP = 5;
export const POWER_DECAY_PER_SECOND = 14;
export const POWER_SUCCESS_THRESHOLD = 80;

/** How long "READY" shows before each shot, at speed 1. */
export const SHOOT_HINT_SECONDS = 0.3;
/**
 * An unfired shot counts as a miss after this much real time, on every difficulty. The limit only exists so that an
 * abandoned game ends, on the page and in the server's replay.
 */
export const SHOOT_TIMEOUT_SECONDS = 10;
export const SHOT_IMPACT_SECONDS = 0.39;
export const SHOT_REACTION_SECONDS = 0.5;
export const SHOT_SPEED = 120;
export const SHOT_START_X = 32;
export const SHOT_END_X = 64;

/** The open lane of each shot (1 = upper). No lane is open more than three times in a pattern. */
export const SHOOT_PATTERNS: readonly (readonly (0 | 1)[])[] = [
  [1, 0, 0, 1, 0],
  [0, 1, 0, 1, 1],
  [0, 0, 1, 0, 1],
  [1, 1, 0, 1, 0],
  [0, 1, 1, 0, 0],
  [1, 0, 1, 1, 0],
  [1, 0, 0, 0, 1],
  [0, 1, 1, 0, 1],
];

export function patternIndexFromSeed(seed: number): number {
  return seed % SHOOT_PATTERNS.length;
}

/** Where the pointer of the reflex game must be stopped, on its track of 0 to 100. */
export const REFLEX_TARGET_ZONE = { start: 40, end: 60 };
export const REFLEX_POINTER_SPEED = 100;
export const REFLEX_PAUSE_SECONDS = 0.25;
export const REFLEX_SUCCESS_HITS = 3;

/** Shots or pointer stops per game. */
export const TRAINING_ATTEMPTS = 5;
export const SHOOT_SUCCESS_HITS = 3;

/** Long enough for the attack's impact animation to play in full. */
export const ATTACK_SECONDS = 0.9;
export const ATTACK_IMPACT_FRACTION = 0.55;

export const TRAINING_RESULT_SECONDS = 3;

/** Effort counter points per effort heart. */
export const EFFORT_COUNTER_STEP = 4;
