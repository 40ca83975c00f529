/*
 * Tests opening, migrating, committing and closing against real files in a temporary folder that
 * is new for each test. `petsAfter` opens the database with a list of migrations, reads the pets
 * and closes it again, so calling it a second time shows what really reached the disk.
 */
import { mkdtempSync, readdirSync, readFileSync, renameSync, rmSync, statSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import Libsql from "libsql";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { type Migration, openDatabase } from "./database";

const FIRST = {
  name: "pets/create",
  sql: "CREATE TABLE pets (name TEXT); INSERT INTO pets VALUES ('Pebbrin')",
};
const SECOND = { name: "pets/stage", sql: "ALTER TABLE pets ADD COLUMN stage INTEGER NOT NULL DEFAULT 1" };

let folder = "";
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), "zelvo-data-"));
});
afterEach(() => rmSync(folder, { recursive: true }));

/**
 * Closes even if the query fails, so the file can be opened again and the folder removed.
 */
function petsAfter(migrations: readonly Migration[]): unknown[] {
  const database = openDatabase(join(folder, "data"), migrations);
  try {
    return database.all("SELECT * FROM pets");
  } finally {
    database.close();
  }
}

it("applies each migration once and keeps existing data", () => {
  expect(petsAfter([FIRST])).toEqual([{ name: "Pebbrin" }]);
  expect(petsAfter([FIRST, SECOND])).toEqual([{ name: "Pebbrin", stage: 1 }]);
  // Running either migration again would fail, as the table and the column already exist.
  expect(petsAfter([FIRST, SECOND])).toHaveLength(1);
});

it("copies the file before a migration, and keeps every file private", () => {
  const data = join(folder, "data");
  petsAfter([FIRST]);
  // The first migration is already in the file, so the copy is made before the second one.
  const database = openDatabase(data, [FIRST, SECOND]);
  // The mask keeps the bits for group and others: 0o600 gives 0, while 0o644 would give 0o044. The
  // database is still open, so any side files are checked as well.
  for (const name of readdirSync(data)) expect(statSync(join(data, name)).mode & 0o077, name).toBe(0);
  database.close();
  renameSync(join(data, "zelvo-before-migration.db"), join(folder, "zelvo.db"));
  // Moved under the usual name, the copy opens with the first migration alone and has no `stage`
  // column, which shows that it dates from before the second.
  const copy = openDatabase(folder, [FIRST]);
  expect(copy.all("SELECT * FROM pets")).toEqual([{ name: "Pebbrin" }]);
  copy.close();
});

it.each([
  ["header", 0],
  ["last page", -4096],
])("refuses a file with a damaged %s, and names it", (_, offset) => {
  petsAfter([FIRST]);
  const bytes = readFileSync(join(folder, "data/zelvo.db"));
  // `subarray` shares memory with `bytes`, so this damages the data written below: 100 bytes from
  // the start, or from 4,096 bytes before the end.
  bytes.subarray(offset).fill(7, 0, 100);
  const path = join(folder, "zelvo.db");
  writeFileSync(path, bytes);
  expect(() => openDatabase(folder, [FIRST])).toThrow(`${path} is damaged`);
});

it("applies a migration that is merged in ahead of one already applied", () => {
  // Its place in the list is before one already applied, so counting applied migrations would skip
  // it; they have to be told apart by name.
  const merged = { name: "album/species", sql: "ALTER TABLE pets ADD COLUMN seen INTEGER DEFAULT 0" };
  petsAfter([FIRST, SECOND]);
  expect(petsAfter([FIRST, merged, SECOND])).toEqual([{ name: "Pebbrin", stage: 1, seen: 0 }]);
});

it("rolls back if a migration fails, and rejects a database from a newer version", () => {
  petsAfter([FIRST]);
  expect(() => petsAfter([FIRST, SECOND, { name: "broken", sql: "CREATE TABLE pets (x)" }])).toThrow("pets");
  // The second migration had succeeded before the broken one failed. The missing `stage` column
  // shows that it was undone too.
  expect(petsAfter([FIRST])).toEqual([{ name: "Pebbrin" }]);
  // The file contains a migration that the empty list does not know, which is how a newer version
  // is recognised.
  expect(() => petsAfter([])).toThrow("newer version");
});

it("rolls back a failed transaction, including nested ones", () => {
  const database = openDatabase(folder, [FIRST]);
  // Would end the statement and drop the table if it were pasted into the SQL. As a bound value it
  // is stored as it is.
  const name = "x'); DROP TABLE pets; --";
  const add = () => database.transaction(() => database.run("INSERT INTO pets VALUES (?)", name));
  const failing = () =>
    database.transaction(() => {
      // The inner transaction completes, yet its row must vanish when the outer one throws. Only
      // the row from the first migration is left.
      add();
      throw new Error("stop");
    });
  expect(failing).toThrow("stop");
  expect(database.all("SELECT * FROM pets")).toHaveLength(1);
  add();
  expect(database.get("SELECT * FROM pets WHERE name = ?", name)).toEqual({ name });
  database.close();
});

it("isolates batched commits, so that one failure does not affect the others", async () => {
  const database = openDatabase(join(folder, "data"), [FIRST]);
  const add = (name: string, succeeds = true) =>
    database.commit(() => {
      const { changes } = database.run("INSERT INTO pets VALUES (?)", name);
      if (!succeeds) throw new Error(name);
      return changes;
    });
  // Started without waiting in between, so that they can share a batch. The middle one throws
  // after its insert, and that row alone must be undone.
  const results = await Promise.allSettled([add("Tuffip"), add("Broken", false), add("Fimmo")]);
  expect(results.map(({ status }) => status)).toEqual(["fulfilled", "rejected", "fulfilled"]);
  database.close();
  expect(petsAfter([FIRST])).toEqual([{ name: "Pebbrin" }, { name: "Tuffip" }, { name: "Fimmo" }]);
});

it("keeps only acknowledged commits when the disk is full", async () => {
  const database = openDatabase(join(folder, "data"), [FIRST]);
  // Simulates a full disk: ten pages of 4,096 bytes hold 40,960 bytes, too few for the name of
  // 100,000 characters below.
  database.all("PRAGMA max_page_count = 10");
  const add = (name: string) => database.commit(() => database.run("INSERT INTO pets VALUES (?)", name));
  await add("Tuffip");
  const results = await Promise.allSettled([add("Fimmo"), add("x".repeat(100_000)), add("Pyrrel")]);
  // The small inserts fail with the large one, unlike in the test above. What matters is that none
  // is reported as saved and then lost.
  expect(results.map(({ status }) => status)).toEqual(["rejected", "rejected", "rejected"]);
  await add("Moggurn");
  database.close();
  expect(petsAfter([FIRST])).toEqual([{ name: "Pebbrin" }, { name: "Tuffip" }, { name: "Moggurn" }]);
});

it("closes without an error when the disk is full, and keeps the latest data", () => {
  const warn = vi.spyOn(console, "warn").mockReturnValue();
  const pragma = vi.spyOn(Libsql.prototype, "pragma");
  const database = openDatabase(join(folder, "data"), [FIRST]);
  database.run("INSERT INTO pets VALUES ('Fimmo')");
  pragma.mockImplementation(() => {
    throw new Error("database or disk is full");
  });
  database.close();
  vi.restoreAllMocks();
  expect(petsAfter([FIRST])).toEqual([{ name: "Pebbrin" }, { name: "Fimmo" }]);
  expect(warn).toHaveBeenCalledExactlyOnceWith(expect.stringContaining("data/zelvo.db-wal: database"));
});

it("throws an ordinary error once it is closed", async () => {
  const database = openDatabase(folder, [FIRST]);
  // Not awaited, so the database closes while the commit is still pending. Its promise must reject
  // instead of staying open.
  const pending = database.commit(() => database.all("SELECT * FROM pets"));
  database.close();
  // Closing twice is allowed and does nothing more.
  database.close();
  await expect(pending).rejects.toThrow("is closed");
  expect(() => database.all("SELECT * FROM pets")).toThrow("is closed");
  expect(() => database.transaction(() => {})).toThrow("is closed");
});
