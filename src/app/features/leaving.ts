/*
 * Builds the two ways of leaving a game and offers logout both as a command and as a menu entry.
 */
import { createLeaving } from "../entry/leaving";
import type { Feature } from "../feature";
import type { Game } from "../game/game";

/** Logging out, and restarting from the egg. */
export function leaving(game: Game): Feature {
  const { state, services, features, dialog, isOfflinePlayActive, isOnline, logger } = game;
  const { logoutPlayer, restartPartner } = createLeaving({
    state,
    services,
    dialog,
    // Looked up when called, so the other features are asked only at the moment of signing out.
    beforeSignOut: () => features.emitInTurn("beforeSignOut"),
    isOfflinePlayActive,
    isOnline,
    reload: () => location.reload(),
    logger,
  });
  return { commands: { logout: logoutPlayer, restartPartner }, menuEntries: { logout: logoutPlayer } };
}
