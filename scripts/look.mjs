/**
 * Takes a screenshot of device screens: npm run look -- screen=FOOD_SELECT,SLEEP_MENU hour=21 scale=6
 * e2e/gallery.ts lists the options. out=PATH sets the output file; "bench" measures frame times instead.
 */
import { chromium } from "@playwright/test";
import { createServer } from "vite";
import { root } from "./tools.mjs";

/**
 * Joining the arguments with "&" makes them a query string: "screen=FOOD_SELECT hour=21" becomes
 * "screen=FOOD_SELECT&hour=21". The gallery page receives the same settings in its URL.
 */
const settings = new URLSearchParams(process.argv.slice(2).join("&"));
const out = settings.get("out") ?? "/tmp/look.png";
/**
 * Gives a port from 20000 to 39999 that differs between most parallel runs: process 45123 gets
 * 25123.
 */
const port = 20_000 + (process.pid % 20_000);
const server = await createServer({
  root,
  logLevel: "error",
  server: { port, hmr: false, watch: null },
  optimizeDeps: { noDiscovery: true },
});
await server.listen();
/**
 * Loaded through Vite because the module is TypeScript.
 */
const { findChromium } = await server.ssrLoadModule("/e2e/chromium.ts");
const browser = await chromium.launch({ executablePath: findChromium() });
try {
  const page = await browser.newPage({ viewport: { width: 1280, height: 400 } });
  page.on("console", (message) => message.type() !== "debug" && console.log(message.text()));
  page.on("pageerror", (error) => console.log(error.stack));
  await page.goto(`${server.resolvedUrls.local[0]}e2e/gallery.html?${settings}`, {
    waitUntil: "networkidle",
    timeout: 120_000,
  });
  await page.waitForSelector("body[data-ready]", { state: "attached", timeout: 120_000 });
  if (settings.has("bench")) {
    // The string is evaluated inside the page, so measureFrames must be a global there.
    console.log(await page.evaluate("measureFrames()"));
  } else {
    await page.screenshot({ path: out, fullPage: true });
    console.log(out);
  }
} finally {
  await browser.close();
  await server.close();
}
