import { isAway, liveTimeAway } from "../../core/care/time-away";
import type { Logger } from "../../shared/logger";
import type { CloudClient } from "../client/cloud-client";
import type { OfflinePlay } from "../offline/offline-play";
import type { PetPage, SessionState } from "../pet-page";
import type { SavePath } from "../saving/save-path";
import type { Scheduler } from "../scheduler";
import { createForegroundReconnect } from "./foreground-reconnect";
import type { ReconnectSync } from "./reconnect-sync";

export interface PageLifecycleDeps {
  cloudClient: Pick<CloudClient, "isAuthenticated">;
  state: Pick<SessionState, "pet">;
  page: Pick<PetPage, "syncPetEnergyToEconomy">;
  offline: Pick<OfflinePlay, "lease">;
  savePath: Pick<SavePath, "saveGame" | "saveOnExit">;
  reconnectSync: ReconnectSync;
  isOnline(): boolean;
  now(): number;
  document: Pick<Document, "hidden" | "addEventListener" | "removeEventListener">;
  window: Pick<Window, "addEventListener" | "removeEventListener">;
  scheduler: Pick<Scheduler, "after">;
  logger: Logger;
}

export type PageLifecycle = ReturnType<typeof createPageLifecycle>;

/** Saves when the page is hidden or closed, and resyncs the pet when it returns. */
export function createPageLifecycle(deps: PageLifecycleDeps) {
  const { cloudClient, state, page, savePath, window } = deps;
  let hiddenSave: Promise<unknown> = Promise.resolve();
  /** Only a page that was hidden takes control back from another device; a dropped connection does not. */
  let wasAway = false;

  const reconnect = createForegroundReconnect({
    ...deps,
    page: deps.document,
    isWanted: () => cloudClient.isAuthenticated() && state.pet !== null,
    onHidden() {
      wasAway = true;
      hiddenSave = savePath.saveGame(true);
    },
    async reconnect() {
      // Wait for the save made on hiding, or the fetched copy would be out of date.
      await hiddenSave;
      await deps.reconnectSync({ catchUp: wasAway || hasGap() });
      wasAway = false;
    },
  });
  const onExit = () => void savePath.saveOnExit();
  const hasGap = () => state.pet !== null && isAway(state.pet, deps.now());

  return {
    requestReconnect: reconnect.requestReconnect,

    /**
     * Lives the time since the pet's last tick. The server does it if it can be reached; otherwise, and for a guest's
     * or a leased pet, the page does.
     */
    async liveTimeAway(): Promise<void> {
      if (cloudClient.isAuthenticated() && !deps.offline.lease) await reconnect.requestReconnect();
      const { pet } = state;
      if (!pet || !hasGap()) return;
      if (liveTimeAway(pet, pet.lastPlayed, deps.now())) {
        pet.checkState();
        pet.refreshMood();
      }
      page.syncPetEnergyToEconomy();
      void savePath.saveGame(true);
    },

    install(): void {
      reconnect.install();
      window.addEventListener("pagehide", onExit);
    },
    /** Stops automatic saves and reconnects. */
    stop(): void {
      reconnect.stop();
      window.removeEventListener("pagehide", onExit);
    },
  };
}
