import { secondsPerEnergyPoint } from "../../src/core/economy/economy";
import type { EconomyRecord } from "../../src/data/economy";
import type { PetSaveRecord } from "../../src/data/save-record";
import type { Economies } from "../economy/economies";
import type { StoredPet } from "../pets/pets";

/** What earlier batches of Offline Play leave for the next one. */
export interface OfflineBalance {
  /** Energy paid for an activity whose result no batch has brought yet. */
  prepaid: number;
  /** Sleep up to this time has already paid for activities. */
  sleepSpentUntil: number;
}

/** Pays for the trainings and battles of a batch, with the account's energy and what sleep could have restored. */
export function openOfflineEnergy(economies: Economies, pet: StoredPet, now: number) {
  const { accountId, savedAt, authority } = pet;
  const { prepaid = 0, sleepSpentUntil = 0 } = authority.offlineBalance ?? {};
  const { energy, maxEnergy } = economies.read(accountId);
  const pointMs = secondsPerEnergyPoint(maxEnergy) * 1000;
  // The page decides how far `savedAt` moves, so it alone would let the same sleep pay again.
  const since = Math.max(savedAt, sleepSpentUntil);
  const slept = Math.max(0, Math.floor((now - since) / pointMs));

  function charge(due: number, state: PetSaveRecord): EconomyRecord {
    const left = energy + slept - due;
    const reported = Math.min(state.energy ?? energy, left);
    const economy = economies.applyPetEnergy(accountId, { ...state, energy: reported });
    // A reported value that looks outdated is ignored, but the cost is due anyway.
    return economy.energy > left ? economies.spendEnergy(accountId, economy.energy - left) : economy;
  }

  return {
    available: prepaid + energy + slept,

    /** Applies the energy that the batch reports, but no more than `cost` has left. */
    pay(cost: number, state: PetSaveRecord): { economy: EconomyRecord; offlineBalance: OfflineBalance } {
      const due = Math.max(0, cost - prepaid);
      const economy = due > 0 ? charge(due, state) : economies.applyPetEnergy(accountId, state);
      const overpaid = energy - economy.energy - due;
      const offlineBalance = {
        prepaid: Math.max(0, prepaid - cost) + Math.max(0, overpaid),
        sleepSpentUntil: due > 0 ? since + Math.max(0, -overpaid) * pointMs : sleepSpentUntil,
      };
      return { economy, offlineBalance };
    },
  };
}
