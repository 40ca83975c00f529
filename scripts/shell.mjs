/** Publishes a release, starts the server and opens the game in a window that acts as the Android app. */
import { join } from "node:path";
import { release } from "./release.mjs";
import { exitWithError, exitWithNpm, importSource } from "./tools.mjs";

exitWithNpm();
try {
  await release();
  const { chromium } = await import("@playwright/test");
  const { readSettings } = await importSource("server/settings.ts");
  const { startServer } = await importSource("e2e/server-process.ts");
  const { installAndroidBridge, shellOptions, START_UP_PAGE } = await importSource("e2e/android-shell.ts");
  const server = await startServer({ ZELVO_PORT: String(readSettings(process.env).port) });
  try {
    const { launchOptions, ...phone } = shellOptions();
    // A lasting profile keeps the sign-in and the installed release between runs.
    const profile = join(readSettings(process.env).dataFolder, "android-shell");
    const context = await chromium.launchPersistentContext(profile, {
      ...launchOptions,
      ...phone,
      headless: false,
    });
    await installAndroidBridge(context);
    await context.pages()[0].goto(server.url + START_UP_PAGE);
    console.log("Close the window to stop.");
    await context.waitForEvent("close", { timeout: 0 });
  } finally {
    await server.stop();
  }
} catch (error) {
  exitWithError(error.message);
}
