import { type ChildProcess, spawn } from "node:child_process";
import { once } from "node:events";
import { expect, test } from "@playwright/test";

test.skip(({ isMobile }) => isMobile, "This test does not use a browser");

/** Starts a separate server on the data folder and returns it with its URL. */
async function start(folder: string): Promise<{ server: ChildProcess; url: string }> {
  const env = { ...process.env, ZELVO_PORT: "0", ZELVO_DATA: folder };
  const server = spawn(process.execPath, ["dist/server/main.js"], {
    env,
    stdio: ["ignore", "pipe", "inherit"],
  });
  const [line] = await once(server.stdout, "data");
  return { server, url: /ready: (\S+)/.exec(String(line))?.[1] ?? "" };
}

test("a server killed while saving keeps every save that it acknowledged", async () => {
  const folder = test.info().outputPath("data");
  const first = await start(folder);
  const players = await Promise.all(
    ["mira", "theo", "alma", "ines"].map((name) => registerPlayer(first.url, name)),
  );
  const saving = players.map(async (player) => {
    // Ends when a request fails.
    for (;;) await player.save();
  });
  setTimeout(() => first.server.kill("SIGKILL"), 500);
  await Promise.allSettled(saving);

  const { server, url } = await start(folder);
  for (const player of players) {
    const kept = await player.load(url);
    expect(player.acknowledged).toBeGreaterThan(0);
    // The last save may have been stored without its response arriving.
    expect([player.acknowledged, player.acknowledged + 1]).toContain(kept);
  }
  server.kill();
  await once(server, "exit");
});

/** Registers a player whose every save increments the pet's age. */
async function registerPlayer(url: string, username: string) {
  const headers: Record<string, string> = { "Content-Type": "application/json" };
  async function send(address: string, method: string, body?: object) {
    const response = await fetch(address, { method, headers, ...(body && { body: JSON.stringify(body) }) });
    expect(response.status).toBe(200);
    return response.json();
  }
  const email = `${username}@example.org`;
  const account = { username, email, emailConfirmation: email, password: "password" };
  const { token } = await send(`${url}/api/auth/register`, "POST", account);
  headers["Authorization"] = `Bearer ${token}`;
  let pet = await send(`${url}/api/pets`, "POST", { state: { rosterId: "bazok-v1", name: "Fimmo Egg" } });
  const player = {
    acknowledged: 0,
    async save() {
      const state = { ...pet.state, age: player.acknowledged + 1 };
      pet = await send(`${url}/api/pets/${pet.id}/state`, "PATCH", { state });
      player.acknowledged += 1;
    },
    load: async (address: string) => (await send(`${address}/api/pets/active`, "GET")).state.age,
  };
  return player;
}
