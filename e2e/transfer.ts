import type { Page } from "@playwright/test";

/** Selectors that match from the moment a stage of the visit is reached. */
export const SIGN_IN_READY = 'html[data-zelvo-runtime-ready-phase="auth"]';
export const FIRST_FRAME = '#app:not([hidden]) #gameCanvas[data-screen="GAME"]';

export interface Transfer {
  bytes: number;
  files: { url: string; bytes: number }[];
}

/** Opens the game and returns what was transferred, headers included, until `selector` first matched. */
export async function measureTransfer(page: Page, selector: string): Promise<Transfer> {
  // Timed inside the page, because downloads continue while Playwright polls.
  await page.addInitScript((selector) => {
    performance.setResourceTimingBufferSize(10_000);
    new MutationObserver((_, observer) => {
      if (!document.querySelector(selector)) return;
      performance.mark("measured");
      observer.disconnect();
    }).observe(document, { attributes: true, childList: true, subtree: true });
  }, selector);
  await page.goto("/");
  await page.locator(selector).waitFor({ state: "attached" });
  const files = await page.evaluate(() => {
    const end = performance.getEntriesByName("measured")[0]!.startTime;
    return performance
      .getEntries()
      .filter((entry) => entry instanceof PerformanceResourceTiming)
      .filter(({ responseEnd }) => responseEnd <= end)
      .map(({ name, transferSize }) => ({ url: name, bytes: transferSize }));
  });
  return { bytes: files.reduce((sum, { bytes }) => sum + bytes, 0), files };
}
