/*
 * Builds the objects that run online battles on a page and hands them what they share. Each
 * playback goes through `playBattleOnCanvas`, which records the challenge and then calls the
 * launcher. The handshake, the invitation battles, the watcher and the pending actions look up the
 * pet through one `getPet`, so they agree on whether there is a pet to play. The order of
 * construction matters: `battles` needs the playback function, and the watcher needs both
 * `battles` and `snapshots`.
 */
import { applyAuthorizedBattleForm } from "../../core/battles/battle-forms";
import type { VPet } from "../../core/vpet";
import type { Logger } from "../../shared/logger";
import type { Random } from "../../shared/random";
import type { KeyValueStore } from "../../shared/storage";
import type { CloudClient } from "../client/cloud-client";
import type { BattleChallenge, EconomyResponse } from "../client/responses";
import type { GameServices } from "../game-services";
import type { SessionState } from "../pet-page";
import type { Scheduler } from "../scheduler";
import { createBattleHandshake } from "./battle-handshake";
import { createInvitationBattles } from "./invitation-battles";
import { createInvitationSnapshots } from "./invitation-snapshots";
import { createInvitationWatcher, type InvitationWatcherDeps } from "./invitation-watcher";
import { createOnlineActions } from "./online-actions";
import { createBattleLaunch, type OnlineBattleOptions } from "./online-battle-launch";

export interface OnlineBattlesDeps extends Pick<InvitationWatcherDeps, "document" | "window"> {
  cloudClient: CloudClient;
  state: Readonly<SessionState>;
  services: Pick<GameServices, "session" | "saveGame" | "loadServerPet">;
  economy: { loadEconomy(): Promise<unknown>; syncEconomy(response: EconomyResponse): Promise<unknown> };
  storage: KeyValueStore;
  getPlayerTamer(): unknown;
  /** Closes whatever covers the device, once a battle has started. */
  focusGame(): void;
  openLowEnergyPopup(): unknown;
  showNotice(text: string): void;
  scheduler: Scheduler;
  now(): number;
  serverAheadMs(): number;
  monotonicNow(): number;
  random: Random;
  logger: Logger;
}

export type OnlineBattles = ReturnType<typeof createOnlineBattles>;

/** Wires together the page's side of online battles. */
export function createOnlineBattles(deps: OnlineBattlesDeps) {
  const { cloudClient, state, services, economy, storage, document, window, scheduler, now, logger } = deps;
  // Looked up at each call, because the session can change its pet after this wiring is done.
  // While the pet is played elsewhere this gives null, even if `state.pet` is still set.
  const getPet = (): VPet | null => (state.isPlayedElsewhere ? null : state.pet);
  let lastPlayed: { challenge: BattleChallenge; isDefender: boolean } | null = null;

  const launch = createBattleLaunch({
    cloudClient,
    state,
    loader: services,
    loadEconomy: economy.loadEconomy,
    getPlayerTamer: deps.getPlayerTamer,
    applyBattleForm: applyAuthorizedBattleForm,
    // The pet comes in as an argument because the launcher reloads it just before playback; a pet
    // held from construction could be outdated.
    startScriptedBattle: (pet, challenge, options) => pet.startScriptedBattle(challenge, options),
    handshake: createBattleHandshake({ cloudClient, getPet, scheduler, monotonicNow: deps.monotonicNow }),
    focusGame: deps.focusGame,
  });
  function playBattleOnCanvas(challenge: BattleChallenge, options?: OnlineBattleOptions): Promise<void> {
    // Set before the launch is awaited, so it stays recorded even if the launch rejects or finds
    // no pet. Without options the player counts as the attacker, which is also the launcher's
    // default.
    lastPlayed = { challenge, isDefender: options?.playerSide === "defender" };
    return launch(challenge, options);
  }

  const battles = createInvitationBattles({
    cloudClient,
    getPet,
    storage,
    playBattleOnCanvas,
    now,
    serverAheadMs: deps.serverAheadMs,
    logger,
  });
  const snapshots = createInvitationSnapshots({
    cloudClient,
    monotonicNow: deps.monotonicNow,
    random: deps.random,
  });
  const watcher = createInvitationWatcher({
    cloudClient,
    snapshots,
    battles,
    getPet,
    document,
    window,
    scheduler,
    now,
  });

  return {
    battles,
    watcher,
    playBattleOnCanvas,
    // A function, because the variable is replaced at each playback; a plain property would keep
    // the null it had when this object was built.
    lastPlayed: () => lastPlayed,
    runPendingOnlineAction: createOnlineActions({
      cloudClient,
      watcher,
      battles,
      getPet,
      getPetId: services.session.getCurrentPetId,
      save: () => services.saveGame(true),
      syncEconomy: economy.syncEconomy,
      openLowEnergyPopup: deps.openLowEnergyPopup,
      showNotice: deps.showNotice,
      logger,
    }),
  };
}
