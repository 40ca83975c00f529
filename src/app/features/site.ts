/*
 * Asks the server for the site's paths and builds the information menu from them, adding an
 * install offer for Android browsers when the APK path is listed. This runs in the background, so
 * a failure is only logged and the usage reports start regardless. The offer is kept in a shared
 * variable that the greeting uses.
 */
import { startUsageAnalytics } from "../../cloud/analytics/usage";
import { APK_PATH } from "../../data/site";
import { createKeyValueStore } from "../../shared/storage";
import type { Feature } from "../feature";
import type { Game } from "../game/game";
import { isAndroidAppShell, isAndroidBrowser } from "../site/platform";
import { androidShell } from "../widget/android-shell";

/** What belongs to the site around the game: the information menu, the offer of the app, and usage reports. */
export function site({ cloudClient, storage, stage, field, prompts, isOnline, logger }: Game): Feature {
  const host = document.body;
  // The getter delays the access to sessionStorage, which can itself throw where the browser
  // blocks storage.
  const tabStorage = createKeyValueStore(() => sessionStorage);
  const platform = { userAgent: navigator.userAgent, hasWidgetBridge: "AndroidWidget" in androidShell };
  let offer: { promptIfNeeded(): Promise<void> } | undefined;

  async function addLinks(): Promise<void> {
    const { paths = [] } = await cloudClient.getSite();
    if (paths.length === 0) return;
    const { createGameInfoMenu } = await import("../site/info-menu");
    createGameInfoMenu({ host, paths, inAndroidApp: isAndroidAppShell(platform), windowWidth: innerWidth });
    if (!paths.includes(APK_PATH) || !isAndroidBrowser(platform)) return;
    const { createApkInstallPrompt } = await import("../site/install-offer");
    offer = createApkInstallPrompt({
      host,
      topBar: stage.app.querySelector("#hud-container"),
      storage,
      tabStorage,
      onResize: field.resize,
    });
  }

  addLinks().catch((error) => logger.warn("The site's links could not be loaded:", error));
  startUsageAnalytics({
    // While offline this resolves to false without a request.
    send: async (report) => isOnline() && cloudClient.recordGameAccess(report),
    window,
    storage,
    tabStorage,
    now: Date.now,
    logger,
  });

  // Without an offer, `then` gets undefined and the greeting merely waits for the prompts.
  return { greetings: { installOffer: () => prompts.whenFree().then(offer?.promptIfNeeded) } };
}
