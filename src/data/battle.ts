import type { SpriteMeta, SpriteProfile } from "./sprites";

/** A combatant's side in a battle result. */
export type BattleSide = "attacker" | "defender";

/** A combatant's side on screen; the player's pet is on the left. */
export type ScreenSide = "PLAYER" | "OPPONENT";

export type BattleMoveKind = "physical" | "projectile";

/** Each training type's share of all training, relative to an even third. */
export interface TrainingFocus {
  power: number;
  shoot: number;
  reflex: number;
}

/** A pet that is part of a battle form. */
export interface BattleFormComponent {
  name: string;
  rosterId: string;
  stage: number;
  attribute: string | null;
  asset: string | null;
  source: string | null;
}

/** A temporary form that a pet keeps until the battle is over. */
export interface ActiveBattleForm {
  name: string;
  kind: "ombriquorl" | "mode-change" | "ombrimemory";
  energyCost: number;
  paidWith: "energy";
  baseName: string;
  baseStage: number;
  baseRosterId: string;
  targetRosterId: string;
  source: string;
  developmentBonus: number;
  components: BattleFormComponent[];
  memoryId?: string;
  requestKey?: string;
}

/** A combatant's inputs to the battle rules. Old or external records may lack any field. */
export interface BattleSnapshot {
  name?: string | null;
  asset?: string | null;
  rosterId?: string | null;
  deviceType?: string | null;
  rosterSettings?: { id?: string; deviceType?: string } | null;
  stage?: number;
  attribute?: string | null;
  type?: string | null;
  power?: number | null;
  basePower?: number;
  strength?: number;
  effort?: number;
  conditionHearts?: number;
  careScore?: number;
  hunger?: number;
  minWeight?: number;
  weight?: number | null;
  training?: number;
  trainingCount?: number;
  trainingMastery?: number;
  trainingPowerMastery?: number;
  trainingShootMastery?: number;
  trainingReflexMastery?: number;
  /** The three masteries by their short names. */
  trainingFocus?: Partial<TrainingFocus> | null;
  battles?: number;
  wins?: number;
  winRatio?: number;
  skill?: number | string | null;
  skillId?: string | null;
  effectAssetRef?: string | null;
  moves?: readonly { name?: string }[];
  spriteProfile?: Partial<SpriteProfile> | null;
  spriteMeta?: SpriteMeta | null;
  battleForm?: ActiveBattleForm | null;
  wendalActiveBattleForm?: ActiveBattleForm | null;
  /** "quest-assisted": another combatant fights in the pet's place. */
  battleRole?: { kind?: string } | null;
  /** The quest roll of the daily-roll line, and the day it was rolled. */
  gilovQuestWubo?: number;
  gilovQuestDailyKey?: string;
  plugins?: readonly string[];
  items?: readonly string[];
}

/** The request that starts a quest battle. */
export interface QuestBattleRequest {
  adventureId: string;
  /** 1-based. */
  areaIndex: number;
  encounterIndex: number;
  battleForm?: string;
  /** Stays the same when the request is retried. */
  requestKey?: string;
  /** When the player last pressed, on the server's clock. */
  askedAt?: number;
}

/** The request that starts a device line's event battle. */
export interface EventBattleRequest {
  kind: string;
  eventId: string;
  battleForm?: string;
  requestKey?: string;
  askedAt?: number;
}

/** A dead pet on a memory card; a living one may fight in its form. */
export interface MemoryRecord {
  readonly id: string;
  readonly version: 1;
  readonly recordedAt: string;
  /** The `changedAt` of the recorded pet's server identity. */
  readonly generationChangedAt: string;
  readonly rosterId: string;
  readonly name: string;
  readonly stage: number;
  readonly battleSnapshot: Readonly<BattleSnapshot>;
  /** The recorded pet came from an old local save, so the memory cannot fight on the ladder. */
  readonly imported?: boolean;
}

/** The memory cards that a pet carries. */
export interface MemoryInventory {
  version: 1;
  /** At least 1. */
  capacity: number;
  memories: MemoryRecord[];
}

export interface BattleStats {
  version: 3;
  power: number;
  health: number;
  attack: number;
  defense: number;
  speed: number;
  rhythmOpeningMs: number;
  rhythmRecoveryMs: number;
  focus: TrainingFocus;
  factors: { health: number; attack: number; defense: number; speed: number };
}

/** A combatant's phase in its move cycle. */
export interface BattleRhythm {
  phase: "windup" | "ready" | "recovery";
  progress: number;
  readyAtMs: number;
}

/** What a battle shows of one combatant. */
export interface CombatantView {
  side: BattleSide;
  name: string;
  health: number;
  maxHealth: number;
  barrier: number;
  rhythm: BattleRhythm;
  stats: BattleStats;
  plugins: readonly string[];
  items: readonly string[];
  /** Id of the move in flight. */
  pendingMove: string | null;
}

export type BattleFinishReason = "knockout" | "double-knockout" | "timeout";

export type CollisionOutcome = "overpower" | "intercept" | "break" | "clash";

/** The collision that let a hit through. */
export type HitCollision = "overpower" | "projectile-intercept" | "physical-through" | "break" | "clash";

export type CancelReason =
  "projectile-overpower" | "projectile-intercept" | "collision-break" | "collision-clash" | "battle-ended";

/** The recovery that follows a landed, missed or cancelled move. */
export interface RecoveryPhase {
  phase: "recovery";
  recoveryMs: number;
  readyAtMs: number;
}

interface TimelineEntry<Type extends string> {
  /** 1 for the first event of a battle, rising by 1. */
  id: number;
  type: Type;
  atMs: number;
}

interface LandingMove {
  side: BattleSide;
  target: BattleSide;
  move: string;
  moveName: string;
  moveKind: BattleMoveKind;
  special: boolean;
}

export interface BattleStartEvent extends TimelineEntry<"battle-start"> {
  attacker: CombatantView;
  defender: CombatantView;
}

export interface BattleItemEvent extends TimelineEntry<"item"> {
  side: BattleSide;
  item: string;
  itemName: string;
  kind: "heal" | "barrier" | "tempo";
  /** Health gained, barrier added, or milliseconds cut. */
  amount: number;
  health: number;
  maxHealth: number;
  barrier: number;
  readyAtMs: number;
}

export interface BattleActionEvent extends TimelineEntry<"action">, LandingMove {
  skill: number | string | null;
  skillId: string | null;
  effectAssetRef: string | null;
  impactAt: number;
  phase: "windup";
}

export interface BattleCollisionEvent extends TimelineEntry<"collision"> {
  outcome: CollisionOutcome;
  winner: BattleSide;
  attackerMove: string;
  attackerMoveName: string;
  attackerMoveKind: BattleMoveKind;
  attackerSpecial: boolean;
  defenderMove: string;
  defenderMoveName: string;
  defenderMoveKind: BattleMoveKind;
  defenderSpecial: boolean;
  large: boolean;
  impactRatio: number;
}

export interface BattleCancelEvent extends TimelineEntry<"action-cancelled">, RecoveryPhase {
  side: BattleSide;
  move: string;
  moveName: string;
  reason: CancelReason;
}

export interface BattleDamageEvent extends TimelineEntry<"damage">, LandingMove, RecoveryPhase {
  /** Health lost, after the barrier. */
  damage: number;
  absorbed: number;
  /** Present when the target guarded a strike. */
  guarded?: true;
  guardedAmount?: number;
  barrierBefore: number;
  barrier: number;
  healthBefore: number;
  health: number;
  maxHealth: number;
  critical: boolean;
  collision: HitCollision | null;
}

export interface BattleMissEvent extends TimelineEntry<"miss">, LandingMove, RecoveryPhase {
  hitChance: number;
}

export interface BattleEndEvent extends TimelineEntry<"battle-end"> {
  winner: BattleSide;
  loser: BattleSide;
  reason: BattleFinishReason;
  attackerHealth: number;
  defenderHealth: number;
}

export type BattleTimelineEvent =
  | BattleStartEvent
  | BattleItemEvent
  | BattleActionEvent
  | BattleCollisionEvent
  | BattleCancelEvent
  | BattleDamageEvent
  | BattleMissEvent
  | BattleEndEvent;

interface Presented {
  /** Time on the battle's own clock; `atMs` is the display time. */
  authoritativeAtMs: number;
  presentationEndAt: number;
}

export interface PresentedAction extends BattleActionEvent, Presented {
  /** After the preparation of the special moves. */
  motionStartsAt: number;
  collisionAt: number | null;
  /** How long the attacker stays at the point of a collision. */
  collisionHoldMs: number;
  /** A missed shot flies on until it has left the screen. */
  missesScreen: boolean;
}

/** A timeline event, retimed for display. */
export type PresentationEvent =
  PresentedAction | (Exclude<BattleTimelineEvent, BattleStartEvent | BattleActionEvent> & Presented);

/** One landed or missed move; `attacker` and `defender` name its user and its target. */
export interface BattleRound {
  atMs: number;
  side: BattleSide;
  attacker: string;
  defender: string;
  /** Also true for a strike that was guarded. */
  hit: boolean;
  damage: number;
  move: string;
  moveName: string;
  moveKind: BattleMoveKind;
  special: boolean;
  critical: boolean;
  collision: HitCollision | null;
  guarded?: true;
}

/** The result of a battle, simulated locally or by the server. */
export interface StrategicBattleResult {
  version: 8;
  seed: number;
  attackerWon: boolean;
  winner: BattleSide;
  finishReason: BattleFinishReason;
  durationMs: number;
  /** On the scale of the three-hit battle: 3 for the winner, at most 2 for the loser. */
  attackerHits: number;
  defenderHits: number;
  actualAttackerHits: number;
  actualDefenderHits: number;
  attackerHealth: number;
  defenderHealth: number;
  attackerMaxHealth: number;
  defenderMaxHealth: number;
  stats: Record<BattleSide, BattleStats>;
  rounds: readonly BattleRound[];
  timeline: readonly BattleTimelineEvent[];
  /** Used items by SKU. */
  consumedItems: Record<BattleSide, Record<string, number>>;
}

/** The effect image of a skill. */
export interface SkillEffectAsset {
  /** "skill/vpet/" followed by three digits. */
  effectAssetRef: string;
  fallbackAssetRef: string | null;
  /** The number in the image's file name. */
  legacyAssetId: string;
  /** Begins with "public/". */
  path: string;
}

/** The small shot of a species. */
export interface SmallAttack {
  smallAttackId: number;
  skill: string;
  effectAssetRef: string;
}
