import type { CloudClient } from "../../cloud/client/cloud-client";
import { drainPlayLevelRewards } from "../../core/activities/play";
import type { VPet } from "../../core/vpet";
import type { PlayLevelReward } from "../../data/play";
import type { Logger } from "../../shared/logger";
import { isRecord } from "../../shared/records";
import type { KeyValueStore } from "../../shared/storage";
import { localDayKey } from "../../shared/time";
import type { EconomyState } from "./economy-state";

const GUEST_KEY = "quenor_local_play_level_rewards";

export interface PlayRewardsDeps {
  client: Pick<CloudClient, "isAuthenticated" | "claimPlayLevelReward">;
  economy: Pick<EconomyState, "applyEconomy" | "economy" | "setEconomyState" | "storeGuestEconomy">;
  storage: KeyValueStore;
  now(): number;
  logger: Logger;
}

/**
 * Claims the reward for each cleared bubble level, once a day, and puts the result on the pet's play state.
 */
export function createPlayRewards({ client, economy, storage, now, logger }: PlayRewardsDeps) {
  /** Guest rewards are tracked locally. */
  function payGuest({ level, bits }: PlayLevelReward): { claimed: boolean; bits: number } {
    const day = localDayKey(now(), 0);
    const stored = storage.getJson(GUEST_KEY);
    const paid = isRecord(stored) && stored["day"] === day ? stored["claimedLevels"] : [];
    const claimedLevels = Array.isArray(paid) ? paid.map(Number) : [];
    if (claimedLevels.includes(level)) return { claimed: false, bits: 0 };
    storage.setJson(GUEST_KEY, { day, claimedLevels: [...claimedLevels, level] });
    const current = economy.economy();
    economy.setEconomyState({ ...current, bits: current.bits + bits });
    economy.storeGuestEconomy();
    return { claimed: true, bits };
  }

  async function claim({ level, pops }: PlayLevelReward): Promise<{ claimed: boolean; bits: number }> {
    const response = await client.claimPlayLevelReward(level, pops);
    economy.applyEconomy(response);
    return { claimed: Boolean(response.claimed), bits: response.reward?.bits ?? 0 };
  }

  async function pay(pet: VPet, cleared: PlayLevelReward): Promise<void> {
    const shown = () => (pet.playState?.level === cleared.level ? pet.playState : null);
    try {
      const { claimed, bits } = client.isAuthenticated() ? await claim(cleared) : payGuest(cleared);
      Object.assign(shown() ?? {}, { rewardClaimed: claimed, rewardBits: bits });
    } catch (error) {
      logger.warn(`Play level ${cleared.level} reward sync failed:`, error);
      Object.assign(shown() ?? {}, { rewardClaimed: false, rewardSyncFailed: true });
    }
  }

  return (pet: VPet): void => {
    for (const cleared of drainPlayLevelRewards(pet)) void pay(pet, cleared);
  };
}
