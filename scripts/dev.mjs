import { buildContent } from "./content.mjs";
import { installPackages } from "./install.mjs";
import { exitWithNpm, root } from "./tools.mjs";

exitWithNpm();
installPackages();
await buildContent();
const { createServer } = await import("vite");
const { ZELVO_PORT = 4180, ZELVO_HOST: host } = process.env;
const server = await createServer({ root, server: { port: Number(ZELVO_PORT), host } });
await server.listen();
server.printUrls();
