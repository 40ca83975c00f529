/*
 * Checks durability: four players save in endless loops while their server is killed, then a
 * second server opens the same folder and each player's stored age is compared with the count of
 * acknowledged saves. The age doubles as the number of the save, which makes the two comparable.
 */
import { expect, test } from "@playwright/test";
import { startServer } from "./server-process";

test.skip(({ isMobile }) => isMobile, "This test does not use a browser");

test("a server killed while saving keeps every save that it acknowledged", async () => {
  const folder = test.info().outputPath("data");
  const first = await startServer({ ZELVO_DATA: folder });
  const players = await Promise.all(
    ["mira", "theo", "alma", "ines"].map((name) => registerPlayer(first.url, name)),
  );
  const saving = players.map(async (player) => {
    // Ends when a request fails.
    for (;;) await player.save();
  });
  // Not awaited, as the loops above end only when the kill makes their requests fail; allSettled
  // then absorbs those rejections.
  setTimeout(() => first.stop("SIGKILL"), 500);
  await Promise.allSettled(saving);

  const { stop, url } = await startServer({ ZELVO_DATA: folder });
  for (const player of players) {
    const kept = await player.load(url);
    expect(player.acknowledged).toBeGreaterThan(0);
    // The last save may have been stored without its response arriving.
    expect([player.acknowledged, player.acknowledged + 1]).toContain(kept);
  }
  await stop();
});

/** Registers a player whose every save increments the pet's age. */
async function registerPlayer(url: string, username: string) {
  // Shared by every request of this player. The token joins it after registration, and the second
  // server has to accept it too.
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
    // Counts only after a 200 response. With 7 acknowledged, the next request carries age 8, so a
    // kill leaves 7 or 8 stored.
    async save() {
      const state = { ...pet.state, age: player.acknowledged + 1 };
      pet = await send(`${url}/api/pets/${pet.id}/state`, "PATCH", { state });
      player.acknowledged += 1;
    },
    load: async (address: string) => (await send(`${address}/api/pets/active`, "GET")).state.age,
  };
  return player;
}
