import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { join } from "node:path";
import { getRequestListener } from "@hono/node-server";
import { errorMessage } from "../src/shared/errors";
import { lockDataFolder } from "./data/database-file";
import { openGameServer } from "./game-server";
import { CARE_CHECK_INTERVAL_MS } from "./push/care-reminders";
import { readSettings } from "./settings";

/** Grace period for open requests on shutdown. */
const SHUTDOWN_TIMEOUT_MS = 500;
/** Proxies reuse a connection that was idle for up to 60 seconds. A request on one that closes meanwhile would fail. */
const KEEP_ALIVE_MS = 75_000;
/** Connections that may wait to be accepted. A client whose connection is dropped tries again only after a second. */
const MAX_WAITING_CONNECTIONS = 4096;

/** A wrong setting or a damaged database is reported in one sentence, without a stack trace. */
function orExit<Result>(work: () => Result): Result {
  try {
    return work();
  } catch (error) {
    console.error(errorMessage(error));
    process.exit(1);
  }
}

const settings = orExit(() => readSettings(process.env));
const server = createServer({ keepAliveTimeout: KEEP_ALIVE_MS });

server.on("error", (error: NodeJS.ErrnoException) => {
  const busy = `Port ${settings.port} is in use. Choose another one: ZELVO_PORT=${settings.port + 1} npm start`;
  console.error(error.code === "EADDRINUSE" ? busy : error.message);
  process.exit(1);
});

// The data is left alone until both the port and the folder are ours. Early connections wait, as nothing here awaits.
server.listen(settings.port, settings.host, MAX_WAITING_CONNECTIONS, () => {
  const game = orExit(() => {
    lockDataFolder(settings.dataFolder);
    return openGameServer(settings, join(import.meta.dirname, "../page"));
  });
  server.on("request", getRequestListener(game.app.fetch, { hostname: settings.host }));
  const { notice } = game.releases.offer();
  if (notice) console.log(notice);
  const { port } = server.address() as AddressInfo;
  game.setLocalPort(port);
  console.log(`Zelvo is ready: http://localhost:${port}`);

  setInterval(() => {
    game.sendCareReminders().catch((error) => console.error("Care reminders failed:", error));
  }, CARE_CHECK_INTERVAL_MS);

  function stop(): void {
    const end = () => {
      game.close();
      process.exit(0);
    };
    server.close(end);
    setTimeout(end, SHUTDOWN_TIMEOUT_MS);
  }
  process.once("SIGINT", stop);
  process.once("SIGTERM", stop);
});
