/*
 * Bundles three scripts separately during the client build and emits the results beside the game's
 * own output. The worker and the watchdog become files of their own, while the page's script is
 * inlined into its HTML along with a hash of its text. Each bundling is a nested Vite build that
 * returns its code in memory.
 */
import { createHash } from "node:crypto";
import { readFile } from "node:fs/promises";
import { join } from "node:path";
import { build, type Plugin } from "vite";
import {
  BOOTSTRAP_PAGE_PATH,
  WATCHDOG_PATH,
  WORKER_NAME,
} from "../../src/android-release-bootstrap/format/constants.ts";

/** Build step: adds the worker, the boot watchdog and the Android start-up page, each a self-contained file. */
export const releaseLoader: Plugin = {
  name: "release-loader",
  apply: "build",
  applyToEnvironment: ({ name }) => name === "client",
  async generateBundle() {
    const sources = join(this.environment.config.root, "src/android-release-bootstrap");
    const [worker, watchdog, script, markup] = await Promise.all([
      bundleScript(join(sources, "worker/push-sw.worker.ts")),
      bundleScript(join(sources, "watchdog/release-boot.ts")),
      bundleScript(join(sources, "page/bootstrap.ts")),
      readFile(join(sources, "page/bootstrap.html"), "utf8"),
    ]);
    // The hash covers exactly the text between the script tags, so even a line break added there
    // would break the match. A function as replacement keeps `$&` and the like in the script
    // literal.
    const page = markup
      .replace("%SCRIPT_HASH%", createHash("sha256").update(script).digest("base64"))
      .replace("<!-- SCRIPT -->", () => `<script>${script}</script>`);
    const files = { [`/${WORKER_NAME}`]: worker, [WATCHDOG_PATH]: watchdog, [BOOTSTRAP_PAGE_PATH]: page };
    for (const [path, source] of Object.entries(files)) {
      // Asset names are relative, so "/a.js" is emitted as "a.js".
      this.emitFile({ type: "asset", fileName: path.slice(1), source });
    }
  },
};

/** Builds a classic script. `target` is the oldest JavaScript that has to understand it. */
export async function bundleScript(input: string, target?: string): Promise<string> {
  // Without `configFile: false`, Vite would load the project's own config for this nested build.
  const result = await build({
    configFile: false,
    publicDir: false,
    logLevel: "warn",
    build: {
      write: false,
      modulePreload: false,
      ...(target && { target }),
      rolldownOptions: { input, output: { format: "iife" } },
    },
  });
  if (!("output" in result)) throw new Error(`${input} did not build to a single script`);
  return result.output[0].code;
}
