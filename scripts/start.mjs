import { buildGame } from "./build.mjs";
import { endWithNpm, stopWith } from "./tools.mjs";

endWithNpm();
await buildGame();
await import("../dist/server/main.js").catch((error) => stopWith(error.message));
