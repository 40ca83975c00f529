/** What the benchmarks of the page share. */
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { chromium } from "@playwright/test";
import { runnerImport } from "vite";
import { buildGame } from "./build.mjs";
import { root } from "./tools.mjs";

export const importE2e = async (name) => (await runnerImport(join(root, "e2e", name), { root })).module;

/** Builds the game and runs `work` with Chromium and a server on an empty data folder. */
export async function withBuiltGame(work) {
  const { findChromium } = await importE2e("chromium.ts");
  const { startServer } = await importE2e("server-process.ts");
  await buildGame();
  const browser = await chromium.launch({ executablePath: findChromium() });
  const folder = mkdtempSync(join(tmpdir(), "zelvo-bench-"));
  const server = await startServer({ ZELVO_DATA: folder }, join(root, "dist/server/main.js"));
  try {
    await work({ browser, baseURL: server.url, folder });
  } finally {
    await browser.close();
    await server.stop();
    rmSync(folder, { recursive: true });
  }
}
