/*
 * Ties the release worker and push messages to the game. Both controllers share one service worker
 * container, and the push controller also uses the updates object. Their results come back as
 * callbacks: a staged release offers a reload, a battle invitation becomes a window event, and a
 * status change repaints the button. Startup begins once the game is ready, and signing out first
 * shuts push down.
 */
import { BATTLE_INVITE_EVENT_TYPE } from "../../android-release-bootstrap/format/messages";
import { translate } from "../../render/text/languages";
import type { Feature } from "../feature";
import type { Game } from "../game/game";
import { createPushController } from "../release/push-controller";
import { publishPushStatus, updatePushButton } from "../release/push-status";
import { createReleaseUpdates } from "../release/release-updates";
import { createUpdateToast } from "../release/update-toast";
import { androidShell } from "../widget/android-shell";

/** Updates through the release worker, and push notifications. */
export function release(game: Game): Feature {
  const { cloudClient, state, services, panels, storage, logger } = game;
  // A worker would get in the way of hot reload.
  const isEnabled = !import.meta.hot;
  // Under hot reload this stays undefined, the same value as in a browser without service workers,
  // so the controllers have a single case to handle.
  const container = isEnabled ? serviceWorkerContainer() : undefined;
  const updates = createReleaseUpdates({
    container,
    bridge: androidShell.AndroidWidget,
    // Passed as a function because merely reading localStorage can throw where site data is
    // blocked.
    openStorage: () => localStorage,
    document,
    location,
    now: Date.now,
  });
  const push = createPushController({
    cloudClient,
    updates,
    container,
    notifications: "PushManager" in window ? window.Notification : undefined,
    storage,
    // With a pet, the device heartbeat already shows that the player is online.
    shouldSendHeartbeat: () => !document.hidden && (!state.pet || !services.session.getCurrentPetId()),
    requireSignIn: game.requireSignIn,
    onReleaseStaged: () => createUpdateToast({ translate, onApply: () => location.reload() }).show(),
    onPushMessage(payload) {
      if (payload.data?.eventType !== BATTLE_INVITE_EVENT_TYPE) return;
      window.dispatchEvent(new CustomEvent("zelvo:battle-invitation-push", { detail: payload }));
    },
    onStatusChange(status) {
      publishPushStatus(window, status);
      updatePushButton(window);
      // The push label is shown in a settings row, so a redraw is needed only while a panel is
      // open.
      if (panels.current()) void game.render();
    },
    logger,
  });

  return {
    settingsRows: {
      push: { value: () => push.label, choose: push.toggle },
      version: { value: () => updates.buildVersionLabel },
    },
    onReady() {
      if (isEnabled) game.onReleaseGeneration(updates.observeServerReleaseGeneration);
      // Permission is requested only after init has resolved.
      void push.init().then(push.requestInitialPermission);
    },
    async beforeSignOut() {
      // Awaited, so the controller stops only once push has been switched off.
      await push.disable();
      push.stop();
    },
  };
}

/** Reading it throws where site data is blocked. */
function serviceWorkerContainer(): ServiceWorkerContainer | undefined {
  try {
    return navigator.serviceWorker;
  } catch {
    return undefined;
  }
}
