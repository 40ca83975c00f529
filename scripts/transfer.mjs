/**
 * Measures what a browser with an empty cache downloads from the built server until the sign-in can be used, and until
 * a returning player's first frame: node scripts/transfer.mjs [--files]
 */
import { spawn } from "node:child_process";
import { once } from "node:events";
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { chromium } from "@playwright/test";
import { runnerImport } from "vite";
import { buildGame } from "./build.mjs";
import { root } from "./tools.mjs";

const importE2e = async (name) => (await runnerImport(join(root, "e2e", name), { root })).module;
const { findChromium } = await importE2e("chromium.ts");
const { Player } = await importE2e("player.ts");
const { FIRST_FRAME, measureTransfer, SIGN_IN_READY } = await importE2e("transfer.ts");

await buildGame();
const browser = await chromium.launch({ executablePath: findChromium() });
const folder = mkdtempSync(join(tmpdir(), "zelvo-transfer-"));
const server = spawn(process.execPath, [join(root, "dist/server/main.js")], {
  env: { ...process.env, ZELVO_PORT: "0", ZELVO_DATA: folder },
  stdio: ["ignore", "pipe", "inherit"],
});
try {
  const [line] = await once(server.stdout, "data");
  const [baseURL] = /http\S+/.exec(line);
  const page = await browser.newPage({ baseURL });
  print("until the sign-in can be used", await measureTransfer(page, SIGN_IN_READY));

  const player = new Player(page, false);
  await player.signUp("returning");
  await player.chooseEgg();
  const storageState = await page.context().storageState();
  await page.close();
  const returning = await browser.newPage({ baseURL, storageState });
  print("until a returning player's first frame", await measureTransfer(returning, FIRST_FRAME));
} finally {
  await browser.close();
  server.kill();
  await once(server, "exit");
  rmSync(folder, { recursive: true });
}

function print(stage, { bytes, files }) {
  console.log(`${Math.round(bytes / 1000)} KB in ${files.length} requests ${stage}`);
  if (!process.argv.includes("--files")) return;
  for (const file of files.toSorted((a, b) => b.bytes - a.bytes)) console.log(`  ${file.bytes}\t${file.url}`);
}
