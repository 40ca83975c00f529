import { createHash } from "node:crypto";
import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { getRequestListener } from "@hono/node-server";
import { defineConfig, isRunnableDevEnvironment, type Plugin } from "vite";
import type { GameServer } from "./server/game-server";

/** Answers /api/ from the server's source while developing; an edit there counts from the next request on. */
function gameServer(): Plugin {
  type Source = typeof import("./server/game-server");
  let source: Source | undefined;
  let game: GameServer | undefined;
  return {
    name: "game-server",
    apply: "serve",
    configureServer({ environments, middlewares }) {
      const environment = environments["server"];
      if (!environment || !isRunnableDevEnvironment(environment)) return;
      const { runner } = environment;
      const answer = getRequestListener(async (request) => {
        const current = await runner.import<Source>("/server/game-server.ts");
        if (!game || current !== source) {
          const { readSettings } =
            await runner.import<typeof import("./server/settings")>("/server/settings.ts");
          game?.close();
          game = current.openGameServer(readSettings(process.env), "public");
          source = current;
        }
        return game.app.fetch(request);
      });
      middlewares.use((request, response, next) => {
        if (request.url?.startsWith("/api/")) void answer(request, response);
        else next();
      });
    },
  };
}

/** A short name for all that the content build has drawn. */
function contentVersion(): string {
  const hash = createHash("sha256");
  for (const entry of readdirSync("public", { recursive: true, withFileTypes: true })) {
    if (entry.isFile()) hash.update(entry.name).update(readFileSync(join(entry.parentPath, entry.name)));
  }
  return hash.digest("hex").slice(0, 8);
}

/** Has the browser fetch the game while the loading overlay is still opening. */
const preloadGame: Plugin = {
  name: "preload-game",
  transformIndexHtml: (_, { bundle = {} }) =>
    Object.values(bundle)
      .filter((file) => file.type === "chunk" && file.facadeModuleId?.endsWith("/src/app/main.ts"))
      .map(({ fileName }) => ({
        tag: "link",
        attrs: { rel: "modulepreload", href: `/${fileName}` },
        injectTo: "head",
      })),
};

export default defineConfig(({ command }) => ({
  plugins: [gameServer(), preloadGame],
  define:
    command === "build" ? { "import.meta.env.VITE_CONTENT_VERSION": JSON.stringify(contentVersion()) } : {},
  builder: {},
  environments: {
    client: {
      build: {
        outDir: "dist/page",
        rolldownOptions: { input: { main: "index.html" } },
        // The rosters alone are larger than the usual limit.
        chunkSizeWarningLimit: 4000,
      },
    },
    server: {
      consumer: "server",
      build: { outDir: "dist/server", copyPublicDir: false, rolldownOptions: { input: "server/main.ts" } },
    },
  },
}));
