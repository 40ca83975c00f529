import type { PetAction } from "./screens";

/** The three trainings in the order of their menu, and the one of the crossover device line. */
export type TrainingModeName = "easy" | "medium" | "hard" | "zurgo";

export type TrainingOutcome = "success" | "partial" | "failure";

/** The pet's action during training; input is accepted only in "TRAINING". */
export type TrainingAction = Extract<
  PetAction,
  | "TRAINING"
  | "TRAINING_UP"
  | "TRAINING_DOWN"
  | "TRAINING_POWER_ATTACK"
  | "TRAINING_TIMING_ATTACK"
  | "HAPPY"
  | "ANGRY"
>;

/**
 * The state of a training game: held on the pet during play, and in a standalone record when a transcript is
 * judged. Timers are in seconds; power and pointer range from 0 to 100.
 */
export interface TrainingGame {
  /** 0 power, 1 shoot, 2 reflex. */
  trainingMode: number;
  trainingDifficulty: number;
  /** The crossover device line trains in two parts: first the shots, then the power. */
  zurgoTrainingPhase: 0 | 1 | 2;
  /** Null when no game is under way. */
  trainingAction: TrainingAction | null;
  /** How long the game has lasted, in milliseconds. */
  _trainingProtocolElapsedMs: number;
  trainingTimer: number;
  trainingPower: number;
  /** The index of the pattern that the shots must follow. */
  currentTraining: number;
  /** Shots done. */
  offsetTraining: number;
  /** One bit per shot that missed, the first shot in the lowest bit. */
  trainingMissedShots: number;
  /** Correct shots, or hits of the pointer. */
  correctTrainingGuess: number;
  /** Positive while the hint for the next shot is showing, negative once the shot is due. */
  trainingHintTimer: number;
  trainingProjectileX: number;
  trainingImpactTimer: number;
  /** 1 is the upper lane. */
  trainingImpactLane: 0 | 1;
  trainingPointer: number;
  trainingDirection: -1 | 1;
  trainingTargetZone: { start: number; end: number };
  trainingAttempts: number;
  /** Pointer reversals since the last attempt. */
  trainingBoundaryHits: number;
  trainingPaused: boolean;
  trainingPauseTimer: number;
  trainingAttackTimer: number;
  trainingAttackDuration: number;
  /** The fraction of the attack at which it hits the bag. */
  trainingAttackImpactAt: number;
  trainingAttackSuccess: boolean;
  trainingProjectileActive: boolean;
}

/** The request for a training challenge. */
export interface TrainingRequest {
  mode: TrainingModeName;
  difficulty: number;
  rulesVersion: string;
}

/** A training the server issued; its outcome is judged from the transcript. */
export interface TrainingChallenge {
  id: string;
  mode: TrainingModeName;
  difficulty: number;
  seed: number;
  protocolVersion: string;
  rulesVersion: string;
  petId?: number | string;
  status?: string;
  issuedAt?: string;
  earliestCompleteAt?: string;
  expiresAt?: string;
  [field: string]: unknown;
}

export interface TrainingInput {
  sequence: number;
  /** Integer milliseconds since the game began, increasing. */
  offsetMs: number;
  type: "tap" | "choice" | "press";
  value?: "up" | "down";
}

export interface TrainingTranscript {
  events: TrainingInput[];
}

/**
 * The progress of a server-verified training, stored so that a reload neither loses a result nor sends a
 * duplicate request.
 */
export type TrainingJournalEntry = {
  petId: number;
  /** The `changedAt` of the pet's server identity when the entry was written. */
  generationChangedAt: string;
} & (
  | { kind: "issue"; request: TrainingRequest; requestKey: string; askedAt?: number }
  | { kind: "issued"; request: TrainingRequest; requestKey: string; challenge: TrainingChallenge }
  | {
      kind: "completion";
      challenge: TrainingChallenge;
      transcript: TrainingTranscript;
      completionKey: string;
    }
);
