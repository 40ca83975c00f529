import type { Migration } from "../database";

/** Each account's latest Offline Play lease. The row outlives the lease, so that a late phone can renew it. */
export const leases: readonly Migration[] = [
  {
    name: "leases/create",
    sql: `
      CREATE TABLE offline_leases (
        account_id INTEGER PRIMARY KEY REFERENCES accounts ON DELETE CASCADE,
        id TEXT NOT NULL,
        pet_id INTEGER NOT NULL REFERENCES pets ON DELETE CASCADE,
        token_hash TEXT NOT NULL,
        expires_at INTEGER NOT NULL,
        revision INTEGER NOT NULL,
        batch_id TEXT,
        receipts TEXT
      ) STRICT;
      CREATE INDEX offline_leases_by_pet ON offline_leases (pet_id);
    `,
  },
  {
    // A lease that a phone has asked for, but not used yet. The response with its secret may have been lost.
    name: "leases/offers",
    sql: `
      CREATE TABLE offline_lease_offers (
        account_id INTEGER PRIMARY KEY REFERENCES accounts ON DELETE CASCADE,
        id TEXT NOT NULL,
        pet_id INTEGER NOT NULL REFERENCES pets ON DELETE CASCADE,
        device_id TEXT NOT NULL,
        token_hash TEXT NOT NULL,
        revision INTEGER NOT NULL
      ) STRICT;
      CREATE INDEX offline_lease_offers_by_pet ON offline_lease_offers (pet_id);
    `,
  },
  {
    // From the phone's clock, which may be too far off for an integer.
    name: "leases/played-at",
    sql: "ALTER TABLE offline_leases ADD COLUMN played_at REAL NOT NULL DEFAULT 0",
  },
];
