import { createCloudClient } from "../cloud/client/cloud-client";
import { loadRosterCatalogue } from "../core/catalogue/roster-catalogue";
import { buildInitialSave } from "../core/saving/initial-save";
import type { PetSound } from "../data/screens";
import { createPanelController } from "../panels/overlays/panel-controller";
import { createWelcomePanel } from "../panels/overlays/welcome";
import { CanvasRenderer } from "../render/canvas-renderer";
import { preloadCommon, preloadRoster } from "../render/pictures/preload";
import { createSoundPlayer } from "../render/sounds/sounds";
import { webAudio } from "../render/sounds/web-audio";
import { createTapGuard } from "../render/touch/tap-guard";
import { createKeyValueStore } from "../shared/storage";
import { loadContentAvailability, selectableRosters } from "./content-availability";
import { createDeviceLayer } from "./device-layer";
import { deviceContent } from "./device-screens";
import { createDeviceStage, fitDevice, markViewMode } from "./device-stage";
import { createGameEntry } from "./entry/game-entry";
import { signIn } from "./entry/plain-sign-in";
import { createRosterSelection } from "./entry/roster-selection";
import { createCamera } from "./input/camera";
import { createCanvasInput } from "./input/canvas-input";
import { createCanvasSearch } from "./input/canvas-search";
import { createWindowInput, isElsewhere } from "./input/window-input";
import type { LoadingOverlay } from "./loading-overlay";
import { createFrameClock } from "./loop/frame-clock";
import { createFrameLoop } from "./loop/frame-loop";
import { createAutosave, createGrowth, createLife, createPetSounds } from "./loop/life";
import { createPlayServices } from "./play-services";
import { markRuntimeReady, releaseHost } from "./runtime-ready";
import { createScreen } from "./screen";
import { createPageState } from "./state";

/** Puts the game together and shows its first screen. */
export async function initGameApp(overlay: LoadingOverlay): Promise<void> {
  const logger = console;
  const now = () => performance.now();
  const state = createPageState();
  const stage = createDeviceStage();
  const renderer = new CanvasRenderer(stage.gameCanvas, stage.overlayCanvas, {
    contentCame: () => void render(),
  });
  const sounds = createSoundPlayer(webAudio(), logger);
  const playSound = (sound: PetSound) => sounds.playSound(sound);
  const storage = createKeyValueStore(() => localStorage);
  const client = createCloudClient({
    storage,
    fetch: (...request) => fetch(...request),
    userAgent: navigator.userAgent,
    isOnline: () => navigator.onLine,
    now: Date.now,
  });
  const { rosters } = await loadRosterCatalogue({ logger });

  const play = createPlayServices({
    client,
    storage,
    state,
    renderer,
    page: {
      openRoster: (roster) => preloadRoster({ renderer, sounds, isReleaseCandidate: false }, roster),
      equipPet: () => {},
      welcomePet: () => {},
      refreshView() {
        markViewMode(renderer.viewMode);
        fitDevice(stage, renderer);
        if (!state.pet) return;
        state.pet.viewCanvasSize = renderer.getViewCanvasSize();
        state.pet.recalculateDimensions();
      },
      resetFrameClock: () => loop.skipTime(),
      reportUnloadable: () => {},
    },
    applyEconomy: () => {},
    persistPetEnergy: () => {},
    refreshAccount: async () => {},
    evolutionMode: { get: () => "automatic", set: () => {} },
    onSignInRequired: () => {},
    recordAlbumUnlock: () => {},
    chooseSecondEgg: async () => false,
    reportOnlineOnly: () => {},
  });
  const saveGame = (force?: boolean) => void play.savePath.saveGame(force);

  const panels = createPanelController({ renderer, now, isMotionReduced: () => false });
  const search = createCanvasSearch({
    field: stage.searchField,
    canvas: stage.gameCanvas,
    render: () => render(),
  });
  const rosterSelection = createRosterSelection({
    renderer,
    search,
    playSound,
    async hatch({ roster, egg }) {
      const choice = { eggRosterId: egg?.rosterId, eggRouteId: egg?.id, eggSpecies: egg?.species };
      await play.adoptEgg(buildInitialSave(rosters, roster.id, choice, Date.now()));
      rosterSelection.close();
      await entry.enterGame();
    },
    onCancel: () => {},
    onFailure: (error) => logger.error("Canvas roster hatch failed:", error),
    openCommissions: () => {},
  });
  const layers = [
    createDeviceLayer({
      state,
      renderer,
      content: deviceContent,
      energy: { pay: () => null, isShort: () => false, offer: () => {} },
      playSound,
      saveGame,
      openStorage: () => {},
      openSettings: () => {},
      pressGrave: () => false,
      openSpeciesProfile: () => {},
    }),
    panels.layer,
    rosterSelection.layer,
  ];
  const { draw, render, isShowing } = createScreen({ renderer, layers, followers: [] });

  const canvasInput = createCanvasInput({
    canvas: stage.gameCanvas,
    layers,
    taps: createTapGuard(),
    render,
    vibrate: navigator.vibrate?.bind(navigator),
  });
  const camera = createCamera({
    device: stage.device,
    isElsewhere: (target) => isElsewhere(document, target),
    onPinch: canvasInput.dropGesture,
  });
  const attachInput = createWindowInput({ canvasInput, camera, page: document, render });
  const frames = createFrameClock<Window>({ mainWindow: window, onFrame: () => loop.onFrame(), attachInput });
  const loop = createFrameLoop({
    state,
    frames,
    steps: {
      clock: (pet) => pet.syncGameClock(),
      autosave: createAutosave(saveGame),
      life: createLife({
        state,
        attention: () => ({ isVisible: !document.hidden, hasFocus: document.hasFocus() }),
        isPlayedOffline: () => play.offline.lease !== null,
      }),
      evolution: () => void play.evolution.process(),
      sounds: createPetSounds(sounds),
      growth: createGrowth({
        state,
        saveGame,
        evolveTo: play.successions.evolveTo,
        rebirth: play.successions.rebirthPartner,
      }),
    },
    isShowing,
    isDragging: canvasInput.isDragging,
    draw,
    now,
    logger,
  });
  const entry = createGameEntry({
    overlay,
    app: stage.app,
    loadEconomy: async () => {},
    loadGame: play.loader.loadGame,
    startFrames() {
      fitDevice(stage, renderer);
      frames.schedule();
    },
    greet: () => {},
    now,
  });

  markViewMode(renderer.viewMode);
  window.addEventListener("resize", () => {
    fitDevice(stage, renderer);
    camera.apply();
  });
  window.addEventListener("click", sounds.unlockAudio, { capture: true, once: true });
  attachInput(window);
  const { gameCanvas } = stage;
  gameCanvas.addEventListener("pointerdown", canvasInput.press);
  gameCanvas.addEventListener("pointermove", canvasInput.move);
  gameCanvas.addEventListener("pointerleave", canvasInput.leave);

  void preloadCommon({
    renderer,
    sounds,
    isReleaseCandidate: releaseHost.__zelvoReleaseContext?.role === "candidate",
  });
  if (!client.isAuthenticated()) {
    overlay.hide();
    await signIn(client, () => markRuntimeReady("auth"));
    overlay.show("Loading Zelvo");
  }
  const content = await loadContentAvailability({ client, logger });
  const start = await play.hydrate();
  play.lifecycle.install();
  if (start.pet) await entry.enterGame();
  else {
    const openRosters = () => rosterSelection.open({ rosters: selectableRosters(rosters, content) });
    panels.open(
      createWelcomePanel({
        now,
        playSound,
        onFinished() {
          panels.close({ immediate: true });
          openRosters();
        },
      }),
    );
    entry.showApp();
  }
  markRuntimeReady("game");
}
