/*
 * Builds one game server from its settings: it fills the skill tables, opens the database, creates
 * the services in dependency order and hands them to the HTTP app. Each service receives the
 * services it needs as arguments, so a constant must stay above the first call that uses it. The
 * database handle, the clock and the lease lock run through many of them, and the rules bundle
 * carries the common ones to the game features. The function itself neither listens on a port nor
 * schedules anything: the caller serves the app, reports the port and runs the reminders.
 */
import type { ScryptOptions } from "node:crypto";
import type { Hono } from "hono";
import { installBattleSkillCatalog } from "../src/battle/skill-catalogue";
import { installSkillTables } from "../src/battle/skill-effects";
import { buildRosterCatalog } from "../src/core/catalogue/roster-catalogue";
import { battleSkillCatalogue } from "../src/data/built-in/battle-skills";
import { canonicalRosters } from "../src/data/built-in/canonical-rosters";
import { skillEffectAssets, smallAttackBySpecies } from "../src/data/built-in/roster-tables";
import type { Random } from "../src/shared/random";
import { createAccounts } from "./accounts/accounts";
import { createAlbums } from "./accounts/album";
import { createAvatars } from "./accounts/avatars";
import { createPreferences } from "./accounts/preferences";
import { createTutorials } from "./accounts/tutorial";
import { createAdverts } from "./adverts/adverts";
import { createApp } from "./app";
import { createBattleForms } from "./battles/battle-forms";
import { createQuestBattles } from "./battles/quest-battles";
import { type Database, openDatabase } from "./data/database";
import { MIGRATIONS } from "./data/migrations";
import { createDailyRewards } from "./economy/daily-reward";
import { createEconomies } from "./economy/economies";
import { createPlayRewards } from "./economy/play-rewards";
import { createPrizeWheel } from "./economy/prize-wheel";
import { createStore } from "./economy/store";
import { createGameEvents } from "./events/game-events";
import { createFrames } from "./frames/frames";
import { createEventBattles } from "./fusion/event-battles";
import { createPairFusions } from "./fusion/pair-fusions";
import { createLeaseLock } from "./leases/lease-lock";
import { createLeases } from "./leases/leases";
import { createPhoneLinks } from "./links/phone-links";
import { createAccountMail } from "./mail/account-mail";
import { createMailer } from "./mail/mailer";
import { createMemoryInventories } from "./memory-cards/inventories";
import { createMemoryCards } from "./memory-cards/memory-cards";
import { createOnlineBattles } from "./online/online-battles";
import { createPresence } from "./online/presence";
import { createGoods } from "./payments/goods";
import { createOrders } from "./payments/orders";
import { createPaymentProvider } from "./payments/provider";
import { createDeviceControl } from "./pets/devices";
import { createEggLocks } from "./pets/egg-locks";
import { createEvolution } from "./pets/evolution";
import { createIdentities } from "./pets/identities";
import { createNewPets } from "./pets/new-pets";
import { createPetFactory } from "./pets/pet-factory";
import { createPetUpdates } from "./pets/pet-updates";
import { createPets } from "./pets/pets";
import { createNameReader } from "./pets/saved-names";
import { createSave } from "./pets/saves";
import { createStorageBox } from "./pets/storage-box";
import { createCallForecast, createCatchUp } from "./pets/time-away";
import { createTrainings } from "./pets/trainings";
import { createProfiles } from "./profiles/profiles";
import { createCareReminders } from "./push/care-reminders";
import { createPush, type Push } from "./push/push";
import { createReleases, type Releases } from "./releases/releases";
import { createPlayerHandlers } from "./requests";
import { secureRandom } from "./secure-random";
import type { Settings } from "./settings";
import { createSpeciesService } from "./species/species";
import { createConsumeHost } from "./stories/hosts";
import { createStoryEncounters } from "./stories/story-encounters";

export interface GameServer {
  app: Hono;
  /** For tests. */
  database: Database;
  /**
   * The same instance that the app receives, as is push below, so the caller and the routes work
   * on shared state.
   */
  releases: Releases;
  push: Push;
  /** The caller runs this periodically. */
  sendCareReminders(): Promise<void>;
  /** Sets the port used in links when the server has no public address. */
  setLocalPort(port: number): void;
  /**
   * Closes the database and nothing else. The services keep using that handle, so requests and
   * reminders have to stop first.
   */
  close(): void;
}

/** Injectable for tests. */
interface ServerEnvironment {
  /**
   * Milliseconds, like Date.now. Services get the function rather than a reading, so a test can
   * move the time of a running server.
   */
  now?(): number;
  random?: Random;
  /**
   * Handed to createAccounts even when undefined; unlike now, random and log, it gets no default
   * here.
   */
  passwordCost?: ScryptOptions;
  /** Reaches the payment provider. */
  fetch?: typeof fetch;
  /** Notices for the operator. */
  log?(text: string): void;
}

/** Opens the database and wires up the services and the HTTP app. */
export function openGameServer(
  settings: Settings,
  pageFolder: string,
  { now = Date.now, random = secureRandom, passwordCost, fetch, log = console.log }: ServerEnvironment = {},
): GameServer {
  const { dataFolder, maxWaitSeconds } = settings;
  // Neither install call returns anything that is kept here, and no service below is given these
  // tables, so they have to be in place before the game is played.
  installSkillTables({ skillEffectAssets, smallAttackBySpecies });
  installBattleSkillCatalog(battleSkillCatalogue);
  // With no legacy rosters passed in, the catalogue is built from the canonical ones alone.
  const { rosters, questAdventures } = buildRosterCatalog({ canonicalRosters, legacyRosters: [] });
  const database = openDatabase(dataFolder, MIGRATIONS);

  const accounts = createAccounts(database, now, passwordCost);
  const albums = createAlbums(database);
  const preferences = createPreferences(database);
  // There must be exactly one lock per server. It remembers the running command in a variable of
  // its own, so a service with a second lock would never see that a command is running and would
  // let locked-out devices change pets.
  const leaseLock = createLeaseLock(database, now);
  const economies = createEconomies(database, now, leaseLock);
  // Comes after economies, which it takes as an argument, and shares its lock, so that pets and
  // economy are closed to other devices together.
  const pets = createPets(database, economies, now, leaseLock);
  const tutorials = createTutorials(database, now);
  const memoryInventories = createMemoryInventories(database);
  const avatars = createAvatars(database, albums, now);
  const frames = createFrames({ database, pets, economies, catalogue: { rosters, questAdventures } });
  // Gets the clock but no database. The player handlers report to this instance and the online
  // battles read from it, so both need the same one.
  const presence = createPresence(now);
  const devices = createDeviceControl(now, leaseLock);
  const links = createPhoneLinks(database, devices, now, leaseLock);
  const petFactory = createPetFactory({ rosters, now, random });
  const eggLocks = createEggLocks({ rosters, adventures: questAdventures, pets, albums });
  const identities = createIdentities({ now, maxWaitSeconds });
  const petUpdates = createPetUpdates({ pets, economies, petFactory, identities, albums });
  // Dependencies that most game features share. Callers either pass the bundle whole or spread it
  // and add what they need, as createLeases does with links and save. A key added after the spread
  // would override one from here.
  const rules = {
    database,
    pets,
    petUpdates,
    economies,
    petFactory,
    identities,
    devices,
    leaseLock,
    applyBattleForm: createBattleForms({ rosters, pets, petFactory }),
    // Reads the preference at each call instead of once at startup, so a player's change applies
    // to the next evolution without a restart.
    evolutionModeOf: (accountId: number) => preferences.read(accountId).evolutionMode,
    now,
    random,
    maxWaitSeconds,
  };

  // Ordinary saves and the batches from Offline Play go through this one function, so both follow
  // the same rules for what a device may change.
  const save = createSave({ ...rules, readNames: createNameReader(rosters) });
  const releases = createReleases(settings.releases, pageFolder);
  const push = createPush({ database, settings: settings.push });
  const forecastCall = createCallForecast({ ...rules, logger: console });
  // Only built here. It runs when the caller invokes the function of the same name on the returned
  // server.
  const sendCareReminders = createCareReminders({ database, pets, forecastCall, push, now });

  // Starts as the configured port and may be replaced later, because the real port can be unknown
  // until the server listens, for example when port 0 lets the system choose one.
  let localPort = settings.port;
  // A function, not a string, because the mail and payment services are created before
  // setLocalPort can be called. If the configured port is 0 and setLocalPort(5000) follows, links
  // made afterwards name port 5000. A public address takes precedence over both.
  const siteUrl = () => settings.publicUrl ?? `http://localhost:${localPort}`;
  const mailer = createMailer({ smtp: settings.smtp, dataFolder, now, log });
  // Created ahead of the app because the app and the payment provider must work on the same
  // orders.
  const orders = createOrders({
    database,
    goods: createGoods({ economies, memoryInventories, now }),
    now,
    log,
  });

  // Services used only by the routes are created inline; those that others also need have a
  // constant above. The spread of the player handlers stands before the named keys, so a named key
  // would win if both had the same name.
  const app = createApp({
    accountMail: createAccountMail({ database, accounts, mailer, siteUrl, now }),
    orders,
    paymentProvider: createPaymentProvider({ settings: settings.payments, orders, siteUrl, fetch, log }),
    adverts: createAdverts({ settings: settings.adverts, database, economies, now }),
    releases,
    push,
    ...createPlayerHandlers(database, accounts, now, leaseLock, presence.hear),
    pageFolder,
    rosters,
    now,
    accounts,
    albums,
    eggLocks,
    preferences,
    economies,
    pets,
    devices,
    avatars,
    frames,
    profiles: createProfiles({ database, avatars, frames, pets, rosters }),
    species: createSpeciesService(rosters),
    tutorials,
    dataFolder,
    isPublic: Boolean(settings.publicUrl),
    dailyRewards: createDailyRewards(database, economies, now),
    playRewards: createPlayRewards(database, economies, now),
    prizeWheel: createPrizeWheel(economies, now, random),
    store: createStore(rules),
    links,
    leases: createLeases({ ...rules, links, save }),
    gameEvents: createGameEvents({ ...rules, links }),
    storageBox: createStorageBox({
      ...rules,
      links,
      tutorials,
      newPets: createNewPets({ ...rules, rosters, eggLocks }),
      catchUp: createCatchUp({ ...rules, logger: console }),
    }),
    save,
    trainings: createTrainings(rules),
    online: createOnlineBattles({ ...rules, avatars, presence, leaseLock, notify: push.sendInvitation }),
    questBattles: createQuestBattles(rules),
    eventBattles: createEventBattles(rules),
    completeKinvex: createPairFusions({ ...rules, links }),
    attemptEvolution: createEvolution(rules),
    memoryCards: createMemoryCards({ ...rules, memoryInventories }),
    storyEncounters: createStoryEncounters(rules),
    consumeHost: createConsumeHost({ ...rules, links }),
  });
  const setLocalPort = (port: number) => {
    // Changes the variable that siteUrl reads, so links made from now on use the new port; links
    // already sent keep the old one.
    localPort = port;
  };
  return { app, database, setLocalPort, releases, push, sendCareReminders, close: database.close };
}
