import { startShowcase } from "../account/sign-in/showcase";
import { createSignIn } from "../account/sign-in/sign-in";
import { createCloudClient } from "../cloud/client/cloud-client";
import { createGameServices } from "../cloud/game-services";
import { noOfflinePlay } from "../cloud/offline/offline-play";
import { startSaveWorker } from "../cloud/saving/save-client";
import { pageScheduler } from "../cloud/scheduler";
import { findRoster } from "../core/catalogue/current-catalogue";
import { findRosterEntry } from "../core/catalogue/find-species";
import { platformEnvironment } from "../core/environment";
import { buildInitialSave } from "../core/saving/initial-save";
import type { PetSound } from "../data/screens";
import { createPanelController } from "../panels/overlays/panel-controller";
import { createWelcomePanel } from "../panels/overlays/welcome";
import { CanvasRenderer } from "../render/canvas-renderer";
import { createAppDialog } from "../render/page/dialog";
import { preloadCommon } from "../render/pictures/preload";
import { createSoundPlayer } from "../render/sounds/sounds";
import { webAudio } from "../render/sounds/web-audio";
import { errorMessage } from "../shared/errors";
import { createKeyValueStore } from "../shared/storage";
import { loadContentAvailability, publicRosters } from "./content-availability";
import { createDeviceLayer } from "./device-layer";
import { deviceContent } from "./device-screens";
import { createDeviceStage, fitDevice, markViewMode } from "./device-stage";
import { readEggOffer } from "./entry/egg-offer";
import { createGameEntry } from "./entry/game-entry";
import { createRosterSelection } from "./entry/roster-selection";
import { loadGameContent } from "./game-content";
import { createCanvasSearch } from "./input/canvas-search";
import { createGameInput } from "./input/game-input";
import { type Layer, spokenText } from "./layers";
import type { LoadingOverlay } from "./loading-overlay";
import { createFrameClock } from "./loop/frame-clock";
import { createFrameLoop } from "./loop/frame-loop";
import { createAutosave, createGrowth, createLife, createPetSounds } from "./loop/life";
import { createPetPage } from "./pet-page";
import { markRuntimeReady, releaseHost } from "./runtime-ready";
import { createScreen } from "./screen";
import { createPageState } from "./state";
import { createStatePublisher } from "./widget/publish-state";

const logger = console;
const now = () => performance.now();
const isOnline = () => navigator.onLine;

/** Puts the game together, part by part, and shows its first screen. */
export async function initGameApp(overlay: LoadingOverlay): Promise<void> {
  const state = createPageState();
  const storage = createKeyValueStore(() => localStorage);
  const client = createCloudClient({
    storage,
    fetch: (...request) => fetch(...request),
    userAgent: navigator.userAgent,
    isOnline,
    now: Date.now,
  });
  const stage = createDeviceStage();
  const { gameCanvas, overlayCanvas, searchField } = stage;
  const renderer = new CanvasRenderer(gameCanvas, overlayCanvas, { contentCame: () => void render() });
  const sounds = createSoundPlayer(webAudio(), logger);
  const playSound = (sound: PetSound) => sounds.playSound(sound);
  const preload = {
    renderer,
    sounds,
    isReleaseCandidate: releaseHost.__zelvoReleaseContext?.role === "candidate",
  };
  const dialog = createAppDialog({ host: document.body, playSound });
  const [catalogue, offered] = await Promise.all([
    loadGameContent({ client, fetch: (...request) => fetch(...request), logger }),
    loadContentAvailability({ client, logger }),
  ]);

  const services = createGameServices({
    client,
    play: state,
    page: createPetPage({
      state,
      stage,
      renderer,
      preload,
      dialog,
      render: () => render(),
      resetFrameClock: () => loop.skipTime(),
      openStorage: () => openRosters(),
      equipPet: () => {},
      welcomePet: () => {},
      applyEconomy: () => {},
      persistPetEnergy: () => {},
      refreshAccount: () => {},
      recordAlbumUnlock: () => {},
      evolutionMode: { get: () => "automatic", set: () => {} },
      requireSignIn: () => signIn.renew(),
      openLowEnergyPopup: () => {},
    }),
    catalogue: { findRoster, findRosterEntry },
    offline: noOfflinePlay,
    storage,
    document,
    window,
    startWorker: startSaveWorker,
    scheduler: pageScheduler,
    environment: platformEnvironment,
    isOnline,
    logger,
  });
  const { saveGame, heartbeat } = services;

  const isMotionReduced = () => matchMedia("(prefers-reduced-motion: reduce)").matches;
  const signIn = createSignIn({
    client,
    startShowcase: (host) =>
      startShowcase(host, {
        rosters: publicRosters(catalogue.rosters, offered),
        assets: renderer.assets,
        random: Math.random,
        isMotionReduced,
      }),
    playSound,
    onInteractive() {
      overlay.hide();
      markRuntimeReady("auth");
    },
    onOtherAccount() {
      services.lifecycle.stop();
      services.session.end();
      location.reload();
    },
    location,
    history,
    logger,
  });
  const panels = createPanelController({ renderer, now, isMotionReduced });
  const search = createCanvasSearch({ field: searchField, canvas: gameCanvas, render: () => render() });
  const rosterSelection = createRosterSelection({
    renderer,
    search,
    playSound,
    async hatch({ roster, egg }) {
      const choice = { eggRosterId: egg?.rosterId, eggRouteId: egg?.id, eggSpecies: egg?.species };
      await services.createCloudPet(buildInitialSave(catalogue.rosters, roster.id, choice, Date.now()));
      await entry.enterGame();
    },
    onCancel: () => state.pet ?? openWelcome(),
    onFailure(error) {
      logger.error("Canvas roster hatch failed:", error);
      const message = errorMessage(error) || "The selected roster could not be hatched.";
      return dialog.alert({ title: "Hatch Failed", message, confirmLabel: "Close", tone: "danger" });
    },
    openCommissions: () => location.assign("custom-rosters.html"),
  });
  const layers: Layer[] = [
    createDeviceLayer({
      state,
      renderer,
      content: deviceContent,
      search,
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
  const { draw, render, isShowing } = createScreen({
    renderer,
    layers,
    followers: [
      createStatePublisher({
        state,
        renderer,
        openPanel: panels.current,
        rosterSelection: rosterSelection.state,
      }),
      () => void heartbeat.sendWhenDue(Date.now()),
      () => {
        const text = spokenText(layers);
        if (stage.status.textContent !== text) stage.status.textContent = text;
      },
    ],
  });

  const input = createGameInput({ stage, layers, render });
  const frames = createFrameClock<Window>({
    mainWindow: window,
    onFrame: () => loop.onFrame(),
    attachInput: input.attachTo,
  });
  const loop = createFrameLoop({
    state,
    frames,
    steps: {
      // Set to where the passed time began: the tick moves it on.
      clock: (pet, { seconds }) => pet.syncGameClock(Date.now() - seconds * 1000),
      autosave: createAutosave(saveGame),
      life: createLife({
        state,
        attention: () => ({ isVisible: !document.hidden, hasFocus: document.hasFocus() }),
        isPlayedOffline: () => noOfflinePlay.lease !== null,
      }),
      evolution: () => void services.evolution.process(),
      sounds: createPetSounds(sounds),
      growth: createGrowth({
        state,
        saveGame,
        evolveTo: services.evolveTo,
        rebirth: services.rebirthPartner,
      }),
    },
    isShowing,
    isDragging: input.isDragging,
    draw,
    now,
    logger,
  });
  const entry = createGameEntry({
    overlay,
    app: stage.app,
    loadEconomy: async () => {},
    loadGame: services.loadGame,
    startFrames() {
      fitDevice(stage, renderer);
      loop.skipTime();
      frames.schedule();
    },
    greet: () => {},
    now,
  });

  function openWelcome(): void {
    panels.open(createWelcomePanel({ now, playSound, onFinished: () => void openRosters() }));
    entry.showApp();
  }
  async function openRosters(): Promise<void> {
    const offer = { client, catalogue, state, readAlbums: async () => ({}), logger };
    rosterSelection.open(await readEggOffer(offer, content));
    panels.close({ immediate: true });
    entry.showApp();
  }

  markViewMode(renderer.viewMode);
  window.addEventListener("resize", () => {
    fitDevice(stage, renderer);
    input.applyCamera();
  });
  window.addEventListener("click", sounds.unlockAudio, { capture: true, once: true });
  input.attachTo(window);

  const pictures = preloadCommon(preload);
  await signIn.begin();
  overlay.show("Loading Zelvo");
  const content = await loadContentAvailability({ client, logger });
  const start = await services.hydrate();
  await pictures;
  services.install();
  services.lifecycle.install();
  if (start.source === "unreachable") throw start.error;
  if (start.pet) await entry.enterGame();
  else openWelcome();
  markRuntimeReady("game");
}
