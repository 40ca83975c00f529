/*
 * Removes album rows whose species or roster the built-in catalogue does not know. The SQL is a
 * function, so migrate builds the catalogue only while this migration is pending.
 */
import { buildRosterCatalog } from "../../../src/core/catalogue/roster-catalogue";
import { canonicalRosters } from "../../../src/data/built-in/canonical-rosters";
import { rosterAliases } from "../../../src/data/built-in/roster-tables";
import { listAlbumEntries } from "../../accounts/album-entries";
import type { Migration } from "../database";

/**
 * Quotes are doubled because migrate passes exec one string without bound values: D'Arc becomes
 * 'D''Arc'.
 */
const listSql = (names: Iterable<string>) =>
  [...names].map((name) => `'${name.replaceAll("'", "''")}'`).join(", ");

/** Albums used to take any text. Listed after the renamed species, whose former names the catalogue lacks. */
export const albumEntries: readonly Migration[] = [
  {
    name: "album/known-entries",
    sql() {
      const { rosters } = buildRosterCatalog({ canonicalRosters, legacyRosters: [] });
      const { rosterIds, entries } = listAlbumEntries(rosters);
      return `DELETE FROM album_unlocks WHERE species NOT IN (${listSql(entries)})
        OR roster_id NOT IN (${listSql([...rosterIds, ...Object.keys(rosterAliases)])})`;
    },
  },
];
