/*
 * Plays the game at random from several seeded accounts and checks that the page and the server
 * still agree afterwards. Each entry of the start table can become one test, which seeds the
 * account, hands a player to the monkey, runs it in rounds that end at home, and finally compares
 * the shown state with the stored one. The monkey's log and a last screenshot are kept even when
 * the play fails.
 */
import { writeFileSync } from "node:fs";
import { expect, test } from "@playwright/test";
import { TOKEN_KEY } from "../src/cloud/client/client-core";
import { SKU } from "../src/data/economy";
import { createMonkey } from "./monkey";
import { Player } from "./player";
import { type AccountSeed, seedAccount } from "./seed";

/** "600" plays 600 steps from every start, and "600:7" does so with seed 7. */
const [longSteps, seed = 1] = process.env["ZELVO_MONKEY"]?.split(":").map(Number) ?? [];
const SHORT_STEPS = 120;
const SHORT_START = "a grown pet";
/** The monkey leaves the game every so often, to prove that it can. */
const STEPS_PER_ROUND = 150;

const AWAKE = { sleepMode: "manual" } as const;
const RICH = { bits: 200_000, inventory: { [SKU.BATTERY]: 3, [SKU.REVIVE_BACKUP]: 1 } };
const PARTNER = { rosterId: "bazok-v2", name: "Heliorax", ...AWAKE };

const STARTS: Record<string, AccountSeed & { hasRival?: boolean }> = {
  "a new account": { hasAvatar: false },
  [SHORT_START]: {
    ...RICH,
    pets: [{ name: "Torvanax", careMistakes: 2, ...AWAKE }, PARTNER, { name: "Pyrrel" }],
  },
  "a fusion device": { ...RICH, pets: [{ rosterId: "wendal", name: "Crestel Regal", ...AWAKE }] },
  "a crossover egg": {
    pets: [{ rosterId: "alien-crossover", evolvedTime: 5, ...AWAKE }, { name: "Pyrrel" }],
  },
  "a dead pet": { ...RICH, pets: [{ name: "Torvanax", isDead: true }, PARTNER] },
  "two accounts": { ...RICH, pets: [{ name: "Pyrrel", evolvedTime: 1e6, ...AWAKE }], hasRival: true },
};

test.describe.configure({ mode: "parallel" });
// A relayed request can still be waiting when the test ends, and its handler would then fail on a
// closed page.
test.afterEach(({ page }) => page.unrouteAll({ behavior: "ignoreErrors" }));

// hasRival steers only this test, so it is split off from what goes to seedAccount.
for (const [start, { hasRival, ...account }] of Object.entries(STARTS)) {
  if (!longSteps && start !== SHORT_START) continue;

  test(`random play from ${start} breaks nothing`, async ({ page, hasTouch }) => {
    test.skip(!longSteps && !hasTouch, "the phone covers it");
    const steps = longSteps ?? SHORT_STEPS;
    // 120 steps give 300,000 ms, or five minutes; 600 steps give thirteen.
    test.setTimeout(180_000 + 1000 * steps);
    const rival = hasRival && (await seedAccount(page, { name: "rival", pets: [PARTNER] }));
    const { accountId, username } = await seedAccount(page, { ...account, seesDailyReward: true });
    const player = new Player(page, hasTouch, {
      seesDailyReward: true,
      seesFrameNotices: true,
      seesTutorial: true,
    });

    /** Uses the page's token, since a logout revokes the seeded one. */
    async function read(path: string) {
      const token = await page.evaluate((key) => localStorage.getItem(key), TOKEN_KEY);
      const headers = { Authorization: `Bearer ${token}` };
      return (await page.request.get(`/api/${path}`, { headers, failOnStatusCode: true })).json();
    }

    /** The rival takes the next step of whatever is open between the two, or else invites the player. */
    async function playRival(): Promise<string> {
      if (!rival) return "";
      // Each move makes its own key, so that its request is not taken for a repeat of the one
      // before.
      const options = {
        headers: { ...rival.headers, "X-Battle-Protocol": "2", "Idempotency-Key": crypto.randomUUID() },
      };
      const post = (path: string, data = {}) =>
        page.request.post(`/api/battle/invitations${path}`, { ...options, data });
      const [latest] = (await (await page.request.get("/api/battle/invitations", options)).json())
        .invitations;
      // A pending invitation which the rival sent itself matches neither case, so the rival simply
      // sends another. A refusal shows up only as a status in the log.
      const isInvited = latest?.status === "pending" && latest.recipientUserId === rival.accountId;
      const response = await (isInvited
        ? post(`/${latest.id}/respond`, { action: "accept" })
        : latest?.status === "accepted" && !latest.challenge
          ? post(`/${latest.id}/ready`)
          : post("", { recipientUserId: accountId }));
      await page.evaluate(() => dispatchEvent(new Event("zelvo:battle-invitation-push")));
      return `rival ${new URL(response.url()).pathname} ${response.status()}`;
    }

    /** What the page shows of the pet and the account, beside what the server holds. */
    async function compare() {
      const [{ pets }, { economy }] = await Promise.all([read("pets"), read("economy")]);
      // An account without an active pet has no state to fetch; then only the bits are compared.
      const isActive = pets.some((pet: { isActive: boolean }) => pet.isActive);
      const { state } = isActive ? await read("pets/active?observe=1") : { state: null };
      const shown = await player.canvas.evaluate((canvas) => ({ ...canvas.dataset }));
      // Drops separators, so that 200,000 is read as 200000.
      const bits = Number((await page.locator("#topbar-bits").textContent())?.replace(/\D/g, ""));
      expect(bits).toBe(economy.bits);
      if (!state) return;
      const { name: petName, stage, battles, wins, isDead } = state;
      const stored = Object.entries({ petName, stage, battles, wins, isDead, energy: economy.energy });
      // Dataset values are strings, so a stored false has to become "false" before the two can
      // match.
      expect(shown).toMatchObject(Object.fromEntries(stored.map(([name, value]) => [name, String(value)])));
    }

    // The seed becomes text such as "7,a dead pet,true", which gives each start and kind of device
    // its own dice.
    const monkey = await createMonkey(player, {
      seed: [seed, start, hasTouch].join(),
      username,
      extraMoves: rival ? [playRival] : [],
    });
    page.on("console", (message) => message.type() === "warning" && monkey.log.push(`! ${message.text()}`));
    try {
      await monkey.reload();
      for (let done = 0; done < steps; done += STEPS_PER_ROUND) {
        // 600 steps make four rounds of 150, while 120 make a single shorter one.
        await monkey.run(Math.min(STEPS_PER_ROUND, steps - done));
        await monkey.goHome();
      }
      // A story or an evolution may begin at home, and the server is ahead of the page until it is over.
      await expect(() => monkey.goHome().then(compare)).toPass({ timeout: 90_000 });
    } finally {
      writeFileSync(test.info().outputPath("moves.txt"), monkey.log.join("\n"));
      await page.screenshot({ path: test.info().outputPath("end.png") });
      // A soft check records its failure without throwing, so it cannot hide an error from the
      // play above.
      expect.soft(monkey.faults()).toEqual([]);
    }
  });
}
