/*
 * Settles the reward of a won quest battle and brings up the reward screen when the pet is free
 * for it. The returned step looks at the pet's pending reward on each call: guests are paid
 * locally at once, accounts through a server claim that runs in the background. Both ways end in
 * the same settling function, which clears the pending reward, keeps what is to be shown and
 * saves. A failed claim either drops the reward, if the failure is permanent, or leaves it pending
 * with a time for the next try.
 */
import type { CloudClient } from "../../cloud/client/cloud-client";
import { isBusy } from "../../core/battles/server-starts";
import { questAdventuresOf } from "../../core/quests/adventures";
import { areaFTargetForEncounter, grantAreaFTarget } from "../../core/quests/area-f";
import { areaEncounters } from "../../core/quests/encounters";
import { ensureQuestState } from "../../core/quests/quest-state";
import { estimateQuestEncounterReward, questEncounterKey } from "../../core/quests/rewards";
import { applyProjection } from "../../core/saving/projection";
import { inheritNextStateRevision } from "../../core/saving/reconciliation";
import type { BattleRewardScreen, PendingQuestBattleReward } from "../../data/battle-fields";
import { SKU } from "../../data/economy";
import type { Pet } from "../../data/pet";
import { isPermanentFailure } from "../../shared/errors";
import type { Logger } from "../../shared/logger";
import type { EconomyState } from "./economy-state";

const RETRY_MS = 5000;

export interface QuestRewardsDeps {
  cloudClient: Pick<CloudClient, "isAuthenticated" | "claimQuestBattleReward">;
  state: { readonly pet: Pet | null };
  economy: Pick<
    EconomyState,
    "applyEconomy" | "economy" | "setEconomyState" | "storeGuestEconomy" | "syncPetEnergyToEconomy"
  >;
  getPetId(): number | null;
  saveGame(force: boolean): Promise<unknown>;
  /** A win can unlock a backdrop. */
  refreshUnlocks(): unknown;
  now(): number;
  logger: Logger;
}

/** Returns the frame step that settles the reward of a won quest battle. It never holds up the frame loop. */
export function createQuestRewards(deps: QuestRewardsDeps): (pet: Pet) => void {
  const { cloudClient, state, economy, now, logger } = deps;
  // Set while a claim is running, because the pending reward stays on the pet until the answer and
  // would otherwise be claimed again by the next frame.
  let isClaiming = false;
  /** A paid reward that waits until the player is free to see it. */
  let unshown: BattleRewardScreen | null = null;

  async function claim(
    petId: number,
    pending: PendingQuestBattleReward,
    attemptId: string | number,
  ): Promise<void> {
    // Attempt ids are compared as strings, so 7 and "7" match. If the pet is gone or holds another
    // pending reward, the answer has no claimant.
    const { adventureId, areaIndex, encounterIndex } = pending;
    /** The pet may be reloaded at every `await`. */
    const claimant = () =>
      String(state.pet?.pendingQuestBattleReward?.attemptId) === String(attemptId) ? state.pet : null;
    try {
      // Awaited, so that the claim is sent after the save has finished. A save that rejects is
      // handled like a failed claim.
      await deps.saveGame(true);
      const response = await cloudClient.claimQuestBattleReward({
        petId,
        attemptId,
        adventureId,
        areaIndex,
        encounterIndex,
      });
      // Looked up again after the request, so the result lands on the pet object in use now and
      // not on one replaced meanwhile.
      const pet = claimant();
      if (!pet) return;
      economy.applyEconomy(response);
      applyProjection(pet, response.projection);
      inheritNextStateRevision(pet, { stateRevision: response.stateRevision });
      ensureQuestState(pet);
      grantAreaFTarget(pet, response.evolution?.targetName ?? null);
      deps.refreshUnlocks();
      settle(pet, pending, response.reward);
    } catch (error) {
      logger.warn("Quest battle reward sync failed:", error);
      const pet = claimant();
      // Trying again wouldn't help here, so the pending reward is cleared without a screen. Other
      // failures keep it and set the next try five seconds ahead.
      if (pet && isPermanentFailure(error)) settle(pet, pending);
      else if (pet) pet.pendingQuestBattleReward = { ...pending, retryAt: now() + RETRY_MS };
    }
  }

  function applyLocalQuestBattleReward(pet: Pet, pending: PendingQuestBattleReward): void {
    const { adventureId, areaIndex, encounterIndex } = pending;
    const adventure = questAdventuresOf(pet).find(({ id }) => id === adventureId);
    // Areas count from 1 and encounters from 0: area 1 reads the first array element, and with 5
    // encounters the valid indexes are 0 to 4. An unknown adventure is caught below.
    const encounterCount = areaEncounters(adventure?.areas[areaIndex - 1]).length;
    const key = questEncounterKey(adventureId, areaIndex, encounterIndex);
    // An encounter that doesn't exist or was already paid is settled without a reward, so the
    // pending entry doesn't come back every frame.
    if (!adventure || encounterIndex >= encounterCount || pet.questBattleRewardClaims.includes(key)) {
      settle(pet, pending);
      return;
    }
    const reward = estimateQuestEncounterReward({ adventure, areaIndex, encounterIndex, player: pet });
    grantAreaFTarget(pet, areaFTargetForEncounter(pet, { ...pending, encounterCount }));
    pet.questBattleRewardClaims.push(key);
    // Has to come before the economy is read: the update below spreads that copy and would write
    // back the old energy.
    economy.syncPetEnergyToEconomy();
    const current = economy.economy();
    economy.setEconomyState({
      ...current,
      bits: current.bits + reward.bits,
      inventory: {
        ...current.inventory,
        [SKU.BATTERY]: (current.inventory[SKU.BATTERY] ?? 0) + reward.batteries,
      },
    });
    economy.storeGuestEconomy();
    settle(pet, pending, reward);
  }

  function settle(pet: Pet, pending: PendingQuestBattleReward, reward?: Partial<BattleRewardScreen>): void {
    // Cleared before the save, so that the reward isn't saved as still pending.
    pet.pendingQuestBattleReward = null;
    if (reward) {
      // An empty name falls back as well, not just a missing one.
      const encounterName = reward.encounterName || pending.encounterName;
      unshown = { ...reward, encounterName, returnScreen: pending.returnScreen };
    }
    void deps.saveGame(true);
  }

  function settleQuestBattleReward(pet: Pet, pending: PendingQuestBattleReward): void {
    const petId = deps.getPetId();
    if (!cloudClient.isAuthenticated()) applyLocalQuestBattleReward(pet, pending);
    else if (!pending.attemptId) {
      logger.warn("Discarding Quest battle reward without a server attempt id.");
      // Without an attempt id there is nothing to claim on the server, so the battle start is
      // cleared where the pet supports it and no reward is shown.
      pet.clearQuestBattleStart?.();
      settle(pet, pending);
    } else if (petId !== null) {
      isClaiming = true;
      void claim(petId, pending, pending.attemptId).finally(() => {
        isClaiming = false;
      });
    }
  }

  return (pet) => {
    const pending = pet.pendingQuestBattleReward;
    // A time further ahead is of a clock that has been set back since.
    const waitMs = (pending?.retryAt ?? 0) - now();
    // Right after a failure the wait is 5000 ms, so the claim is held back. If the clock is then
    // set back an hour, the wait becomes 3,605,000 ms, which is over the limit, and the claim runs
    // at once.
    if (pending && !isClaiming && (waitMs <= 0 || waitMs > RETRY_MS)) settleQuestBattleReward(pet, pending);
    // A guest's reward settled just above can be shown in this same call. While the pet is busy or
    // in an encounter scene, it is kept for a later one.
    if (!unshown || isBusy(pet) || pet.questEncounterScene) return;
    pet.battleRewardScreen = unshown;
    pet.screen = "BATTLE_REWARDS";
    pet.queueSound("Decision");
    unshown = null;
  };
}
