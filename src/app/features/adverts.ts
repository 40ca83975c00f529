/*
 * Starts the banners in the background while the feature is returned at once, so the game does not
 * wait for them. `startBannerAds` gives up if banners are disabled or already paid off; otherwise
 * it sets `banners`, which the dialog command and the draw hook use from then on. Until then both
 * go through `banners?.` and have no visible effect.
 */
import type { BannerAdManager, DialogBanner } from "../../account/adverts/banner-ads";
import { SKU } from "../../data/economy";
import { errorMessage } from "../../shared/errors";
import { getNavigationContextKey } from "../device/navigation-key";
import type { Feature } from "../feature";
import type { Game } from "../game/game";

/** Banner adverts and the offer to remove them. Their code loads only if the server has banners. */
export function adverts(game: Game): Feature {
  const { cloudClient, state, purchases, playSound, logger } = game;
  const { economy } = game.account;
  const isAdFree = () => economy.economy().adFree;
  let banners: BannerAdManager | undefined;
  // Kept here because a dialog can open while the banner code is still loading; `startBannerAds`
  // hands it over at the end.
  let dialogBanner: DialogBanner | null = null;

  async function startBannerAds(): Promise<void> {
    // A failed request is logged and yields undefined, which the next check treats like disabled
    // banners.
    const config = await cloudClient.getBannerAdConfiguration().catch((error) => {
      logger.warn(`Banner ad configuration could not be loaded: ${errorMessage(error)}`);
    });
    if (!config?.enabled) return;
    // A player who has paid must not see a banner even for a moment.
    if (cloudClient.isAuthenticated()) await economy.whenLoaded;
    // Leaving before the imports means that the code for banners and the offer is not fetched for
    // this player.
    if (isAdFree()) return;
    const [{ createBannerAdManager }, { createRemoveAdsModal }] = await Promise.all([
      import("../../account/adverts/banner-ads"),
      import("../../account/adverts/remove-ads"),
    ]);
    // Lets whatever listens for window resizes adapt when a banner changes the space on the page.
    const onLayoutChange = () => window.dispatchEvent(new Event("resize"));
    banners = createBannerAdManager({ cloudClient, config, onLayoutChange, now: game.monotonicNow, logger });
    const offer = createRemoveAdsModal({
      rail: banners.gameRail,
      isOwned: isAdFree,
      isAuthenticated: cloudClient.isAuthenticated,
      getPaymentAvailability: purchases.loadPaymentAvailability,
      purchase: () => purchases.buyEconomySku(SKU.REMOVE_ADS),
      playSound,
    });
    // Keeps banners and offer in step with the purchase. The direct call below applies the present
    // state without waiting for a change.
    const followEconomy = () => {
      banners?.setAdsRemoved(isAdFree());
      offer.sync();
    };
    economy.onChange(followEconomy);
    followEconomy();
    banners.setDialog(dialogBanner);
  }

  // Describes where the player is by fusion, roster selection, panel and pet, so that the manager
  // can be told of a move from one place to another.
  function navigationKey(): string {
    const panel = game.panels.current();
    return getNavigationContextKey({
      isFusing: game.commands.isFusing(),
      rosterSelection: game.firstScreen.rosterSelection.state(),
      panel: panel && { type: panel.attributes().canvasPanel, part: panel.section?.() },
      pet: state.pet,
    });
  }

  startBannerAds().catch((error) => {
    logger.warn(`Banner bootstrap failed without blocking the game: ${errorMessage(error)}`);
  });

  return {
    commands: {
      showDialogBanner(placement, host) {
        // A null host makes the whole value null, which withdraws the dialog's place.
        dialogBanner = host && { placement, host };
        banners?.setDialog(dialogBanner);
      },
    },
    // Runs again and again, but the key is not even computed before the banners exist, since `?.`
    // skips the arguments too.
    afterDraw: () => banners?.notifyNavigation(navigationKey()),
  };
}
