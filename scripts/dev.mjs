import { buildContent } from "./content.mjs";
import { installPackages } from "./install.mjs";
import { endWithNpm, root } from "./tools.mjs";

endWithNpm();
installPackages();
await buildContent();
const { createServer } = await import("vite");
const server = await createServer({ root });
await server.listen();
server.printUrls();
