/** Measures the built server's saves per second with many concurrent players: node scripts/load.mjs */
import { spawn } from "node:child_process";
import { once } from "node:events";
import { mkdtempSync, rmSync } from "node:fs";
import { Agent, request } from "node:http";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { buildGame } from "./build.mjs";
import { root } from "./tools.mjs";

const PLAYERS = 50;
/**
 * Saves sent in this first second are made but not counted, so that start-up costs stay out of the
 * result.
 */
const WARM_UP_MS = 1000;
const MEASURED_MS = 5000;

await buildGame();
const folder = mkdtempSync(join(tmpdir(), "zelvo-load-"));
/**
 * Port 0 lets the system pick a free port, which is read back from the server's output below.
 */
const env = { ...process.env, ZELVO_PORT: "0", ZELVO_DATA: folder, ZELVO_LONGEST_WAIT: "0" };
const server = spawn(process.execPath, [join(root, "dist/server/main.js")], {
  env,
  stdio: ["ignore", "pipe", "inherit"],
});
const agent = new Agent({ keepAlive: true });
try {
  const [line] = await once(server.stdout, "data");
  const port = /:(\d+)/.exec(line)[1];
  const players = [];
  // In pairs: the server refuses more password hashes than its short queue holds.
  for (let place = 0; place < PLAYERS; place += 2) {
    players.push(...(await Promise.all([register(port, place), register(port, place + 1)])));
  }

  const start = performance.now() + WARM_UP_MS;
  const end = start + MEASURED_MS;
  const times = [];
  await Promise.all(
    players.map(async ({ send, pet }) => {
      let { state } = pet;
      // A player sends the next save only after the last answer, so at most 50 saves are in
      // flight. A save sent just before the end still counts, even if its answer comes later.
      for (let sentAt = performance.now(); sentAt < end; sentAt = performance.now()) {
        // Each answer's state is the body of the next save.
        ({ state } = await send("PATCH", `/api/pets/${pet.id}/state`, { state }));
        if (sentAt > start) times.push(performance.now() - sentAt);
      }
    }),
  );
  times.sort((one, other) => one - other);
  const perSecond = Math.round((times.length * 1000) / MEASURED_MS);
  // With 1000 sorted times this takes index 990, the tenth slowest.
  const p99 = Math.ceil(times[Math.floor(times.length * 0.99)]);
  const size = Math.round(JSON.stringify(players[0].pet.state).length / 1024);
  console.log(`${perSecond} saves/s of ${size} KiB from ${PLAYERS} concurrent players, p99 ${p99} ms`);
} finally {
  // The server must have exited before its data folder is deleted, as it may still be writing
  // there.
  agent.destroy();
  server.kill();
  await once(server, "exit");
  rmSync(folder, { recursive: true });
}

/** Registers a player and hatches their egg. */
async function register(port, place) {
  const headers = { "X-Zelvo-Device-Id": `device-${place}` };
  const send = (method, path, body) => call({ host: "127.0.0.1", port, method, path, headers }, body);
  const email = `player${place}@example.org`;
  const account = { username: `player${place}`, email, emailConfirmation: email, password: "password" };
  const { token } = await send("POST", "/api/auth/register", account);
  // The send function holds this same object, so every later call of the player carries the token.
  headers.Authorization = `Bearer ${token}`;
  const egg = await send("POST", "/api/pets", { state: { rosterId: "bazok-v1", name: "Fimmo Egg" } });
  const { pet } = await send("POST", `/api/pets/${egg.id}/evolution-attempts`, {
    sourceName: "Fimmo Egg",
    targetName: "Fimmo",
    identityChangedAt: egg.state._serverCompetitiveIdentity.changedAt,
    stateRevision: egg.stateRevision,
    trigger: "automatic",
  });
  return { send, pet };
}

async function call(options, body) {
  const text = JSON.stringify(body);
  const headers = {
    ...options.headers,
    "Content-Type": "application/json",
    "Content-Length": Buffer.byteLength(text),
  };
  // If the connection fails, once() rejects on the request's error event instead of waiting
  // forever.
  const [response] = await once(request({ ...options, agent, headers }).end(text), "response");
  const responseText = await new Response(response).text();
  // One failed call rejects the whole run, so the printed rate never includes refused saves.
  if (response.statusCode !== 200) throw new Error(`${options.path}: ${responseText}`);
  return JSON.parse(responseText);
}
