import type { ScryptOptions } from "node:crypto";
import type { Hono } from "hono";
import { installSkillTables } from "../src/battle/skill-effects";
import { buildRosterCatalog } from "../src/core/catalogue/roster-catalogue";
import { canonicalRosters } from "../src/data/built-in/canonical-rosters";
import { skillEffectAssets, smallAttackBySpecies } from "../src/data/built-in/roster-tables";
import type { Random } from "../src/shared/random";
import { createAccounts } from "./accounts/accounts";
import { createAlbums } from "./accounts/album";
import { createAvatars } from "./accounts/avatars";
import { createFrames } from "./accounts/frames";
import { createPreferences } from "./accounts/preferences";
import { createTutorials } from "./accounts/tutorial";
import { createApp } from "./app";
import { openDatabase } from "./data/database";
import { tables } from "./data/tables";
import { createDailyRewards } from "./economy/daily-reward";
import { createPlayRewards } from "./economy/play-rewards";
import { createPrizeWheel } from "./economy/prize-wheel";
import { createPurses } from "./economy/purse";
import { createStore } from "./economy/store";
import { createCreatures } from "./pets/creatures";
import { createDeviceControl } from "./pets/devices";
import { createEvolution } from "./pets/evolution";
import { createIdentities } from "./pets/identities";
import { createPets } from "./pets/pets";
import { createSave } from "./pets/saves";
import { createStorageBox } from "./pets/storage-box";
import { createStories } from "./pets/stories";
import { createTrainings } from "./pets/trainings";
import { createPlayerHandlers } from "./requests";
import type { Settings } from "./settings";

export interface GameServer {
  app: Hono;
  close(): void;
}

/** What differs in tests. */
interface Surroundings {
  now(): number;
  random: Random;
  passwordCost?: ScryptOptions;
}

/** Everything behind the port: the players' data and the app that answers from them. */
export function openGameServer(
  { dataFolder, longestWaitSeconds }: Settings,
  pageFolder: string,
  { now, random, passwordCost }: Surroundings = { now: Date.now, random: Math.random },
): GameServer {
  installSkillTables({ skillEffectAssets, smallAttackBySpecies });
  const { rosters } = buildRosterCatalog({ canonicalRosters, legacyRosters: [] });
  const database = openDatabase(dataFolder, tables);

  const accounts = createAccounts(database, now, passwordCost);
  const albums = createAlbums(database);
  const preferences = createPreferences(database);
  const purses = createPurses(database, now);
  const pets = createPets(database, purses, now);
  const devices = createDeviceControl(now);
  const creatures = createCreatures({ rosters, now, random });
  const identities = createIdentities({ creatures, now, longestWaitSeconds });
  const rules = { database, pets, purses, creatures, identities, devices, now, random, longestWaitSeconds };

  const app = createApp({
    ...createPlayerHandlers(database, accounts, now),
    pageFolder,
    rosters,
    now,
    accounts,
    albums,
    preferences,
    purses,
    pets,
    devices,
    avatars: createAvatars(database, now),
    frames: createFrames(database),
    tutorials: createTutorials(database, now),
    dailyRewards: createDailyRewards(database, purses, now),
    playRewards: createPlayRewards(database, purses, now),
    prizeWheel: createPrizeWheel(purses, now, random),
    store: createStore(rules),
    storageBox: createStorageBox(rules),
    save: createSave(rules),
    trainings: createTrainings(rules),
    attemptEvolution: createEvolution({
      ...rules,
      evolutionModeOf: (accountId) => preferences.read(accountId).evolutionMode,
      albumOf: albums.unlocks,
    }),
    resolveStory: createStories(pets, creatures),
  });
  return { app, close: database.close };
}
