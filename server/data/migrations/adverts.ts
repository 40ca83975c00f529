import type { Migration } from "../database";

/** Daily totals of the banners shown, to check against the network's reports. */
export const adverts: readonly Migration[] = [
  {
    name: "adverts/create",
    sql: `
      CREATE TABLE ad_impressions (
        day TEXT NOT NULL,
        placement TEXT NOT NULL,
        format TEXT NOT NULL,
        count INTEGER NOT NULL,
        PRIMARY KEY (day, placement, format)
      ) STRICT, WITHOUT ROWID;
    `,
  },
];
