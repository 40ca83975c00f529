import type { Page } from "@playwright/test";
import { type Database, openDatabase } from "../server/data/database";
import { MIGRATIONS } from "../server/data/migrations";
import { createSeeder, type PetSeed, type Seeder } from "../server/seeding";
import { TOKEN_KEY } from "../src/cloud/client/client-core";
import type { EconomyRecord } from "../src/data/economy";
import { newName, PASSWORD, skipDailyReward } from "./player";

/** The test server's data folder; see playwright.config.ts. */
export const DATA_FOLDER = "test-results/data";

export interface AccountSeed extends Partial<EconomyRecord> {
  /** The start of the username. */
  name?: string;
  /** The first one is the active pet. None evolves during a test, unless its `evolvedTime` says that it is due. */
  pets?: PetSeed[];
  /** By default the daily reward does not open by itself in this tab. */
  seesDailyReward?: boolean;
  /** Without one, the game opens the avatar editor first. */
  hasAvatar?: boolean;
}

/** Runs `work` on the test server's database. */
export function withSeeder<Result>(
  work: (seeder: Seeder, database: Database) => Result,
  folder = DATA_FOLDER,
): Result {
  const database = openDatabase(folder, MIGRATIONS);
  try {
    return database.transaction(() => work(createSeeder(database, Date.now), database));
  } finally {
    database.close();
  }
}

/**
 * Creates an account and signs the page's browser in to it; `page.goto("/")` then opens the game. For example:
 * `seedAccount(page, { pets: [{ name: "Tuffip", hunger: 0 }], bits: 500, inventory: { [SKU.BATTERY]: 2 } })`.
 */
export async function seedAccount(
  page: Page,
  { name = "seed", pets = [], seesDailyReward, hasAvatar = true, ...economy }: AccountSeed = {},
  folder = DATA_FOLDER,
) {
  const username = newName(name);
  const email = `${username}@example.com`;
  const response = await page.request.post("/api/auth/register", {
    data: { username, email, emailConfirmation: email, password: PASSWORD },
  });
  if (!response.ok()) throw new Error(`Registration failed: ${await response.text()}`);
  const { token }: { token: string } = await response.json();
  const headers = { Authorization: `Bearer ${token}` };
  /** Returns the JSON of a GET request to /api/<path>, made as this account. */
  const read = async (path: string) => (await page.request.get(`/api/${path}`, { headers })).json();
  const accountId: number = (await read("auth/me")).user.id;

  const petIds = withSeeder((seeder) => {
    if (hasAvatar) seeder.avatar(accountId);
    seeder.economy(accountId, economy);
    return pets
      .toReversed()
      .map((pet) => seeder.pet(accountId, pet).id)
      .reverse();
  }, folder);

  // Any document of the game's origin gives access to its storage. Without an icon, the browser would log a 404.
  const blank = { contentType: "text/html", body: '<link rel="icon" href="data:,">' };
  await page.route("/blank", (route) => route.fulfill(blank), { times: 1 });
  await page.goto("/blank");
  await page.evaluate((entry) => localStorage.setItem(entry.key, entry.token), { key: TOKEN_KEY, token });
  if (!seesDailyReward) await page.evaluate(skipDailyReward);
  return { username, accountId, petIds, token, headers, read };
}
