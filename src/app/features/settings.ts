import type { Feature } from "../feature";
import type { Game } from "../game/game";
import { createSettingsDialog } from "../settings/settings-dialog";

export function settings(game: Game): Feature {
  const openSettings = createSettingsDialog({
    host: document.body,
    state: game.state,
    settings: game.settings,
    frames: game.account.frames,
    themes: () => game.renderer.backgroundThemes,
    persistEvolutionMode: game.services.settings.persist,
    restartPartner: game.commands.restartPartner,
    dialog: game.dialog,
    playSound: game.playSound,
  });
  return { commands: { openSettings }, menuEntries: { settings: openSettings } };
}
