import { showCheckoutResult } from "../../account/economy/checkout-result";
import { loadPlayerProfile } from "../../account/player-profile";
import type { AccountUser } from "../../cloud/client/responses";
import { ensureContentAvailability, loadContentAvailability } from "../../cloud/content/content-availability";
import { preloadCommon, preloadSounds } from "../../render/preload";
import { errorMessage } from "../../shared/errors";
import { pause } from "../../shared/pause";
import type { Game } from "./game";

/** How long the first screen waits for the player's frame, so that the frame does not visibly change. */
const MAX_FRAME_WAIT_MS = 1000;

export interface App {
  /** Rejects only in a release candidate that lacks an image. */
  commonImages: Promise<unknown>;
  /** Loads the signed-in player's account and shows the first screen. */
  start(user: AccountUser | null): Promise<void>;
}

/** Starts the loads that need no account. */
export function prepareStart(game: Game): App {
  const { state, cloudClient, logger, renderer, sounds, account, services, features, isReleaseCandidate } =
    game;
  game.settings.loadSettings();
  const manifest = renderer.assets
    .loadGraphicsManifest()
    // Without the manifest, images still load from their unversioned URLs.
    .catch((error) => logger.warn(`Failed to load graphics cache manifest: ${errorMessage(error)}`));
  const commonImages = manifest.then(() => preloadCommon({ renderer, isReleaseCandidate }));

  const retryContent = () =>
    ensureContentAvailability(cloudClient, state).catch((error) =>
      logger.warn("Content availability could not be loaded:", error),
    );

  async function start(user: AccountUser | null): Promise<void> {
    game.overlay.hide();
    const linkOutcome = game.signIn.linkOutcome();
    if (linkOutcome) await game.dialog.alert({ title: "Your email", message: linkOutcome });
    await showCheckoutResult({ cloudClient, dialog: game.dialog, location, history, logger });
    game.overlay.show("Loading Zelvo");
    const [hydration, content, player] = await Promise.all([
      services.hydrateCloudSave(),
      loadContentAvailability({ cloudClient, logger }),
      loadPlayerProfile({ cloudClient, user, logger }),
      // After the manifest, so that the frame is requested once, by its versioned URL.
      Promise.race([manifest.then(() => account.frames.refresh()), pause(MAX_FRAME_WAIT_MS)]),
      commonImages,
    ]);
    Object.assign(state, { content, player });
    // With a pet, entering the game loads the economy.
    if (!hydration.pet) await account.economy.loadEconomy();
    services.install();
    services.lifecycle.install();
    await features.emitInTurn("beforeFirstScreen", hydration);
    await game.firstScreen.show(hydration);
    game.endStart();
    features.emit("onReady");
    window.addEventListener("online", retryContent);
    void preloadSounds(sounds);
  }

  return { commonImages, start };
}
