/*
 * Stores a snapshot of an account's active pet so that others can fight it while its owner is
 * away. Publishing writes the row, and the opponent list, the ranking and challenges read it back.
 * The ranking takes its order from a separate table of scores, so an account can be ranked without
 * having a snapshot. A challenge passes the snapshot to the duels without an entry, which is what
 * marks the defender as absent.
 */
import type { BattleSnapshot } from "../../src/data/battle";
import type { BattleDefender, RankedEntry } from "../../src/data/online-battles";
import { CodedError } from "../../src/shared/errors";
import type { Database } from "../data/database";
import { assertNoKeepsake, type Duel, type Duels } from "./duels";
import { type Players, partnerOf, scoreOf } from "./players";
import type { Presence } from "./presence";

const RANKING_LENGTH = 10;
/**
 * Together with the ranking, a list of opponents holds at most 20 + 10 = 30 accounts, before
 * duplicates and the caller are taken out.
 */
const NEWEST_LISTED = 20;

export interface DefendersDeps {
  database: Database;
  duels: Duels;
  players: Players;
  presence: Presence;
  now(): number;
}

export type Defenders = ReturnType<typeof createDefenders>;

/** Snapshots that anyone can fight at any time. Each account has one, under the account's id. */
export function createDefenders({ database, duels, players, presence, now }: DefendersDeps) {
  function snapshotOf(accountId: number): BattleSnapshot | null {
    const row = database.get<{ snapshot: string }>(
      "SELECT snapshot FROM defenders WHERE account_id = ?",
      accountId,
    );
    return row ? JSON.parse(row.snapshot) : null;
  }

  // More wins come first, and fewer losses break a tie: 12 wins and 3 losses stand above 12 wins
  // and 5 losses.
  const leaders = () =>
    database.all<{ userId: number; wins: number; losses: number }>(
      "SELECT account_id AS userId, wins, losses FROM battle_scores ORDER BY wins DESC, losses LIMIT ?",
      RANKING_LENGTH,
    );

  return {
    publish(accountId: number): { id: number; name: string } {
      // Uses activeDuelist and not enter, so a pet can be published without the energy for a
      // battle.
      const duelist = duels.activeDuelist(accountId);
      assertNoKeepsake(duelist);
      database.run(
        "INSERT OR REPLACE INTO defenders (account_id, published_at, snapshot) VALUES (?, ?, ?)",
        accountId,
        now(),
        JSON.stringify(duelist.snapshot),
      );
      return { id: accountId, name: duelist.snapshot.name ?? "" };
    },

    /** The newest defenders, plus those that the ranking links to. */
    opponents(accountId: number): BattleDefender[] {
      const newest = database.all<{ userId: number }>(
        "SELECT account_id AS userId FROM defenders ORDER BY published_at DESC LIMIT ?",
        NEWEST_LISTED,
      );
      // A Set keeps the order of first appearance, so the newest defenders lead and accounts known
      // only from the ranking follow.
      return [...new Set([...newest, ...leaders()].map(({ userId }) => userId))].flatMap((userId) => {
        // False for the caller's own account and null for one without a snapshot; both are dropped
        // below.
        const snapshot = userId !== accountId && snapshotOf(userId);
        if (!snapshot) return [];
        const attribute = snapshot.attribute ?? "Free";
        return [{ ...partnerOf(snapshot), id: userId, attribute, userId, player: players.profile(userId) }];
      });
    },

    ranking: (accountId: number): RankedEntry[] =>
      leaders().map(({ userId, ...score }, index) => {
        // A missing snapshot does not remove the player from the ranking: activeOmbrix and
        // defenderId become null and battleable false. The caller's own row can have a defenderId
        // but is not battleable.
        const snapshot = snapshotOf(userId);
        return {
          ...scoreOf(score),
          rank: index + 1,
          userId,
          player: players.profile(userId),
          activeOmbrix: snapshot && partnerOf(snapshot),
          online: presence.isOnline(userId),
          battleable: snapshot !== null && userId !== accountId,
          defenderId: snapshot && userId,
        };
      }),

    challenge(accountId: number, defenderId: number, battleForm?: string): Duel {
      // Looked up before the attacker enters, so a missing defender, or the caller's own id, gives
      // the 404 whatever state the attacker's pet is in.
      const snapshot = defenderId !== accountId && snapshotOf(defenderId);
      if (!snapshot) throw new CodedError("No such defender", { status: 404, code: "DEFENDER_NOT_FOUND" });
      return duels.fight(duels.enter(accountId, battleForm), { accountId: defenderId, snapshot });
    },
  };
}
