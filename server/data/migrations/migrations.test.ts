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

  const upgraded = openDatabase(folder, MIGRATIONS);
  const fresh = openDatabase(join(folder, "fresh"), MIGRATIONS);
  expect(schemaOf(upgraded)).toEqual(schemaOf(fresh));
  expect(upgraded.all("SELECT username, state FROM accounts JOIN pets ON account_id = accounts.id")).toEqual([
    { username: "Mira", state: '{"name":"Tuffip"}' },
  ]);
  upgraded.close();
  fresh.close();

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
  for (const [name, revision] of Object.entries({ veteran: 2, newcomer: 0 })) {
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

it("gives stored pets and album entries the new names of their species", () => {
  const path = join(folder, "renamed");
  const before = openDatabase(
    path,
    MIGRATIONS.filter((migration) => !renamedSpecies.includes(migration)),
  );
  before.run("PRAGMA foreign_keys = OFF");
  for (const name of ["Vulprin", "Klinkum Egg", "Tuffip"]) {
    before.run(
      "INSERT INTO pets (account_id, revision, saved_at, authority, state) VALUES (1, 1, 0, ?, ?)",
      JSON.stringify({ identity: { speciesName: name } }),
      JSON.stringify({ name }),
    );
    before.run("INSERT INTO album_unlocks (account_id, roster_id, species) VALUES (1, 'reef', ?)", name);
  }
  before.close();

  const after = openDatabase(path, MIGRATIONS);
  expect(
    after.all(
      `SELECT state ->> 'name' AS name, authority ->> '$.identity.speciesName' AS identity, species
       FROM pets JOIN album_unlocks USING (id) ORDER BY id`,
    ),
  ).toEqual(["Tinderkit", "Tinnock Egg", "Tuffip"].map((name) => ({ name, identity: name, species: name })));
  after.close();
});
