/*
 * Keeps one purse record per account: the economy with its energy, Bits and items, the wheel
 * spins, and how far rest has been credited. Each method opens the record afresh, and those that
 * change something write it back whole. Changes made by the server go through `store`, which notes
 * the energy before them. `followCreature` reads that note to tell a late save from real rest, and
 * limits what a save may add by the time that has passed.
 */
import { mergeServerEconomy, normalizeEconomy, secondsPerEnergyPoint } from "../../src/core/economy/economy";
import type { StoredRecord } from "../../src/core/saving/save-record";
import { type EconomyRecord, SKU } from "../../src/data/economy";
import { finiteOr, wholePart } from "../../src/shared/numbers";
import { accountRecords } from "../data/account-records";
import type { Database } from "../data/database";
import { refusal } from "../refusals";

/** A full night's rest; more of it adds nothing. */
const LONGEST_REST_MS = 6 * 3_600_000;

/** So long a save may be on its way that does not know yet what the server did to the energy. */
const SAVE_UNDER_WAY_MS = 10_000;

export interface RewardBundle {
  bits?: number;
  batteries?: number;
  spins?: number;
  careCleaners?: number;
  careResetters?: number;
}

interface PurseRecord {
  economy: EconomyRecord;
  /** Turns of the prize wheel. */
  spins: number;
  /** Rest up to this moment has been turned into energy. */
  restedUntil: number;
  /** The energy before the server changed it last. */
  changed?: { from: number; at: number };
}

export interface Purses {
  read(accountId: number): EconomyRecord;
  /** Stores what a purchase, an item or a game made of the purse. */
  write(accountId: number, economy: EconomyRecord): EconomyRecord;
  spendEnergy(accountId: number, amount: number): EconomyRecord;
  spins(accountId: number): number;
  grant(accountId: number, reward: RewardBundle): EconomyRecord;
  spendSpin(accountId: number): void;
  /** Takes over what the creature has spent on the page or slept back there. */
  followCreature(accountId: number, state: StoredRecord): EconomyRecord;
}

export function createPurses(database: Database, now: () => number): Purses {
  const records = accountRecords<PurseRecord>(database, "purse");

  // An account without a record gets a blank purse whose rest starts now, and opening it stores
  // nothing. The used storage slots are counted from the pets table at each call, so the number in
  // the record is not relied on.
  function open(accountId: number): PurseRecord {
    const pets = database.get<{ count: number }>(
      "SELECT count(*) AS count FROM pets WHERE account_id = ?",
      accountId,
    );
    const record = records.read(accountId) ?? {
      economy: normalizeEconomy({}, now()),
      spins: 0,
      restedUntil: now(),
    };
    return { ...record, economy: { ...record.economy, usedStorageSlots: pets?.count ?? 0 } };
  }

  // `purse` must still hold the economy from before the change, because its energy is what the
  // note remembers. Going from 20 to 18 notes 20; a change that leaves the energy alone keeps the
  // earlier note.
  function store(accountId: number, purse: PurseRecord, economy: EconomyRecord): EconomyRecord {
    const { energy } = purse.economy;
    const changed = energy === economy.energy ? purse.changed : { from: energy, at: now() };
    records.write(accountId, { ...purse, economy, changed });
    return economy;
  }

  return {
    read: (accountId) => open(accountId).economy,
    write: (accountId, economy) => store(accountId, open(accountId), normalizeEconomy(economy, now())),

    spendEnergy(accountId, amount) {
      const purse = open(accountId);
      // Spending exactly what is left gives 0 and is allowed.
      const energy = purse.economy.energy - amount;
      if (energy < 0) {
        throw refusal("NOT_ENOUGH_ENERGY", "Not enough energy");
      }
      return store(accountId, purse, { ...purse.economy, energy });
    },

    spins: (accountId) => open(accountId).spins,

    grant(accountId, { bits = 0, batteries = 0, spins = 0, careCleaners = 0, careResetters = 0 }) {
      const purse = open(accountId);
      const inventory = { ...purse.economy.inventory };
      const items = [
        [SKU.BATTERY, batteries],
        [SKU.CARE_CLEANER, careCleaners],
        [SKU.CARE_RESETTER, careResetters],
      ] as const;
      // A count of 0 adds no entry to the inventory.
      for (const [sku, count] of items) if (count > 0) inventory[sku] = (inventory[sku] ?? 0) + count;
      const economy = { ...purse.economy, bits: purse.economy.bits + bits, inventory };
      return store(accountId, { ...purse, spins: purse.spins + spins }, economy);
    },

    spendSpin(accountId) {
      const purse = open(accountId);
      if (purse.spins < 1) throw refusal("NO_SPINS", "No spins left");
      records.write(accountId, { ...purse, spins: purse.spins - 1 });
    },

    followCreature(accountId, state) {
      const purse = open(accountId);
      const { economy, changed } = purse;
      const told = wholePart(finiteOr(state.energy, economy.energy));
      // If the server took 2 of 20 energy, a save sent before that still says 20. Within ten
      // seconds this equals the noted number and counts as no gain, or the energy just spent could
      // come back as rest.
      const isOldNews = changed?.from === told && now() - changed.at < SAVE_UNDER_WAY_MS;
      // Negative when the creature has spent energy; the limit on rest below then leaves it as it
      // is.
      const gained = isOldNews ? 0 : told - economy.energy;
      const pointMs = secondsPerEnergyPoint(economy.maxEnergy) * 1000;
      const restedUntil = Math.max(purse.restedUntil, now() - LONGEST_REST_MS);
      // One point more than the time gives: the page's clock is not ours.
      const rested = Math.min(gained, 1 + Math.floor((now() - restedUntil) / pointMs));

      const followed = mergeServerEconomy(
        economy,
        {
          energy: economy.energy + rested,
          sleepEnergyProgressSeconds: state._sleepEnergyProgressSeconds,
          allowIncrease: true,
        },
        now(),
      );
      const isSame =
        followed.energy === economy.energy &&
        followed.sleepEnergyProgressSeconds === economy.sleepEnergyProgressSeconds;
      if (!isSame) {
        // Pays for the gain in time. With 60 seconds per point and 150 seconds of rest, at most 1
        // + 2 = 3 points are given and `restedUntil` moves 180 seconds on, 30 past now. The next
        // save then gets 1 - 1 = 0, so the extra point cannot be collected repeatedly.
        const consumed = Math.max(0, rested) * pointMs;
        // Written without `store`, as the note is kept for energy that the server itself has
        // changed.
        records.write(accountId, { ...purse, economy: followed, restedUntil: restedUntil + consumed });
      }
      return followed;
    },
  };
}
