import { mergeServerEconomy, normalizeEconomy, secondsPerEnergyPoint } from "../../src/core/economy/economy";
import type { StoredRecord } from "../../src/core/saving/save-record";
import type { RewardBundle } from "../../src/data/economy";
import { type EconomyRecord, SKU } from "../../src/data/economy";
import { finiteOr, toInteger } from "../../src/shared/numbers";
import { accountRecords } from "../data/account-records";
import type { Database } from "../data/database";
import { conflict } from "../errors";
import { NO_GUARD } from "../leases/lease-lock";

/** A full night's sleep; more restores no extra energy. */
const MAX_REST_MS = 6 * 3_600_000;

/** How long a save in flight may still carry the energy from before a server-side change. */
const SAVE_IN_FLIGHT_MS = 10_000;

/** The revive backup is never sold. */
const STARTING_ITEMS = { [SKU.REVIVE_BACKUP]: 1 };

interface StoredEconomy {
  economy: EconomyRecord;
  /** Prize-wheel spins. */
  spins: number;
  /** Sleep up to this time has already been converted into energy. */
  restedUntil: number;
  /** The energy before the last server-side change, and when that was. */
  changed?: { from: number; at: number };
  /** The energy before each change that no save has shown yet. A page that missed the response still reports it. */
  outdated?: number[];
}

export interface Economies {
  read(accountId: number): EconomyRecord;
  /** Stores the result of a purchase, item or game. */
  write(accountId: number, economy: EconomyRecord): EconomyRecord;
  spendEnergy(accountId: number, amount: number): EconomyRecord;
  spins(accountId: number): number;
  grant(accountId: number, reward: RewardBundle): EconomyRecord;
  spendSpin(accountId: number): void;
  /** Applies the energy that the client reports, capping gains at what sleep could have restored. */
  applyPetEnergy(accountId: number, state: StoredRecord): EconomyRecord;
  /** The same for a state that the server simulated, which cannot have missed a change. */
  applySimulatedEnergy(accountId: number, state: StoredRecord): EconomyRecord;
}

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
    return { ...record, economy: { ...record.economy, usedStorageSlots: pets?.count ?? 0 } };
  }

  function store(accountId: number, stored: StoredEconomy, economy: EconomyRecord): EconomyRecord {
    const { energy } = stored.economy;
    const change = energy !== economy.energy && {
      changed: { from: energy, at: now() },
      outdated: [...new Set(stored.outdated).add(energy)].filter((other) => other !== economy.energy),
    };
    records.write(accountId, { ...stored, economy, ...change });
    return economy;
  }

  function mergeEnergy(accountId: number, state: StoredRecord, { mayBeStale }: { mayBeStale: boolean }) {
    const stored = open(accountId);
    const { economy, changed } = stored;
    const reported = toInteger(finiteOr(state.energy, economy.energy));
    const outdated = mayBeStale && stored.outdated?.includes(reported) ? stored.outdated : undefined;
    const isInFlight = mayBeStale && changed?.from === reported && now() - changed.at < SAVE_IN_FLIGHT_MS;
    const gained = isInFlight || outdated ? 0 : reported - economy.energy;
    const pointMs = secondsPerEnergyPoint(economy.maxEnergy) * 1000;
    const restedUntil = Math.max(stored.restedUntil, now() - MAX_REST_MS);
    // Allow one extra point for clock drift.
    const rested = Math.min(gained, 1 + Math.floor((now() - restedUntil) / pointMs));

    const merged = mergeServerEconomy(
      economy,
      {
        energy: economy.energy + rested,
        sleepEnergyProgressSeconds: state._sleepEnergyProgressSeconds,
        allowIncrease: true,
      },
      now(),
    );
    const isSame =
      merged.energy === economy.energy &&
      merged.sleepEnergyProgressSeconds === economy.sleepEnergyProgressSeconds;
    if (!isSame || outdated !== stored.outdated) {
      const consumed = Math.max(0, rested) * pointMs;
      records.write(accountId, {
        ...stored,
        economy: merged,
        restedUntil: restedUntil + consumed,
        outdated,
      });
    }
    return merged;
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

    applyPetEnergy: (accountId, state) => mergeEnergy(accountId, state, { mayBeStale: true }),
    applySimulatedEnergy: (accountId, state) => mergeEnergy(accountId, state, { mayBeStale: false }),
  };
}
