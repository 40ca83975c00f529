import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, beforeEach, expect, it } from "vitest";
import { openDatabase } from "./database";

const FIRST = "CREATE TABLE pets (name TEXT); INSERT INTO pets VALUES ('Pebbrin')";
const SECOND = "ALTER TABLE pets ADD COLUMN stage INTEGER NOT NULL DEFAULT 1";

let folder = "";
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), "zelvo-data-"));
});
afterEach(() => rmSync(folder, { recursive: true }));

function petsAfter(changes: readonly string[]): unknown[] {
  const database = openDatabase(join(folder, "data"), changes);
  try {
    return database.all("SELECT * FROM pets");
  } finally {
    database.close();
  }
}

it("brings a stored file up to date without losing what it holds", () => {
  expect(petsAfter([FIRST])).toEqual([{ name: "Pebbrin" }]);
  expect(petsAfter([FIRST, SECOND])).toEqual([{ name: "Pebbrin", stage: 1 }]);
  expect(petsAfter([FIRST, SECOND])).toHaveLength(1);
});

it("leaves the file as it was when a change fails, and refuses one from a newer version", () => {
  petsAfter([FIRST]);
  expect(() => petsAfter([FIRST, SECOND, "CREATE TABLE pets (x)"])).toThrow("pets");
  expect(petsAfter([FIRST])).toEqual([{ name: "Pebbrin" }]);
  expect(() => petsAfter([])).toThrow("newer version");
});

it("keeps all of a transaction or nothing, also of one within another", () => {
  const database = openDatabase(folder, [FIRST]);
  const name = "x'); DROP TABLE pets; --";
  const add = () => database.transaction(() => database.run("INSERT INTO pets VALUES (?)", name));
  const failing = () =>
    database.transaction(() => {
      add();
      throw new Error("stop");
    });
  expect(failing).toThrow("stop");
  expect(database.all("SELECT * FROM pets")).toHaveLength(1);
  add();
  expect(database.get("SELECT * FROM pets WHERE name = ?", name)).toEqual({ name });
  database.close();
});

it("keeps apart what it writes at once: a work that fails takes nothing else with it", async () => {
  const database = openDatabase(join(folder, "data"), [FIRST]);
  const add = (name: string, isSound = true) =>
    database.commit(() => {
      const { changes } = database.run("INSERT INTO pets VALUES (?)", name);
      if (!isSound) throw new Error(name);
      return changes;
    });
  const results = await Promise.allSettled([add("Tuffip"), add("Broken", false), add("Fimmo")]);
  expect(results.map(({ status }) => status)).toEqual(["fulfilled", "rejected", "fulfilled"]);
  database.close();
  expect(petsAfter([FIRST])).toEqual([{ name: "Pebbrin" }, { name: "Tuffip" }, { name: "Fimmo" }]);
});

it("keeps what it has answered, and nothing else, when the disk is full", async () => {
  const database = openDatabase(join(folder, "data"), [FIRST]);
  database.all("PRAGMA max_page_count = 10");
  const add = (name: string) => database.commit(() => database.run("INSERT INTO pets VALUES (?)", name));
  await add("Tuffip");
  const results = await Promise.allSettled([add("Fimmo"), add("x".repeat(100_000)), add("Pyrrel")]);
  expect(results.map(({ status }) => status)).toEqual(["rejected", "rejected", "rejected"]);
  await add("Moggurn");
  database.close();
  expect(petsAfter([FIRST])).toEqual([{ name: "Pebbrin" }, { name: "Tuffip" }, { name: "Moggurn" }]);
});
