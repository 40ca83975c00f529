/*
 * Connects the pet's device to online battles, whose code is downloaded only after the game is
 * ready. An action queued on the pet is noticed after a draw, loads the battles if needed and is
 * then run by them. The battle hub is a further download that builds on the same battles object,
 * and the invitation layer shares its notices with both the battles and the failure paths here.
 */
import type { BattleHub } from "../../account/hub/battle-hub";
import { normalizeOnlineError } from "../../cloud/battles/online-errors";
import { pageScheduler } from "../../cloud/scheduler";
import { showOnlineResult } from "../../core/battles/online-menus";
import { errorMessage } from "../../shared/errors";
import { singleFlight } from "../../shared/flight";
import { lazy } from "../../shared/lazy";
import type { Feature } from "../feature";
import type { Game } from "../game/game";
import { createInvitationLayer } from "../pet/invitation-layer";

const LOAD_RETRY_MS = 60_000;

/** Battles against other players: invitations, the ranked ladder and the battle hub. */
export function online(game: Game): Feature {
  const { cloudClient, state, services, commands, playSound, monotonicNow, logger } = game;
  const { economy } = game.account;
  const getUser = () => state.player.user;
  // Undefined until the hub has been opened once, so focusGame closes it only if it exists.
  let hub: BattleHub | undefined;

  const { layer, showNotice } = createInvitationLayer({
    state,
    renderer: game.renderer,
    // Refers to loadBattles, which is declared below and itself needs showNotice from this layer.
    // That works because the function body runs only when an invitation is declined, after both
    // exist.
    decline: ({ id }): unknown =>
      loadBattles()
        .then(({ watcher }) => watcher.respond(id, "decline"))
        .catch((error) => {
          logger.warn("Live invitation could not be declined:", error);
          showNotice(normalizeOnlineError(error));
        }),
    showDevice: game.showDevice,
    isFusing: commands.isFusing,
    playSound,
    monotonicNow,
  });

  const loadBattles = lazy(async () => {
    const { createOnlineBattles } = await import("../../cloud/battles/online-battles");
    const battles = createOnlineBattles({
      cloudClient,
      state,
      services,
      economy,
      storage: game.storage,
      getPlayerTamer: getUser,
      focusGame() {
        hub?.close();
        game.firstScreen.rosterSelection.close();
        game.showDevice();
        playSound("Decision");
      },
      openLowEnergyPopup: commands.openLowEnergyPopup,
      showNotice,
      document,
      window,
      scheduler: pageScheduler,
      now: Date.now,
      serverAheadMs: () => state.content.serverAheadMs,
      monotonicNow,
      random: Math.random,
      logger,
    });
    // The watcher starts with the first successful load, whether that came from startup, the hub
    // or a queued action.
    void battles.watcher.startLiveInviteWatcher();
    return battles;
  });

  const loadHub = lazy(async () => {
    // Both downloads run side by side, and a failure of either rejects the load, which the menu
    // entry turns into an alert.
    const [{ createBattleHub }, battles] = await Promise.all([
      import("../../account/hub/battle-hub"),
      loadBattles(),
    ]);
    hub = createBattleHub({
      host: document.body,
      cloudClient,
      online: battles,
      getPet: () => state.pet,
      getPetId: services.session.getCurrentPetId,
      getUser,
      save: () => services.saveGame(true),
      syncEconomy: economy.syncEconomy,
      paintAvatars: commands.paintTamerAvatarCanvases,
      playSound,
    });
    return hub;
  });

  // Each failure plans one more attempt 60 seconds later, so a start without a connection still
  // gets its watcher once loading succeeds.
  function startWatching(): void {
    loadBattles().catch((error) => {
      logger.warn("Online battles could not be loaded:", error);
      setTimeout(startWatching, LOAD_RETRY_MS);
    });
  }

  // Settles when the action has been started, not when it has finished, so a slow action does not
  // hold back the next one.
  const runPendingAction = singleFlight(() =>
    loadBattles().then(
      (battles) => void battles.runPendingOnlineAction(),
      () => {
        // The pet may be gone by the time loading fails. If it is still there, the action is
        // cleared before the message is shown; left in place, it would be tried again after the
        // next draw.
        if (!state.pet) return;
        state.pet.pendingCanvasOnlineAction = null;
        showOnlineResult(state.pet, { error: "NO CONNECTION" });
      },
    ),
  );

  return {
    layers: { invitation: layer },
    menuEntries: {
      "battle-hub": () =>
        loadHub().then(
          ({ showBattleHubModal }) => showBattleHubModal(),
          (error) => game.dialog.alert({ title: "Online Battle", message: errorMessage(error) }),
        ),
    },
    onReady: startWatching,
    onPetCreated(pet) {
      // Carries an invitation on display over to the new pet, or sets null when there was no pet
      // or popout.
      pet.liveInvitePopout = state.pet?.liveInvitePopout ?? null;
    },
    // Every handled input is followed by a draw, so no action waits long enough to be replaced by the next.
    afterDraw() {
      if (state.pet?.pendingCanvasOnlineAction) void runPendingAction();
    },
  };
}
