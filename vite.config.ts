/*
 * Configures one Vite project with two environments: the browser pages and the game server. In
 * development, a middleware hands API requests to a game server loaded from source, and replaces
 * that server when its module changes. In a build, the client environment gets a browser check
 * script placed in its pages, and its output directory is passed to `precompress` once written.
 */
import { createHash } from "node:crypto";
import { join } from "node:path";
import { getRequestListener } from "@hono/node-server";
import { defineConfig, isRunnableDevEnvironment, type Plugin } from "vite";
import type { GameServer } from "./server/game-server";
import { precompress } from "./server/precompress.ts";
import { bundleScript, releaseLoader } from "./server/releases/loader-build.ts";

/** The API, and the pages of the test checkout and the test adverts. */
const SERVER_PATHS = /^\/(?:api\/|custom-roster-test-checkout\.html|adsterra-slot\.html)/;

/** Serves /api/ from the server's source in development; edits take effect on the next request. */
function gameServer(): Plugin {
  type Source = typeof import("./server/game-server");
  let source: Source | undefined;
  let game: Promise<GameServer> | undefined;
  return {
    name: "game-server",
    apply: "serve",
    configureServer({ environments, httpServer, middlewares }) {
      const environment = environments["server"];
      // Without a runnable server environment there is no module runner to load the source, so no
      // middleware is added.
      if (!environment || !isRunnableDevEnvironment(environment)) return;
      const { runner } = environment;

      // The default for `previous` is read at the moment of the call, before the caller assigns
      // the new promise to `game`, so it refers to the server being replaced.
      async function reopen({ openGameServer }: Source, previous = game): Promise<GameServer> {
        const { readSettings } =
          await runner.import<typeof import("./server/settings")>("/server/settings.ts");
        // The old server finishes closing before the new one opens. The catch lets a server that
        // failed to open or close be replaced all the same.
        await previous?.then(({ close }) => close()).catch(() => {});
        const opened = openGameServer(readSettings(process.env), "public");
        const address = httpServer?.address();
        // The address is null before listening and a string for a pipe, so only a real port is
        // passed on.
        if (address && typeof address === "object") opened.setLocalPort(address.port);
        return opened;
      }

      const listener = getRequestListener(async (request) => {
        const current = await runner.import<Source>("/server/game-server.ts");
        // Requests that arrive together share one server.
        if (current !== source) {
          // No await separates the comparison from these two assignments, so a second request
          // cannot slip in between and open another server.
          source = current;
          game = reopen(current);
        }
        return (await game!).app.fetch(request);
      });
      middlewares.use((request, response, next) => {
        // Any path under /field-guide/ gets the same page; the rewritten URL is not a server path,
        // so it falls through to Vite.
        if (request.url?.startsWith("/field-guide/")) request.url = "/field-guide.html";
        if (SERVER_PATHS.test(request.url ?? "")) void listener(request, response);
        else next();
      });
    },
  };
}

/** Puts the browser check in front of every page's own script. */
function browserCheck(): Plugin {
  // Set in `buildStart`, which runs before the pages are transformed and read it.
  let src: string;
  return {
    name: "browser-check",
    apply: "build",
    applyToEnvironment: ({ name }) => name === "client",
    async buildStart() {
      const input = join(this.environment.config.root, "src/app/startup/browser-check.ts");
      const source = await bundleScript(input, "es2015");
      // Eight characters after a hyphen also fit the hashed-name pattern in `src/shared/urls.ts`,
      // so `isVersionedUrl` accepts this file.
      const hash = createHash("sha256").update(source).digest("hex").slice(0, 8);
      const fileName = `assets/browser-check-${hash}.js`;
      src = `/${fileName}`;
      this.emitFile({ type: "asset", fileName, source });
    },
    transformIndexHtml: () => [{ tag: "script", attrs: { src }, injectTo: "body-prepend" }],
  };
}

const precompressPage: Plugin = {
  name: "precompress-page",
  applyToEnvironment: ({ name }) => name === "client",
  // `writeBundle` runs after the files are on disk, which `precompress` needs as it receives only
  // the directory.
  writeBundle: ({ dir }) => (dir ? precompress(dir) : undefined),
};

/**
 * The empty `builder` makes a plain `vite build` build both environments, each into its own
 * directory under dist.
 */
export default defineConfig({
  plugins: [gameServer(), browserCheck(), releaseLoader, precompressPage],
  builder: {},
  environments: {
    client: {
      build: {
        outDir: "dist/page",
        rolldownOptions: {
          input: { main: "index.html", "field-guide": "field-guide.html" },
          checks: { pluginTimings: false },
        },
        // The rosters alone are larger than the default limit.
        chunkSizeWarningLimit: 4000,
      },
    },
    server: {
      consumer: "server",
      build: { outDir: "dist/server", copyPublicDir: false, rolldownOptions: { input: "server/main.ts" } },
    },
  },
});
