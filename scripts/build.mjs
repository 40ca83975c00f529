/*
 * Builds the whole game, on its own or for another script, and skips the page and server when
 * their inputs are unchanged.
 */
import { buildContent } from "./content.mjs";
import { installPackages } from "./install.mjs";
import { isMain, root, whenChanged } from "./tools.mjs";

/** Brings packages, content, page and server up to date. */
export async function buildGame() {
  installPackages();
  await buildContent();
  const inputs = [
    "src",
    "server",
    "public",
    "index.html",
    "field-guide.html",
    "vite.config.ts",
    "package-lock.json",
  ];
  await whenChanged("game", { inputs, output: "dist/server/main.js" }, async () => {
    // Imported only here, because Vite may not exist until installPackages has run.
    const { createBuilder } = await import("vite");
    const builder = await createBuilder({ root, logLevel: "warn" });
    await builder.buildApp();
  });
}

if (isMain(import.meta.url)) await buildGame();
