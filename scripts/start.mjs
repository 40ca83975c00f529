/*
 * Builds the game, then runs the built server in this process.
 */
import { buildGame } from "./build.mjs";
import { exitWithError, exitWithNpm } from "./tools.mjs";

exitWithNpm();
await buildGame();
await import("../dist/server/main.js").catch((error) => exitWithError(error.message));
