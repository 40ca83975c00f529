/*
 * Keeps a leased pet playable without a connection and brings its progress back to the server. The
 * controller does the switching and reconciling, and calls back into this page for dialogs,
 * sign-in and showing the pet. While the lease is held, the frame step counts down to the next
 * sync, and a copy of the account data is kept for a start from the offline snapshot. Nearly every
 * path reads isLeased afresh after awaiting, because a sync can end the lease.
 */
import { createOfflineNarrativeOutbox } from "../../cloud/offline/narrative-outbox";
import { createOfflineController } from "../../cloud/offline/offline-controller";
import { createOfflineStories } from "../../cloud/offline/offline-stories";
import type { VPet } from "../../core/vpet";
import type { PetSaveRecord } from "../../data/save-record";
import { errorMessage } from "../../shared/errors";
import type { Feature } from "../feature";
import type { Game } from "../game/game";
import type { Frame } from "../loop/frame-loop";
import { createAccountCopy } from "../offline/account-copy";
import { offlineRow } from "../offline/offline-row";
import { playedPet } from "../state";

/** With a connection, a leased pet syncs this often. That also renews the lease. */
const SYNC_SECONDS = 60;
/** A connection that returns without the browser noticing fires no event, so a failed sync is retried soon. */
const RETRY_SECONDS = 10;

/** Playing the active pet without a connection, in the Android app. */
export function offlinePlay(game: Game): Feature {
  const { cloudClient, state, offline, services, commands, dialog, renderer, isOnline, logger } = game;
  const isLeased = game.isOfflinePlayActive;
  const accountCopy = createAccountCopy({
    cloudClient,
    state,
    economy: game.account.economy,
    frames: game.account.frames,
    album: game.account.album,
    storage: game.storage,
  });
  const stories = createOfflineStories({
    cloudClient,
    outbox: createOfflineNarrativeOutbox({ offlineStore: game.offlineStore, now: Date.now }),
    state,
    submit: commands.reportStory,
    logger,
  });
  // Counted in frame time by step and set again by sync, so a sync from elsewhere also postpones
  // the next timed one.
  let secondsToSync = SYNC_SECONDS;

  const showExpired = (message: string) =>
    dialog.alert({ title: "Offline Play Expired", message, tone: "warning" });

  async function verifyOfflinePack(record: PetSaveRecord): Promise<void> {
    const pack = await import("../offline/verify-pack");
    await pack.verifyOfflinePack(record, { renderer, pet: state.pet });
  }

  const { toggleOfflinePlay, reconcile } = createOfflineController({
    offline,
    stories,
    services,
    state,
    page: {
      verifyOfflinePack,
      confirmDiscard: (message) =>
        dialog.confirm({ title: "Offline Play", message, confirmLabel: "Discard", tone: "danger" }),
      showExpiredNotice: () =>
        showExpired("Reconnect before continuing. Your last durable offline save was preserved."),
      requireSignIn: () => game.requireSignIn().then(sync),
      reportSetAside: (reason) =>
        dialog.alert({
          title: "Offline Progress",
          message: `${errorMessage(reason)}. Your offline progress could not be synced and has been set aside on this device. Play continues from your last cloud save.`,
          tone: "warning",
        }),
      // The economy is loaded first, so the pet or the storage screen opens with current balances.
      // Without a pet there is nothing to load, and storage opens instead.
      async showPet(pet) {
        await game.account.economy.loadEconomy();
        await (pet ? services.loadGame() : commands.openStorage());
      },
    },
    logger,
  });

  // The account copy follows the lease and not the outcome of the switch, so it is saved or
  // removed even when the call throws. The error still reaches the caller.
  async function toggle(): Promise<void> {
    try {
      await toggleOfflinePlay();
    } finally {
      // This phone may have the lease although the request that confirms it has failed.
      if (isLeased()) accountCopy.save();
      else accountCopy.remove();
    }
  }

  async function sync(): Promise<void> {
    // Reset before the request, because step runs on every frame: a counter left at or below 0
    // would start another sync each time. A false result then shortens the wait from 60 to 10
    // seconds.
    secondsToSync = SYNC_SECONDS;
    if (!(await reconcile())) secondsToSync = RETRY_SECONDS;
  }

  /** Syncs at the start, and refills the cache in case the game has been updated. */
  async function resume(petId: number): Promise<void> {
    await sync();
    await offline.prepare(petId);
    // The lease may have ended without the player, and the next start must not rely on the copy.
    if (!isLeased()) accountCopy.remove();
    const record = services.session.buildSaveSnapshot()?.state;
    // Lease and connection are read here, after the awaits above, since both may have changed
    // meanwhile. The copy is saved before the pack is verified, so a failed verification does not
    // cost it.
    if (!record || !isLeased() || !isOnline()) return;
    accountCopy.save();
    await verifyOfflinePack(record);
  }

  function step(pet: VPet, { seconds }: Frame): void {
    if (!isLeased()) return;
    // A stage 0 pet is due as soon as evolvedTime equals timeToEvolve. Hatching, rebirth and a
    // pending story evolution all lead to the same status, which asks the player to leave offline
    // play.
    const isDueToHatch = pet.stage === 0 && pet.evolvedTime >= pet.timeToEvolve;
    if (isDueToHatch || pet.isRebirthing || pet._pendingStoryEvolution)
      services.setSyncStatus("error", "Disable Offline");
    secondsToSync -= seconds;
    if (secondsToSync <= 0) void sync();
  }

  return {
    steps: { offlinePlay: step },
    settingsRows: {
      offline: offlineRow({
        isEligible: () => cloudClient.deviceType === "mobile" && services.session.getCurrentPetId() !== null,
        isLeased,
        isOnline,
        toggle,
      }),
    },
    commands: {
      async queueOfflineStory(petId, story) {
        // The entry is queued before the save, and the sync is not awaited, so the caller does not
        // have to wait for a connection.
        await stories.queueNarrativeEntry(petId, story);
        await services.saveGame(true);
        void sync();
      },
      setPaused(isPaused) {
        const pet = playedPet(state);
        // An expired lease blocks pausing as well as resuming: the notice appears and isPaused
        // stays as it was.
        if (state.offlineLeaseExpired)
          void showExpired("Offline Play expired. Reconnect before resuming the game.");
        else if (pet) pet.isPaused = isPaused;
      },
    },
    async beforeFirstScreen({ source }) {
      if (source === "offline-snapshot") await accountCopy.restore();
    },
    onReady() {
      // The event fires both on hiding and on returning, and the copy is refreshed each time while
      // the lease is held.
      document.addEventListener("visibilitychange", () => isLeased() && accountCopy.save());
      const petId = services.session.getCurrentPetId();
      if (petId !== null)
        resume(petId).catch((error) => logger.warn("Offline Play could not be prepared:", error));
    },
    beforeSignOut: accountCopy.remove,
  };
}
