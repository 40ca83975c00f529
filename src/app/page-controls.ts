/*
 * Builds the settings dialog and the top bar from one set of dependencies and connects them to the
 * ways of leaving the page. The leaving actions are created first because the dialog needs
 * restartPartner and the bar needs logoutPlayer. The bar also receives the function that opens the
 * dialog, so it comes last. Callers get just the dialog opener and the bar's update function.
 */
import type { GameServices } from "../cloud/game-services";
import type { EconomyRecord } from "../data/economy";
import type { PetSound } from "../data/screens";
import type { Frames } from "../panels/frames/frames";
import type { CanvasRenderer } from "../render/canvas-renderer";
import type { Confirmations } from "../render/page/dialog";
import type { Logger } from "../shared/logger";
import type { DeviceStage } from "./device/device-stage";
import { createLeaving, type LeavingDeps } from "./entry/leaving";
import type { Settings } from "./settings/settings";
import { createSettingsDialog } from "./settings/settings-dialog";
import type { PageState } from "./state";
import { createTopBar } from "./top-bar/top-bar";

export interface PageControlsDeps extends Pick<LeavingDeps, "isPlayedOffline" | "isOnline" | "stopPush"> {
  stage: DeviceStage;
  state: PageState;
  renderer: CanvasRenderer;
  services: GameServices;
  settings: Settings;
  frames: Frames;
  dialog: Confirmations;
  economy(): EconomyRecord;
  openFieldGuide(): unknown;
  playSound(sound: PetSound): void;
  logger: Logger;
}

/** The controls around the device: the bar above it with its menu, the settings, and the ways out. */
export function createPageControls(deps: PageControlsDeps) {
  const { stage, renderer, services } = deps;
  const leaving = createLeaving({ ...deps, reload: () => location.reload() });
  const openSettings = createSettingsDialog({
    ...deps,
    host: document.body,
    // Passed as a function so that the dialog reads the renderer's current themes when it asks,
    // not those at creation.
    themes: () => renderer.backgroundThemes,
    persistEvolutionMode: services.settings.persist,
    restartPartner: leaving.restartPartner,
  });
  const updateTopBar = createTopBar({
    ...deps,
    host: stage.app,
    // Paints nothing and resolves to false.
    paintAvatar: async () => false,
    // Focusing an element normally scrolls it into view; preventScroll keeps the page where it is.
    focusGame: () => stage.gameCanvas.focus({ preventScroll: true }),
    actions: {
      "field-guide": deps.openFieldGuide,
      settings: openSettings,
      logout: leaving.logoutPlayer,
    },
  });
  return { openSettings, updateTopBar };
}
