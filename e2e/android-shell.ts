import { type BrowserContext, devices, type Page } from "@playwright/test";
import { findChromium } from "./chromium";

// Stands in for the Android app: its user agent, and the objects that it places in the page.

export { BOOTSTRAP_PAGE_PATH as START_UP_PAGE } from "../src/android-release-bootstrap/format/constants";

const SHELL_TOKENS = "ZelvoAndroid/20 ZelvoWidget/1 ZelvoCaps/widget-state-v1";
export const SHELL_DEVICE_ID = "android-stand-in";

/** Options for `test.use`, at the top level of a test file. */
export function shellOptions() {
  const { defaultBrowserType: _browser, ...phone } = devices["Pixel 7"];
  const userAgent = `${phone.userAgent} ${SHELL_TOKENS}`;
  return {
    ...phone,
    userAgent,
    serviceWorkers: "allow" as const,
    // The context's user agent does not reach the service worker.
    launchOptions: { executablePath: findChromium(), args: [`--user-agent=${userAgent}`] },
  };
}

export async function installAndroidBridge(
  context: BrowserContext,
  deviceId = SHELL_DEVICE_ID,
): Promise<void> {
  await context.addInitScript((deviceId) => {
    const calls: unknown[][] = [];
    const recorded =
      (name: string) =>
      (...values: unknown[]) =>
        void calls.push([name, ...values]);
    Object.assign(window, {
      __androidCalls: calls,
      AndroidWidget: {
        getDeviceId: () => deviceId,
        getRuntimeContract: () => JSON.stringify({ cohortSeed: deviceId }),
        hasWidget: () => calls.some(([name]) => name === "requestAddWidget"),
        publishState: recorded("publishState"),
        requestAddWidget: recorded("requestAddWidget"),
        requestSoftKeyboard: recorded("requestSoftKeyboard"),
        reportIncompatibleRelease: recorded("reportIncompatibleRelease"),
      },
      AndroidPictureInPicture: { postMessage: recorded("postMessage") },
    });
  }, deviceId);
}

/** What the page has asked of the shell since it loaded, each as [name, ...arguments]. */
export function androidCalls(page: Page): Promise<unknown[][]> {
  return page.evaluate("__androidCalls");
}
