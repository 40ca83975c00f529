import { calculatePower } from "../../src/battle/power";
import type { BattleSnapshot } from "../../src/data/battle";
import type { BattleTarget, PartnerPet, PlayerProfile } from "../../src/data/online-battles";
import { FIRST_BATTLE_STAGE } from "../../src/data/pet-fields";
import type { PetSaveRecord } from "../../src/data/save-record";
import { speciesKey } from "../../src/shared/names";
import type { Avatars } from "../accounts/avatars";
import type { Database } from "../data/database";
import type { LeaseLock } from "../leases/lease-lock";
import type { Presence } from "./presence";

const MAX_LISTED = 30;
/** How many accounts a list scans for pets that can battle. */
const MAX_EXAMINED = 120;
/** A list leaves out a pet whose state is several times as large as an honest one's, as it takes long to read. */
const MAX_LISTED_BYTES = 32 * 1024;

interface Score {
  wins: number;
  losses: number;
}

/** What other players see of a pet in a list. */
export function partnerOf({ name, rosterId, asset, stage, power }: BattleSnapshot): PartnerPet {
  return { name: name ?? "", rosterId: rosterId ?? "", asset: asset ?? "", stage, power: power ?? 0 };
}

export function scoreOf({ wins, losses }: Score) {
  const battles = wins + losses;
  return { wins, losses, battles, winRatio: battles > 0 ? Math.floor((100 * wins) / battles) : 0 };
}

export interface PlayersDeps {
  database: Database;
  avatars: Avatars;
  presence: Presence;
  leaseLock: Pick<LeaseLock, "leasedUntil">;
  now(): number;
}

export type Players = ReturnType<typeof createPlayers>;

/** The public side of accounts. */
export function createPlayers({ database, avatars, presence, leaseLock, now }: PlayersDeps) {
  const nameOf = (accountId: number) =>
    database.get<{ username: string }>("SELECT username FROM accounts WHERE id = ?", accountId)?.username;

  function profile(id: number): PlayerProfile {
    const { appearance, revision } = avatars.read(id);
    return { id, name: nameOf(id), avatarAppearance: appearance, avatarRevision: revision };
  }

  const isLeased = (pet: { id: number; accountId: number }) => leaseLock.leasedUntil(pet) > now();

  /** The account's active pet, if it is alive, old enough to battle and not in Offline Play. */
  function battleReadyPet(accountId: number, maxBytes = Number.MAX_SAFE_INTEGER): PartnerPet | null {
    // A list reads many players' pets, so it leaves out the parts that can be large.
    const row = database.get<{ id: number; state: string }>(
      `SELECT id, json_remove(state, '$.gameEventState', '$.accountEventProgress') AS state
       FROM pets WHERE id = (SELECT active_pet_id FROM accounts WHERE id = ?) AND octet_length(state) <= ?`,
      accountId,
      maxBytes,
    );
    if (!row || isLeased({ id: row.id, accountId })) return null;
    const state: PetSaveRecord = JSON.parse(row.state);
    const { name, rosterId, asset, stage = 0, isDead } = state;
    if (isDead || stage < FIRST_BATTLE_STAGE) return null;
    return partnerOf({ name, rosterId, asset, stage, power: calculatePower(state).power });
  }

  /** Lists the first of these accounts that can battle, by name. */
  function listTargets(
    accountIds: readonly number[],
    accepts: (pet: PartnerPet, accountId: number) => boolean = () => true,
  ): BattleTarget[] {
    const targets: BattleTarget[] = [];
    for (const userId of accountIds.slice(0, MAX_EXAMINED)) {
      const activeOmbrix = battleReadyPet(userId, MAX_LISTED_BYTES);
      if (!activeOmbrix || !accepts(activeOmbrix, userId)) continue;
      const score = database.get<Score>(
        "SELECT wins, losses FROM battle_scores WHERE account_id = ?",
        userId,
      );
      const target = { userId, player: profile(userId), activeOmbrix, battleable: true };
      if (targets.push({ ...target, wins: 0, losses: 0, ...score }) === MAX_LISTED) break;
    }
    const key = ({ player }: BattleTarget) => player?.name?.toLowerCase() ?? "";
    return targets.sort((one, other) => (key(one) < key(other) ? -1 : 1));
  }

  const othersOnline = (accountId: number) => presence.onlineIds().filter((id) => id !== accountId);

  return {
    nameOf,
    profile,
    battleReadyPet,
    isLeased,

    online: (accountId: number) => listTargets(othersOnline(accountId)),

    /** Finds any player by name, since an absent one may get a push, and online players by their pet too. */
    search(accountId: number, query: string): BattleTarget[] {
      const named = database
        .all<{ id: number }>(
          `SELECT id FROM accounts WHERE instr(username_key, ?) AND id != ?
           ORDER BY length(username_key) LIMIT ?`,
          query.toLowerCase(),
          accountId,
          MAX_EXAMINED / 2,
        )
        .map(({ id }) => id);
      return listTargets(
        [...new Set([...named, ...othersOnline(accountId)])],
        (pet, id) => named.includes(id) || speciesKey(pet.name).includes(speciesKey(query)),
      );
    },

    countResult(accountId: number, won: boolean): void {
      database.run(
        `INSERT INTO battle_scores (account_id, wins, losses) VALUES (?, ?, ?)
         ON CONFLICT DO UPDATE SET wins = wins + excluded.wins, losses = losses + excluded.losses`,
        accountId,
        Number(won),
        Number(!won),
      );
    },
  };
}
