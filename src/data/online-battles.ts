import type { SpriteProfile } from "./sprites";

type Id = string | number;

/** What the server tells of another player. */
export interface PlayerProfile {
  id?: Id;
  name?: string;
}

/** The creature that a player fights with. */
export interface PartnerCreature {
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
  activeOmbrix?: PartnerCreature | null;
  wins?: number;
  losses?: number;
  battleable?: boolean;
  /** The creature that the player has left behind to be fought. */
  defenderId?: Id | null;
}

/** A creature that its player has left behind to be fought. */
export interface BattleDefender extends PartnerCreature {
  id: Id;
  attribute?: string;
  userId?: Id;
  player?: PlayerProfile;
  summary?: PartnerCreature & { attribute?: string; basePower?: number };
}

export interface BattleInvitation {
  id: Id;
  requesterUserId?: Id;
  recipientUserId?: Id;
  status?: string;
}

/** A place on the ranked ladder. */
export interface RankedEntry extends BattleTarget {
  rank?: number;
  id?: Id;
  petId?: Id;
  power?: number;
  battles?: number;
  winRatio?: number;
  online?: boolean;
}

export interface RankedState {
  participating?: boolean;
  canChallenge?: boolean;
  /** Best first. */
  ranking?: RankedEntry[];
  me?: Pick<RankedEntry, "petId" | "userId" | "rank"> | null;
  nextOpponent?: Pick<RankedEntry, "petId" | "userId"> | null;
}

/** The menus for battles against other players; kept as long as the page is open. */
export interface OnlineBattleState {
  mode: "select" | "invite" | "ranked";
  /** The selected row of the present list. */
  selection: number;
  /** The server has been asked and has not answered yet. */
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

/** What a menu wants from the server. Only the last wish counts. */
export type OnlineAction =
  | {
      type:
        | "refresh-invite"
        | "refresh-ranked"
        | "refresh-defender"
        | "publish-defender"
        | "challenge-ranked";
    }
  | { type: "send-invite"; targetUserId: Id }
  | { type: "challenge-defender"; defenderId: Id }
  | { type: "cancel-outgoing-invites"; invitationIds: Id[] }
  | { type: "toggle-ranked"; participating: boolean };
