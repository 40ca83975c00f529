/*
 * Times the read requests behind online battles against one server filled with thousands of
 * accounts. Ada and Bob are made through the ordinary client, the rest are copied from Bob in SQL,
 * and a series of real battles then gives Ada a feed to read. The setup runs once at the top
 * level, in an order the later steps depend on, and the benchmarks share its result.
 */
import { bench } from "vitest";
import { testServer } from "../testing";

const ACCOUNTS = 10_000;
const ONLINE = 150;
const BATTLES = 25;

const server = testServer();

async function fighter(name: string) {
  const client = await server.player(name);
  await server.give(client, { name: "Torvane" });
  return client;
}

const [ada, bob] = [await fighter("ada"), await fighter("bob")];
await bob.publishDefender({});
await bob.updateRankedBattleParticipation(true);

// Everyone else is a copy of Bob, with a pet, a score, a defender and a place on the ladder.
const database = server.database();
database.transaction(() => {
  for (let id = 3; id <= ACCOUNTS; id += 1) {
    const name = `tamer${id}`;
    database.run(
      "INSERT INTO accounts (id, username, username_key, email_key, password) VALUES (?, ?, ?, ?, '')",
      ...[id, name, name, name],
    );
  }
  // Bob has the only row in defenders and in ladder at this point, so each unfiltered join gives
  // one row per copied account.
  for (const sql of [
    `INSERT INTO pets (id, account_id, revision, saved_at, authority, state)
     SELECT a.id, a.id, 1, 0, p.authority, p.state FROM accounts a, pets p WHERE a.id > 2 AND p.id = 2`,
    "UPDATE accounts SET active_pet_id = id",
    "INSERT INTO battle_scores SELECT id, id % 97, id % 31 FROM accounts",
    "INSERT INTO defenders SELECT id, id, snapshot FROM accounts, defenders WHERE id > 2",
    "INSERT INTO ladder SELECT id, id, id, 0, 0, snapshot FROM accounts, ladder WHERE id > 2",
  ]) {
    database.run(sql);
  }
});

// Joining after the bulk insert puts Ada below position 10,000, at 10,001, which is the last
// place.
await ada.updateRankedBattleParticipation(true);
for (let count = 0; count < ONLINE; count += 1) await fighter(`online${count}`);
for (let count = 0; count < BATTLES; count += 1) {
  // A battle costs energy, so 25 in a row would drain the 20 without this refill.
  for (const client of [ada, bob]) server.setEconomy(client, { energy: 20 });
  const { id } = await ada.createBattleInvitation(Number(bob.userId));
  await bob.respondBattleInvitation(id, "accept");
  await ada.markBattleInvitationReady(id);
}
const { etag } = await ada.listBattleInvitationChanges();

const REQUESTS: Record<string, () => Promise<unknown>> = {
  "players online": ada.listBattleTargets,
  search: () => ada.searchUsers("tamer"),
  defenders: ada.listOpponents,
  ranking: ada.listBattleRanking,
  "ladder, from the last place": () => ada.getRankedBattleState(),
  "full feed": () => ada.listBattleInvitationChanges(),
  async "unchanged feed (304)"() {
    const { notModified } = await ada.listBattleInvitationChanges({ etag });
    if (!notModified) throw new Error("The unchanged feed was sent again");
  },
};

let remaining = Object.keys(REQUESTS).length;
/** Benchmarks have no `afterAll`. */
function teardown(_: unknown, mode: string): void {
  // Teardown also runs after warmup, so only the "run" mode counts down, and the last benchmark
  // closes the shared server.
  if (mode === "run" && --remaining === 0) server.close();
}

for (const [name, request] of Object.entries(REQUESTS)) {
  bench(`${ACCOUNTS} accounts: ${name}`, async () => void (await request()), { throws: true, teardown });
}
