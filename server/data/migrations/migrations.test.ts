import { mkdtempSync, readFileSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import Libsql from "libsql";
import { afterAll, expect, it } from "vitest";
import { type Database, openDatabase } from "../database";
import { MIGRATIONS } from "./index";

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
});
