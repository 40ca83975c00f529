import { findRosterEntry } from "../core/catalogue/find-species";
import { testEnvironment } from "../core/testing";
import type { EvolutionMode } from "../data/pet-fields";
import type { RosterRecord } from "../data/rosters";
import { createUuid } from "../shared/ids";
import type { KeyValueStore } from "../shared/storage";
import type { CloudClientDeps } from "./client/cloud-client";
import { createGameServices } from "./game-services";
import { noOfflinePlay, type OfflinePlay } from "./offline/offline-play";
import type { PetPage, PlayState } from "./pet-page";
import { pageScheduler } from "./scheduler";
import { memoryStorage, testClient } from "./testing";

export interface GamePageOptions extends Partial<Pick<CloudClientDeps, "fetch" | "userAgent">> {
  rosters: readonly RosterRecord[];
  now(): number;
  storage?: KeyValueStore;
  offline?: OfflinePlay;
}

/** A page without a screen: the game as a player's device runs it, and what the player was told. */
export function gamePage({ rosters, now, storage = memoryStorage(), offline, ...network }: GamePageOptions) {
  const environment = { ...testEnvironment(), now, createId: createUuid };
  const connection = { isOnline: true };
  const isOnline = () => connection.isOnline;
  const client = testClient({ storage, now, isOnline, ...network });
  const play: PlayState = { pet: null, isPlayedElsewhere: false, isReconnecting: false };
  const document = Object.assign(new EventTarget(), { hidden: false, getElementById: () => null });
  const window = new EventTarget();
  /** What the page was asked to do that a player notices, oldest first. */
  const told: string[] = [];
  const album = new Set<string>();
  const tell = (event: string) => () => void told.push(event);
  let mode: EvolutionMode = "automatic";
  const page: PetPage = {
    openRoster: async () => {},
    loadSheet: async () => null,
    equipPet: () => {},
    welcomePet: () => {},
    refreshView: () => {},
    resetFrameClock: () => {},
    applyEconomy: () => {},
    persistPetEnergy: () => {},
    refreshAccount: () => {},
    recordAlbumUnlock: (species) => album.add(species),
    evolutionMode: {
      get: () => mode,
      set: (chosen) => {
        mode = chosen;
      },
    },
    reportUnloadable: ({ name }) => told.push(`cannot show ${name}`),
    reportOnlineOnly: (change) => told.push(`${change} needs the server`),
    requireSignIn: tell("sign in"),
    chooseSecondEgg: async () => false,
    openStorage: tell("storage"),
    openLowEnergyPopup: tell("low energy"),
  };
  const services = createGameServices({
    client,
    play,
    page,
    catalogue: { findRoster: (id) => rosters.find((roster) => roster.id === id), findRosterEntry },
    offline: offline ?? noOfflinePlay,
    storage,
    document,
    window,
    startWorker: () => null,
    scheduler: pageScheduler,
    environment,
    isOnline,
    logger: environment.logger,
  });
  services.install();

  return {
    ...services,
    client,
    play,
    page,
    storage,
    connection,
    document,
    window,
    told,
    album,
    logged: environment.logged,

    /** What the frame loop does with one step of the creature's time. */
    async step(seconds: number): Promise<void> {
      const result = play.pet?.update(seconds);
      await services.evolution.process();
      if (!result) return;
      if ("needsSave" in result) await services.saveGame(result.forceSave);
      else if ("rebirth" in result) await services.rebirthPartner();
      else {
        const target = result.evolutionTarget ?? play.pet?.checkEvolutionRequirements();
        await services.evolveTo(target ?? "");
      }
    },
  };
}
