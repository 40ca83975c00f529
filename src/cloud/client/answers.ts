/*
 * Describes parsed server responses as types; nothing here runs or checks a value. `PetSelection`
 * and `EconomyAnswer` serve as bases, so that the same code can pick the active pet or the economy
 * out of many different answers. Some answers declare the `economy` field themselves instead of
 * extending the base. Larger answers nest smaller ones, such as a `PetAnswer` within a training or
 * evolution answer.
 */
import type { BattleSnapshot, MemoryInventory, StrategicBattleResult } from "../../data/battle";
import type { GameEventInstance } from "../../data/events";
import type { BattleInvitation } from "../../data/online-battles";
import type { EvolutionMode } from "../../data/pet-fields";
import type { CareReceipt, ProgressionReceipt } from "../../data/queues";
import type { PetSaveRecord, PetSummary } from "../../data/save-record";
import type { TrainingChallenge, TrainingOutcome } from "../../data/training";

/**
 * What the server answers. Any field may be missing. Those that are `unknown` have a reader of their own, which
 * they pass before the game uses them: `normalizeEconomy`, `normalizeMemoryInventory` and the like.
 */

export type PetId = number | string;

export interface SignInAnswer {
  token?: string;
  /** An imported account first confirms its address. */
  emailConfirmationRequired?: boolean;
  confirmationToken?: string;
}

export interface AccountUser {
  id: PetId;
  username: string;
  name?: string;
  avatarAppearance?: unknown;
  avatarRevision?: number;
}

/** Which creature the account plays, numbered so that the newest word counts. */
export interface PetSelection {
  activePetId?: number | null;
  /**
   * The client core keeps the highest revision it has seen, so an answer with a lower one leaves
   * its number unchanged. A missing revision falls back to 0 there and has no effect.
   */
  activePetRevision?: number;
  activePetChangedAt?: string | null;
}

/**
 * Carries a pet together with the account's current selection. The type lets `id` and
 * `activePetId` differ, so the pet in the answer need not be the active one.
 */
export interface PetAnswer extends PetSelection {
  id: number;
  state: PetSaveRecord;
  stateRevision?: number;
  economy?: unknown;
  livePresentation?: unknown;
}

/**
 * Only `id` and `isActive` are required, so code that shows the list has to cope with a pet that
 * has no name, stage or state.
 */
export interface ListedPet {
  id: number;
  isActive: boolean;
  name?: string;
  stage?: number;
  asset?: string;
  rosterId?: string;
  eggRosterId?: string;
  spriteProfile?: unknown;
  energy?: number;
  maxEnergy?: number;
  energyRecharging?: boolean;
  wins?: number;
  summary?: PetSummary;
  state?: PetSaveRecord;
  /**
   * May be null or missing, and each flag inside may be missing too. A missing flag is not the
   * same as a false one.
   */
  mobileSession?: { live?: boolean; mobileOnline?: boolean; ownedByDevice?: boolean } | null;
}

export interface PetListAnswer extends PetSelection {
  pets?: ListedPet[];
}

/**
 * Unlike `PetAnswer`, it requires neither `id` nor `state`, so an answer that only confirms the
 * save fits. It also says nothing about which pet is active.
 */
export interface SaveAnswer {
  id?: number;
  state?: PetSaveRecord;
  stateRevision?: number;
  economy?: unknown;
  careReceipt?: CareReceipt;
  progressionReceipt?: ProgressionReceipt;
}

/**
 * A revision can stand here and also inside `pet`, so a reader has two places to look. `id` may be
 * text while `petId` is a number; the two are not interchangeable.
 */
export interface EvolutionAttemptAnswer {
  id?: PetId;
  petId?: number;
  outcome?: string;
  targetName?: string;
  committed?: boolean;
  consumedAt?: string | null;
  pet?: PetAnswer;
  stateRevision?: number;
  nextAttemptAt?: string | null;
  /**
   * Counts seconds, whereas the client's request errors carry `retryAfterMs`: 90 here would be
   * 90000 there.
   */
  retryAfterSeconds?: number | null;
  economy?: unknown;
  careReceipt?: CareReceipt;
  progressionReceipt?: ProgressionReceipt;
}

/**
 * `Partial` makes every field of the challenge optional, so they need a check before the answer
 * can be used as a `TrainingChallenge`. Its `pet` is looser than `PetAnswer` and cannot be passed
 * where that type is required.
 */
export interface TrainingChallengeAnswer extends Partial<TrainingChallenge> {
  challengeId?: string;
  pet?: { id?: number; state?: PetSaveRecord };
  economy?: unknown;
}

export interface TrainingResult {
  success?: boolean;
  outcome?: TrainingOutcome;
  careReceipt?: CareReceipt;
  progressionReceipt?: ProgressionReceipt;
  /**
   * The same shape nested in itself. The type sets no limit on the depth, so code that follows it
   * must bring its own end.
   */
  replay?: TrainingResult;
}

export interface TrainingCompletionAnswer {
  pet?: PetAnswer;
  result?: TrainingResult;
  stateRevision?: number;
  economy?: unknown;
}

export interface DeviceSession {
  accepted?: boolean;
  inAnotherDevice?: boolean;
  live?: boolean;
  /**
   * The pet id may be text here, while `activePetId` is a number; convert both to one type before
   * comparing them.
   */
  liveState?: { petId?: PetId; livePresentation?: unknown } | null;
}

/**
 * Both the heartbeat and its `session` can name an active pet. Their revisions tell which of the
 * two is newer.
 */
export interface HeartbeatAnswer extends PetSelection {
  session?: DeviceSession & PetSelection;
}

export interface MemoryAnswer {
  pet?: PetAnswer;
  ombriMemoryInventory?: MemoryInventory;
  economy?: unknown;
}

export interface EconomyAnswer {
  economy?: unknown;
}

/** What a reward holds. */
export interface RewardBundle {
  /**
   * This amount and the others may be missing, so a sum has to count a missing one as 0; adding
   * `undefined` would give NaN.
   */
  bits?: number;
  batteries?: number;
  spins?: number;
  careCleaners?: number;
  careResetters?: number;
}

export interface DailyRewardAnswer extends EconomyAnswer {
  claimed?: boolean;
  reward?: RewardBundle;
  status?: {
    canClaim: boolean;
    /** 1 to 7. */
    cycleDay: number;
    track: RewardBundle[];
    nextReward?: RewardBundle;
    lastReward?: RewardBundle | null;
    lastClaimDay?: string | null;
    /**
     * A number, while times such as `nextAttemptAt` are text, so the two need different handling.
     */
    nextClaimAt?: number | null;
  };
}

export interface PrizeWheelAnswer extends EconomyAnswer {
  spun?: boolean;
  /**
   * The index is optional here but required in the entries of `wheel`, so a lookup of the won
   * entry has to allow for none.
   */
  reward?: RewardBundle & { wheelIndex?: number };
  status?: { spins: number; canSpin: boolean; wheel: (RewardBundle & { wheelIndex: number })[] };
}

export interface RewardedAdAnswer extends EconomyAnswer {
  started?: boolean;
  completed?: boolean;
  session?: { id: string; startedAt: number };
  status?: {
    enabled: boolean;
    canStart: boolean;
    adUnitPath?: string;
    scriptUrl?: string;
    durationMs?: number;
    remainingToday?: number;
    spins?: number;
    testMode?: boolean;
  };
}

export interface CheckoutAnswer {
  checkout?: { checkoutUrl?: string; status?: string; sku?: string; bitsAmount?: number };
}

/**
 * `result` and the two snapshots have the same names and types as in `BattleChallenge`, so they
 * can be handed on to playback without renaming.
 */
export interface BattleStartAnswer extends EconomyAnswer {
  attempt?: { id: PetId };
  result?: StrategicBattleResult;
  attackerSnapshot?: BattleSnapshot;
  defenderSnapshot?: BattleSnapshot;
  outcome?: unknown;
  /** Creature fields as the server has them now. */
  projection?: PetSaveRecord;
  stateRevision?: number;
}

export interface QuestRewardAnswer extends EconomyAnswer {
  claimed?: boolean;
  reward?: { bits?: number; batteries?: number; encounterName?: string };
  projection?: PetSaveRecord;
  evolution?: { targetName?: string };
  stateRevision?: number;
}

/**
 * The battle sits two levels down, so its economy is at `result.battle.economy` and not on the
 * answer itself. A revision may stand at the top or inside `result`.
 */
export interface StoryResolution {
  stateRevision?: number;
  result?: {
    projection?: PetSaveRecord;
    stateRevision?: number;
    battle?: EconomyAnswer & {
      result?: StrategicBattleResult;
      defenderSnapshot?: BattleSnapshot;
      background?: string;
    };
  };
}

export interface GameEventAnswer extends EconomyAnswer {
  instance?: GameEventInstance;
  result?: unknown;
  eventProgress?: unknown;
}

export interface AlbumAnswer {
  rosterId?: string;
  unlocks?: string[];
  albums?: Record<string, string[]>;
  /** False when the account had it already. */
  changed?: boolean;
}

export interface FrameAccountAnswer extends EconomyAnswer {
  unlockedFrameIds?: string[];
  unlockedBackdropIds?: string[];
  selectedFrameId?: string | null;
  selectedBackdropId?: string | null;
  backdropDarkness?: number;
  isLocalReview?: boolean;
  newlyUnlockedFrameIds?: string[];
  unpresentedFrameIds?: string[];
  unpresentedBackdropIds?: string[];
  purchased?: boolean;
}

export interface GameplaySettings {
  /** False until the player has ever chosen. */
  configured?: boolean;
  evolutionMode?: EvolutionMode;
}

export interface ContentAvailabilityAnswer {
  publicRosterIds?: string[];
  publicEggRouteIds?: string[];
  ownedRosterIds?: string[];
  ownedEggRouteIds?: string[];
  unlockedEggRouteIds?: string[];
  /** ISO date-time. */
  serverNow?: string;
  features?: { customRosterMarketplace?: boolean };
}

export interface ContentSnapshotAnswer {
  /**
   * `document` is `unknown`, so `type` is what tells a reader which check to apply before using
   * it.
   */
  entries?: { type: "roster" | "quest-path"; key: string; document: unknown }[];
}

export interface TutorialProgressAnswer {
  progress?: unknown;
}

export interface AvatarAnswer {
  avatar?: { appearance?: unknown; revision?: number; unlockedItems?: string[]; updatedAt?: string };
}

export interface TamerProfileAnswer {
  profile?: {
    user: AccountUser & { selectedFrameId?: string; selectedBackdropId?: string };
    /**
     * Required once `profile` exists, so a tamer without partners is an empty array and not a
     * missing field.
     */
    partners: {
      name: string;
      rosterId: string;
      asset: string;
      stage: number;
      attribute?: string;
      isActive?: boolean;
    }[];
  };
}

export interface BattleChallenge extends EconomyAnswer {
  id?: PetId;
  /**
   * The launcher builds this name from the player's side, as `${playerSide}Snapshot`. Renaming
   * either snapshot field would break that lookup.
   */
  attackerSnapshot?: BattleSnapshot;
  defenderSnapshot?: BattleSnapshot;
  result?: StrategicBattleResult;
  createdAt?: string;
  isRanked?: boolean;
  battleType?: string;
}

/** An invitation as the menus know it, with the battle that has come of it. */
export interface BattleInvitationAnswer extends BattleInvitation, EconomyAnswer {
  phase?: string;
  requester?: unknown;
  recipient?: unknown;
  handshake?: {
    requesterReady?: boolean;
    synced?: boolean;
    readyCount?: number;
    /**
     * May be text or a number, as may `serverNow`; bring both to one form before subtracting or
     * comparing them.
     */
    battleStartAt?: string | number | null;
    serverNow?: string | number;
  };
  challenge?: BattleChallenge | null;
  /**
   * Only the attacker's snapshot can stand at this level; the defender's is found inside
   * `challenge`.
   */
  attackerSnapshot?: BattleSnapshot;
  autoAccepted?: boolean;
  protocolVersion?: string | number;
  isRanked?: boolean;
  battleType?: string;
  createdAt?: string;
  updatedAt?: string;
}

export interface InvitationChanges {
  schemaVersion?: number;
  userId?: PetId;
  /** The list replaces what the page knows. */
  reset?: boolean;
  hasMore?: boolean;
  invitations?: BattleInvitationAnswer[];
  removedIds?: PetId[];
  /**
   * Sent back as `cursor` in the next request, so that the server answers with what changed since
   * then.
   */
  nextCursor?: string;
}

export interface OfflineLeaseAnswer {
  /**
   * The id may arrive as `id` or `leaseId`, while `setOfflineLeaseCredentials` takes one `id` and
   * one `token`, both required.
   */
  lease?: {
    id?: string;
    leaseId?: string;
    token?: string;
    expiresAt?: string;
    rulesVersion?: string;
    contentVersion?: string;
  };
  pet?: PetAnswer;
}
