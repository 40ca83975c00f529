import { clamp } from "../../shared/numbers";

/** Page and server judge a training alike only under the same versions: a change below needs a new one. */
export const TRAINING_PROTOCOL_VERSION = "zelvo-training-1";
export const TRAINING_RULES_VERSION = "zelvo-training-rules-1";

/** The youngest that train. */
export const FIRST_TRAINING_STAGE = 2;

/** Much more than the quickest fingers enter into the longest game. */
export const MAX_TRANSCRIPT_EVENTS = 512;

export interface TrainingDifficulty {
  id: "easy" | "medium" | "hard";
  trainingCountGain: number;
  strengthGain: number;
  weightLoss: number;
  careBonus: number;
  /** How fast a game's clocks run. */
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

/** Twelve sessions, of the twenty that a full purse pays, lead to the forms that ask for the most training. */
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

/** A shot is announced, then due, and missed when it is not fired until then. */
export const SHOOT_HINT_SECONDS = 0.3;
export const SHOOT_DUE_SECONDS = 0.6;
export const SHOT_IMPACT_SECONDS = 0.39;
export const SHOT_REACTION_SECONDS = 0.5;
export const SHOT_SPEED = 120;
export const SHOT_START_X = 32;
export const SHOT_END_X = 64;

/** The open lane of every shot, 1 for the upper one; no lane wins more than three times. */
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

/** Shots, or stops of the pointer, in one game. */
export const TRAINING_ATTEMPTS = 5;
export const SHOOT_SUCCESS_HITS = 3;

/** The blow against the bag: long enough for its impact to show in full. */
export const ATTACK_SECONDS = 0.9;
export const ATTACK_IMPACT_FRACTION = 0.55;

export const TRAINING_RESULT_SECONDS = 3;

/** Trainings count towards hearts of effort. */
export const EFFORT_COUNTER_STEP = 4;
