import { tooLargeError } from "../errors";
import type { Database } from "./database";

/** Per account, for tables whose rows the client names freely. Several times what a complete collection needs. */
const MAX_ROWS = { album_unlocks: 10_000, presentations: 2000 };

/** Call after an insert, inside its transaction. */
export function assertRowLimit(database: Database, table: keyof typeof MAX_ROWS, accountId: number): void {
  const row = database.get<{ count: number }>(
    `SELECT count(*) AS count FROM ${table} WHERE account_id = ?`,
    accountId,
  );
  if (row && row.count > MAX_ROWS[table]) throw tooLargeError("This account has too many entries");
}
