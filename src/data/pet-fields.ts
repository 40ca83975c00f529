import type {
  ActiveBattleForm,
  BattleSnapshot,
  EventBattleRequest,
  MemoryInventory,
  QuestBattleRequest,
  ScreenSide,
} from "./battle";
import type {
  AccountEventProgress,
  EventAudioCommand,
  EventScene,
  GameEventState,
  StoryRecord,
} from "./events";
import type { OnlineAction, OnlineBattleState } from "./online-battles";
import type { QuestAdventure, QuestAreaData, QuestEncounter } from "./quests";
import type { CareAction, ProgressionEvent } from "./queues";
import type { RosterRecord, SpeciesEntry } from "./rosters";
import type { PetAction, PetAnimationName, PetScreen } from "./screens";
import type { SpriteAnimationState, SpriteFormat, SpriteFrame, SpriteMeta, SpriteProfile } from "./sprites";
import type { TrainingChallenge, TrainingGame, TrainingTranscript } from "./training";

/** Who the creature is and which roster it lives in. */
export interface IdentityFields {
  /** The server's number; "single_save" for a creature kept on this device alone. */
  id: number | string | null;
  cloudPetId: number | string | null;
  ombrixData: SpeciesEntry[];
  questsData: QuestAreaData[];
  rosterSettings: Partial<RosterRecord>;
  questAdventures: QuestAdventure[];
  rosterId: string;
  canonicalRosterId: string;
  eggRosterId: string;
  eggRouteId: string | null;
  name: string;
  stage: number;
  asset: string;
  entryId: string | null;
  speciesId: string | null;
  spriteVariantId: string | null;
  spriteCandidates: string[];
  format: SpriteFormat;
  spriteProfile: SpriteProfile | null;
  spriteMeta: SpriteMeta | null;
  skill: number | string;
  skillId: string | null;
  effectAssetRef: string | null;
  attribute: string;
  type: string;
  basePower: number;
  sleepTime?: number | null;
  hungerLossMinutes?: number;
  strengthLossMinutes?: number;
  lifeExpectancy?: number;
  minWeight: number;
  stomachCapacity: number;
  movementStep: number;
  healDoses: number;
  maxSlotUnlocked: number;
  unlockedSlots: number[];
}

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

/** The balloon beside the creature; `emotion` is a row of the balloon sheet. */
export interface EmotionBalloon {
  type: EmotionType;
  emotion: number;
  intensity: number;
  priority: number;
  source: string;
  frame: number;
  visible: boolean;
}

/** So many hearts of hunger, strength, effort or condition are full. */
export const FULL_HEARTS = 4;

/** Hearts, counters and what care left behind. */
export interface VitalFields {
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
  _tickTimer: number;
  _poopTimer: number;
  _callTimer: number;
  _poopPauseTimer: number;
  _healthTimer: number;
  _heartDropTimer: number;
  _heartDropTimers: { hunger: number; strength: number };
  _neglectTimer: number;
  _sickTimer: number;
  poopAnimationTimer: number;
  _nextHungerDropThreshold: number;
  _nextStrengthDropThreshold: number;
  _heartDropThresholdModes: { hunger: "open" | "closed"; strength: "open" | "closed" };
  _nextHeartDropThreshold: number;
}

/** What the creature mirrors of the account's purse. */
export interface AccountFields {
  energy: number;
  maxEnergy: number;
  accountEnergy?: number;
  maxAccountEnergy?: number;
  accountBits: number;
  accountInventory: Record<string, number>;
  /** Energy for activities that the account has already paid; not saved. */
  _prepaidActivityEnergy: number;
  reviveBackupCount: number;
  reviveBackupLoading: boolean;
}

export interface BattleRecordFields {
  winRatio: number;
  battles: number;
  wins: number;
  stageBattles: number;
  stageWins: number;
  stageBattleOpponents: string[];
  tagBattleCounts: Record<string, number>;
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
  _sleepEnergyProgressSeconds: number;
  /** The game clock: seconds since the game day's midnight. */
  _ageTimer: number;
  _playerTimezoneOffsetMinutes: number;
  /** The local day on which a clock that follows the device stands, in days since the epoch; not saved. */
  _gameClockDay: number | null;
}

/** What "BATTLE_REWARDS" shows. */
export interface BattleRewardScreen {
  returnScreen: PetScreen;
  encounterName: string;
  bits?: number;
  /** Only the last opponent of an area leaves some. */
  batteries?: number;
  [field: string]: unknown;
}

export interface PendingQuestBattleReward {
  attemptId?: string | number | null;
  adventureId: string;
  areaIndex: number;
  encounterIndex: number;
  encounterId: string | null;
  encounterName: string;
  returnScreen: PetScreen;
  /** Milliseconds since the epoch. */
  retryAt: number;
}

export interface PlayBubble {
  id: number;
  x: number;
  y: number;
  vx: number;
  vy: number;
  size: number;
}

export interface PlayLevelConfig {
  level: number;
  label: string;
  duration: number;
  goal: number | null;
  maxBubbles: number;
  spawnInterval: number;
  speed: number;
  mode: "timed" | "goal";
  special: boolean;
}

/** One level of a run of the bubble play. */
export interface PlayState {
  level: number;
  config: PlayLevelConfig;
  timer: number;
  hits: number;
  runHits: number;
  completedLevels: number;
  goal: number | null;
  bubbles: PlayBubble[];
  nextBubbleId: number;
  spawnTimer: number;
  phaseResult: "SUCCESS" | "MISS" | null;
  stars: number;
  rewardBits: number;
  rewardClaimed?: boolean;
  rewardSyncFailed?: boolean;
}

export interface PlayLevelReward {
  level: number;
  pops: number;
  bits: number;
}

/** A species that the creature has met; the marker is what the field guide keeps of it. */
export interface FieldGuideDiscovery {
  rosterId: string;
  name: string;
  marker: string;
}

/** Menus, popups and the screen fade. */
export interface ScreenFields {
  screen: PetScreen;
  menuPage: number;
  activitySelection: number;
  battleModeSelection?: number;
  menuFeedback: string | null;
  /** Milliseconds since the epoch. */
  menuFeedbackUntil: number;
  transitionAlpha: number;
  transitionTarget: PetScreen | null;
  transitionDirection: -1 | 0 | 1;
  lowEnergyPopup: { open: boolean; loading: boolean; [field: string]: unknown };
  careCleanerPopup: {
    open: boolean;
    loading: boolean;
    error: string;
    bits: number;
    scrollY: number;
    [field: string]: unknown;
  };
  bitsShopPopup: {
    open: boolean;
    loading: boolean;
    feedback: string;
    error: boolean;
    bits: number;
    scrollY: number;
    [field: string]: unknown;
  };
  battleRewardScreen: BattleRewardScreen | null;
  pendingQuestBattleReward: PendingQuestBattleReward | null;
  questBattleRewardClaims: string[];
  playState: PlayState | null;
  _fieldGuideUnlocks: string[];
  _fieldGuideUnlocksByRoster: Record<string, string[]>;
  _fieldGuideDiscoveryQueue: FieldGuideDiscovery[];
  _playLevelRewardQueue: PlayLevelReward[];
  isPaused: boolean;
}

/** Place, size and animation on the screen. */
export interface BodyFields {
  scale: number;
  spriteSize: number;
  drawSize: number;
  canvasWidth: number;
  canvasHeight: number;
  viewCanvasSize: { width: number; height: number } | null;
  x: number;
  y: number;
  /** True while the creature faces and walks left. */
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

/** Evolution and rebirth; times in seconds of the creature's evolution clock. */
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

/** Where the creature stands in its campaigns. */
export interface QuestFields {
  battleArea: number;
  maxPathUnlocked: number;
  pathsProgress: number[];
  questAdventureId: string;
  questAdventureIndex: number;
  questAdventureFamily: string;
  questAdventureMapIndex: number;
  questAdventureScrollY?: number | null;
  questAdventureProgress: Record<string, number[]>;
  questAreaUnlocks: Record<string, number>;
  questStoryUnlocks: Record<string, string[]>;
  questStoryRecords: Record<string, StoryRecord>;
  questEnemyIndex: number;
  questEncounterScene: QuestEncounterScene | null;
  _questEncounterSceneResult: EncounterSceneResult | "completed" | "cancelled" | null;
  _pendingQuestStoryResolution: QuestStoryResolution | null;
  _questEncounterSceneLoadPromise?: Promise<unknown> | null;
  _questStoryBattleAuthorizationPending?: boolean;
}

/** A story encounter lived through, as the server is told of it. */
export interface QuestStoryResolution {
  rosterId: string;
  adventureId: string;
  areaId: string;
  /** The area's number, from 1. */
  areaIndex: number;
  encounterIndex: number;
  encounterId: string;
  eventId: string;
  choices: { choiceId: string; optionId: string }[];
  idempotencyKey?: string;
}

export interface EncounterSceneResult {
  status: "completed" | "cancelled";
  type?: string;
  value?: unknown;
}

export interface SceneChoice {
  id?: string;
  options: { id?: string; label?: string; value?: unknown; [field: string]: unknown }[];
  selectedIndex: number;
}

export interface SceneNumberInput {
  id?: string;
  label?: string;
  min: number;
  max: number;
  step: number;
  digits?: number;
  value: number;
}

/** The scene that "QUEST_ENCOUNTER" shows. */
export interface QuestEncounterScene {
  timer: number;
  type: string;
  name: string;
  encounter: QuestEncounter | (Partial<QuestEncounter> & { [field: string]: unknown });
  story: true;
  definition: EventScene;
  beatIndex: number;
  animationTimer: number;
  dialogueChars: number;
  dialoguePage: number;
  dialoguePages: string[] | null;
  dialogueLayoutBeatIndex: number;
  mode: "canonical" | "replay";
  completeQuest: boolean;
  returnScreen: PetScreen;
  cancelable: boolean;
  previousBattleBackground: string | null;
  eventChoice?: SceneChoice | null;
  eventNumberInput?: SceneNumberInput | null;
}

/** Scripted events, and the creature's side of the server's two queues. */
export interface ServerAndEventFields {
  gameEventState: GameEventState;
  accountEventProgress: AccountEventProgress;
  eventBattleContext?: { kind: string; eventId: string } | null;
  _authorizingGameEvents?: Set<string>;
  _gameEventAuthorizationError?: string;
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
  _serverCareAuthority?: { lastSequence?: number; [field: string]: unknown };
}

/** The server's word on which species the creature is and when it may evolve. */
export interface CompetitiveIdentity {
  speciesName?: string;
  /** ISO date-time. */
  changedAt?: string;
  /** ISO date-time. */
  evolutionReadyAt?: string;
  verified?: boolean;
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

export interface AlienLineage {
  origin: string;
  host: string | null;
  royal: boolean;
  succession: string | null;
}

export interface HostOption {
  id?: string | number;
  label?: string;
  source?: string;
  [field: string]: unknown;
}

/** Fields of the crossover roster. */
export interface CrossoverRosterFields {
  alienLineage: AlienLineage | null;
  alienHostOptions: HostOption[];
  alienHostSelection: number;
  alienStoredPyrrelCount: number;
  _pendingAlienHostAction?: string | null;
}

/** Fields of the daily-roll line. */
export interface DailyRollFields {
  gilovVersion: string | null;
  /** The days of the two rolls and of the last one that the player saw, "YYYY-MM-DD". */
  gilovDailyKey: string | null;
  gilovDailyWubo: number;
  gilovDailyWuboSeenKey: string | null;
  gilovQuestDailyKey: string | null;
  gilovQuestWubo: number;
  gilovLevel: number;
  gilovExperience: number;
  gilovUnlockedSpecies: string[];
  /** The next generation hatches from a traited egg; this one did. */
  gilovTraitedEgg: boolean;
  gilovTraitActive: boolean;
  gilovPendingEventId: string | null;
  gilovCompletedEvents: string[];
  /** Trainings and quest battles since the last special encounter. */
  gilovActivityCount: number;
  gilovQuestStageSixDefeats: number;
  /** The species that cleared each area, by area number. */
  gilovAreasClearedAs: Record<string, string>;
  gilovAreaSpCleared: boolean;
  gilovSpecialEncounterCleared: boolean;
  gilovWuboPresentation: RollPresentation | null;
  gilovBattleContext: DeviceBattleContext | null;
}

/** The roll that "GILOV_WUBO" shows. */
export interface RollPresentation {
  kind: "daily" | "quest";
  value: number;
  elapsed: number;
  returnScreen: PetScreen;
}

/** The encounter of a device line that a battle is fought for. */
export interface DeviceBattleContext {
  kind: string;
  eventId: string;
}

export type EggTrait = "traited" | "fragment";

/** The opponent that waits for a creature of the crossover device line. */
export interface PendingEncounter {
  id: string;
  opponent: string;
  power: number;
}

/** Fields of the crossover device line. */
export interface CrossoverDeviceFields {
  zurgoKelsitePoints: number;
  /** What the creature leaves to its egg. */
  zurgoEggTrait: EggTrait | null;
  /** The egg that this generation came from had a trait, or even a fragment. */
  zurgoTraitActive: boolean;
  zurgoFragmentActive: boolean;
  zurgoSleepSeconds: number;
  /** The place of the next opponent in the creature's group. */
  zurgoEncounterIndex: number;
  zurgoLastEncounterKey: string | null;
  zurgoPendingEncounter: PendingEncounter | null;
  zurgoEvolutionWindowExpired: boolean;
  zurgoHungerEmptySeconds: number;
  zurgoStrengthEmptySeconds: number;
  zurgoHealDoseProgress: number;
  _zurgoExtraMeatCount: number;
  zurgoBattleContext: DeviceBattleContext | null;
}

/** Fields of the fusion-device line. */
export interface FusionDeviceFields {
  wendalEggRoute: string | null;
  wendalUnlockedEggs?: string[];
  wendalFriends?: string[];
  wendalAlbumUnlocks?: string[];
  wendalUsedForms?: string[];
  wendalCompletedEvents?: string[];
  wendalEventEvolutionWins?: string[];
  wendalClearedWorlds?: string[];
  wendalEventCooldownActions?: number;
  wendalPendingEventId?: string | null;
  wendalSleepSeconds?: number;
  wendalActiveBattleForm?: ActiveBattleForm | null;
  battleForm?: ActiveBattleForm | null;
  _wendalBaseForm?: Partial<IdentityFields> | null;
  wendalBattleReturnScreen?: PetScreen | null;
  wendalBattleContext?: { kind?: string; [field: string]: unknown } | null;
}

export interface OpponentPreview {
  name: string;
  asset?: string | null;
  rosterId?: string | null;
  spriteProfile?: Partial<SpriteProfile> | null;
  skill?: number | string;
  skillId?: string | null;
  effectAssetRef?: string | null;
  power?: number;
  basePower?: number;
  attribute?: string;
  type?: string | null;
  stage?: number;
  plugins?: string[];
  items?: string[];
}

/** The battle on the screen; offsets in pixels, timers in seconds. */
export interface BattleFields {
  battleHits: number;
  opponentHits: number;
  battleTimer: number;
  battleRound: number;
  battleProjectileX: number;
  battleProjectileSpeed: number;
  battleDelay: number;
  dodgeTimer: number;
  battleStateTimer: number;
  battleBannerTimer: number;
  playerBattleXOffset: number;
  opponentBattleXOffset: number;
  playerBattleYOffset: number;
  opponentBattleYOffset: number;
  hitFrame: number;
  battleStepTimer: number;
  opponent: OpponentPreview | null;
  battleBackground: string | null;
  battleImpactX: number | null;
  battleProjectileOwner: ScreenSide | null;
  battleNextOwner: ScreenSide | null;
  battleResultEmoji: "Happy" | "Mad" | null;
  battleRoundResult: "HIT" | "DODGE" | null;
  opponentPreview: OpponentPreview | null;
  battlePluginLoadout: string[];
  battleItemLoadout: string[];
  damageActive: boolean;
  battleProjectileVisible: boolean;
  dodgeActive: boolean;
  battleBannerActive: boolean;
  battleBannerHold: boolean;
  battleIsJumping: boolean;
  battleSubState: string;
  opponentBattleAction: string;
  playerVisualHP: number;
  opponentVisualHP: number;
  battlePlayerWon?: boolean | null;
  battlePlayerSnapshot?: BattleSnapshot | null;
  /** How the shots of a battle that is over already went, in order. */
  battleScript?: ("HIT" | "DODGE")[] | null;
  onlineBattleState?: Record<string, unknown> | null;
  onlineBattleModeSelection?: number;
  onlineBattle?: OnlineBattleState | null;
  /** What the menus for battles against other players want from the server. */
  pendingCanvasOnlineAction?: OnlineAction | null;
  pendingQuestBattleStart?: QuestBattleRequest | null;
  pendingEventBattleStart?: EventBattleRequest | null;
}

export interface TrainingFields extends TrainingGame {
  trainingDifficultyMenuOpen: boolean;
  trainingResultTimer: number;
  _trainingChallenge: TrainingChallenge | null;
  _trainingTranscript: TrainingTranscript | null;
  _trainingAuthorizationPending: boolean;
  _trainingCompletionPending: boolean;
}

export interface SoundFields {
  soundToPlay: string | null;
  soundQueue: string[];
  eventAudioQueue: EventAudioCommand[];
}

/** What comes with a stored creature; of these only `lastPlayed` is written again. */
export interface LoadedFields {
  /** When the record was written, in milliseconds since the epoch. */
  lastPlayed?: number;
  /** A second copy of the name. */
  ombrixName?: string;
  _tutorialEligible?: boolean;
  /** The battle form that the record was saved in by mistake. */
  _wendalRecoveredBattleForm?: string;
  /** The record disagreed with its species and was repaired: worth a save at once. */
  _speciesDefinitionMigrated?: boolean;
  ombriMemoryInventory?: MemoryInventory;
}

/** Everything a creature holds: plain data that rules change in place. */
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
    BattleFields,
    TrainingFields,
    SoundFields,
    LoadedFields {}
