import type { Logger } from "../../shared/logger";
import type { CloudClient } from "../client/cloud-client";
import type { PetPage, PlayState } from "../pet-page";
import type { SavePath } from "../saving/save-path";
import type { Scheduler } from "../scheduler";
import { createForegroundReconnect } from "./foreground-reconnect";
import type { ReconnectSync } from "./reconnect-sync";

export interface PageLifecycleDeps {
  client: Pick<CloudClient, "isAuthenticated">;
  play: Pick<PlayState, "pet">;
  page: Pick<PetPage, "resetFrameClock">;
  savePath: Pick<SavePath, "saveGame" | "saveOnExit">;
  reconnectSync: ReconnectSync;
  isOnline(): boolean;
  document: Pick<Document, "hidden" | "addEventListener" | "removeEventListener">;
  window: Pick<Window, "addEventListener" | "removeEventListener">;
  scheduler: Pick<Scheduler, "after">;
  logger: Logger;
}

export type PageLifecycle = ReturnType<typeof createPageLifecycle>;

/** Keeps the creature safe while the page sleeps or closes, and brings it up to date when the page comes back. */
export function createPageLifecycle(deps: PageLifecycleDeps) {
  const { client, play, page, savePath, window } = deps;
  let hiddenSave: Promise<unknown> = Promise.resolve();
  /** A page that only lost its connection does not take the creature from the device that plays it now. */
  let wasAway = false;

  const reconnect = createForegroundReconnect({
    ...deps,
    page: deps.document,
    isWanted: () => client.isAuthenticated() && play.pet !== null,
    onHidden() {
      wasAway = true;
      hiddenSave = savePath.saveGame(true);
    },
    async reconnect() {
      page.resetFrameClock();
      // The server's copy is read only after it has what the page saved when it went to sleep.
      await hiddenSave;
      await deps.reconnectSync({ catchUp: wasAway });
      wasAway = false;
    },
  });
  const onExit = () => void savePath.saveOnExit();

  return {
    requestReconnect: reconnect.requestReconnect,
    install(): void {
      reconnect.install();
      window.addEventListener("pagehide", onExit);
    },
    /** From now on nothing is saved by itself any more. */
    stop(): void {
      reconnect.stop();
      window.removeEventListener("pagehide", onExit);
    },
  };
}
