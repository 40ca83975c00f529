/*
 * Builds the complete field record of a new pet from a species entry, a roster, two data
 * catalogues and an environment. Each helper returns a fresh object for one group of fields, and
 * `initialFields` merges the groups into four partial records and then into one. The helpers here
 * read only the origin and constants, never another group's result, so a value needed by two
 * groups must come from the origin. Optional state in the seed replaces a default; everything else
 * starts at rest, with timers at zero and queues empty.
 */
import { resolveCanonicalSkillEffect } from "../battle/skill-effects";
import type { IdentityFields } from "../data/identity-fields";
import type { PetEnvironment } from "../data/pet";
import type {
  AccountFields,
  BodyFields,
  EvolutionFields,
  PetFields,
  ScreenFields,
  ServerAndEventFields,
  SleepFields,
  SoundFields,
  TrainingFields,
  VitalFields,
} from "../data/pet-fields";
import { FULL_HEARTS } from "../data/pet-fields";
import type { QuestAreaData } from "../data/quests";
import type { RosterRecord, SpeciesEntry } from "../data/rosters";
import { closedPopups } from "../data/shop-popups";
import { normalizeAccountEventProgress, normalizeGameEventState } from "../events/engine/state";
import { clamp, finiteOr } from "../shared/numbers";
import { newBattleFields } from "./battles/new-fields";
import { neutralBalloon } from "./care/emotion-balloon";
import { rollDropThreshold } from "./care/heart-drop";
import { newDeviceLineFields } from "./device-lines/new-fields";
import { EVOLUTION_TIMING_VERSION, evolutionSecondsOf } from "./evolution/timing";
import { newQuestFields } from "./quests/new-fields";
import { SLEEP_AUTHORITY_VERSION } from "./sleep/sleep";
import { newTrainingGame } from "./training/game";

/** A species plus optional initial state; catalogue species carry none of that state. */
export type PetSeed = SpeciesEntry &
  Partial<
    Pick<
      PetFields,
      | "poopCount"
      | "poopPositions"
      | "isSick"
      | "careScore"
      | "accountEnergy"
      | "gameClockMode"
      | "sleepMode"
      | "automaticSleepEnabled"
      | "automaticLightsEnabled"
      | "_sleepEnergyTotalSeconds"
      | "trainingDifficulty"
      | "gameEventState"
      | "accountEventProgress"
    >
  > & { accountMaxEnergy?: number; accountSleepEnergyProgressSeconds?: number };

/**
 * The two catalogues and the roster end up in the pet by reference, so a later change to them is
 * visible through it. Time and random numbers come from `environment`, which lets a test fix both.
 */
export interface PetOrigin {
  species: PetSeed;
  ombrixData: SpeciesEntry[];
  questsData: QuestAreaData[];
  roster: Partial<RosterRecord>;
  environment: PetEnvironment;
}

/**
 * The fields of a new pet; the constructor fills in the derived ones afterwards. Uses `Object.assign` because
 * spreading this many fields is about a hundred times slower.
 */
export function initialFields(origin: PetOrigin): PetFields {
  const { species, roster } = origin;
  // `Object.assign` writes into its first argument, so the object from `identityFields` grows into
  // the final record. That is possible because each helper makes a new object that nothing else
  // holds. If two groups had the same key, the later one would win.
  const body = Object.assign(
    identityFields(origin),
    vitalFields(origin),
    accountFields(origin),
    bodyFields(),
  );
  const life = Object.assign(sleepFields(origin), evolutionFields(origin), trainingFields(origin));
  const gameplay = Object.assign(screenFields(), soundFields(), newBattleFields(), newQuestFields(roster));
  const extras = Object.assign(newDeviceLineFields(species, roster), serverAndEventFields(origin));
  return Object.assign(body, life, gameplay, extras);
}

/**
 * Many defaults use `||`, so zero and empty text count as absent: a `skill` of 0 becomes 1, and a
 * `minWeight` of 0 becomes 5. `asset` and the sprite metadata use `??` and keep such values. The
 * sleep, loss and life expectancy values are passed on as they are, even when undefined.
 */
function identityFields({ species, ombrixData, questsData, roster }: PetOrigin): IdentityFields {
  // Serves only as a fallback: a `skillId` or `effectAssetRef` on the species itself takes
  // precedence.
  const effect = resolveCanonicalSkillEffect(species);
  const rosterId = roster.id || "default";
  // The identifiers fall back in a chain. A roster with only the id "a" gets "a" as its egg roster
  // and egg route too, and an empty roster gets "default" for both. The canonical id asks the
  // species first, then the roster, then `rosterId`.
  const eggRosterId = roster.eggRosterId || rosterId;
  // `entryId` and `speciesId` stand in for each other, so a species with just one of them has it
  // in both fields. `spriteCandidates` is copied, so changing the pet's list leaves the species
  // entry alone. `movementStep` is at least 1: a missing or zero value gives 2, and a negative one
  // gives 1.
  return {
    id: null,
    cloudPetId: null,
    ombrixData,
    questsData,
    rosterSettings: roster,
    questAdventures: Array.isArray(roster.questAdventures) ? roster.questAdventures : [],
    rosterId,
    canonicalRosterId: species.canonicalRosterId || roster.canonicalRosterId || rosterId,
    eggRosterId,
    eggRouteId: roster.eggRouteId || eggRosterId,
    name: species.name,
    stage: species.stage,
    asset: species.asset ?? "",
    entryId: species.entryId || species.speciesId || null,
    speciesId: species.speciesId || species.entryId || null,
    spriteVariantId: species.spriteVariantId || null,
    spriteCandidates: [...(species.spriteCandidates ?? [])],
    format: species.format || "BAZOK",
    spriteProfile: species.spriteProfile ?? species.spriteMeta?.spriteProfile ?? null,
    spriteMeta: species.spriteMeta ?? species.spriteImage ?? null,
    skill: species.skill || 1,
    skillId: species.skillId || effect?.skillId || null,
    effectAssetRef: species.effectAssetRef || effect?.effectAssetRef || null,
    attribute: species.attribute || "Free",
    type: species.type || "Unknown",
    basePower: species.basePower || 0,
    sleepTime: species.sleepTime,
    hungerLossMinutes: species.hungerLossMinutes,
    strengthLossMinutes: species.strengthLossMinutes,
    lifeExpectancy: species.lifeExpectancy,
    minWeight: species.minWeight || 5,
    stomachCapacity: species.stomachCapacity || 4,
    movementStep: Math.max(1, species.movementStep || 2),
    healDoses: Math.max(1, species.healDoses || 1),
    maxSlotUnlocked: 0,
    unlockedSlots: [],
  };
}

function vitalFields({ species, environment: { now, random } }: PetOrigin): VitalFields {
  // `??` keeps a given zero, so a seed with a `careScore` of 0 starts at 0 and not at 50. Hunger
  // and strength each get a drop threshold of their own from a separate call. The timer records
  // are literals created on each call, so two pets never share them.
  return {
    lastPlayed: now(),
    hunger: 2,
    strength: 2,
    weight: 5,
    age: 0,
    poopCount: species.poopCount ?? 0,
    poopPositions: species.poopPositions ?? [],
    isSick: species.isSick ?? false,
    isDead: false,
    effort: 0,
    conditionHearts: FULL_HEARTS,
    careScore: species.careScore ?? 50,
    careMistakes: 0,
    proteinOverdose: 0,
    overfeedCount: 0,
    sleepDisturbances: 0,
    injuryCount: 0,
    trainingCount: 0,
    trainingMastery: 0,
    trainingPowerMastery: 0,
    trainingShootMastery: 0,
    trainingReflexMastery: 0,
    _proteinCount: 0,
    _effortTrainingCounter: 0,
    foodType: null,
    mood: neutralBalloon(now()),
    _needBalloonTimers: {},
    isCalling: false,
    _callReasons: {},
    _callTimers: {},
    _callCooldowns: {},
    _sleepCallHandled: false,
    _poopTimer: 0,
    _callTimer: 0,
    _poopPauseTimer: 0,
    _healthTimer: 0,
    _heartDropTimer: 0,
    _heartDropTimers: { hunger: 0, strength: 0 },
    _neglectTimer: 0,
    _sickTimer: 0,
    isUnattended: false,
    poopAnimationTimer: 0,
    _nextHungerDropThreshold: rollDropThreshold(random),
    _nextStrengthDropThreshold: rollDropThreshold(random),
    _heartDropThresholdModes: { hunger: "open", strength: "open" },
  };
}

function accountFields({ species }: PetOrigin): AccountFields {
  // A maximum of zero counts as absent and becomes 20, whereas a current energy of 0 is kept
  // below. A seed with a maximum of 30 and no current energy starts full, at 30.
  const maxEnergy = species.accountMaxEnergy || 20;
  return {
    maxEnergy,
    energy: species.accountEnergy ?? maxEnergy,
    accountBits: 0,
    accountInventory: {},
    _prepaidActivityEnergy: 0,
    adsRemoved: false,
    careCleanerCount: 0,
    careResetterCount: 0,
    reviveBackupCount: 0,
    reviveBackupLoading: false,
  };
}

function sleepFields({ species }: PetOrigin): SleepFields {
  // One sign of manual mode is enough to make all three settings manual, so they cannot disagree
  // in a new pet. A seed with only `automaticLightsEnabled: false` gets the mode "manual" and both
  // switches off. A missing switch does not count, because the comparison is with `false` itself.
  const isManual =
    species.sleepMode === "manual" ||
    species.automaticSleepEnabled === false ||
    species.automaticLightsEnabled === false;
  // A clock mode other than "manual" becomes "device". Negative sleep seconds from the seed are
  // raised to zero.
  return {
    isSleeping: false,
    lightsOn: true,
    gameClockMode: species.gameClockMode === "manual" ? "manual" : "device",
    sleepMode: isManual ? "manual" : "automatic",
    automaticSleepEnabled: !isManual,
    automaticLightsEnabled: !isManual,
    wakeUpTimer: 0,
    _sleepPendingTimer: 0,
    _sleepBalloonTimer: 0,
    _sleepDebt: 0,
    _sleepAuthorityVersion: SLEEP_AUTHORITY_VERSION,
    _sleepKind: null,
    _sleepPendingManualOverride: false,
    _manualSleepOverride: false,
    _sleepEnergyWakeLock: false,
    _dailySleepScheduled: false,
    _wakeOnPlayerReturn: false,
    _returnWakeAnimationTimer: 0,
    _returnWakeAnimationWoke: false,
    _sleepEnergyTotalSeconds: Math.max(0, species._sleepEnergyTotalSeconds ?? 0),
    _sleepEnergyTotalPoints: 0,
    _sleepEnergyProgressSeconds: Math.max(0, species.accountSleepEnergyProgressSeconds ?? 0),
    _ageTimer: 0,
    _playerTimezoneOffsetMinutes: 0,
    _gameClockDay: null,
  };
}

function screenFields(): ScreenFields {
  // Direction 0 means that no fade is running, so the first `startTransition` is accepted and
  // begins at alpha 0.
  return {
    screen: "GAME",
    isCovered: false,
    menuPage: 0,
    activitySelection: 0,
    menuFeedback: null,
    menuFeedbackUntil: 0,
    transitionAlpha: 0,
    transitionTarget: null,
    transitionDirection: 0,
    ...closedPopups(),
    battleRewardScreen: null,
    pendingQuestBattleReward: null,
    questBattleRewardClaims: [],
    playState: null,
    _fieldGuideUnlocks: [],
    _fieldGuideDiscoveryQueue: [],
    _playLevelRewardQueue: [],
    isPaused: false,
  };
}

/** The sizes are defaults; `recalculateDimensions` applies the roster's own. */
function bodyFields(): BodyFields {
  // `drawSize` is `spriteSize` times `scale`, here 16 × 2 = 32, and has to change together with
  // them. The pet starts at the left edge; `centerPet` would put it at (96 − 32) / 2 = 32.
  return {
    scale: 2,
    spriteSize: 16,
    drawSize: 32,
    canvasWidth: 96,
    canvasHeight: 96,
    viewCanvasSize: null,
    x: 0,
    y: 12,
    flip: false,
    currentAction: "WALKING",
    animations: {},
    currentAnimation: null,
    popups: { skull: [] },
    _popupIndex: 0,
    _popupTimer: 0,
    waveX: 0,
    _movementStepTimer: 0,
    isCleaning: false,
    happyEmojiTimer: 0,
    happyBounceTimer: 0,
    _eggSoundPlayed: false,
  };
}

function evolutionFields({ species }: PetOrigin): EvolutionFields {
  // The waiting time is derived from the species here, and the timing version is stored beside it.
  return {
    evolvedTime: 0,
    timeToEvolve: evolutionSecondsOf(species),
    evolutionTimingVersion: EVOLUTION_TIMING_VERSION,
    _evolutionWaitReason: "",
    _evolutionWaitSignature: "",
    _evolutionRetryAt: 0,
    _evolutionParkedUntilMs: 0,
    evolutionMode: "automatic",
    requiresServerEvolutionAuthorization: false,
    _pendingServerEvolutionTarget: null,
    _serverEvolutionAttemptInFlight: false,
    _authorizedHatchTarget: null,
    _hatchingTriggered: false,
    _pendingStoryEvolution: null,
    _quacAreaFImmediateTarget: null,
    isEvolving: false,
    evolutionTimer: 0,
    evolutionTargetName: null,
    evolutionChoices: [],
    evolutionChoiceSelection: 0,
    isRebirthing: false,
    rebirthTimer: 0,
  };
}

function serverAndEventFields({ species, environment }: PetOrigin): ServerAndEventFields {
  // Both normalizers also accept a seed without any event state. The first gets the pet's own
  // clock and random source, so a test environment governs it as well.
  return {
    gameEventState: normalizeGameEventState(species.gameEventState, {
      nowMs: environment.now(),
      random: environment.random,
    }),
    accountEventProgress: normalizeAccountEventProgress(species.accountEventProgress),
    _needsSave: false,
    _forceSave: false,
    _pendingProgressionEvents: [],
    _progressionEventSequence: 0,
    _progressionSyncRequired: false,
    _progressionClockOffsetMs: 0,
    _pendingCareActions: [],
    _careActionSequence: 0,
    _careSyncRequired: false,
    _careActionContractVersion: 1,
  };
}

function trainingFields({ species }: PetOrigin): TrainingFields {
  // The game's fields are spread first, so the entries below would win over equal keys. The
  // difficulty stays between 0 and 2: a missing one becomes 1, a 5 becomes 2 and a −1 becomes 0.
  return {
    ...newTrainingGame(),
    trainingDifficulty: clamp(finiteOr(species.trainingDifficulty, 1), 0, 2),
    trainingDifficultyMenuOpen: false,
    trainingResultTimer: 0,
    _trainingChallenge: null,
    _trainingTranscript: null,
    _trainingAuthorizationPending: false,
    _trainingCompletionPending: false,
    _coveredTraining: null,
  };
}

function soundFields(): SoundFields {
  // With no current sound and an empty queue, the first drain returns an empty list.
  return { soundToPlay: null, soundQueue: [], eventAudioQueue: [] };
}
