import { DAY_SECONDS } from "../../src/shared/time";
import type { Database } from "./database";

const MAX_AGE_MS = 30 * DAY_SECONDS * 1000;
const PRUNE_INTERVAL_MS = 3_600_000;

/** Per account. The newest responses are kept, each counted with a fixed overhead. */
const MAX_LENGTH = 1024 * 1024;
const ROW_OVERHEAD = 1024;

export interface CachedResponse {
  /** A hash of the request. */
  request: string;
  /** JSON. */
  response: string;
}

/** Responses by account and idempotency key. */
export function createResponseCache(database: Database, now: () => number) {
  let prunedAt = Number.NEGATIVE_INFINITY;

  function prune(accountId: number): void {
    database.run(
      `DELETE FROM kept_answers WHERE rowid IN (
         SELECT id FROM (
           SELECT rowid AS id, sum(octet_length(answer) + ?) OVER (ORDER BY rowid DESC) AS total
           FROM kept_answers WHERE account_id = ?
         ) WHERE total > ?
       )`,
      ROW_OVERHEAD,
      accountId,
      MAX_LENGTH,
    );
    if (now() - prunedAt < PRUNE_INTERVAL_MS) return;
    prunedAt = now();
    database.run("DELETE FROM kept_answers WHERE answered_at < ?", now() - MAX_AGE_MS);
  }

  return {
    read: (accountId: number, key: string) =>
      database.get<CachedResponse>(
        "SELECT request, answer AS response FROM kept_answers WHERE account_id = ? AND key = ?",
        accountId,
        key,
      ),
    write(accountId: number, key: string, { request, response }: CachedResponse): void {
      // Before the insert, so that the new response is kept whatever its size.
      prune(accountId);
      database.run(
        "INSERT INTO kept_answers (account_id, key, request, answer, answered_at) VALUES (?, ?, ?, ?, ?)",
        accountId,
        key,
        request,
        response,
        now(),
      );
    },
  };
}
