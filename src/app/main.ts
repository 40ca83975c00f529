import { createAccountEnergy } from "../account/economy/account-energy";
import { showCheckoutResult } from "../account/economy/checkout-result";
import { loadPlayerProfile } from "../account/player-profile";
import { startShowcase } from "../account/sign-in/showcase";
import { createSignIn } from "../account/sign-in/sign-in";
import { TOKEN_KEY } from "../cloud/client/client-core";
import { createCloudClient } from "../cloud/client/cloud-client";
import { loadContentAvailability, publicRosters } from "../cloud/content/content-availability";
import { loadGameContent } from "../cloud/content/game-content";
import { createGameServices } from "../cloud/game-services";
import { noOfflinePlay } from "../cloud/offline/offline-play";
import { startSaveWorker } from "../cloud/saving/save-client";
import { pageScheduler } from "../cloud/scheduler";
import { findRoster } from "../core/catalogue/current-catalogue";
import { findRosterEntry } from "../core/catalogue/find-species";
import { platformEnvironment } from "../core/environment";
import type { PetSound } from "../data/screens";
import { createEggNotices } from "../panels/overlays/egg-notice";
import { createPanelController } from "../panels/overlays/panel-controller";
import { openAlbumAt } from "../panels/status/status-window";
import { CanvasRenderer } from "../render/canvas-renderer";
import { createAppDialog } from "../render/page/dialog";
import { preloadCommon } from "../render/preload";
import { createSoundPlayer } from "../render/sounds/sounds";
import { webAudio } from "../render/sounds/web-audio";
import { createKeyValueStore } from "../shared/storage";
import { createBackdrop } from "./backdrop/backdrop";
import { createDeviceStage } from "./device/device-stage";
import { createDeviceView } from "./device/device-view";
import { createPlayField } from "./device/play-field";
import { createFirstScreen } from "./entry/first-screen";
import { createGameEntry, pause } from "./entry/game-entry";
import { createPetPage } from "./game/pet-page";
import { createPlayerAccount } from "./game/player-account";
import { createCanvasSearch } from "./input/canvas-search";
import { createFrameSteps } from "./loop/frame-steps";
import { createMissingFeatures } from "./missing-features";
import { createPageControls } from "./page-controls";
import { deviceContent } from "./pet/device-screens";
import { createDeviceLayer } from "./pet/pet-layer";
import { createSettings } from "./settings/settings";
import type { LoadingOverlay } from "./startup/loading-overlay";
import { markRuntimeReady, releaseHost } from "./startup/runtime-ready";
import { createPageState, playedPet } from "./state";
import { createEggWatch } from "./unlocks/egg-watch";
import { androidShell } from "./widget/android-shell";
import { createStatePublisher } from "./widget/publish-state";
import { openWidgetTarget } from "./widget/widget-target";

const logger = console;
const now = () => performance.now();
const LOOK_LIMIT_MS = 1000;

/** Puts the game together, part by part, and shows its first screen. */
export async function initGameApp(overlay: LoadingOverlay): Promise<void> {
  const state = createPageState();
  const storage = createKeyValueStore(() => localStorage);
  const isOnline = () => navigator.onLine;
  const pageFetch: typeof fetch = (...request) => fetch(...request);
  const client = createCloudClient({
    storage,
    fetch: pageFetch,
    userAgent: navigator.userAgent,
    isOnline,
    now: Date.now,
  });
  const stage = createDeviceStage();
  const render = () => field.render();
  const renderer = new CanvasRenderer(stage.gameCanvas, stage.overlayCanvas, { contentCame: render });
  const sounds = createSoundPlayer(webAudio(), logger);
  const playSound = (sound: PetSound) => sounds.playSound(sound);
  const dialog = createAppDialog({ host: document.body, playSound });
  const { token } = client;
  const [catalogue, content] = await Promise.all([
    loadGameContent({ client, fetch: pageFetch, logger }),
    loadContentAvailability({ client, logger }),
  ]);
  state.content = content;

  /** What most parts work with; each takes of it what it names. */
  const shared = {
    state,
    storage,
    client,
    catalogue,
    overlay,
    stage,
    renderer,
    render,
    sounds,
    playSound,
    dialog,
    location,
    history,
    logger,
    isOnline,
    isReleaseCandidate: releaseHost.__zelvoReleaseContext?.role === "candidate",
    isMotionReduced: () => matchMedia("(prefers-reduced-motion: reduce)").matches,
    isPlayedOffline: () => noOfflinePlay.lease !== null,
    openLowEnergyPopup: () => state.pet?.showMenuFeedback("NO_ENERGY"),
  };

  const settings = createSettings({
    ...shared,
    onViewModeChange: () => field.showViewMode(),
    onEvolutionModeChange: (mode) => state.pet?.setEvolutionMode(mode),
  });
  const account = createPlayerAccount({
    ...shared,
    hasGuestPet: () => services.activeState.get() !== null,
  });
  const { economy, discoveries, frames } = account;
  const missing = createMissingFeatures(shared);
  const services = createGameServices({
    ...shared,
    play: state,
    page: createPetPage({
      ...shared,
      settings,
      account,
      equipForBattles: missing.equip,
      resetFrameClock: () => field.skipTime(),
      openStorage: () => firstScreen.openRosters(),
      requireSignIn: () => signIn.renew().then(() => services.saveGame(true)),
    }),
    catalogue: { findRoster, findRosterEntry },
    offline: noOfflinePlay,
    document,
    window,
    startWorker: startSaveWorker,
    scheduler: pageScheduler,
    environment: platformEnvironment,
  });
  const { saveGame } = services;
  const energy = createAccountEnergy({
    ...shared,
    play: state,
    economy,
    offline: noOfflinePlay,
    battleEnergyCost: () => 1,
    saveGame,
  });

  const signIn = createSignIn({
    ...shared,
    startShowcase: (host) =>
      startShowcase(host, {
        ...shared,
        rosters: publicRosters(catalogue.rosters, content),
        assets: renderer.assets,
        random: Math.random,
      }),
    onInteractive() {
      overlay.hide();
      markRuntimeReady("auth");
    },
    onOtherAccount() {
      services.lifecycle.stop();
      services.session.end();
      location.reload();
    },
  });

  const panels = createPanelController({ ...shared, now });
  const view = createDeviceView({ ...shared, panels, openGuideWithoutPet: () => {} });
  const { openSettings, updateTopBar } = createPageControls({
    ...shared,
    services,
    settings,
    frames,
    economy: economy.economy,
    openFieldGuide: view.openFieldGuide,
    stopPush: async () => {},
  });
  const search = createCanvasSearch({
    ...shared,
    field: stage.searchField,
    canvas: stage.gameCanvas,
    nativeBridge: androidShell.AndroidWidget,
  });
  const entry = createGameEntry({
    ...shared,
    loadEconomy: economy.loadEconomy,
    loadGame: services.loadGame,
    startFrames: () => field.start(),
    greet: () => {},
    now,
  });
  const firstScreen = createFirstScreen({
    ...shared,
    services,
    panels,
    search,
    entry,
    readAlbums: discoveries.readAll,
    now,
  });
  const { rosterSelection } = firstScreen;
  const device = createDeviceLayer({
    ...shared,
    content: deviceContent,
    search,
    energy: { pay: energy.pay, isShort: energy.hitNeedsEnergy, offer: shared.openLowEnergyPopup },
    saveGame,
    openStorage: missing.openStorage,
    openCareShop: missing.openCareShop,
    openSettings,
    pressGrave: () => false,
    openSpeciesProfile: ({ name }) => state.pet && openAlbumAt(name, state.pet, renderer),
  });
  const eggNotices = createEggNotices({
    ...shared,
    panels,
    isFree: () => state.pet?.screen === "GAME" && !state.pet.isEvolving && !rosterSelection.state(),
  });
  const field = createPlayField({
    ...shared,
    layers: [device, panels.layer, rosterSelection.layer],
    steps: createFrameSteps({
      ...shared,
      ...account,
      services,
      watchEggs: createEggWatch({ ...shared, ...account, notices: eggNotices }),
      onlineBattles: missing.leaveOnlineLists,
    }),
    followers: [
      createStatePublisher({ ...shared, openPanel: panels.current, rosterSelection: rosterSelection.state }),
      () => void services.heartbeat.sendWhenDue(Date.now()),
      updateTopBar,
      createBackdrop({ ...shared, root: document.documentElement, frames }),
    ],
  });

  settings.load();
  // Whichever the player uses first: browsers keep quiet until then.
  for (const type of ["click", "keydown"]) {
    window.addEventListener(type, sounds.unlockAudio, { capture: true, once: true });
  }
  // Another page of the game has signed somebody in or out.
  window.addEventListener("storage", ({ key }) => {
    if (key !== TOKEN_KEY) return;
    signIn.checkAccount();
    void discoveries.readAll();
  });

  const pictures = preloadCommon(shared);
  const user = await signIn.begin();
  await showCheckoutResult(shared);
  overlay.show("Loading Zelvo");
  const profile = loadPlayerProfile({ ...shared, user });
  // The player's own device is worth a moment, but no more.
  const look = Promise.race([frames.refresh(), pause(LOOK_LIMIT_MS)]);
  // What is offered depends on who has asked; nothing at all means that the server could not be asked.
  const isAnswered = client.token === token && content.publicRosterIds.length > 0;
  const offer = isAnswered ? content : loadContentAvailability(shared);
  const start = await services.hydrate();
  state.content = await offer;
  discoveries.refresh();
  state.player = await profile;
  await Promise.all([pictures, look]);
  services.install();
  services.lifecycle.install();
  await firstScreen.show(start);
  openWidgetTarget({
    ...shared,
    getPet: () => playedPet(state),
    openSettings,
    openStorage: missing.openStorage,
    showDevice: view.showDevice,
  });
  markRuntimeReady("game");
}
