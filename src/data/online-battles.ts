import type { BattleSnapshot } from "./battle";
import type { SpriteProfile } from "./sprites";

type Id = string | number;

/** Another player's public profile. */
export interface PlayerProfile {
  id?: Id;
  name?: string;
  username?: string;
  avatarAppearance?: unknown;
  avatarRevision?: number;
}

/** The pet that a player fights with. */
export interface PartnerPet {
  id?: Id;
  cloudPetId?: Id;
  name?: string;
  asset?: string;
  rosterId?: string;
  speciesId?: string;
  entryId?: string;
  stage?: number;
  power?: number;
  spriteProfile?: SpriteProfile;
}

/** A player who can be invited to a battle. */
export interface BattleTarget {
  userId?: Id;
  player?: PlayerProfile;
  activeOmbrix?: PartnerPet | null;
  wins?: number;
  losses?: number;
  battleable?: boolean;
  /** The id of the player's published defender. */
  defenderId?: Id | null;
}

/** A pet that its owner has published for others to fight. */
export interface BattleDefender extends PartnerPet {
  id: Id;
  attribute?: string;
  userId?: Id;
  player?: PlayerProfile;
  summary?: PartnerPet & { attribute?: string; basePower?: number };
}

export interface BattleInvitation {
  id: Id;
  requesterUserId?: Id;
  recipientUserId?: Id;
  status?: string;
  requester?: PlayerProfile;
  recipient?: PlayerProfile;
  /** The requester's pet. */
  attackerSnapshot?: BattleSnapshot;
  isRanked?: boolean;
  battleType?: string;
}

/** A row of the ranked ladder. */
export interface RankedEntry extends BattleTarget {
  rank?: number;
  id?: Id;
  petId?: Id;
  power?: number;
  battles?: number;
  winRatio?: number;
  online?: boolean;
  /** Any of these three marks the viewer's own entry. */
  isMe?: boolean;
  me?: boolean;
  isCurrentUser?: boolean;
}

export interface RankedState {
  participating?: boolean;
  canChallenge?: boolean;
  /** Best first. */
  ranking?: RankedEntry[];
  me?: RankedEntry | null;
  nextOpponent?: RankedEntry | null;
}

/** State of the online battle menus; kept while the page is open. */
export interface OnlineBattleState {
  mode: "select" | "invite" | "ranked";
  /** The selected row of the current list. */
  selection: number;
  /** True while a request is pending. */
  loading: boolean;
  error: string;
  status: string;
  searchQuery: string;
  searchFocused: boolean;
  currentUserId: Id | null;
  invitations: BattleInvitation[];
  targets: BattleTarget[];
  opponents: BattleDefender[];
  rankedState: RankedState | null;
  /** The row of the ladder whose card is open. */
  rankedDetailIndex: number | null;
  rankedDetailScroll: number;
}

/** A server request from a menu. A new one replaces any that is still pending. */
export type OnlineAction = OnlineRequest & {
  /** The key of the form to fight in; absent for the normal one. */
  battleForm?: string;
};

type OnlineRequest =
  | { type: "send-invite"; targetUserId: Id }
  | { type: "accept-invite"; invitationId: Id }
  | { type: "refresh-invite"; isSearch?: boolean }
  | { type: "refresh-ranked" | "challenge-ranked" | "refresh-defender" | "publish-defender" }
  | { type: "challenge-defender"; defenderId: Id }
  | { type: "cancel-outgoing-invites"; invitationIds: Id[] }
  | { type: "toggle-ranked"; participating: boolean };

/** The ready check of a live battle whose banner waits for both players. */
export interface BattleHandshake {
  invitationId: string;
  /** On the monotonic clock. */
  startedAtMs: number;
  status: "readying" | "waiting" | "synced";
  synced: boolean;
  readyCount: number;
  error?: string;
}
