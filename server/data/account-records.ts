/*
 * Stores small JSON records in one table, keyed by account and topic.
 */
import type { Database } from "./database";

/** One JSON record per account and topic, such as its economy, avatar or settings. */
export interface AccountRecords<Content> {
  read(accountId: number): Content | undefined;
  write(accountId: number, content: Content): void;
}

export function accountRecords<Content extends object>(
  database: Database,
  topic: string,
): AccountRecords<Content> {
  return {
    // Gives `undefined` for an account without a record, so callers supply their own default.
    read(accountId) {
      const row = database.get<{ record: string }>(
        "SELECT record FROM account_records WHERE account_id = ? AND topic = ?",
        accountId,
        topic,
      );
      return row && JSON.parse(row.record);
    },
    // Replaces the whole record: `markPaid` therefore writes the day's earlier encounters back
    // with the new one.
    write(accountId, content) {
      database.run(
        `INSERT INTO account_records (account_id, topic, record) VALUES (?, ?, ?)
         ON CONFLICT DO UPDATE SET record = excluded.record`,
        accountId,
        topic,
        JSON.stringify(content),
      );
    },
  };
}
