import { type ChildProcess, spawn } from "node:child_process";
import { once } from "node:events";
import { expect, test } from "@playwright/test";

test.skip(({ isMobile }) => isMobile, "No page takes part in it");

/** Starts a server of its own on the folder, and gives the address that it prints. */
async function start(folder: string): Promise<{ server: ChildProcess; url: string }> {
  const env = { ...process.env, ZELVO_PORT: "0", ZELVO_DATA: folder };
  const server = spawn(process.execPath, ["dist/server/main.js"], {
    env,
    stdio: ["ignore", "pipe", "inherit"],
  });
  const [line] = await once(server.stdout, "data");
  return { server, url: /ready: (\S+)/.exec(String(line))?.[1] ?? "" };
}

test("a server that is killed while it saves has kept everything that it answered", async () => {
  const folder = test.info().outputPath("data");
  const first = await start(folder);
  const players = await Promise.all(["mira", "theo", "alma", "ines"].map((name) => play(first.url, name)));
  const saving = players.map(async (player) => {
    // Ends when the server no longer answers.
    for (;;) await player.save();
  });
  setTimeout(() => first.server.kill("SIGKILL"), 500);
  await Promise.allSettled(saving);

  const { server, url } = await start(folder);
  for (const player of players) {
    const kept = await player.load(url);
    expect(player.answered).toBeGreaterThan(0);
    // A last save may have been stored and its answer lost.
    expect([player.answered, player.answered + 1]).toContain(kept);
  }
  server.kill();
  await once(server, "exit");
});

/** A player whose creature trains once with every save. */
async function play(url: string, username: string) {
  const headers: Record<string, string> = { "Content-Type": "application/json" };
  async function send(address: string, method: string, body?: object) {
    const answer = await fetch(address, { method, headers, ...(body && { body: JSON.stringify(body) }) });
    expect(answer.status).toBe(200);
    return answer.json();
  }
  const email = `${username}@example.org`;
  const account = { username, email, emailConfirmation: email, password: "password" };
  const { token } = await send(`${url}/api/auth/register`, "POST", account);
  headers["Authorization"] = `Bearer ${token}`;
  let pet = await send(`${url}/api/pets`, "POST", { state: { rosterId: "bazok-v1", name: "Fimmo Egg" } });
  const player = {
    answered: 0,
    async save() {
      const state = { ...pet.state, trainingCount: player.answered + 1 };
      pet = await send(`${url}/api/pets/${pet.id}/state`, "PATCH", { state });
      player.answered += 1;
    },
    load: async (address: string) => (await send(`${address}/api/pets/active`, "GET")).state.trainingCount,
  };
  return player;
}
