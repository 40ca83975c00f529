import { buildContent } from "./content.mjs";
import { installPackages } from "./install.mjs";
import { exitWithNpm, root } from "./tools.mjs";

exitWithNpm();
installPackages();
await buildContent();
const { createServer } = await import("vite");
const server = await createServer({ root });
await server.listen();
server.printUrls();
