/*
 * Pays out the rewards for cleared play levels, locally for guests and through a server claim for
 * accounts. The returned function takes the pet, first retries stored claims that are due, then
 * drains the newly cleared levels. A claim sits in storage under the user's own key until the
 * server accepts it or refuses it as invalid input. All claims share one retry time, which each
 * new attempt moves ahead.
 */
import type { CloudClient } from "../../cloud/client/cloud-client";
import { drainPlayLevelRewards } from "../../core/activities/play";
import type { VPet } from "../../core/vpet";
import type { PlayLevelReward, PlayState } from "../../data/play";
import { errorCode } from "../../shared/errors";
import type { Logger } from "../../shared/logger";
import { toInteger } from "../../shared/numbers";
import { isRecord } from "../../shared/records";
import type { KeyValueStore } from "../../shared/storage";
import { localDayKey } from "../../shared/time";
import type { EconomyState } from "./economy-state";

const GUEST_KEY = "quenor_local_play_level_rewards";
const PENDING_KEY = "zelvo_pending_play_rewards";
/** Longer than a request may take. */
const RETRY_MS = 30_000;

type ClearedLevel = Pick<PlayLevelReward, "level" | "pops">;

export interface PlayRewardsDeps {
  cloudClient: Pick<CloudClient, "isAuthenticated" | "userId" | "claimPlayLevelReward">;
  economy: Pick<EconomyState, "applyEconomy" | "economy" | "setEconomyState" | "storeGuestEconomy">;
  storage: KeyValueStore;
  now(): number;
  monotonicNow(): number;
  logger: Logger;
}

/**
 * Claims the reward for each cleared bubble level, once a day, and puts the result on the pet's play state.
 * A claim that fails is retried, also on a later visit.
 */
export function createPlayRewards({
  cloudClient,
  economy,
  storage,
  now,
  monotonicNow,
  logger,
}: PlayRewardsDeps) {
  // On the monotonic clock, so changing the system time can't shift it. With 0, the first
  // signed-in call looks for claims left from an earlier visit.
  let retryAt = 0;

  /** Guest rewards are tracked locally. */
  function payGuest({ level, bits }: PlayLevelReward): { claimed: boolean; bits: number } {
    const day = localDayKey(now(), 0);
    const stored = storage.getJson(GUEST_KEY);
    // A record of another day counts as empty, and the next write replaces it. That is what makes
    // each level payable again on a new day.
    const paid = isRecord(stored) && stored["day"] === day ? stored["claimedLevels"] : [];
    const claimedLevels = Array.isArray(paid) ? paid.map(Number) : [];
    if (claimedLevels.includes(level)) return { claimed: false, bits: 0 };
    // The level is marked as paid before the bits are added, so a repeat on the same day stops at
    // the check above.
    storage.setJson(GUEST_KEY, { day, claimedLevels: [...claimedLevels, level] });
    const current = economy.economy();
    economy.setEconomyState({ ...current, bits: current.bits + bits });
    economy.storeGuestEconomy();
    return { claimed: true, bits };
  }

  // Built on each call, so that it follows a change of user.
  const pendingKey = () => `${PENDING_KEY}:${cloudClient.userId}`;

  function readPending(): ClearedLevel[] {
    const stored = storage.getJson(pendingKey());
    return Array.isArray(stored)
      ? stored.filter(isRecord).map(({ level, pops }) => ({ level: toInteger(level), pops: toInteger(pops) }))
      : [];
  }

  function setPending({ level, pops }: ClearedLevel, isPending: boolean): void {
    // Dropping the old entry first keeps one entry per level: clearing level 3 again replaces its
    // pops instead of queueing a second claim.
    const pending = readPending().filter((other) => other.level !== level);
    if (isPending) pending.push({ level, pops });
    if (pending.length > 0) storage.setJson(pendingKey(), pending);
    else storage.remove(pendingKey());
  }

  function show(pet: VPet, level: number, result: Partial<PlayState>): void {
    // An answer can arrive after the player has moved on to another level, whose result must not
    // be overwritten.
    if (pet.playState?.level === level) Object.assign(pet.playState, result);
  }

  /** The level is stored first, so that its claim survives a failure or a closed page. */
  async function claim(pet: VPet, cleared: ClearedLevel): Promise<void> {
    const { level, pops } = cleared;
    setPending(cleared, true);
    // A claim started at 10,000 ms holds retries back until 40,000 ms, so a running request isn't
    // sent twice.
    retryAt = monotonicNow() + RETRY_MS;
    try {
      const response = await cloudClient.claimPlayLevelReward(level, pops);
      setPending(cleared, false);
      economy.applyEconomy(response);
      const [rewardClaimed, rewardBits] = [Boolean(response.claimed), response.reward?.bits ?? 0];
      show(pet, level, { rewardClaimed, rewardBits, rewardSyncFailed: false });
    } catch (error) {
      logger.warn(`Play level ${level} reward sync failed:`, error);
      // Any other refusal can pass, such as one during Offline Play.
      if (errorCode(error) === "INVALID_INPUT") setPending(cleared, false);
      show(pet, level, { rewardClaimed: false, rewardSyncFailed: true });
    }
  }

  function retryPending(pet: VPet): void {
    // With nothing pending, this ends the polling of storage. Otherwise each claim below sets a
    // finite time again, before its first await.
    retryAt = Number.POSITIVE_INFINITY;
    for (const cleared of readPending()) void claim(pet, cleared);
  }

  return (pet: VPet): void => {
    // Retrying comes before draining; the other way round, a level cleared just now would be
    // stored and could be claimed twice in one call.
    if (monotonicNow() >= retryAt && cloudClient.isAuthenticated()) retryPending(pet);
    for (const cleared of drainPlayLevelRewards(pet)) {
      if (cloudClient.isAuthenticated()) void claim(pet, cleared);
      else {
        const { claimed, bits } = payGuest(cleared);
        show(pet, cleared.level, { rewardClaimed: claimed, rewardBits: bits });
      }
    }
  };
}
