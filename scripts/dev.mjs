/*
 * Starts the development page server once packages and content are ready.
 */
import { buildContent } from "./content.mjs";
import { installPackages } from "./install.mjs";
import { exitWithError, exitWithNpm, importSource, root } from "./tools.mjs";

exitWithNpm();
installPackages();
await buildContent();
try {
  const { readSettings } = await importSource("server/settings.ts");
  const { lockDataFolder } = await importSource("server/data/database-file.ts");
  // Taken before the page server starts, so a failure here, or in the settings, ends the script
  // with a plain message.
  lockDataFolder(readSettings(process.env).dataFolder);
} catch (error) {
  exitWithError(error.message);
}
const { createServer } = await import("vite");
/**
 * Without ZELVO_PORT the page is served on 4180.
 */
const { ZELVO_PORT = 4180, ZELVO_HOST: host } = process.env;
const server = await createServer({ root, server: { port: Number(ZELVO_PORT), host } });
await server.listen();
server.printUrls();
