import type { GameServices } from "../../cloud/game-services";
import type { Confirmations } from "../../render/page/dialog";
import { errorMessage } from "../../shared/errors";
import type { Logger } from "../../shared/logger";
import { type PageState, playedPet } from "../state";

export interface LeavingDeps {
  state: Readonly<PageState>;
  services: Pick<GameServices, "signOut" | "rebirthPartner">;
  dialog: Confirmations;
  /** Ends what tells this device about the account's creatures. */
  stopPush(): Promise<unknown>;
  /** The server has lent the creature to this device. */
  isPlayedOffline(): boolean;
  isOnline(): boolean;
  reload(): void;
  logger: Logger;
}

/** The player's ways out of a game. */
export function createLeaving(deps: LeavingDeps) {
  const { state, services, dialog, logger } = deps;

  return {
    /** Signs out, once everything is safe; a failure keeps the player in the game. */
    async logoutPlayer(): Promise<void> {
      if (deps.isPlayedOffline() && !deps.isOnline()) {
        await dialog.alert({
          title: "Offline Progress",
          message: "Reconnect and turn off Offline Play to sync before logging out.",
          tone: "warning",
        });
        return;
      }
      try {
        await deps.stopPush();
        await services.signOut();
        deps.reload();
      } catch (error) {
        logger.warn("The player could not be signed out:", error);
        await dialog.alert({
          title: "Sync Required",
          message: `${errorMessage(error)} Your partner must be saved before you log out.`,
          tone: "danger",
        });
      }
    },

    /** Begins anew with the egg of the creature's roster. */
    async restartPartner(): Promise<void> {
      const isWanted = await dialog.confirm({
        title: "Restart Partner",
        message: "Restart this V-Pet from its roster egg? Quest progress and album unlocks stay backed up.",
        confirmLabel: "Restart",
        cancelLabel: "Keep Partner",
        tone: "danger",
      });
      if (!isWanted || !playedPet(state)) return;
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
