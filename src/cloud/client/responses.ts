/*
 * Describes the JSON that the server's routes answer with, as types only, so nothing here checks a
 * body at run time. Pet data, economy and receipts recur under the same names in many answers,
 * which lets shared code handle them without knowing the route. For instance, the pet time
 * conversion looks for `state` on the response itself, on `pet` and `activePet`, and on the
 * entries of `pets`. Revisions travel next to the data they belong to, so a reader can tell a late
 * answer from a newer one.
 */
import type { BattleSnapshot, MemoryInventory, StrategicBattleResult } from "../../data/battle";
import type { BattleAttempt } from "../../data/battle-scene";
import type { RewardBundle } from "../../data/economy";
import type { GameEventInstance } from "../../data/events";
import type { BattleInvitation } from "../../data/online-battles";
import type { EvolutionMode } from "../../data/pet-fields";
import type { CareReceipt, ProgressionReceipt } from "../../data/queues";
import type { SpeciesEntry } from "../../data/rosters";
import type { CloudPetSummary, PetSaveRecord } from "../../data/save-record";
import type { TamerProfile } from "../../data/tamer-profile";
import type { TrainingChallenge, TrainingOutcome } from "../../data/training";

/**
 * Server response types. Any field may be missing. Fields typed `unknown` must go through their normalizer
 * (`normalizeEconomy`, `normalizeMemoryInventory`, ...) before use.
 */

export type PetId = number | string;

/**
 * A successful answer need not contain a token: with `emailConfirmationRequired` set, the account
 * is not signed in until the address is confirmed.
 */
export interface SignInResponse {
  token?: string;
  /** An imported account must confirm its email address first. */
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

/** The account's active pet. The highest revision wins. */
export interface PetSelection {
  /**
   * Null is a value of its own here, distinct from a missing field, which says nothing about the
   * selection.
   */
  activePetId?: number | null;
  /**
   * Compare this before adopting `activePetId`: if revision 5 has been applied, an answer with
   * revision 4 that arrives late must not switch the pet back.
   */
  activePetRevision?: number;
  activePetChangedAt?: string | null;
}

/**
 * The pet lies at the top level, so its `state` is found on the response itself. Answers that wrap
 * a pet put this whole shape under `pet`.
 */
export interface PetResponse extends PetSelection {
  id: number;
  state: PetSaveRecord;
  /**
   * Counts versions of the saved state and is separate from `activePetRevision`, which counts
   * changes of the selection. The two must not be compared.
   */
  stateRevision?: number;
  economy?: unknown;
  livePresentation?: unknown;
}

/**
 * A row of the pet list. The full `state` is optional, so code that shows a row has to manage with
 * the other fields, and the time conversion skips rows without it.
 */
export interface ListedPet {
  id: number;
  isActive: boolean;
  name?: string;
  stage?: number;
  asset?: string;
  rosterId?: string;
  eggRosterId?: string;
  spriteProfile?: SpeciesEntry["spriteProfile"];
  energy?: number;
  maxEnergy?: number;
  energyRecharging?: boolean;
  wins?: number;
  summary?: CloudPetSummary;
  state?: PetSaveRecord;
  mobileSession?: { live?: boolean; mobileOnline?: boolean; ownedByDevice?: boolean } | null;
}

export interface PetListResponse extends PetSelection {
  pets?: ListedPet[];
}

export interface SaveResponse {
  id?: number;
  state?: PetSaveRecord;
  stateRevision?: number;
  economy?: unknown;
  careReceipt?: CareReceipt;
  progressionReceipt?: ProgressionReceipt;
}

/**
 * `id` names the attempt and `petId` the pet. A save that includes the species change sends an
 * attempt's id as `evolutionAttemptId`.
 */
export interface EvolutionAttemptResponse {
  id?: PetId;
  petId?: number;
  outcome?: string;
  targetName?: string;
  committed?: boolean;
  consumedAt?: string | null;
  pet?: PetResponse;
  stateRevision?: number;
  nextAttemptAt?: string | null;
  retryAfterSeconds?: number | null;
  economy?: unknown;
  careReceipt?: CareReceipt;
  progressionReceipt?: ProgressionReceipt;
}

/**
 * The challenge's own fields are spread over the top level and are all optional here, so check
 * those you need before starting a training.
 */
export interface TrainingChallengeResponse extends Partial<TrainingChallenge> {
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
   * Has the same shape as the result around it, so a reader of outcome and receipts can be applied
   * to either level.
   */
  replay?: TrainingResult;
}

export interface TrainingCompletionResponse {
  pet?: PetResponse;
  result?: TrainingResult;
  stateRevision?: number;
  economy?: unknown;
}

export interface DeviceSession {
  accepted?: boolean;
  inAnotherDevice?: boolean;
  live?: boolean;
  liveState?: { petId?: PetId; livePresentation?: unknown } | null;
}

/**
 * The selection can arrive at the top level, inside `session`, or both. As elsewhere, the higher
 * `activePetRevision` decides, not the position.
 */
export interface HeartbeatResponse extends PetSelection {
  session?: DeviceSession & PetSelection;
}

export interface MemoryResponse {
  pet?: PetResponse;
  ombriMemoryInventory?: MemoryInventory;
  economy?: unknown;
}

export interface EconomyResponse {
  economy?: unknown;
}

export interface DailyRewardResponse extends EconomyResponse {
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
     * A number, unlike `lastClaimDay`, which names a day as text. Null and missing are both
     * possible, so test for them before calculating a countdown.
     */
    nextClaimAt?: number | null;
  };
}

export interface PrizeWheelResponse extends EconomyResponse {
  spun?: boolean;
  /**
   * `wheelIndex` links the prize to the entry of `status.wheel` with the same index. It is
   * optional here but required on the wheel, so the prize may come without a position.
   */
  reward?: RewardBundle & { wheelIndex?: number };
  status?: { spins: number; canSpin: boolean; wheel: (RewardBundle & { wheelIndex: number })[] };
}

export interface RewardedAdResponse extends EconomyResponse {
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

export interface CheckoutResponse {
  checkout?: { checkoutUrl?: string; status?: string; sku?: string; bitsAmount?: number };
}

/**
 * `attempt` and `result` are both optional, so an answer can describe a battle that has begun
 * without saying how it ended.
 */
export interface BattleStartResponse extends EconomyResponse {
  attempt?: BattleAttempt;
  result?: StrategicBattleResult;
  attackerSnapshot?: BattleSnapshot;
  defenderSnapshot?: BattleSnapshot;
  outcome?: unknown;
  /** Current server-side values of pet fields. */
  projection?: PetSaveRecord;
  stateRevision?: number;
}

export interface QuestRewardResponse extends EconomyResponse {
  claimed?: boolean;
  reward?: { bits?: number; batteries?: number; encounterName?: string };
  projection?: PetSaveRecord;
  evolution?: { targetName?: string };
  stateRevision?: number;
}

/**
 * `stateRevision` can appear both here and inside `result`, next to the projection. The battle's
 * economy sits one level deeper, in `result.battle`.
 */
export interface StoryResolution {
  stateRevision?: number;
  result?: {
    projection?: PetSaveRecord;
    stateRevision?: number;
    battle?: EconomyResponse & {
      result?: StrategicBattleResult;
      defenderSnapshot?: BattleSnapshot;
      background?: string;
    };
  };
}

export interface GameEventResponse extends EconomyResponse {
  instance?: GameEventInstance;
  result?: unknown;
  eventProgress?: unknown;
}

export interface AlbumResponse {
  rosterId?: string;
  unlocks?: string[];
  albums?: Record<string, string[]>;
  /** The entries of all rosters that the server has seen earned, which alone unlock eggs. */
  earned?: Record<string, string[]>;
  /** False if the entry was already unlocked. */
  changed?: boolean;
}

export interface FrameAccountResponse extends EconomyResponse {
  unlockedFrameIds?: string[];
  unlockedBackdropIds?: string[];
  selectedFrameId?: string | null;
  selectedBackdropId?: string | null;
  backdropDarkness?: number;
  /**
   * The unlocks that this request caused, whereas the `unpresented` lists hold those the player
   * has yet to be shown, whichever request unlocked them.
   */
  newlyUnlockedFrameIds?: string[];
  unpresentedFrameIds?: string[];
  unpresentedBackdropIds?: string[];
  purchased?: boolean;
}

export interface GameplaySettings {
  /** False until the player has picked a mode. */
  configured?: boolean;
  evolutionMode?: EvolutionMode;
}

export interface ContentAvailabilityResponse {
  publicRosterIds?: string[];
  publicEggRouteIds?: string[];
  ownedRosterIds?: string[];
  ownedEggRouteIds?: string[];
  unlockedEggRouteIds?: string[];
  /** ISO date-time. */
  serverNow?: string;
  features?: { customRosterMarketplace?: boolean };
}

export interface ContentSnapshotResponse {
  /**
   * `type` and `key` together identify an entry. `document` is unknown for both types and must be
   * validated according to `type` before use.
   */
  entries?: { type: "roster" | "quest-path"; key: string; document: unknown }[];
}

export interface TutorialProgressResponse {
  progress?: unknown;
}

export interface AvatarResponse {
  avatar?: { appearance?: unknown; revision?: number; unlockedItems?: unknown; updatedAt?: string };
}

export interface TamerProfileResponse {
  profile?: TamerProfile;
}

export interface BattleChallenge extends EconomyResponse {
  id?: PetId;
  attackerSnapshot?: BattleSnapshot;
  defenderSnapshot?: BattleSnapshot;
  result?: StrategicBattleResult;
  createdAt?: string;
  isRanked?: boolean;
  battleType?: string;
}

/** An invitation, plus the resulting battle once there is one. */
export interface BattleInvitationResponse extends BattleInvitation, EconomyResponse {
  phase?: string;
  handshake?: {
    requesterReady?: boolean;
    synced?: boolean;
    readyCount?: number;
    /**
     * May be an ISO string or a number, as may `serverNow`. Convert both before subtracting; their
     * difference is the wait by the server's clock, whatever this device's clock says.
     */
    battleStartAt?: string | number | null;
    serverNow?: string | number;
  };
  /**
   * Null or missing as long as the invitation has led to no battle.
   */
  challenge?: BattleChallenge | null;
  autoAccepted?: boolean;
  protocolVersion?: string | number;
  createdAt?: string;
  updatedAt?: string;
}

/**
 * The body of a poll for invitation changes. The feed only checks that it is a record and adds the
 * response's tag, so each field can still be missing.
 */
export interface InvitationChanges {
  schemaVersion?: number;
  userId?: PetId;
  /** The list replaces the cached invitations instead of updating them. */
  reset?: boolean;
  /**
   * More changes are waiting after this batch, to be fetched with `nextCursor` as the next
   * `cursor`.
   */
  hasMore?: boolean;
  invitations?: BattleInvitationResponse[];
  /**
   * Invitations to drop from the cache. An id may be a number or a string, so 12 and "12" have to
   * be normalized before they are compared.
   */
  removedIds?: PetId[];
  nextCursor?: string;
}

export interface OfflineLeaseResponse extends Pick<SaveResponse, "careReceipt" | "progressionReceipt"> {
  lease?: {
    /**
     * The lease's id may come under this name or as `leaseId`, so a reader has to accept both.
     */
    id?: string;
    leaseId?: string;
    token?: string;
    expiresAt?: string;
    rulesVersion?: string;
    contentVersion?: string;
  };
  pet?: PetResponse;
}
