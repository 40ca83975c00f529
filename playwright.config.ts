import { availableParallelism } from "node:os";
import { defineConfig, devices } from "@playwright/test";
import { findChromium } from "./e2e/chromium";

// Read by the browser and the server: pets sleep by the clock on the wall, so a machine's zone could fail a test.
process.env["TZ"] = "UTC";

const launchOptions = { executablePath: findChromium() };

export default defineConfig({
  testDir: "e2e",
  forbidOnly: Boolean(process.env["CI"]),
  workers: Math.ceil(availableParallelism() / 2),
  // A busy machine can cause an occasional timeout.
  retries: 1,
  timeout: 60_000,
  expect: { timeout: 15_000 },
  webServer: {
    command: "node dist/server/main.js",
    env: { ZELVO_PORT: "0", ZELVO_DATA: "test-results/data", ZELVO_LONGEST_WAIT: "20" },
    // The address that the server prints becomes the environment variable GAME_URL.
    wait: { stdout: /ready: (?<game_url>\S+)/ },
    gracefulShutdown: { signal: "SIGTERM", timeout: 5000 },
  },
  // Only the release tests allow the worker: elsewhere it would hide requests from page.route.
  use: { baseURL: process.env["GAME_URL"], serviceWorkers: "block", trace: "retain-on-failure" },
  projects: [
    { name: "desktop", use: { ...devices["Desktop Chrome"], launchOptions } },
    { name: "phone", use: { ...devices["Pixel 7"], launchOptions } },
  ],
});
