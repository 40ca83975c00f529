/*
 * Checks what pending migrations do to rows that already exist. Apart from the first test, which
 * starts from a database without recorded names, each opens a new database with the migrations
 * under test filtered out, inserts rows in the old form, closes it and opens it again with the
 * whole of MIGRATIONS. The other names are recorded by then, so just the filtered ones run, even
 * if they stand before others in the list. The tests share one temporary folder and keep apart by
 * subfolder.
 */
import { existsSync, mkdtempSync, readFileSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import Libsql from "libsql";
import { afterAll, expect, it } from "vitest";
import { type Database, openDatabase } from "../database";
import { MIGRATIONS } from "./index";
import { renamedSpecies } from "./renamed-species";

const folder = mkdtempSync(join(tmpdir(), "zelvo-migrations-"));
afterAll(() => rmSync(folder, { recursive: true }));

const schemaOf = (database: Database) =>
  database.all(
    `SELECT object.name AS object, field.name, field.type, field.pk FROM sqlite_master AS object
     LEFT JOIN pragma_table_info(object.name) AS field ORDER BY object.name, field.cid`,
  );

it("upgrades a database from before named migrations to the current schema, keeping its data", () => {
  const legacy = new Libsql(join(folder, "zelvo.db"));
  legacy.exec(readFileSync(join(import.meta.dirname, "legacy-database.sql"), "utf8"));
  legacy.close();

  // No names are recorded here, so the whole list is pending, and IF NOT EXISTS has to pass over
  // the tables that are already there.
  const upgraded = openDatabase(folder, MIGRATIONS);
  const fresh = openDatabase(join(folder, "fresh"), MIGRATIONS);
  expect(schemaOf(upgraded)).toEqual(schemaOf(fresh));
  expect(upgraded.all("SELECT username, state FROM accounts JOIN pets ON account_id = accounts.id")).toEqual([
    { username: "Mira", state: '{"name":"Tuffip"}' },
  ]);
  upgraded.close();
  fresh.close();

  // The copy is made before migrate runs, so it holds the old rows. The fresh database had an
  // empty schema when it was opened, which makes hasData false and leaves it without a copy.
  const copy = new Libsql(join(folder, "zelvo-before-migration.db"));
  expect(copy.prepare("SELECT username FROM accounts").all()).toEqual([{ username: "Mira" }]);
  copy.close();
  expect(existsSync(join(folder, "fresh/zelvo-before-migration.db"))).toBe(false);
});

it("counts an account that has had a pet as having uploaded its old save", () => {
  const path = join(folder, "uploads");
  const before = openDatabase(
    path,
    MIGRATIONS.filter(({ name }) => name !== "accounts/old-save-uploads"),
  );
  // The migration looks for active_pet_revision > 0, so 2 earns a record and 0 does not. No pet
  // has to exist for that.
  for (const [name, revision] of Object.entries({ veteran: 2, newcomer: 0 })) {
    // ?1 fills the username and both unique keys, so distinct names are enough to avoid a
    // conflict.
    before.run(
      "INSERT INTO accounts (username, username_key, email_key, password, active_pet_revision) VALUES (?1, ?1, ?1, '', ?2)",
      name,
      revision,
    );
  }
  before.close();

  const after = openDatabase(path, MIGRATIONS);
  const uploaders = "SELECT username FROM accounts JOIN account_records ON account_id = id";
  expect(after.all(uploaders)).toEqual([{ username: "veteran" }]);
  after.close();
});

it("keeps what uploaded pets have gained since, and lets stored ones stand still from now on", () => {
  const path = join(folder, "keepsakes");
  const before = openDatabase(
    path,
    MIGRATIONS.filter(({ name }) => name !== "pets/stored-at"),
  );
  before.run(
    "INSERT INTO accounts (username, username_key, email_key, password) VALUES ('Mira', 'mira', '', '')",
  );
  const state = JSON.stringify({ name: "Tuffip", wins: 5, questAdventureProgress: { "bazok-v1": [4, 1] } });
  // Ids count from 1, so the imported pet is 1 and the other is 2.
  for (const authority of [{ imported: true }, {}]) {
    before.run(
      "INSERT INTO pets (account_id, revision, saved_at, authority, state) VALUES (1, 1, 0, ?, ?)",
      JSON.stringify(authority),
      state,
    );
  }
  // Accounts and pets refer to each other, so the active pet is set last, once its row exists. Pet
  // 2 stays a stored one.
  before.run("UPDATE accounts SET active_pet_id = 1");
  before.close();

  const after = openDatabase(path, MIGRATIONS);
  // State is compared as text, so the migration may touch nothing but authority. Pet 1 has no
  // mark, which ->> reports as null.
  expect(after.all("SELECT state, authority ->> '$.storedAt' AS storedAt FROM pets ORDER BY id")).toEqual([
    { state, storedAt: null },
    { state, storedAt: expect.any(Number) },
  ]);
  after.close();
});

it("lets an active pet that is marked as stored go on from now", () => {
  const path = join(folder, "woken");
  const before = openDatabase(
    path,
    MIGRATIONS.filter(({ name }) => name !== "pets/active-but-stored"),
  );
  before.run(
    "INSERT INTO accounts (username, username_key, email_key, password) VALUES ('Mira', 'mira', '', '')",
  );
  // Both pets carry the mark and the same old time. Pet 1 alone becomes active, so pet 2 shows
  // that stored pets are left as they were.
  for (let pet = 0; pet < 2; pet += 1) {
    before.run(
      "INSERT INTO pets (account_id, revision, saved_at, authority, state) VALUES (1, 1, 5, '{\"storedAt\":5}', '{}')",
    );
  }
  before.run("UPDATE accounts SET active_pet_id = 1");
  before.close();

  // unixepoch() counts whole seconds, so the new saved_at can lie up to 999 ms behind Date.now().
  // At 5999 ms the migration would write 5000, which is still greater than the 4999 kept here.
  const start = Date.now() - 1000;
  const after = openDatabase(path, MIGRATIONS);
  expect(after.all("SELECT authority, saved_at > ? AS isNow FROM pets ORDER BY id", start)).toEqual([
    { authority: "{}", isNow: 1 },
    { authority: '{"storedAt":5}', isNow: 0 },
  ]);
  after.close();
});

it("locks a crossover egg again unless its player has raised a pet of that roster", () => {
  const path = join(folder, "eggs");
  const before = openDatabase(
    path,
    MIGRATIONS.filter(({ name }) => name !== "album/uploaded-crossover-eggs"),
  );
  // The rows below name accounts that do not exist. The setting belongs to this connection and has
  // no effect inside a transaction, so it is made before the first insert.
  before.run("PRAGMA foreign_keys = OFF");
  // Account 1 has earned its Nilvask and keeps the egg. Account 2 has the same entry with
  // is_earned 0, which does not count, so its egg goes. The flag of the egg itself plays no part.
  const rows = [
    [1, "Nilvask", 1],
    [1, "__egg_unlocked__:alien-crossover:hollix", 0],
    [2, "Nilvask", 0],
    [2, "__egg_unlocked__:alien-crossover:hollix", 0],
  ] as const;
  for (const row of rows) {
    before.run(
      "INSERT INTO album_unlocks (account_id, roster_id, species, is_earned) VALUES (?, 'alien-crossover', ?, ?)",
      ...row,
    );
  }
  before.close();

  const after = openDatabase(path, MIGRATIONS);
  const left = after.all("SELECT account_id FROM album_unlocks WHERE species GLOB '__egg_unlocked__:*'");
  expect(left).toEqual([{ account_id: 1 }]);
  after.close();
});

it("gives stored pets, album entries, memories and defenders the new names of their species", () => {
  const path = join(folder, "renamed");
  // Comparing by identity works because MIGRATIONS spreads these same objects. The later
  // album/known-entries has already run on the empty table, so it does not delete the old names
  // inserted here.
  const before = openDatabase(
    path,
    MIGRATIONS.filter((migration) => !renamedSpecies.includes(migration)),
  );
  before.run("PRAGMA foreign_keys = OFF");
  // The index doubles as account id, giving each account one pet, record and defender, so the
  // joins below yield one row per name. Tuffip has no new name and must come through unchanged.
  for (const [index, name] of ["Vulprin", "Klinkum Egg", "Tuffip"].entries()) {
    before.run(
      "INSERT INTO pets (account_id, revision, saved_at, authority, state) VALUES (?, 1, 0, ?, ?)",
      index,
      JSON.stringify({ identity: { speciesName: name } }),
      JSON.stringify({ name, stageBattleOpponents: [name], tagBattleCounts: { [name]: 2 } }),
    );
    for (const species of [name, `__encountered__:${name}`]) {
      before.run(
        "INSERT INTO album_unlocks (account_id, roster_id, species) VALUES (1, 'bazok-v1', ?)",
        species,
      );
    }
    const record = JSON.stringify({ memories: [{ name }] });
    before.run("INSERT INTO account_records VALUES (?, 'memory-cards', ?)", index, record);
    before.run("INSERT INTO defenders VALUES (?, 0, ?)", index, JSON.stringify({ name }));
  }
  before.close();

  const after = openDatabase(path, MIGRATIONS);
  const names = ["Tinderkit", "Tinnock Egg", "Tuffip"];
  const stored = after.all(
    `SELECT state, authority ->> '$.identity.speciesName' AS identity, record ->> '$.memories[0].name' AS memory,
       snapshot ->> 'name' AS defender
     FROM pets JOIN account_records USING (account_id) JOIN defenders USING (account_id) ORDER BY pets.id`,
  );
  // The name is also a key in tagBattleCounts, so keys have to be renamed as well as values.
  // Comparing the text of state also fixes the order of its keys.
  expect(stored).toEqual(
    names.map((name) => ({
      state: JSON.stringify({ name, stageBattleOpponents: [name], tagBattleCounts: { [name]: 2 } }),
      identity: name,
      memory: name,
      defender: name,
    })),
  );
  expect(after.all("SELECT species FROM album_unlocks ORDER BY id")).toEqual(
    names.flatMap((name) => [{ species: name }, { species: `__encountered__:${name}` }]),
  );
  after.close();
});

it("gives species whose name alone was changed earlier their new ids and images", () => {
  const path = join(folder, "references");
  const before = openDatabase(
    path,
    MIGRATIONS.filter(({ name }) => !/^renamed-species\/.*\/references$/.test(name)),
  );
  before.run("PRAGMA foreign_keys = OFF");
  // The name is already the new one, so a migration that looks for the old name would miss this
  // record. Only speciesId and the image path still hold the old key.
  const recordOf = (key: string) =>
    JSON.stringify({ name: "Quaylossus", speciesId: key, asset: `assets/sprites/sheets/${key}.png` });
  before.run(
    "INSERT INTO pets (account_id, revision, saved_at, authority, state) VALUES (1, 1, 0, '{}', ?)",
    recordOf("metropod"),
  );
  before.run(
    "INSERT INTO ladder (account_id, position, pet_id, snapshot) VALUES (1, 1, 1, ?)",
    recordOf("metropod"),
  );
  before.close();

  const after = openDatabase(path, MIGRATIONS);
  expect(after.all("SELECT state, snapshot FROM pets JOIN ladder USING (account_id)")).toEqual([
    { state: recordOf("quaylossus"), snapshot: recordOf("quaylossus") },
  ]);
  after.close();
});

it("removes album entries that no roster has, and keeps those of an honest album", () => {
  const path = join(folder, "albums");
  const before = openDatabase(
    path,
    MIGRATIONS.filter(({ name }) => name !== "album/known-entries"),
  );
  before.run("PRAGMA foreign_keys = OFF");
  // Of the eight rows two remain. The long text and Nobody are in no roster, and under "nowhere"
  // even Fimmo goes, since an unknown roster is enough to delete a row.
  const entries = ["Fimmo", "x".repeat(100), "__encountered__:JESSAL CHILD ECHO", "__encountered__:Nobody"];
  for (const rosterId of ["bazok-v1", "nowhere"]) {
    for (const entry of entries) {
      before.run(
        "INSERT INTO album_unlocks (account_id, roster_id, species) VALUES (1, ?, ?)",
        rosterId,
        entry,
      );
    }
  }
  before.close();

  const after = openDatabase(path, MIGRATIONS);
  expect(after.all("SELECT roster_id AS roster, species FROM album_unlocks ORDER BY id")).toEqual([
    { roster: "bazok-v1", species: "Fimmo" },
    { roster: "bazok-v1", species: "__encountered__:JESSAL CHILD ECHO" },
  ]);
  after.close();
});

it("gives rosters the catalogue's ids wherever an uploaded pet has left them as they were sent", () => {
  const path = join(folder, "rosters");
  const before = openDatabase(
    path,
    MIGRATIONS.filter(({ name }) => name !== "pets/roster-names"),
  );
  before.run("PRAGMA foreign_keys = OFF");
  // Writes one pet's roster ids to each place that holds a copy, nested ones included. A null
  // eggRouteId stays null, as defaults replace only undefined.
  function store(rosterId: string, eggRosterId = rosterId, eggRouteId: string | null = rosterId): void {
    const pet = { name: "Tuffip", rosterId, skill: 1.5 };
    const snapshot = { ...pet, battleForm: { baseRosterId: rosterId, components: [pet] } };
    const memory = { ...pet, battleSnapshot: pet };
    const json = (record: object) => JSON.stringify(record);
    before.run(
      "INSERT INTO pets (account_id, revision, saved_at, authority, state) VALUES (1, 1, 0, '{}', ?)",
      json({ ...pet, eggRosterId, eggRouteId }),
    );
    // Counting the pets numbers the calls 1, 2, 3, and again from 1 once the table is emptied. The
    // ladder uses the number as position too, which must be unique.
    const accountId = before.all("SELECT id FROM pets").length;
    before.run("INSERT INTO defenders VALUES (?, 0, ?)", accountId, json(pet));
    before.run(
      "INSERT INTO ladder (account_id, position, pet_id, snapshot) VALUES (?1, ?1, 1, ?2)",
      accountId,
      json(pet),
    );
    before.run(
      `INSERT INTO invitations (requester_id, recipient_id, phase, updated_at, terms, battle)
       VALUES (1, 2, 'completed', 0, ?, ?)`,
      json({ partner: pet }),
      json({ attackerSnapshot: snapshot, defenderSnapshot: pet }),
    );
    // The second memory has its own rosterId but the pet's battleSnapshot, so the outer and inner
    // ids must be converted separately.
    before.run(
      "INSERT INTO account_records VALUES (?1, 'memory-cards', ?2), (?1, 'battle-history', ?3)",
      accountId,
      json({ version: 1, memories: [memory, { ...memory, rosterId: "wendal" }] }),
      json([{ attackerSnapshot: pet, defenderSnapshot: pet }]),
    );
  }
  const TABLES = ["pets", "defenders", "ladder", "invitations", "account_records"];
  const contentOf = (database: Database) => TABLES.map((table) => database.all(`SELECT * FROM ${table}`));

  // These three calls store the ids as they should come out. The three further down store the same
  // pets as they were sent, in the same order, so that whole tables can be compared.
  store("bazok-v1");
  store("wendal", "wendal", "vantor");
  store("quac-bvn", "quac-kdt", null);
  const expected = contentOf(before);
  for (const table of TABLES) before.run(`DELETE FROM ${table}`);
  // Without this, AUTOINCREMENT would go on at 4 for pets and invitations, and their ids would
  // differ from the expected ones.
  before.run("DELETE FROM sqlite_sequence");
  // Tab, no-break space and newline must be trimmed as well as the 42 spaces that padStart adds.
  // The unknown egg roster becomes bazok-v1, the pet's own.
  store(`\t\u00a0${"bazok-v1".padStart(50)}\n`, "nowhere", "bazok-v1");
  store(" wendal", "wendal ", "vantor");
  // Bolvane and quac-kordeth are former ids of quac-bvn and quac-kdt. An unknown egg route becomes
  // null, unlike an unknown egg roster.
  store("Bolvane", " quac-kordeth ", "anywhere");
  before.close();

  const after = openDatabase(path, MIGRATIONS);
  expect(contentOf(after)).toEqual(expected);
  after.close();
});
