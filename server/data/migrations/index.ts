import type { Migration } from "../database";
import { accounts } from "./accounts";
import { adverts } from "./adverts";
import { album } from "./album";
import { albumEntries } from "./album-entries";
import { events } from "./events";
import { frames } from "./frames";
import { leases } from "./leases";
import { links } from "./links";
import { mail } from "./mail";
import { online } from "./online";
import { pets } from "./pets";
import { push } from "./push";
import { questBattles } from "./quest-battles";
import { renamedSpecies } from "./renamed-species";
import { requests } from "./requests";
import { rosterNames } from "./roster-names";
import { store } from "./store";

/**
 * One file per topic, each listed after the topics it depends on. To change a table, append a migration to
 * its topic; never edit or rename one that has been released.
 *
 * The first tables use IF NOT EXISTS because older databases have them without a record of their names.
 */
export const MIGRATIONS: readonly Migration[] = [
  ...accounts,
  ...album,
  ...frames,
  ...pets,
  ...questBattles,
  ...online,
  ...links,
  ...leases,
  ...events,
  ...push,
  ...mail,
  ...store,
  ...adverts,
  ...requests,
  ...renamedSpecies,
  ...albumEntries,
  ...rosterNames,
];
