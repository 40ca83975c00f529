/*
 * Builds the daily chest and the prize wheel around one button tray and lets their responses
 * update the same economy. The two are linked: a claimed chest refreshes the wheel, and opening
 * the wheel loads the advert card, whose completion refreshes the wheel again. Loading starts
 * before the first screen, while the chest's greeting waits for it later.
 */
import { createPlayRewards } from "../../account/economy/play-rewards";
import { createDailyRewardController } from "../../account/rewards/daily-reward";
import { createPrizeWheelController } from "../../account/rewards/prize-wheel";
import { lazy } from "../../shared/lazy";
import { createKeyValueStore } from "../../shared/storage";
import type { Feature } from "../feature";
import type { Game } from "../game/game";

/** The daily chest, the prize wheel with its rewarded advert, and the Bits for cleared play levels. */
export function rewards(game: Game): Feature {
  const { cloudClient, storage, stage, commands, playSound, monotonicNow, logger } = game;
  const { economy } = game.account;
  const tray = document.createElement("div");
  tray.id = "reward-buttons";
  // A device without a parent element leaves the tray outside the document.
  stage.device.parentElement?.before(tray);
  const shared = { cloudClient, tray, playSound, logger };
  // Stays undefined until beforeFirstScreen runs; a greeting before that does nothing.
  let dailyLoaded: Promise<void> | undefined;

  // Its economy callback uses wheel, declared below, so it must not be called during creation.
  const daily = createDailyRewardController({
    ...shared,
    tabStorage: createKeyValueStore(() => sessionStorage),
    showBanner: (host) => commands.showDialogBanner("reward", host),
    onEconomy(response) {
      economy.applyEconomy(response);
      // A chest may hold a spin.
      void wheel.refresh();
    },
    now: Date.now,
  });
  const wheel = createPrizeWheelController({
    ...shared,
    showBanner: (host) => commands.showDialogBanner("spin", host),
    onEconomy: economy.applyEconomy,
    onOpen: (): unknown =>
      loadRewardedAd().then(
        (advert) => advert.refresh(),
        (error) => logger.warn("The rewarded ad card failed to load:", error),
      ),
  });
  // The advert needs the wheel's card, so it is created after the wheel and only when the wheel is
  // first opened.
  const loadRewardedAd = lazy(async () =>
    (await import("../../account/adverts/rewarded-ad")).createRewardedAdController({
      cloudClient,
      card: wheel.advertCard,
      onEconomy: economy.applyEconomy,
      onComplete: wheel.refresh,
      // Inverted: a covering advert (true) makes the wheel non-modal (false), and its end makes it
      // modal again.
      onCovering: (isCovering) => wheel.setModal(!isCovering),
      playSound,
      monotonicNow,
      logger,
    }),
  );

  return {
    steps: {
      playRewards: createPlayRewards({ cloudClient, storage, economy, now: Date.now, monotonicNow, logger }),
    },
    greetings: { dailyReward: () => dailyLoaded?.then(game.prompts.whenFree).then(daily.promptIfReady) },
    beforeFirstScreen() {
      dailyLoaded = daily.init();
      void wheel.refresh();
    },
  };
}
