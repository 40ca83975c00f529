/*
 * Assembles the settings rows and opens them in two places, the panel on the device and the dialog
 * behind MORE. Rows come from other features, from the shared settings and from the entries
 * defined here, and are collected only when a panel or dialog is created. The pickers depend on
 * the panel: the background picker replaces its list, and the style picker opens only if the panel
 * is still where it was when asked. The developer commands are placed on window while the feature
 * is being built.
 */
import type { StyleKind } from "../../data/built-in/frames";
import { createBackgroundPicker } from "../../panels/settings/background-picker";
import type { SettingsRows } from "../../panels/settings/categories";
import { createSettingsPanel } from "../../panels/settings/settings-panel";
import { lazy } from "../../shared/lazy";
import type { Feature } from "../feature";
import type { Game } from "../game/game";
import { createDeveloperCommands } from "../settings/developer-commands";
import { createSettingsRows } from "../settings/settings-rows";
import { createSettingsScreen } from "../settings/settings-screen";
import { playedPet } from "../state";

/** The settings panel with its pickers, the dialog behind MORE, and the console commands. */
export function settings(game: Game): Feature {
  const { state, renderer, panels, commands, services, dialog, playSound, monotonicNow, logger } = game;
  const { frames, economy } = game.account;
  const host = document.body;

  const screen = createSettingsScreen({
    state,
    panels,
    rosterSelection: game.firstScreen.rosterSelection,
    // Runs on opening, which is why it can use allRows and screen although neither is initialised
    // yet when this function is passed.
    createPanel: () =>
      createSettingsPanel({
        rows: allRows(),
        screenSize: () => renderer.getViewCanvasSize(),
        playSound,
        onClose: screen.close,
        logger,
      }),
  });
  const showList = () => screen.current()?.showView(null);

  const loadDialog = lazy(async () => {
    const { createSettingsDialog } = await import("../settings/settings-dialog");
    return createSettingsDialog({
      host,
      state,
      settings: game.settings,
      frames,
      rows: allRows(),
      restartPartner: restart,
      logout: commands.logout,
      setPaused: commands.setPaused,
      dialog,
      playSound,
    });
  });

  // Kept apart from the lazy loader so that afterDraw can reach the picker synchronously, and skip
  // it before the first download.
  let stylePicker: Awaited<ReturnType<typeof loadStylePicker>> | undefined;
  const loadStylePicker = lazy(async () => {
    const { createStylePicker } = await import("../../panels/frames/style-picker");
    return createStylePicker({
      host,
      stage: game.stage,
      frames,
      wallet: { bits: () => economy.economy().bits, isSignedIn: game.cloudClient.isAuthenticated },
      currentPanel: screen.current,
      dialog,
      playSound,
      isMotionReduced: game.isMotionReduced,
      logger,
    });
  });

  async function pickStyle(kind: StyleKind, id?: string): Promise<void> {
    // Without a panel this is undefined. Two undefined values match, so a style asked for with no
    // panel open is still shown if none has opened meanwhile.
    const place = () => screen.current()?.attributes().canvasSettingsCategory;
    const askedIn = place();
    stylePicker = await loadStylePicker();
    // The player may have moved on during the download.
    if (place() === askedIn) stylePicker.open(kind, id);
  }

  function pickBackground(): void {
    const onSave = game.settings.setSelectedBackgroundTheme;
    // Closing it returns to the list through showList, which does nothing if the panel itself has
    // gone.
    const picker = createBackgroundPicker({ renderer, onSave, onClose: showList, playSound, monotonicNow });
    screen.current()?.showView(picker);
  }

  function restart(options?: { isConfirmed: boolean }): Promise<void> {
    // The panel is closed without delay before the command starts, so it does not stay over
    // whatever the restart shows.
    screen.close({ immediate: true });
    return commands.restartPartner(options);
  }

  // Later spreads win: a row defined here replaces one of the same name from the shared settings,
  // which in turn replaces a feature's row. A function, because the features' rows must be read at
  // opening time and not while this feature is still being built.
  const allRows = (): SettingsRows => ({
    ...game.features.settingsRows,
    ...createSettingsRows({
      state,
      settings: game.settings,
      persistEvolutionMode: services.settings.persist,
      saveGame: services.saveGame,
    }),
    frame: { value: () => frames.effectiveFrame().label, choose: () => pickStyle("frame") },
    backdrop: { value: frames.selectedBackdropLabel, choose: () => pickStyle("backdrop") },
    background: { value: () => renderer.backgroundThemes.selected.label, choose: pickBackground },
    reset: {
      value: () => "RESTART",
      // Choosing this row counts as the confirmation. The MORE dialog gets restart itself and
      // passes its own options.
      choose: () => restart({ isConfirmed: true }),
      isAvailable: () => playedPet(state) !== null,
    },
    logout: { value: () => "CLOUD", choose: commands.logout },
    more: { value: () => "", choose: async () => (await loadDialog())() },
  });

  function openSettings() {
    state.careMenuIndex = -1;
    playSound("Decision");
    return screen.open();
  }

  Object.assign(
    window,
    createDeveloperCommands({
      state,
      // Read on each call, so switching developer mode takes effect without registering the
      // commands again.
      isDevMode: () => game.settings.devMode,
      evolution: services.evolution,
      ensureSaved: services.ensureSaved,
      logger,
    }),
  );

  return {
    commands: {
      openSettings,
      async openStylePicker(kind, id) {
        // The category is opened first, so that pickStyle notes it as the starting place. If the
        // player leaves it during the download, the picker stays closed.
        openSettings()?.openCategory("display");
        await pickStyle(kind, id);
      },
    },
    menuEntries: { settings: openSettings },
    afterDraw: () => stylePicker?.afterDraw(),
  };
}
