import type { PartnerPet } from "../../src/data/online-battles";
import { CodedError } from "../../src/shared/errors";
import { MINUTE_MS } from "../../src/shared/time";
import type { Database } from "../data/database";
import type { Duel } from "./duels";

export type Phase = "pending" | "waiting_ready" | "completed" | "declined" | "cancelled";

/** How long an invitation stays open in each phase. */
const LIFETIMES_MS: Partial<Record<Phase, number>> = {
  pending: 5 * MINUTE_MS,
  waiting_ready: 2 * MINUTE_MS,
};
/** Per requester. Must exceed the number that may be open. */
const MAX_KEPT = 20;

/** The pet and the form that a player has agreed to fight with. */
export interface Entry {
  petId: number;
  battleForm?: string | undefined;
}

export interface Terms {
  isRanked: boolean;
  autoAccepted: boolean;
  createdAt: number;
  partner: PartnerPet;
  attacker: Entry;
  defender?: Entry;
  /** The recipient of this ranked challenge had another place by the time of the battle. */
  hadMoved?: boolean;
}

export interface Invitation {
  id: number;
  requesterId: number;
  recipientId: number;
  /** An expired invitation keeps the phase in which it ran out. */
  phase: Phase;
  isOpen: boolean;
  isExpired: boolean;
  updatedAt: number;
  terms: Terms;
}

type Row = Omit<Invitation, "isOpen" | "isExpired" | "terms"> & { terms: string };

const ROWS = `SELECT id, requester_id AS requesterId, recipient_id AS recipientId, phase,
  updated_at AS updatedAt, terms FROM invitations`;
const NEWEST = "ORDER BY updated_at DESC, id DESC LIMIT ?";
const EXPIRES_AT = `updated_at + CASE phase ${Object.entries(LIFETIMES_MS)
  .map(([phase, lifetime]) => `WHEN '${phase}' THEN ${lifetime}`)
  .join(" ")} ELSE 0 END`;

export function createInvitationStore(database: Database, now: () => number) {
  /** Expiry is computed on reading, so it needs no timer. */
  function read(row: Row): Invitation {
    const lifetime = LIFETIMES_MS[row.phase];
    const isOpen = lifetime !== undefined && now() < row.updatedAt + lifetime;
    return { ...row, isOpen, isExpired: lifetime !== undefined && !isOpen, terms: JSON.parse(row.terms) };
  }

  /** Throws the same 404 for another pair's invitation as for a missing one. */
  function find(accountId: number, id: number): Invitation {
    const row = database.get<Row>(
      `${ROWS} WHERE id = ? AND ? IN (requester_id, recipient_id)`,
      id,
      accountId,
    );
    if (!row) throw new CodedError("No such invite", { status: 404, code: "INVITATION_NOT_FOUND" });
    return read(row);
  }

  /** Newest first. */
  const sentBy = (accountId: number) =>
    database.all<Row>(`${ROWS} WHERE requester_id = ? ${NEWEST}`, accountId, MAX_KEPT).map(read);

  return {
    find,
    sentBy,

    /** Sent and received. The open ones come first, so that nobody can push another's out; then the newest. */
    list: (accountId: number, limit: number): Invitation[] =>
      database
        .all<Row>(
          `${ROWS} WHERE requester_id = ? OR recipient_id = ?
           ORDER BY ? < ${EXPIRES_AT} DESC, updated_at DESC, id DESC LIMIT ?`,
          accountId,
          accountId,
          now(),
          limit,
        )
        .map(read),

    battleOf({ id }: Invitation): Duel | null {
      const row = database.get<{ battle: string | null }>("SELECT battle FROM invitations WHERE id = ?", id);
      return JSON.parse(row?.battle ?? "null");
    },

    add(requesterId: number, recipientId: number, terms: Terms): Invitation {
      const sent = sentBy(requesterId);
      const oldest = sent.length === MAX_KEPT && sent.findLast(({ isOpen }) => !isOpen);
      if (oldest) database.run("DELETE FROM invitations WHERE id = ?", oldest.id);
      const { lastInsertRowid } = database.run(
        `INSERT INTO invitations (requester_id, recipient_id, phase, updated_at, terms)
         VALUES (?, ?, 'pending', ?, ?)`,
        requesterId,
        recipientId,
        now(),
        JSON.stringify(terms),
      );
      return find(requesterId, Number(lastInsertRowid));
    },

    advance({ id, requesterId, terms }: Invitation, phase: Phase, battle?: Duel): Invitation {
      database.run(
        "UPDATE invitations SET phase = ?, updated_at = ?, terms = ?, battle = ? WHERE id = ?",
        phase,
        now(),
        JSON.stringify(terms),
        battle ? JSON.stringify(battle) : null,
        id,
      );
      return find(requesterId, id);
    },
  };
}
