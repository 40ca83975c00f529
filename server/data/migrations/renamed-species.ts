import { RENAMED_SPECIES } from "../../../src/data/renamed-species";
import type { Migration } from "../database";

/** One migration per rename. Quoted names are replaced anywhere in a pet, which covers its lineage too. */
export const renamedSpecies: readonly Migration[] = [...RENAMED_SPECIES].map(([former, name]) => ({
  name: `renamed-species/${former}`,
  sql: `
    UPDATE pets SET
      state = replace(state, '"${former}"', '"${name}"'),
      authority = replace(authority, '"${former}"', '"${name}"');
    UPDATE OR IGNORE album_unlocks SET species = '${name}' WHERE species = '${former}';
  `,
}));
