/*
 * Supplies the starting values of a pet's battle state, from its win record to the health, poses
 * and timers of a running battle. `newBattleFields` spreads the other three groups into one flat
 * object, and because those are exported too, a single group can be renewed without touching the
 * record. Each call builds new arrays and objects, so two pets never share a queue or a rhythm.
 */
import type { BattleFields, BattleRecordFields } from "../../data/battle-fields";
import type { BattleCombatantFields, BattleIntroFields, BattlePlaybackFields } from "../../data/battle-scene";

/** Also the health of a combatant in a classic battle. */
export const CLASSIC_HITS_TO_WIN = 3;

export function newPlaybackFields(): BattlePlaybackFields {
  return {
    battleStrategicResult: null,
    battleStrategicElapsedMs: 0,
    battlePresentationTimeline: null,
    battlePresentationTimelineIndex: 0,
    battlePresentationDurationMs: 0,
    battleActiveActions: null,
    battleMoveLabel: null,
    battleSpecialPortrait: null,
    battleSpecialPortraitQueue: [],
    battleCollision: null,
    battleDamagePopup: null,
    battlePendingResultAtMs: null,
  };
}

/**
 * Maximum and current health start equal at 3, and `newBattleFields` sets the visual health from
 * the same constant, so these must change together. Each side gets its own rhythm object, so that
 * updating one leaves the other alone. While `battlePlayerWon` is null, `finishBattleScene`
 * compares the hits instead, where a tie such as 0 to 0 counts as a win.
 */
export function newCombatantFields(): BattleCombatantFields {
  return {
    battlePlayerSide: "attacker",
    battlePlayerSnapshot: null,
    battleOpponentSnapshot: null,
    playerBattleStats: null,
    opponentBattleStats: null,
    playerMaxHP: CLASSIC_HITS_TO_WIN,
    opponentMaxHP: CLASSIC_HITS_TO_WIN,
    playerBattleHP: CLASSIC_HITS_TO_WIN,
    opponentBattleHP: CLASSIC_HITS_TO_WIN,
    playerBattleRhythm: { phase: "recovery", progress: 0 },
    opponentBattleRhythm: { phase: "recovery", progress: 0 },
    battleRhythmPhaseAt: { PLAYER: 0, OPPONENT: 0 },
    battlePlayerWon: null,
  };
}

export function newIntroFields(): BattleIntroFields {
  return {
    battleIntroActive: false,
    battleIntroTimer: 0,
    battleIntroFusions: null,
    battleIntroPvp: false,
    battleBannerReleasePending: false,
    battleTamerProfiles: null,
  };
}

/**
 * A `_paidEventBattleSeed` of 0 means that no event battle is paid for, so `startLocalEventBattle`
 * charges energy.
 */
export function newBattleFields(): BattleFields & BattleRecordFields {
  return {
    winRatio: 0,
    battles: 0,
    wins: 0,
    stageBattles: 0,
    stageWins: 0,
    stageBattleOpponents: [],
    tagBattleCounts: {},

    battleHits: 0,
    opponentHits: 0,
    battleTimer: 0,
    battleRound: 0,
    battleProjectileX: 0,
    battleProjectileSpeed: 0,
    battleDelay: 0,
    damageTimer: 0,
    dodgeTimer: 0,
    battleStateTimer: 0,
    battleBannerTimer: 0,
    playerBattleXOffset: 0,
    opponentBattleXOffset: 0,
    playerBattleYOffset: 0,
    opponentBattleYOffset: 0,
    hitFrame: 0,
    battleStepTimer: 0,
    opponent: null,
    battleBackground: null,
    battleImpactX: null,
    battleProjectileOwner: null,
    battleResultEmoji: null,
    battleRoundResult: null,
    opponentPreview: null,
    battlePluginLoadout: [],
    battleItemLoadout: [],
    damageActive: false,
    battleProjectileVisible: false,
    dodgeActive: false,
    battleBannerActive: false,
    battleBannerHold: false,
    battleIsJumping: false,
    battleSubState: "IDLE",
    opponentBattleAction: "WALKING",
    playerVisualHP: CLASSIC_HITS_TO_WIN,
    opponentVisualHP: CLASSIC_HITS_TO_WIN,
    _paidEventBattleSeed: 0,
    ...newPlaybackFields(),
    ...newCombatantFields(),
    ...newIntroFields(),
  };
}
