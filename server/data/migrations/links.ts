import type { Migration } from "../database";

/** Which phone holds which pet. A revoked row remembers an unlink. */
export const links: readonly Migration[] = [
  {
    name: "links/create",
    sql: `
      CREATE TABLE phone_links (
        pet_id INTEGER NOT NULL REFERENCES pets ON DELETE CASCADE,
        account_id INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
        device_id TEXT NOT NULL,
        heard_at INTEGER NOT NULL,
        revoked INTEGER NOT NULL DEFAULT 0,
        PRIMARY KEY (pet_id, device_id)
      ) STRICT, WITHOUT ROWID;
      CREATE UNIQUE INDEX phone_links_by_pet ON phone_links (pet_id) WHERE revoked = 0;
      CREATE UNIQUE INDEX phone_links_by_phone ON phone_links (account_id, device_id) WHERE revoked = 0;
    `,
  },
];
