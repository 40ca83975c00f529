/*
 * Builds three migrations for each renamed species, which rewrite its quoted name inside stored
 * JSON and in the album's rows. The first two spell out their tables, while the third generates
 * one UPDATE for each entry of RECORDS. In the album, UPDATE OR IGNORE skips a row whose new name
 * would clash with an existing one, and the DELETE in the second migration then removes what is
 * left under the former name.
 */
import { renamedReferences } from "../../../src/core/saving/current-names";
import { RENAMED_SPECIES } from "../../../src/data/renamed-species";
import type { Migration } from "../database";

/** Every column that holds JSON with species in it. */
const RECORDS = [
  ["pets", "state"],
  ["pets", "authority"],
  ["account_records", "record"],
  ["defenders", "snapshot"],
  ["ladder", "snapshot"],
  ["invitations", "terms"],
  ["invitations", "battle"],
  ["quest_battles", "attempt"],
  ["kept_answers", "answer"],
] as const;

/**
 * Nests one replace() per pair around the column, so that all pairs are applied in order by one
 * statement. Pairs a to b and c to d give replace(replace(state, '"a"', '"b"'), '"c"', '"d"').
 */
function renameInRecords(former: string, name: string): string {
  const updates = RECORDS.map(([table, column]) => {
    const renamed = renamedReferences(former, name).reduce<string>(
      (text, [from, to]) => `replace(${text}, '"${from}"', '"${to}"')`,
      column,
    );
    // Comparing the column with its replaced text leaves rows alone that mention none of the
    // names.
    return `UPDATE ${table} SET ${column} = ${renamed} WHERE ${column} <> ${renamed};`;
  });
  return updates.join("\n");
}

/** Quoted names are replaced anywhere in a record, which covers a pet's lineage too. */
export const renamedSpecies: readonly Migration[] = [...RENAMED_SPECIES].flatMap(([former, name]) => [
  {
    name: `renamed-species/${former}`,
    sql: `
      UPDATE pets SET
        state = replace(state, '"${former}"', '"${name}"'),
        authority = replace(authority, '"${former}"', '"${name}"');
      UPDATE OR IGNORE album_unlocks SET species = '${name}' WHERE species = '${former}';
    `,
  },
  {
    name: `renamed-species/${former}/elsewhere`,
    sql: `
      UPDATE OR IGNORE album_unlocks SET species = '__encountered__:${name}'
        WHERE species = '__encountered__:${former}';
      DELETE FROM album_unlocks WHERE species IN ('${former}', '__encountered__:${former}');
      UPDATE account_records SET record = replace(record, '"${former}"', '"${name}"')
        WHERE topic IN ('memory-cards', 'battle-history');
      UPDATE defenders SET snapshot = replace(snapshot, '"${former}"', '"${name}"');
      UPDATE ladder SET snapshot = replace(snapshot, '"${former}"', '"${name}"');
      UPDATE quest_battles SET attempt = replace(attempt, '"${former}"', '"${name}"');
    `,
  },
  // The two above leave out ids and images, and some of the records.
  { name: `renamed-species/${former}/references`, sql: renameInRecords(former, name) },
]);
