import type {
  BattleMoveKind,
  BattleSide,
  BattleSnapshot,
  BattleStats,
  CollisionOutcome,
  EventBattleRequest,
  HitCollision,
  PresentationEvent,
  PresentedAction,
  QuestBattleRequest,
  ScreenSide,
  StrategicBattleResult,
} from "./battle";
import type { SpriteProfile } from "./sprites";

/** A timeline battle only uses "IDLE" (during the banner), "STRATEGIC" and "RESULT". */
export type BattleSubState =
  "IDLE" | "ADVANCE" | "STRIKE" | "SHOOT" | "DODGE" | "HIT" | "RETURN" | "STRATEGIC" | "RESULT";

export type ShotOutcome = "HIT" | "DODGE";

/** An attacker's offset in pixels: `offset` towards the other side, negative `verticalOffset` up. */
export interface AttackMotion {
  readonly phase: "idle" | "advance" | "strike" | "recoil" | "return";
  readonly progress: number;
  readonly offset: number;
  readonly verticalOffset: number;
  readonly projectileProgress: number;
}

/** The movement of two combatants locked in a large collision, in pixels to the right. */
export interface ClashSway {
  readonly progress: number;
  readonly swayX: number;
  readonly pushX: number;
  readonly breakthrough: number;
  readonly impactOffsetX: number;
}

/** Something shown for `duration` seconds; `timer` counts down to 0. */
export interface Timed {
  timer: number;
  duration: number;
}

/** The move that a side is performing; times are on the presentation clock. */
export interface ActiveBattleAction extends PresentedAction {
  launchedAt: number;
  /** When the attacker is back in its place. */
  resolvedAt: number;
  presentationMotion: AttackMotion | null;
}

export interface BattleCollision extends Timed {
  outcome: Uppercase<CollisionOutcome>;
  winner: ScreenSide | null;
  attackerMoveKind: BattleMoveKind | null;
  defenderMoveKind: BattleMoveKind | null;
  attackerSpecial: boolean;
  defenderSpecial: boolean;
  large: boolean;
  impactX: number;
  baseImpactX: number;
  hitTimer: number;
  hitDuration: number;
  motion: ClashSway | null;
}

/** The number or word over a combatant: damage, a miss or healing. */
export interface BattleDamagePopup extends Timed {
  target: ScreenSide;
  damage: number;
  absorbed: number;
  guarded: boolean;
  critical: boolean;
  collision: HitCollision | null;
  label: "CRIT" | "MISS" | "";
  healing?: boolean;
  /** Health gained. */
  amount?: number;
  atMs: number;
}

export interface BattleMoveLabel extends Timed {
  side: ScreenSide;
  name: string;
  special: false;
}

/** The cut-in of a special move. */
export interface BattleSpecialPortrait extends Timed {
  side: ScreenSide;
  /** The move's name. */
  name: string;
  ombrixName: string;
  cutInRoll: number;
}

export interface RhythmGauge {
  phase: "windup" | "recovery" | "ready" | "done";
  progress: number;
}

export interface FusionIntroFigure {
  readonly name: string;
  readonly rosterId: string | null;
  readonly asset: string | null;
  readonly stage: number;
  readonly attribute: string | null;
  readonly spriteProfile: Partial<SpriteProfile> | null;
}

export interface FusionIntroComponent extends FusionIntroFigure {
  readonly source: string | null;
}

/** The fusion that one side shows before the battle. */
export interface FusionIntroDescriptor {
  readonly recipeId: string | null;
  readonly kind: "ombriquorl" | "kinvex" | "ombrimemory";
  readonly source: string;
  readonly components: readonly FusionIntroComponent[];
  readonly result: FusionIntroFigure;
}

export interface FusionIntros {
  player: FusionIntroDescriptor | null;
  opponent: FusionIntroDescriptor | null;
}

/** The playback of a battle that has a timeline; `…Ms` fields are on its presentation clock. */
export interface BattlePlaybackFields {
  /** Null in a classic battle. */
  battleStrategicResult: StrategicBattleResult | null;
  battleStrategicElapsedMs: number;
  battlePresentationTimeline: readonly PresentationEvent[] | null;
  /** The next event to apply. */
  battlePresentationTimelineIndex: number;
  battlePresentationDurationMs: number;
  battleActiveActions: Record<ScreenSide, ActiveBattleAction | null> | null;
  battleMoveLabel: BattleMoveLabel | null;
  battleSpecialPortrait: BattleSpecialPortrait | null;
  battleSpecialPortraitQueue: BattleSpecialPortrait[];
  battleCollision: BattleCollision | null;
  battleDamagePopup: BattleDamagePopup | null;
  battlePendingResultAtMs: number | null;
}

/** The two combatants of the current or last battle. */
export interface BattleCombatantFields {
  battlePlayerSide: BattleSide;
  battlePlayerSnapshot: BattleSnapshot | null;
  battleOpponentSnapshot: BattleSnapshot | null;
  playerBattleStats: BattleStats | null;
  opponentBattleStats: BattleStats | null;
  playerMaxHP: number;
  opponentMaxHP: number;
  /** True health; `playerVisualHP` eases towards it. */
  playerBattleHP: number;
  opponentBattleHP: number;
  playerBattleRhythm: RhythmGauge;
  opponentBattleRhythm: RhythmGauge;
  /** When each side last acted, hit, missed or was cancelled. */
  battleRhythmPhaseAt: Record<ScreenSide, number>;
  /** Set when the result of a timeline battle is shown. */
  battlePlayerWon: boolean | null;
}

/** The intro before the banner of an online battle or of a battle in a fusion form. */
export interface BattleIntroFields {
  battleIntroActive: boolean;
  battleIntroTimer: number;
  battleIntroFusions: FusionIntros | null;
  /** Whether the intro shows the two players' avatars. */
  battleIntroPvp: boolean;
  /** The banner was released during the intro, so the fight starts when the intro ends. */
  battleBannerReleasePending: boolean;
  /** The player profiles whose avatars the intro paints. */
  battleTamerProfiles: { player: unknown; opponent: unknown } | null;
  /** False when the intro is shown without a battle after it. */
  battleIntroShowBanner?: boolean;
}

export interface BattleSceneOptions {
  /** Who shoots first in a classic battle. */
  initialProjectileOwner?: ScreenSide;
  battleBackground?: string | null;
  /** The banner stays until it is released. */
  holdBannerUntilReady?: boolean;
  strategicResult?: StrategicBattleResult | null;
  attackerSnapshot?: BattleSnapshot | null;
  defenderSnapshot?: BattleSnapshot | null;
  playerSide?: BattleSide;
  pvpIntro?: boolean;
  playerTamer?: unknown;
  opponentTamer?: unknown;
}

/** A battle that has been fought and only remains to be shown. */
export interface DecidedBattle {
  result: StrategicBattleResult;
  attackerSnapshot?: BattleSnapshot;
  defenderSnapshot?: BattleSnapshot;
}

export interface ScriptedBattleOptions
  extends Omit<BattleSceneOptions, "strategicResult" | `${BattleSide}Snapshot`> {
  /** The combatant drawn on the right; by default the defender. */
  opponentSnapshot?: BattleSnapshot;
  /** Reported by the signal "battle.started". */
  battleType?: string;
}

/** The server's record of a quest or event battle. */
export interface BattleAttempt {
  id: string | number;
  /** Whether the win opened the next quest area. */
  pathUnlocked?: boolean;
}

/** The server's response to a battle request; unchecked. */
export interface BattleAuthorization extends Partial<DecidedBattle> {
  attempt?: BattleAttempt;
  outcome?: unknown;
  /** The server's values of the pet's fields after the battle. */
  projection?: unknown;
}

/** The battle that was requested from the server, or that it has authorized. */
export interface BattleStartFields {
  /** Saved until the battle is finished, so that a reload resumes it. */
  pendingQuestBattleStart?: QuestBattleRequest | null;
  pendingEventBattleStart?: EventBattleRequest | null;
  /** A request is in flight. */
  _questBattleAuthorizationPending?: boolean;
  _eventBattleAuthorizationPending?: boolean;
  /** The pending start is to be sent again as soon as the pet is free. */
  _isBattleResumeDue?: boolean;
  /** The encounter that the quest progress was last set back to. */
  _questBattleRecoveryKey?: string | null;
  questBattleAuthorization?: (BattleAttempt & { result: StrategicBattleResult; projection: unknown }) | null;
  eventBattleAuthorization?: (BattleAttempt & { result: StrategicBattleResult; outcome: unknown }) | null;
  /** The server charges the energy of battles and of their forms. */
  requiresServerQuestBattleAuthorization?: boolean;
}
