/*
 * Wires the game together: loads the content, creates the shared page state, and builds the
 * renderer, play field, account, cloud services and entry around it. Several of these need each
 * other, so arrow functions and the command wrappers put off the lookup until they are called.
 * Frame and draw events reach the features through the feature host, whose lists are still empty
 * here, because features are created from the finished game and installed after it. The result
 * joins the page's services with the parts built here.
 */
import { createAccountEnergy } from "../../account/economy/account-energy";
import { createCheckoutWindows } from "../../account/economy/checkout-window";
import { createPurchases } from "../../account/economy/purchases";
import { loadGameContent } from "../../cloud/content/game-content";
import { createGameServices } from "../../cloud/game-services";
import { createOfflineLeaseClient } from "../../cloud/offline/lease-client";
import { createOfflineStore } from "../../cloud/offline/offline-store";
import { startSaveWorker } from "../../cloud/saving/save-client";
import { pageScheduler } from "../../cloud/scheduler";
import { findRoster } from "../../core/catalogue/current-catalogue";
import { findRosterEntry } from "../../core/catalogue/find-species";
import { platformEnvironment } from "../../core/environment";
import { runFrameChangeFade } from "../../panels/frames/frame-fade";
import { createPanelController } from "../../panels/overlays/panel-controller";
import { CanvasRenderer } from "../../render/canvas-renderer";
import { createAppDialog } from "../../render/page/dialog";
import { CHECKOUT_ORIGIN } from "../../shared/checkout-origin";
import { singleFlight } from "../../shared/flight";
import { createDeviceStage, watchedPage } from "../device/device-stage";
import { createPlayField } from "../device/play-field";
import { createShowDevice } from "../device/show-device";
import { createFirstScreen } from "../entry/first-screen";
import { createGameEntry } from "../entry/game-entry";
import { createCanvasSearch } from "../input/canvas-search";
import { createSettingsController } from "../settings/settings";
import type { PageServices } from "../startup/page-services";
import { createPageState } from "../state";
import { isHomeScreenFree } from "../unlocks/home-screen";
import { createNoticeQueue } from "../unlocks/notice-queue";
import { androidShell } from "../widget/android-shell";
import { createFeatureHost } from "./feature-host";
import { createPetPage } from "./pet-page";
import { createPlayerAccount } from "./player-account";
import { createPrompts } from "./prompts";

/** What every feature is given. Only `game/` and `features/` see it; other code takes named collaborators. */
export type Game = Awaited<ReturnType<typeof createGame>>;

/**
 * After the content has loaded, the rest is built in one synchronous run. A callback that reads a
 * `const` declared further down must not be called before that line has run, or it throws.
 */
export async function createGame(page: PageServices) {
  const {
    cloudClient,
    storage,
    sounds,
    playSound,
    overlay,
    isOnline,
    isMotionReduced,
    monotonicNow,
    logger,
  } = page;
  // The only step that can fail. It comes before any side effect, so the start can be retried.
  const catalogue = await loadGameContent({ cloudClient, logger });

  const state = createPageState();
  const features = createFeatureHost(logger);
  const { commands } = features;
  const offlineStore = createOfflineStore({ openArea: () => localStorage, now: Date.now });
  const offline = createOfflineLeaseClient({ cloudClient, offlineStore, isOnline, now: Date.now, logger });
  // Asked anew each time, so that holders of this function follow a lease that comes or goes.
  const isOfflinePlayActive = () => offline.lease !== null;
  const dialog = createAppDialog({ host: document.body, playSound });

  const prompts = createPrompts({
    page: document,
    state,
    isGreeting: features.isGreeting,
    isOfflinePlayActive,
    now: Date.now,
  });

  const stage = createDeviceStage();
  // The renderer needs this callback and the field needs the renderer, so `field` is looked up
  // only when a render is asked for.
  const render = (): Promise<void> => field.render();
  const renderer = new CanvasRenderer(stage.gameCanvas, stage.overlayCanvas, { onContentLoaded: render });
  // Gets the host's own `layers` and `steps`, empty at this point. Copies would stay empty after
  // `install`, and the field would have nothing to draw or run.
  const field = createPlayField({
    state,
    stage,
    renderer,
    layers: features.layers,
    steps: features.steps,
    storage,
    onFrame: () => features.emit("onFrame"),
    afterDraw: () => features.emit("afterDraw"),
    // `services` is created further down, so the field must not ask for this while it is being
    // built.
    liveTimeAway: () => services.lifecycle.liveTimeAway(),
    now: Date.now,
    monotonicNow,
    logger,
  });
  const panels = createPanelController({ renderer, monotonicNow, isMotionReduced });
  const search = createCanvasSearch({
    field: stage.searchField,
    canvas: stage.gameCanvas,
    nativeBridge: androidShell.AndroidWidget,
    render,
  });
  const settings = createSettingsController({
    renderer,
    sounds,
    storage,
    onViewModeChange: field.showViewMode,
    // A change made while there is no pet is passed to none here.
    onEvolutionModeChange: (mode) => state.pet?.setEvolutionMode(mode),
  });

  /** Lets the player sign in again after the session has ended, and carries on with the same pet. */
  const requireSignIn = singleFlight(async (): Promise<void> => {
    await page.signIn.renew();
    // Runs only after the sign-in has been renewed. If `renew` rejects, nothing is saved.
    await services.saveGame(true);
  });

  const account = createPlayerAccount({
    cloudClient,
    state,
    storage,
    renderer,
    catalogue,
    isOfflinePlayActive,
    // The services are built with the account, so the account can reach them only through a
    // callback like this one.
    hasGuestPet: (): boolean => services.activeState.get() !== null,
    render,
    logger,
  });
  const services = createGameServices({
    cloudClient,
    state,
    page: createPetPage({
      state,
      renderer,
      settings,
      account,
      features,
      dialog,
      isReleaseCandidate: page.isReleaseCandidate,
      openStorage: commands.openStorage,
      requireSignIn,
    }),
    catalogue: { findRoster, findRosterEntry },
    offline,
    storage,
    document: watchedPage(stage),
    window,
    startWorker: startSaveWorker,
    scheduler: pageScheduler,
    environment: platformEnvironment,
    isOnline,
    logger,
  });
  // Ends play when another account takes over: the lifecycle is stopped before the session ends.
  page.onOtherAccount(() => {
    services.lifecycle.stop();
    services.session.end();
  });
  const energy = createAccountEnergy({
    cloudClient,
    state,
    economy: account.economy,
    offline,
    battleEnergyCost: commands.battleEnergyCost,
    saveGame: services.saveGame,
    openLowEnergyPopup: commands.openLowEnergyPopup,
    logger,
  });
  // `host` is the checkout origin without its scheme. It keeps a port only if that is not the
  // scheme's default.
  const purchases = createPurchases({
    cloudClient,
    state,
    economy: account.economy,
    checkoutWindows: createCheckoutWindows({ window, checkoutHost: new URL(CHECKOUT_ORIGIN).host }),
    saveGame: services.saveGame,
    refresh: render,
    now: Date.now,
    logger,
  });

  const entry = createGameEntry({
    overlay,
    loadEconomy: account.economy.loadEconomy,
    loadGame: services.loadGame,
    // Both ids must be known, so a load with no roster shown yet is no change. With "meadow" shown
    // and "meadow" next this gives false, and with a different id next it gives true.
    isRosterChanging() {
      const [shown, next] = [renderer.activeRosterSettings?.id, services.activeState.get()?.rosterId];
      return Boolean(shown && next && shown !== next);
    },
    fade: (load) => runFrameChangeFade(document.body, load),
    startFrames: field.start,
    // The prompts are passed at the call because the host is created before them. With them, each
    // greeting waits for a free screen.
    greet: () => features.greet(prompts),
    monotonicNow,
  });
  const firstScreen = createFirstScreen({
    cloudClient,
    state,
    catalogue,
    services,
    renderer,
    panels,
    search,
    dialog,
    entry,
    overlay,
    openStorage: commands.openStorage,
    openDock: commands.openDock,
    readAlbums: account.discoveries.loadEggUnlocks,
    playSound,
    monotonicNow,
    logger,
  });

  // The spread comes first, so a field named below replaces one of the same name from the page.
  return {
    ...page,
    catalogue,
    state,
    features,
    commands,
    dialog,
    prompts,
    stage,
    renderer,
    render,
    field,
    panels,
    search,
    showDevice: createShowDevice({ state, renderer, panels, render }),
    settings,
    account,
    services,
    energy,
    purchases,
    offline,
    offlineStore,
    isOfflinePlayActive,
    entry,
    firstScreen,
    requireSignIn,
    unlockNotices: createNoticeQueue({
      // Read afresh whenever the queue asks. The greeting flag also covers the gaps between two
      // greetings, when no dialog is open yet.
      isFree: () =>
        !features.isGreeting() &&
        !prompts.isFirstLook() &&
        isHomeScreenFree({ state, layers: features.layers, popups: features.popups, page: document }),
      monotonicNow,
      logger,
    }),
  };
}
