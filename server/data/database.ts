import { mkdirSync } from "node:fs";
import { join } from "node:path";
import Libsql from "libsql";

export type SqlValue = string | number | null | Uint8Array;

/** The players' data. Values are bound to the question marks of a text and never become part of it. */
export interface Database {
  all<Row>(sql: string, ...values: SqlValue[]): Row[];
  get<Row>(sql: string, ...values: SqlValue[]): Row | undefined;
  run(sql: string, ...values: SqlValue[]): { changes: number; lastInsertRowid: number | bigint };
  /** All of the work or, when it throws, nothing of it; inside another transaction it is a part of that one. */
  transaction<Result>(work: () => Result): Result;
  /**
   * A transaction that waits for others of the same moment: the disk takes as long for all of them as for one.
   * It is answered when it is safely on the disk.
   */
  commit<Result>(work: () => Result): Promise<Result>;
  close(): void;
}

const WHOLE = { begin: "BEGIN IMMEDIATE", end: "COMMIT", undo: "ROLLBACK" };
const PART = { begin: "SAVEPOINT part", end: "RELEASE part", undo: "ROLLBACK TO part; RELEASE part" };

interface WaitingWork {
  /** Does the work, and gives what tells its result once that is stored. */
  run(): () => void;
  fail(error: unknown): void;
}

/**
 * Opens the file in the data folder and makes both on first use.
 * `changes` build the tables up, one SQL text a step; a stored file gets the steps that it has not seen yet.
 */
export function openDatabase(folder: string, changes: readonly string[]): Database {
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  const file = new Libsql(join(folder, "zelvo.db"));
  file.pragma("journal_mode = WAL");
  file.pragma("foreign_keys = ON");
  // A second server on the same folder, such as that of "npm run dev", writes in turn.
  file.pragma("busy_timeout = 5000");

  const statements = new Map<string, Libsql.Statement>();
  function prepared(sql: string): Libsql.Statement {
    const statement = statements.get(sql) ?? file.prepare(sql);
    statements.set(sql, statement);
    return statement;
  }
  function attempt<Result>(
    work: () => Result,
    { begin, end, undo }: { begin: string; end: string; undo: string },
  ): Result {
    file.exec(begin);
    try {
      const result = work();
      file.exec(end);
      return result;
    } catch (error) {
      if (file.inTransaction) file.exec(undo);
      throw error;
    }
  }

  let waiting: WaitingWork[] = [];
  function commitWaiting(): void {
    const works = waiting;
    waiting = [];
    try {
      const answers = database.transaction(() => works.map(({ run }) => run()));
      for (const answer of answers) answer();
    } catch (error) {
      for (const { fail } of works) fail(error);
    }
  }

  const database: Database = {
    all: <Row>(sql: string, ...values: SqlValue[]) => prepared(sql).all(values) as Row[],
    get: <Row>(sql: string, ...values: SqlValue[]) => database.all<Row>(sql, ...values)[0],
    run: (sql, ...values) => prepared(sql).run(values),
    transaction: (work) => attempt(work, file.inTransaction ? PART : WHOLE),
    commit: (work) =>
      new Promise((resolve, fail) => {
        const run = () => {
          try {
            const result = database.transaction(work);
            return () => resolve(result);
          } catch (error) {
            // A full disk ends the transaction of all.
            if (!file.inTransaction) throw error;
            return () => fail(error);
          }
        };
        if (waiting.push({ run, fail }) === 1) setImmediate(commitWaiting);
      }),
    close: () => {
      // Moves everything into the one file, so that a copy of it is a whole backup.
      file.pragma("wal_checkpoint(TRUNCATE)");
      file.close();
    },
  };

  database.transaction(() => {
    const done = database.get<{ user_version: number }>("PRAGMA user_version")?.user_version ?? 0;
    if (done > changes.length) throw new Error(`${file.name} was written by a newer version of the game`);
    for (const change of changes.slice(done)) file.exec(change);
    file.exec(`PRAGMA user_version = ${changes.length}`);
  });
  return database;
}
