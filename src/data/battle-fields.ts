import type { BattleSnapshot, EventBattleRequest, QuestBattleRequest, ScreenSide } from "./battle";
import type { OnlineAction, OnlineBattleState } from "./online-battles";
import type { PetScreen } from "./screens";
import type { SpriteProfile } from "./sprites";

/** How the creature has fought so far, and in its present stage. */
export interface BattleRecordFields {
  winRatio: number;
  battles: number;
  wins: number;
  stageBattles: number;
  stageWins: number;
  stageBattleOpponents: string[];
  tagBattleCounts: Record<string, number>;
}

/** Whom the creature fights next. */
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
