import { normalizeEconomy, secondsPerEnergyPoint } from "../../src/core/economy/economy";
import type { StoredRecord } from "../../src/core/saving/save-record";
import type { RewardBundle } from "../../src/data/economy";
import { type EconomyRecord, SKU } from "../../src/data/economy";
import { clamp, finiteOr, toInteger } from "../../src/shared/numbers";
import { accountRecords } from "../data/account-records";
import type { Database } from "../data/database";
import { conflict } from "../errors";
import { LEASE_MS, NO_GUARD } from "../leases/lease-lock";

/** A full night's sleep; more restores no extra energy. */
const MAX_REST_MS = 6 * 3_600_000;

/** Under a lease, energy is spent and restored again between two saves. */
const MAX_LEASED_REST_MS = LEASE_MS;

/** The revive backup is never sold. */
const STARTING_ITEMS = { [SKU.REVIVE_BACKUP]: 1 };

/** What a save can change. */
const SETTLED_FIELDS = ["energy", "sleepEnergyProgressSeconds", "sleepEnergyTotalPoints"] as const;

interface StoredEconomy {
  economy: EconomyRecord;
  /** Prize-wheel spins. */
  spins: number;
  /**
   * Sleep up to this time has already been converted into energy, whichever pet and device it was reported for. At most
   * one point ahead of the clock.
   */
  restedUntil: number;
}

/** What a save reports about the account's energy. */
export interface ReportedSleep {
  /** What the activities of a lease can cost: the account's energy, and what sleep has restored since. */
  available: number;
  /** Adds what sleep has restored, and charges the activities. */
  settle(cost?: number): EconomyRecord;
}

export interface Economies {
  read(accountId: number): EconomyRecord;
  /** Stores the result of a purchase, item or game. */
  write(accountId: number, economy: EconomyRecord): EconomyRecord;
  spendEnergy(accountId: number, amount: number): EconomyRecord;
  spins(accountId: number): number;
  grant(accountId: number, reward: RewardBundle): EconomyRecord;
  spendSpin(accountId: number): void;
  /**
   * Reads what sleep has restored from a pet's state, up to what the time could have. A state never lowers the
   * energy: whatever spends it does so here.
   */
  readSleep(accountId: number, state: StoredRecord, options?: { isLeased?: boolean }): ReportedSleep;
  /** Leaves at most a full night's sleep from before the lease to pay for its activities. */
  startLease(accountId: number): void;
}

const pointMsOf = ({ maxEnergy }: EconomyRecord) => secondsPerEnergyPoint(maxEnergy) * 1000;

export function createEconomies(database: Database, now: () => number, guard = NO_GUARD): Economies {
  const stored = accountRecords<StoredEconomy>(database, "purse");
  const records: typeof stored = {
    read: stored.read,
    write(accountId, record) {
      guard.assertMayChange(accountId);
      stored.write(accountId, record);
    },
  };

  function open(accountId: number): StoredEconomy {
    const pets = database.get<{ count: number }>(
      "SELECT count(*) AS count FROM pets WHERE account_id = ?",
      accountId,
    );
    const record = records.read(accountId) ?? {
      economy: normalizeEconomy({ inventory: STARTING_ITEMS }, now()),
      spins: 0,
      restedUntil: now(),
    };
    // In place, as every save reads the economy. Older records lack the first two fields.
    const { economy } = record;
    economy.revision ??= 0;
    economy.sleepEnergyTotalPoints ??= 0;
    economy.usedStorageSlots = pets?.count ?? 0;
    if (record.restedUntil > now() + pointMsOf(economy)) {
      // The clock was ahead when this was stored. Without the write, the account would never rest beyond now.
      record.restedUntil = now();
      stored.write(accountId, record);
    }
    return record;
  }

  function store(accountId: number, stored: StoredEconomy, changed: EconomyRecord): EconomyRecord {
    const economy = { ...changed, revision: stored.economy.revision + 1 };
    records.write(accountId, { ...stored, economy });
    return economy;
  }

  function readSleep(accountId: number, state: StoredRecord, { isLeased = false } = {}): ReportedSleep {
    const stored = open(accountId);
    const { economy } = stored;
    const { energy, sleepEnergyTotalPoints: seen } = economy;
    const pointMs = pointMsOf(economy);
    const restedUntil = Math.max(stored.restedUntil, now() - (isLeased ? MAX_LEASED_REST_MS : MAX_REST_MS));
    const unpaid = Math.floor((now() - restedUntil) / pointMs);
    const total = finiteOr(state._sleepEnergyTotalPoints, null);
    // Part of the last point may come from sleep before that.
    const restored = total === null ? null : clamp(toInteger(total) - seen, 0, Math.max(0, unpaid + 1));

    return {
      available: energy + (restored ?? Math.max(0, unpaid)),
      settle(cost = 0) {
        // Older pages report only their energy, after all that it was spent on.
        const left = Math.max(0, toInteger(finiteOr(state.energy, energy)));
        const reported = left + cost - energy;
        const gained = restored ?? clamp(reported, 0, Math.max(0, unpaid));
        const settled = normalizeEconomy(
          {
            ...economy,
            energy: energy + gained - cost,
            sleepEnergyProgressSeconds:
              state._sleepEnergyProgressSeconds ?? economy.sleepEnergyProgressSeconds,
            sleepEnergyTotalPoints: Math.max(seen + gained, toInteger(total)),
          },
          now(),
        );
        if (SETTLED_FIELDS.every((field) => settled[field] === economy[field])) return economy;
        return store(accountId, { ...stored, restedUntil: restedUntil + gained * pointMs }, settled);
      },
    };
  }

  return {
    read: (accountId) => open(accountId).economy,
    write: (accountId, economy) => store(accountId, open(accountId), normalizeEconomy(economy, now())),

    spendEnergy(accountId, amount) {
      const stored = open(accountId);
      const energy = stored.economy.energy - amount;
      if (energy < 0) {
        throw conflict("NOT_ENOUGH_ENERGY", "Not enough energy");
      }
      return store(accountId, stored, { ...stored.economy, energy });
    },

    spins: (accountId) => open(accountId).spins,

    grant(accountId, { bits = 0, batteries = 0, spins = 0, careCleaners = 0, careResetters = 0 }) {
      const stored = open(accountId);
      const inventory = { ...stored.economy.inventory };
      const items = [
        [SKU.BATTERY, batteries],
        [SKU.CARE_CLEANER, careCleaners],
        [SKU.CARE_RESETTER, careResetters],
      ] as const;
      for (const [sku, count] of items) if (count > 0) inventory[sku] = (inventory[sku] ?? 0) + count;
      const economy = { ...stored.economy, bits: stored.economy.bits + bits, inventory };
      return store(accountId, { ...stored, spins: stored.spins + spins }, economy);
    },

    spendSpin(accountId) {
      const stored = open(accountId);
      if (stored.spins < 1) throw conflict("NO_SPINS", "No spins left");
      records.write(accountId, { ...stored, spins: stored.spins - 1 });
    },

    readSleep,
    startLease(accountId) {
      const record = open(accountId);
      // Unguarded, because a phone that has lost its lease may ask again.
      stored.write(accountId, {
        ...record,
        restedUntil: Math.max(record.restedUntil, now() - MAX_REST_MS),
      });
    },
  };
}
