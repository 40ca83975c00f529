import { buildGame } from "./build.mjs";
import { stopWith } from "./tools.mjs";

await buildGame();
await import("../dist/server/main.js").catch((error) => stopWith(error.message));
