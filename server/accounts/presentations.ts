import type { Database } from "../data/database";
import { assertRowLimit } from "../data/row-limits";

/** Returns true only for the first claim of a one-time notice, across all of the account's devices. */
export function claimPresentation(database: Database, accountId: number, key: string): boolean {
  const { changes } = database.run(
    "INSERT INTO presentations (account_id, key) VALUES (?, ?) ON CONFLICT DO NOTHING",
    accountId,
    key,
  );
  if (changes > 0) assertRowLimit(database, "presentations", accountId);
  return changes > 0;
}
