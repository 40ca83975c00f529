import { buildRosterCatalog } from "../../../src/core/catalogue/roster-catalogue";
import { canonicalRosters } from "../../../src/data/built-in/canonical-rosters";
import { rosterAliases } from "../../../src/data/built-in/roster-tables";
import { listEggRouteIds } from "../../pets/pet-factory";
import type { Migration } from "../database";

/** Where a pet's battle snapshot names its roster. */
const snapshotNames = (snapshot: string) => [
  `${snapshot}.rosterId`,
  `${snapshot}.battleForm.baseRosterId`,
  `${snapshot}.battleForm.components[0].rosterId`,
];

/** Every column with records that name a pet's roster, and where they do. */
const RECORDS = [
  ["pets", "state", ["$.rosterId", "$.eggRosterId"]],
  ["defenders", "snapshot", ["$.rosterId"]],
  ["ladder", "snapshot", ["$.rosterId"]],
  ["invitations", "terms", ["$.partner.rosterId"]],
  ["invitations", "battle", ["$.attackerSnapshot", "$.defenderSnapshot"].flatMap(snapshotNames)],
] as const;

/** Likewise for the lists of an account. */
const LISTS = [
  ["memory-cards", "$.memories", ["$.rosterId", "$.battleSnapshot.rosterId"]],
  ["battle-history", "$", ["$.attackerSnapshot.rosterId", "$.defenderSnapshot.rosterId"]],
] as const;

/** All that `String.trim` removes. */
const WHITE_SPACE = Array.from({ length: 0x10000 }, (_, code) => code).filter(
  (code) => String.fromCharCode(code).trim() === "",
);

const quoted = (text: string) => `'${text.replaceAll("'", "''")}'`;

const hasWrongName = (record: string, paths: readonly string[]) =>
  paths.map((path) => `${record} ->> '${path}' NOT IN (SELECT id FROM roster_names)`).join(" OR ");

/** The record with the catalogue's ids. Leaves out the paths that it lacks, and names that no roster has. */
function corrected(record: string, paths: readonly string[]): string {
  const changes = paths.map((path) => {
    const name = `${record} ->> '${path}'`;
    const id = `SELECT id FROM roster_names WHERE name = trim(${name}, char(${WHITE_SPACE.join()}))`;
    return `'${path}', coalesce((${id}), ${name})`;
  });
  return `json_replace(${record}, ${changes.join()})`;
}

const correctRecords = ([table, column, paths]: (typeof RECORDS)[number]) => `
  UPDATE ${table} SET ${column} = ${corrected(column, paths)} WHERE ${hasWrongName(column, paths)};`;

const correctLists = ([topic, list, paths]: (typeof LISTS)[number]) => `
  UPDATE account_records SET record = json_replace(record, '${list}',
    (SELECT json_group_array(${corrected("value", paths)}) FROM json_each(record, '${list}')))
  WHERE topic = '${topic}'
    AND EXISTS (SELECT 1 FROM json_each(record, '${list}') WHERE ${hasWrongName("value", paths)});`;

/** An uploaded pet used to keep the names of its roster and egg as they were sent, whatever their length. */
export const rosterNames: readonly Migration[] = [
  {
    name: "pets/roster-names",
    sql() {
      const { rosters } = buildRosterCatalog({ canonicalRosters, legacyRosters: [] });
      const names = new Map([
        ...Object.entries(rosterAliases),
        ...rosters.map(({ id }) => [id, id] as const),
      ]);
      return `
        CREATE TEMP TABLE roster_names (name TEXT PRIMARY KEY, id TEXT NOT NULL) WITHOUT ROWID;
        INSERT INTO roster_names VALUES ${[...names].map((row) => `(${row.map(quoted).join()})`).join()};
        ${RECORDS.map(correctRecords).join("")}
        ${LISTS.map(correctLists).join("")}
        UPDATE pets SET state = json_set(state, '$.eggRosterId', state ->> '$.rosterId')
          WHERE ${hasWrongName("state", ["$.eggRosterId"])};
        UPDATE pets SET state = json_set(state, '$.eggRouteId', NULL)
          WHERE state ->> '$.eggRouteId' NOT IN (${listEggRouteIds(rosters).map(quoted).join()});
        DROP TABLE roster_names;
      `;
    },
  },
];
