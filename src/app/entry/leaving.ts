import type { GameServices } from "../../cloud/game-services";
import type { Confirmations } from "../../render/page/dialog";
import { errorMessage } from "../../shared/errors";
import type { Logger } from "../../shared/logger";
import { type PageState, playedPet } from "../state";

export interface LeavingDeps {
  state: Readonly<PageState>;
  services: Pick<GameServices, "signOut" | "rebirthPartner">;
  dialog: Confirmations;
  /** Cleanup that needs the session, such as unsubscribing from notifications. */
  beforeSignOut(): Promise<unknown>;
  isOfflinePlayActive(): boolean;
  isOnline(): boolean;
  reload(): void;
  logger: Logger;
}

/** Logging out, and restarting from the egg. */
export function createLeaving(deps: LeavingDeps) {
  const { state, services, dialog, logger } = deps;

  return {
    /** Saves and signs out. On failure the player stays signed in. */
    async logoutPlayer(): Promise<void> {
      if (deps.isOfflinePlayActive() && !deps.isOnline()) {
        await dialog.alert({
          title: "Offline Progress",
          message: "Reconnect and turn off Offline Play to sync before logging out.",
          tone: "warning",
        });
        return;
      }
      try {
        await services.signOut(deps.beforeSignOut);
        deps.reload();
      } catch (error) {
        logger.warn("Sign-out failed:", error);
        await dialog.alert({
          title: "Sync Required",
          message: `${errorMessage(error)} Your partner must be saved before you log out.`,
          tone: "danger",
        });
      }
    },

    /** Asks for confirmation, then replaces the pet with its roster's egg. */
    async restartPartner({ isConfirmed = false } = {}): Promise<void> {
      isConfirmed ||= await dialog.confirm({
        title: "Restart Partner",
        message: "Restart this V-Pet from its roster egg? Quest progress and album unlocks stay backed up.",
        confirmLabel: "Restart",
        cancelLabel: "Keep Partner",
        tone: "danger",
      });
      if (!isConfirmed || !playedPet(state)) return;
      // The server already has the evolved pet, and would refuse the egg of the earlier one as out of date.
      if (state.pet?.isEvolving) {
        await dialog.alert({
          title: "Reset Failed",
          message: "Your partner is evolving. Try again in a moment.",
        });
        return;
      }
      try {
        await services.rebirthPartner();
      } catch (error) {
        logger.error("Reset failed:", error);
        await dialog.alert({
          title: "Reset Failed",
          message: `${errorMessage(error)} Your partner is still here. Try again later.`,
          tone: "danger",
        });
      }
    },
  };
}
