import type { ScreenSide } from "./battle";
import type {
  BattleCombatantFields,
  BattleIntroFields,
  BattlePlaybackFields,
  BattleStartFields,
  BattleSubState,
  ShotOutcome,
} from "./battle-scene";
import type { BattleHandshake, BattleInvitation, OnlineAction, OnlineBattleState } from "./online-battles";
import type { PetAction, PetScreen } from "./screens";
import type { SpriteProfile } from "./sprites";

/** Battle counts, in total and for the current stage. */
export interface BattleRecordFields {
  winRatio: number;
  battles: number;
  wins: number;
  stageBattles: number;
  stageWins: number;
  stageBattleOpponents: string[];
  tagBattleCounts: Record<string, number>;
}

/** The next opponent. */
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
export interface BattleFields
  extends BattlePlaybackFields,
    BattleCombatantFields,
    BattleIntroFields,
    BattleStartFields {
  battleHits: number;
  opponentHits: number;
  battleTimer: number;
  battleRound: number;
  battleProjectileX: number;
  battleProjectileSpeed: number;
  battleDelay: number;
  damageTimer: number;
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
  battleResultEmoji: "Happy" | "Mad" | null;
  battleRoundResult: ShotOutcome | null;
  opponentPreview: OpponentPreview | null;
  battlePluginLoadout: string[];
  battleItemLoadout: string[];
  damageActive: boolean;
  battleProjectileVisible: boolean;
  dodgeActive: boolean;
  battleBannerActive: boolean;
  battleBannerHold: boolean;
  battleIsJumping: boolean;
  battleSubState: BattleSubState;
  opponentBattleAction: PetAction;
  playerVisualHP: number;
  opponentVisualHP: number;
  /** Milliseconds since the epoch. */
  _battleStartedAtMs?: number;
  _lastBattleEndedAtMs?: number;
  /** The ready check of a live online battle. */
  onlineBattleHandshake?: BattleHandshake | null;
  /** The shot outcomes of an already decided battle, in order. */
  battleScript?: ShotOutcome[] | null;
  /**
   * The seed of an event battle on the page that has been paid for but not finished; 0 without one. Saved, so that a
   * reload costs nothing and changes nothing.
   */
  _paidEventBattleSeed: number;
  /** Set while an online battle is showing. */
  onlineBattleState?: { battleType: string } | null;
  /** The incoming invitation that floats over the screen. */
  liveInvitePopout?: { invitation: BattleInvitation } | null;
  onlineBattle?: OnlineBattleState | null;
  /** The pending server request from the online battle menus. */
  pendingCanvasOnlineAction?: OnlineAction | null;
}

/** What "BATTLE_REWARDS" shows. */
export interface BattleRewardScreen {
  returnScreen: PetScreen;
  encounterName: string;
  bits?: number;
  /** Dropped only by an area's last opponent. */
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
