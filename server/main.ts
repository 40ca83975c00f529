import { join } from "node:path";
import { serve } from "@hono/node-server";
import { errorMessage } from "../src/shared/errors";
import { openGameServer } from "./game-server";
import { CARE_CHECK_INTERVAL_MS } from "./push/care-reminders";
import { readSettings } from "./settings";

/** Grace period for open requests on shutdown. */
const SHUTDOWN_TIMEOUT_MS = 500;

/** A wrong setting or a damaged database is reported in one sentence, without a stack trace. */
function open() {
  try {
    const settings = readSettings(process.env);
    return { settings, game: openGameServer(settings, join(import.meta.dirname, "../page")) };
  } catch (error) {
    console.error(errorMessage(error));
    process.exit(1);
  }
}

const { settings, game } = open();
const { notice } = game.releases.offer();
if (notice) console.log(notice);
const server = serve({ fetch: game.app.fetch, port: settings.port, hostname: settings.host }, ({ port }) => {
  game.setLocalPort(port);
  console.log(`Zelvo is ready: http://localhost:${port}`);
});

setInterval(() => {
  game.sendCareReminders().catch((error) => console.error("Care reminders failed:", error));
}, CARE_CHECK_INTERVAL_MS);

server.on("error", (error: NodeJS.ErrnoException) => {
  const busy = `Port ${settings.port} is in use. Choose another one: ZELVO_PORT=${settings.port + 1} npm start`;
  console.error(error.code === "EADDRINUSE" ? busy : error.message);
  process.exit(1);
});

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
