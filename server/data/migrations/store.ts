import type { Migration } from "../database";

/** Orders paid with real money. */
export const store: readonly Migration[] = [
  {
    name: "store/create",
    sql: `
      CREATE TABLE orders (
        id TEXT PRIMARY KEY,
        account_id INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
        request_key TEXT NOT NULL,
        sku TEXT NOT NULL,
        price_cents INTEGER NOT NULL,
        mode TEXT NOT NULL,
        status TEXT NOT NULL DEFAULT 'open',
        payment_id TEXT,
        created_at INTEGER NOT NULL,
        UNIQUE (account_id, request_key)
      ) STRICT, WITHOUT ROWID;

      -- Apart from the orders, because a refund or dispute may be reported before its payment.
      CREATE TABLE payment_reversals (payment_id TEXT PRIMARY KEY, status TEXT NOT NULL) STRICT, WITHOUT ROWID;
    `,
  },
  {
    name: "store/grant-revive-backups",
    sql: `
      UPDATE account_records SET record = json_insert(record, '$.economy.inventory.revive_backup', 1)
      WHERE topic = 'purse';
    `,
  },
];
