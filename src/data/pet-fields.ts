import type { MemoryInventory } from "./battle";
import type {
  BattleFields,
  BattleRecordFields,
  BattleRewardScreen,
  PendingQuestBattleReward,
} from "./battle-fields";
import type {
  CrossoverDeviceFields,
  CrossoverRosterFields,
  DailyRollFields,
  FusionDeviceFields,
} from "./device-line-fields";
import type { AccountEventProgress, GameEventState } from "./events";
import type { IdentityFields } from "./identity-fields";
import type { MemoryUiState } from "./memory-ui";
import type { PlayLevelReward, PlayState } from "./play";
import type { QuestFields } from "./quest-fields";
import type { CareAction, ProgressionEvent } from "./queues";
import type { EventAudioCommand } from "./scenes";
import type { PetAction, PetAnimationName, PetScreen } from "./screens";
import type { ShopPopups } from "./shop-popups";
import type { SpriteAnimationState, SpriteFrame } from "./sprites";
import type { TrainingChallenge, TrainingGame, TrainingTranscript } from "./training";

/** All of a pet's state: plain data that rules change in place. */
export interface PetFields
  extends IdentityFields,
    VitalFields,
    AccountFields,
    BattleRecordFields,
    SleepFields,
    ScreenFields,
    BodyFields,
    EvolutionFields,
    QuestFields,
    ServerAndEventFields,
    CrossoverRosterFields,
    DailyRollFields,
    CrossoverDeviceFields,
    FusionDeviceFields,
    MemoryUiState,
    BattleFields,
    TrainingFields,
    SoundFields,
    LoadedFields {}

export interface Dropping {
  x: number;
}

export type CallReason = "hunger" | "strength" | "sleep";

export type EmotionType =
  | "neutral"
  | "happy"
  | "hungry"
  | "wants_training"
  | "sleepy"
  | "exhausted"
  | "sick"
  | "dirty"
  | "upset"
  | "overfed"
  | "battle_ready"
  | "training";

/** The balloon beside the pet; `emotion` is a row of the balloon sheet. */
export interface EmotionBalloon {
  type: EmotionType;
  emotion: number;
  intensity: number;
  priority: number;
  source: string;
  frame: number;
  visible: boolean;
}

/** The max number of hunger, strength, effort or condition hearts. */
export const FULL_HEARTS = 4;
/** Meals on a full stomach that carry no penalty; the crossover device accepts no more than this. */
export const OVERFEED_LIMIT = 10;

export const FIRST_BATTLE_STAGE = 3;

/** Hearts, care counters and their timers. */
export interface VitalFields {
  /** The moment up to which the pet has lived: its last tick or catch-up, in milliseconds since the epoch. */
  lastPlayed: number;
  hunger: number;
  strength: number;
  weight: number;
  /** Days lived. */
  age: number;
  poopCount: number;
  poopPositions: Dropping[];
  isSick: boolean;
  isDead: boolean;
  effort: number;
  conditionHearts: number;
  careScore: number;
  careMistakes: number;
  proteinOverdose: number;
  overfeedCount: number;
  sleepDisturbances: number;
  injuryCount: number;
  trainingCount: number;
  trainingMastery: number;
  trainingPowerMastery: number;
  trainingShootMastery: number;
  trainingReflexMastery: number;
  _proteinCount: number;
  _effortTrainingCounter: number;
  foodType: "MEAT" | "PROTEIN" | null;
  mood: EmotionBalloon;
  _needBalloonTimers: { hunger?: number; strength?: number };
  isCalling: boolean;
  _callReasons: Partial<Record<CallReason, boolean>>;
  _callTimers: Partial<Record<CallReason, number>>;
  _callCooldowns: Partial<Record<CallReason, number>>;
  _sleepCallHandled: boolean;
  _poopTimer: number;
  _callTimer: number;
  _poopPauseTimer: number;
  _healthTimer: number;
  _heartDropTimer: number;
  _heartDropTimers: { hunger: number; strength: number };
  _neglectTimer: number;
  _sickTimer: number;
  /** Nobody is watching: the game is closed, or open without any input for an hour. Not saved. */
  isUnattended: boolean;
  poopAnimationTimer: number;
  _nextHungerDropThreshold: number;
  _nextStrengthDropThreshold: number;
  _heartDropThresholdModes: { hunger: DecayMode; strength: DecayMode };
}

/** The pet's copy of the account's economy. */
export interface AccountFields {
  energy: number;
  maxEnergy: number;
  accountEnergy?: number;
  maxAccountEnergy?: number;
  accountBits: number;
  accountInventory: Record<string, number>;
  /** Energy for activities that the account has already paid; not saved. */
  _prepaidActivityEnergy: number;
  adsRemoved: boolean;
  careCleanerCount: number;
  careResetterCount: number;
  reviveBackupCount: number;
  reviveBackupLoading: boolean;
}

export type SleepMode = "automatic" | "manual";
export type SleepKind = "natural" | "nap";

/** Sleep, lights and the game clock; timers in seconds. */
export interface SleepFields {
  isSleeping: boolean;
  lightsOn: boolean;
  gameClockMode: "device" | "manual";
  sleepMode: SleepMode;
  automaticSleepEnabled: boolean;
  automaticLightsEnabled: boolean;
  wakeUpTimer: number;
  _sleepPendingTimer: number;
  _sleepBalloonTimer: number;
  _sleepDebt: number;
  _sleepAuthorityVersion: number;
  _sleepKind: SleepKind | null;
  _sleepPendingManualOverride: boolean;
  _manualSleepOverride: boolean;
  _sleepEnergyWakeLock: boolean;
  _dailySleepScheduled: boolean;
  _wakeOnPlayerReturn: boolean;
  _returnWakeAnimationTimer: number;
  _returnWakeAnimationWoke: boolean;
  _sleepEnergyTotalSeconds: number;
  /** All energy that sleep has ever restored to the account. The server adds what it has not seen yet. */
  _sleepEnergyTotalPoints: number;
  _sleepEnergyProgressSeconds: number;
  /** The game clock: seconds since the game day's midnight. */
  _ageTimer: number;
  _playerTimezoneOffsetMinutes: number;
  /** The local day of a device-synced clock, in days since the epoch; not saved. */
  _gameClockDay: number | null;
}

/** A species that the pet has met; `marker` is its field guide entry. */
export interface FieldGuideDiscovery {
  rosterId: string;
  name: string;
  marker: string;
}

/** Menus, popups and the screen fade. */
export interface ScreenFields extends ShopPopups {
  screen: PetScreen;
  /** A panel, popup or dialog hides the screen. Not saved. */
  isCovered: boolean;
  menuPage: number;
  activitySelection: number;
  battleModeSelection?: number;
  menuFeedback: string | null;
  /** Milliseconds since the epoch. */
  menuFeedbackUntil: number;
  transitionAlpha: number;
  transitionTarget: PetScreen | null;
  transitionDirection: -1 | 0 | 1;
  battleRewardScreen: BattleRewardScreen | null;
  pendingQuestBattleReward: PendingQuestBattleReward | null;
  questBattleRewardClaims: string[];
  playState: PlayState | null;
  _fieldGuideUnlocks: string[];
  _fieldGuideDiscoveryQueue: FieldGuideDiscovery[];
  _playLevelRewardQueue: PlayLevelReward[];
  isPaused: boolean;
}

/** Position, size and animation on screen. */
export interface BodyFields {
  scale: number;
  spriteSize: number;
  drawSize: number;
  canvasWidth: number;
  canvasHeight: number;
  viewCanvasSize: { width: number; height: number } | null;
  x: number;
  y: number;
  /** True while the pet faces and walks left. */
  flip: boolean;
  currentAction: PetAction;
  animations: Partial<Record<PetAnimationName, SpriteAnimationState>>;
  currentAnimation: SpriteAnimationState | null;
  popups: { skull: SpriteFrame[] };
  _popupIndex: number;
  _popupTimer: number;
  waveX: number;
  _movementStepTimer: number;
  isCleaning: boolean;
  happyEmojiTimer: number;
  happyBounceTimer: number;
  _eggSoundPlayed: boolean;
}

export type EvolutionMode = "automatic" | "manual";

/** Evolution and rebirth; times in seconds of the pet's evolution clock. */
export interface EvolutionFields {
  evolvedTime: number;
  timeToEvolve: number;
  evolutionTimingVersion: number;
  _evolutionWaitReason: "" | "chance" | "requirements";
  _evolutionWaitSignature: string;
  _evolutionRetryAt: number;
  /** Milliseconds since the epoch. */
  _evolutionParkedUntilMs: number;
  evolutionMode: EvolutionMode;
  requiresServerEvolutionAuthorization: boolean;
  _pendingServerEvolutionTarget: string | null;
  _serverEvolutionAttemptInFlight: boolean;
  _authorizedHatchTarget: string | null;
  _hatchingTriggered: boolean;
  _pendingStoryEvolution: string | null;
  _quacAreaFImmediateTarget: string | null;
  isEvolving: boolean;
  evolutionTimer: number;
  evolutionTargetName: string | null;
  evolutionChoices: string[];
  evolutionChoiceSelection: number;
  isRebirthing: boolean;
  rebirthTimer: number;
}

/** Scripted events, and the pet's side of the server's two queues. */
export interface ServerAndEventFields {
  gameEventState: GameEventState;
  accountEventProgress: AccountEventProgress;
  eventBattleContext?: { kind: string; eventId: string } | null;
  _authorizingGameEvents?: Set<string>;
  _needsSave: boolean;
  _forceSave: boolean;
  _pendingProgressionEvents: ProgressionEvent[];
  _progressionEventSequence: number;
  _progressionSyncRequired: boolean;
  _progressionClockOffsetMs: number;
  _pendingCareActions: CareAction[];
  _careActionSequence: number;
  _careSyncRequired: boolean;
  _careActionContractVersion: number;
  _serverStateRevision?: number;
  _serverSimulationRevision?: number;
  _serverCompetitiveIdentity?: CompetitiveIdentity;
  _serverProgression?: ServerProgression;
  _serverCareAuthority?: {
    lastSequence?: number;
    /** The id of the last care action in each recent save that included any. */
    settledActionIds?: string[];
    [field: string]: unknown;
  };
}

/** The server's authoritative record of the pet's species and when it may evolve. */
export interface CompetitiveIdentity {
  speciesName?: string;
  /** ISO date-time. */
  changedAt?: string;
  /** ISO date-time. */
  evolutionReadyAt?: string;
  verified?: boolean;
  /** See `isKeepsake`. */
  imported?: boolean;
  [field: string]: unknown;
}

export interface ServerProgression {
  version?: number;
  counters?: Record<string, number>;
  competitiveCounters?: Record<string, number>;
  lastSequence?: number;
  updatedAt?: string | number;
  [field: string]: unknown;
}

export interface TrainingFields extends TrainingGame {
  trainingDifficultyMenuOpen: boolean;
  trainingResultTimer: number;
  _trainingChallenge: TrainingChallenge | null;
  _trainingTranscript: TrainingTranscript | null;
  _trainingAuthorizationPending: boolean;
  _trainingCompletionPending: boolean;
  /** A server-issued training that begins once the screen can be seen. Not saved; the journal has it too. */
  _coveredTraining: unknown;
}

export interface SoundFields {
  soundToPlay: string | null;
  soundQueue: string[];
  eventAudioQueue: EventAudioCommand[];
}

/** Fields read from a save; none is written back. */
export interface LoadedFields {
  /** A second copy of the name. */
  ombrixName?: string;
  _tutorialEligible?: boolean;
  /** The battle form that the record was saved in by mistake. */
  _wendalRecoveredBattleForm?: string;
  /** The save did not match its species definition and was repaired, so it should be saved again right away. */
  _speciesDefinitionMigrated?: boolean;
  ombriMemoryInventory?: MemoryInventory;
}

/** How fast hearts are lost: while the game is open, or more slowly while it is closed. */
export type DecayMode = "open" | "closed";
