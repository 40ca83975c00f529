import { createAccountEnergy } from "../account/economy/account-energy";
import { showCheckoutResult } from "../account/economy/checkout-result";
import { loadPlayerProfile, NOBODY } from "../account/player-profile";
import { startShowcase } from "../account/sign-in/showcase";
import { createSignIn } from "../account/sign-in/sign-in";
import { TOKEN_KEY } from "../cloud/client/client-core";
import { createCloudClient } from "../cloud/client/cloud-client";
import { createGameServices } from "../cloud/game-services";
import { noOfflinePlay } from "../cloud/offline/offline-play";
import { startSaveWorker } from "../cloud/saving/save-client";
import { pageScheduler } from "../cloud/scheduler";
import { findRoster } from "../core/catalogue/current-catalogue";
import { findRosterEntry } from "../core/catalogue/find-species";
import { platformEnvironment } from "../core/environment";
import type { PetSound } from "../data/screens";
import { createPanelController } from "../panels/overlays/panel-controller";
import { CanvasRenderer } from "../render/canvas-renderer";
import { createAppDialog } from "../render/page/dialog";
import { preloadCommon } from "../render/pictures/preload";
import { createSoundPlayer } from "../render/sounds/sounds";
import { webAudio } from "../render/sounds/web-audio";
import { createKeyValueStore } from "../shared/storage";
import { createBackdrop } from "./backdrop/backdrop";
import { loadContentAvailability, publicRosters } from "./content-availability";
import { createDeviceLayer } from "./device-layer";
import { deviceContent } from "./device-screens";
import { createDeviceStage } from "./device-stage";
import { createDeviceView } from "./device-view";
import { createFirstScreen } from "./entry/first-screen";
import { createGameEntry } from "./entry/game-entry";
import { loadGameContent } from "./game-content";
import { createCanvasSearch } from "./input/canvas-search";
import type { LoadingOverlay } from "./loading-overlay";
import { createAutosave, createGrowth, createLife, createPetSounds } from "./loop/life";
import { createPageControls } from "./page-controls";
import { createPetPage } from "./pet-page";
import { createPlayField } from "./play-field";
import { createPlayerAccount } from "./player-account";
import { markRuntimeReady, releaseHost } from "./runtime-ready";
import { createSettings } from "./settings/settings";
import { createPageState } from "./state";
import { createStatePublisher } from "./widget/publish-state";
import { openWidgetTarget } from "./widget/widget-target";

const logger = console;
const now = () => performance.now();
const isOnline = () => navigator.onLine;
const isPlayedOffline = () => noOfflinePlay.lease !== null;
const isMotionReduced = () => matchMedia("(prefers-reduced-motion: reduce)").matches;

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
  const renderer = new CanvasRenderer(gameCanvas, overlayCanvas, { contentCame: () => void field.render() });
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

  let content = offered;
  const settings = createSettings({
    renderer,
    sounds,
    storage,
    onViewModeChange: () => field.showViewMode(),
    onEvolutionModeChange: (mode) => state.pet?.setEvolutionMode(mode),
  });

  const openLowEnergyPopup = () => state.pet?.showMenuFeedback("NO_ENERGY");

  const { economy, settlePlayRewards, discoveries, frames } = createPlayerAccount({
    client,
    state,
    storage,
    renderer,
    catalogue,
    content: () => content,
    hasGuestPet: () => services.activeState.get() !== null,
    render: () => field.render(),
    logger,
  });

  const services = createGameServices({
    client,
    play: state,
    page: createPetPage({
      renderer,
      preload,
      dialog,
      resetFrameClock: () => field.skipTime(),
      openStorage: () => firstScreen.openRosters(),
      discoveries,
      equipPet: discoveries.teach,
      welcomePet(pet) {
        pet._progressionClockOffsetMs = content.serverAheadMs;
        economy.syncVPetFromEconomy();
      },
      applyEconomy: economy.applyEconomy,
      persistPetEnergy: economy.persistPetEnergy,
      refreshAccount: (answer) => {
        frames.refresh();
        return economy.applyEconomy(answer) || economy.applyEnergyFromState(answer);
      },
      settings,
      requireSignIn: () => signIn.renew(),
      openLowEnergyPopup,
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
  const energy = createAccountEnergy({
    client,
    play: state,
    economy,
    offline: noOfflinePlay,
    battleEnergyCost: () => 1,
    saveGame,
    openLowEnergyPopup,
    logger,
  });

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
  const view = createDeviceView({
    state,
    renderer,
    panels,
    openGuideWithoutPet: () => {},
    playSound,
    render: () => field.render(),
  });
  let player = NOBODY;
  const { openSettings, updateTopBar } = createPageControls({
    stage,
    state,
    renderer,
    services,
    settings,
    frames,
    dialog,
    player: () => player,
    economy: economy.economy,
    openFieldGuide: view.openFieldGuide,
    stopPush: async () => {},
    isLent: isPlayedOffline,
    isOnline,
    playSound,
    logger,
  });
  const search = createCanvasSearch({ field: searchField, canvas: gameCanvas, render: () => field.render() });
  const entry = createGameEntry({
    overlay,
    loadEconomy: economy.loadEconomy,
    loadGame: services.loadGame,
    startFrames: () => field.start(),
    greet: () => {},
    now,
  });
  const firstScreen = createFirstScreen({
    client,
    state,
    catalogue,
    content: () => content,
    services,
    renderer,
    panels,
    search,
    dialog,
    entry,
    readAlbums: discoveries.readAll,
    playSound,
    now,
    logger,
  });
  const { rosterSelection } = firstScreen;

  const device = createDeviceLayer({
    state,
    renderer,
    content: deviceContent,
    search,
    energy: { pay: energy.pay, isShort: energy.hitNeedsEnergy, offer: openLowEnergyPopup },
    playSound,
    saveGame,
    openStorage: () => {},
    openSettings,
    pressGrave: () => false,
    openSpeciesProfile: () => {},
  });
  const field = createPlayField({
    state,
    stage,
    renderer,
    layers: [device, panels.layer, rosterSelection.layer],
    steps: {
      // Set to where the passed time began: the tick moves it on.
      clock: (pet, { seconds }) => pet.syncGameClock(Date.now() - seconds * 1000),
      autosave: createAutosave(saveGame),
      life: createLife({ state, isPlayedOffline }),
      evolution: () => void services.evolution.process(),
      sounds: createPetSounds(sounds),
      playRewards: settlePlayRewards,
      discoveries(pet, { result }) {
        discoveries.recordEncounters(pet);
        if (result && "needsSave" in result) discoveries.refreshThemes();
      },
      growth: createGrowth({
        state,
        saveGame,
        evolveTo: services.evolveTo,
        rebirth: services.rebirthPartner,
      }),
    },
    followers: [
      createStatePublisher({
        state,
        renderer,
        openPanel: panels.current,
        rosterSelection: rosterSelection.state,
      }),
      () => void heartbeat.sendWhenDue(Date.now()),
      updateTopBar,
      createBackdrop({ root: document.documentElement, renderer, frames }),
    ],
    logger,
  });

  settings.load();
  window.addEventListener("click", sounds.unlockAudio, { capture: true, once: true });
  // Another page of the game has signed somebody in or out.
  window.addEventListener("storage", ({ key }) => {
    if (key !== TOKEN_KEY) return;
    signIn.checkAccount();
    void discoveries.readAll();
  });

  const pictures = preloadCommon(preload);
  await signIn.begin();
  await showCheckoutResult({ client, dialog, location, history, logger });
  overlay.show("Loading Zelvo");
  const profile = loadPlayerProfile({ client, logger });
  frames.refresh();
  content = await loadContentAvailability({ client, logger });
  discoveries.refresh();
  const start = await services.hydrate();
  player = await profile;
  await pictures;
  services.install();
  services.lifecycle.install();
  await firstScreen.show(start);
  openWidgetTarget({
    location,
    replaceAddress: (address) => history.replaceState(history.state, "", address),
    getPet: () => state.pet,
    openSettings,
    openStorage: () => {},
    showDevice: view.showDevice,
  });
  markRuntimeReady("game");
}
