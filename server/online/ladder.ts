import type { RankedEntry, RankedState } from "../../src/data/online-battles";
import { MINUTE_MS } from "../../src/shared/time";
import type { Database } from "../data/database";
import { conflict } from "../errors";
import { assertNoKeepsake, type Duelist, type Duels, hasKeepsake, type PresentDuelist } from "./duels";
import type { PairEvents } from "./pair-events";
import { type Players, partnerOf, scoreOf } from "./players";
import type { Presence } from "./presence";

const TOP_LISTED = 20;
/** Places listed just above a player who is not among the top. */
const ABOVE_LISTED = 3;
/** Otherwise anyone would beat a stronger pet in the end. */
const REMATCH_WAIT_MS = 5 * MINUTE_MS;

interface Place {
  accountId: number;
  position: number;
  petId: number;
  wins: number;
  losses: number;
  snapshot: string;
}

const PLACES =
  "SELECT account_id AS accountId, position, pet_id AS petId, wins, losses, snapshot FROM ladder";

export interface LadderDeps {
  database: Database;
  duels: Duels;
  players: Players;
  pairEvents: PairEvents;
  presence: Presence;
  now(): number;
}

export type Ladder = ReturnType<typeof createLadder>;

/** Players join at the bottom and climb by beating the place above. */
export function createLadder({ database, duels, players, pairEvents, presence, now }: LadderDeps) {
  const placeOf = (accountId: number) => database.get<Place>(`${PLACES} WHERE account_id = ?`, accountId);

  /** The nearest first. */
  const placesAbove = ({ position }: Place, count: number) =>
    database.all<Place>(`${PLACES} WHERE position < ? ORDER BY position DESC LIMIT ?`, position, count);

  const rankOf = ({ position }: Place) =>
    database.get<{ rank: number }>("SELECT count(*) AS rank FROM ladder WHERE position <= ?", position)
      ?.rank ?? 0;

  const move = (accountId: number, position: number) =>
    database.run("UPDATE ladder SET position = ? WHERE account_id = ?", position, accountId);

  const absentDuelist = ({ accountId, snapshot }: Place): Duelist => ({
    accountId,
    snapshot: JSON.parse(snapshot),
  });

  function entryOf(place: Place, rank: number): RankedEntry {
    const { accountId: userId, petId, snapshot } = place;
    return {
      ...scoreOf(place),
      rank,
      userId,
      petId,
      player: players.profile(userId),
      activeOmbrix: partnerOf(JSON.parse(snapshot)),
      online: presence.isOnline(userId),
    };
  }

  function join(duelist: PresentDuelist): void {
    assertNoKeepsake(duelist);
    database.run(
      `INSERT INTO ladder (account_id, position, pet_id, snapshot)
       VALUES (?, (SELECT coalesce(max(position), 0) + 1 FROM ladder), ?, ?)
       ON CONFLICT (account_id) DO UPDATE SET pet_id = excluded.pet_id, snapshot = excluded.snapshot`,
      duelist.accountId,
      duelist.entry.pet.id,
      JSON.stringify(duelist.snapshot),
    );
  }

  /** Lets the active pet hold the player's place. Returns false if it cannot, and the last snapshot stays. */
  function renew(accountId: number): boolean {
    const duelist = placeOf(accountId) && players.battleReadyPet(accountId) && duels.activeDuelist(accountId);
    if (!duelist || hasKeepsake(duelist)) return false;
    join(duelist);
    return true;
  }

  function standing(accountId: number): RankedState {
    const canFight = renew(accountId);
    const top = database.all<Place>(`${PLACES} ORDER BY position LIMIT ?`, TOP_LISTED);
    const ranking = top.map((place, index) => entryOf(place, index + 1));
    const own = placeOf(accountId);
    if (!own) return { participating: false, canChallenge: false, me: null, nextOpponent: null, ranking };

    const ownRank = rankOf(own);
    const near = [own, ...placesAbove(own, ABOVE_LISTED)].map((place, steps) =>
      entryOf(place, ownRank - steps),
    );
    const [me, nextOpponent = null] = near;
    ranking.push(...near.filter(({ rank = 0 }) => rank > TOP_LISTED).reverse());
    return {
      participating: true,
      canChallenge: canFight && nextOpponent !== null,
      me,
      nextOpponent,
      ranking,
    };
  }

  return {
    standing,

    setParticipation(accountId: number, isParticipating: boolean): RankedState {
      if (isParticipating) join(duels.activeDuelist(accountId));
      else database.run("DELETE FROM ladder WHERE account_id = ?", accountId);
      return standing(accountId);
    },

    /** The snapshot that holds the place above. Throws if the player has nobody to challenge. */
    nextOpponent(accountId: number): Duelist {
      renew(accountId);
      const own = placeOf(accountId);
      if (!own) throw conflict("RANKED_NOT_JOINED", "Join ranked first");
      const [above] = placesAbove(own, 1);
      if (!above) throw conflict("RANKED_AT_TOP", "Top rank held");
      const waitMs = pairEvents.lastAt("beaten", above.accountId, accountId) + REMATCH_WAIT_MS - now();
      if (waitMs > 0)
        throw conflict("RANKED_REMATCH_WAIT", `Rematch in ${Math.ceil(waitMs / MINUTE_MS)} min`);
      return absentDuelist(above);
    },

    /** The snapshot that holds this player's place; null without a place. */
    holderOf(accountId: number): Duelist | null {
      const place = placeOf(accountId);
      return place ? absentDuelist(place) : null;
    },

    /**
     * A challenger who wins takes the place above. Returns false if the holder no longer has that place. Then nobody
     * moves, since a beaten player drops one place at most.
     */
    settle(challengerId: number, holderId: number, hasWon: boolean): boolean {
      if (!hasWon) pairEvents.record("beaten", holderId, challengerId);
      const [challenger, holder] = [placeOf(challengerId), placeOf(holderId)];
      if (!challenger || !holder) return false;
      if (pairEvents.isFirstToday("ranked", challengerId, holderId)) {
        const [winnerId, loserId] = hasWon ? [challengerId, holderId] : [holderId, challengerId];
        database.run("UPDATE ladder SET wins = wins + 1 WHERE account_id = ?", winnerId);
        database.run("UPDATE ladder SET losses = losses + 1 WHERE account_id = ?", loserId);
      }
      const [above] = placesAbove(challenger, 1);
      if (above?.accountId !== holderId) return false;
      if (hasWon) {
        // Positions are unique, so one of the two moves to a temporary position first.
        move(challengerId, 0);
        move(holderId, challenger.position);
        move(challengerId, holder.position);
      }
      return true;
    },
  };
}
