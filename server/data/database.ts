import type Libsql from "libsql";
import { errorMessage } from "../../src/shared/errors";
import { backUp, openDatabaseFile } from "./database-file";

export type SqlValue = string | number | null | Uint8Array;

/** Values are always bound to "?" placeholders, never interpolated into SQL. */
export interface Database {
  all<Row>(sql: string, ...values: SqlValue[]): Row[];
  get<Row>(sql: string, ...values: SqlValue[]): Row | undefined;
  run(sql: string, ...values: SqlValue[]): { changes: number; lastInsertRowid: number | bigint };
  /** Runs `work` atomically, rolling back if it throws. Nested calls use a savepoint. */
  transaction<Result>(work: () => Result): Result;
  /**
   * Like `transaction`, but batched with other commits of the same tick to share one disk sync. Resolves once
   * the data is on disk.
   */
  commit<Result>(work: () => Result): Promise<Result>;
  close(): void;
}

/** A schema change that is applied once and recorded by name. */
export interface Migration {
  /** Unique across all topics, such as "pets/create". */
  name: string;
  /** A function if it is built from the catalogue, which takes a moment. */
  sql: string | (() => string);
}

const TRANSACTION = { begin: "BEGIN IMMEDIATE", end: "COMMIT", rollback: "ROLLBACK" };
const SAVEPOINT = {
  begin: "SAVEPOINT part",
  end: "RELEASE part",
  rollback: "ROLLBACK TO part; RELEASE part",
};

interface QueuedWork {
  /** Runs the work and returns a callback that settles its promise after the commit. */
  run(): () => void;
  fail(error: unknown): void;
}

/** Opens the database in the data folder, creating both if needed, and applies pending migrations. */
export function openDatabase(folder: string, migrations: readonly Migration[]): Database {
  const file = openDatabaseFile(folder);

  /** The driver would end the process instead of throwing. */
  function assertOpen(): void {
    if (!file.open) throw new Error(`${file.name} is closed`);
  }

  const statements = new Map<string, Libsql.Statement>();
  function prepared(sql: string): Libsql.Statement {
    assertOpen();
    const statement = statements.get(sql) ?? file.prepare(sql);
    statements.set(sql, statement);
    return statement;
  }
  function runAtomically<Result>(
    work: () => Result,
    { begin, end, rollback }: { begin: string; end: string; rollback: string },
  ): Result {
    file.exec(begin);
    try {
      const result = work();
      file.exec(end);
      return result;
    } catch (error) {
      if (file.inTransaction) file.exec(rollback);
      throw error;
    }
  }

  let queue: QueuedWork[] = [];
  function commitQueued(): void {
    const batch = queue;
    queue = [];
    try {
      const callbacks = database.transaction(() => batch.map(({ run }) => run()));
      for (const settle of callbacks) settle();
    } catch (error) {
      for (const { fail } of batch) fail(error);
    }
  }

  const database: Database = {
    all: <Row>(sql: string, ...values: SqlValue[]) => prepared(sql).all(values) as Row[],
    get: <Row>(sql: string, ...values: SqlValue[]) => database.all<Row>(sql, ...values)[0],
    run: (sql, ...values) => prepared(sql).run(values),
    transaction(work) {
      assertOpen();
      return runAtomically(work, file.inTransaction ? SAVEPOINT : TRANSACTION);
    },
    commit: (work) =>
      new Promise((resolve, fail) => {
        const run = () => {
          try {
            const result = database.transaction(work);
            return () => resolve(result);
          } catch (error) {
            // A full disk aborts the whole batch.
            if (!file.inTransaction) throw error;
            return () => fail(error);
          }
        };
        if (queue.push({ run, fail }) === 1) setImmediate(commitQueued);
      }),
    close() {
      if (!file.open) return;
      try {
        // Flush the WAL, so that copying the one file is a complete backup.
        file.pragma("wal_checkpoint(TRUNCATE)");
      } catch (error) {
        // Nothing is lost: the next start reads both files.
        console.warn(`The latest play is still in ${file.name}-wal: ${errorMessage(error)}`);
      }
      file.close();
    },
  };

  const hasData = file.prepare("SELECT name FROM sqlite_schema").all().length > 0;
  const applied = appliedMigrations(file);
  if (hasData && migrations.some(({ name }) => !applied.includes(name))) backUp(file, folder);
  database.transaction(() => migrate(file, migrations));
  return database;
}

function appliedMigrations(file: Libsql.Database): string[] {
  file.exec("CREATE TABLE IF NOT EXISTS migrations (name TEXT PRIMARY KEY) STRICT, WITHOUT ROWID");
  const rows = file.prepare("SELECT name FROM migrations").all() as { name: string }[];
  return rows.map(({ name }) => name);
}

function migrate(file: Libsql.Database, migrations: readonly Migration[]): void {
  const applied = appliedMigrations(file);
  const unknown = applied.find((name) => !migrations.some((migration) => migration.name === name));
  if (unknown) {
    throw new Error(`${file.name} was written by a newer version of the game (migration "${unknown}")`);
  }
  for (const { name, sql } of migrations) {
    if (applied.includes(name)) continue;
    file.exec(typeof sql === "string" ? sql : sql());
    file.prepare("INSERT INTO migrations (name) VALUES (?)").run(name);
  }
}
