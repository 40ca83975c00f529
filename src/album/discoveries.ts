import type { RosterCatalogue } from "../core/catalogue/current-catalogue";
import { collectBackgroundUnlocks } from "../core/quests/quest-backgrounds";
import type { VPet } from "../core/vpet";
import { DEFAULT_BACKGROUND_UNLOCK_KEY } from "../data/backgrounds";
import type { RosterRecord } from "../data/rosters";
import type { CanvasRenderer } from "../render/canvas-renderer";
import { buildBackgroundThemeCatalog } from "../render/scene/background-themes";
import type { Logger } from "../shared/logger";
import { uniqueStrings } from "../shared/stored-values";
import type { AlbumStore, UnlocksByRoster } from "./album-store";

export interface DiscoveriesDeps {
  album: AlbumStore;
  state: { readonly pet: VPet | null };
  renderer: Pick<CanvasRenderer, "albumUnlocksByRoster" | "setAlbumUnlocksByRoster" | "backgroundThemes">;
  catalogue: Pick<RosterCatalogue, "rosters" | "questAdventures">;
  listViewerRosters(): readonly RosterRecord[];
  logger: Logger;
}

/** Passes album entries on to the renderer, pet and themes, and records new discoveries in the album. */
export function createDiscoveries(deps: DiscoveriesDeps) {
  const { album, state, renderer, catalogue, logger } = deps;
  let themesKey = "";
  let eggUnlocks: UnlocksByRoster = {};

  /** The pet needs the unlocks for its evolutions and field guide. */
  function copyUnlocksToPet(pet: VPet): void {
    pet._fieldGuideUnlocks = [...(renderer.albumUnlocksByRoster[pet.rosterId] ?? [])];
  }

  /** Call whenever the album or the account may have changed. */
  function refreshAlbumUnlocks(): void {
    const { pet } = state;
    album.ensureAccountContext();
    const rosterIds = catalogue.rosters.map(({ id }) => id);
    const unlocks = album.getProjectedUnlocksByRoster(rosterIds);
    eggUnlocks = album.getEggUnlocksByRoster(rosterIds);
    renderer.setAlbumUnlocksByRoster(unlocks);
    if (pet) copyUnlocksToPet(pet);
    refreshBackgroundThemes();
  }

  /** Offers the backgrounds of played rosters and those unlocked by stories. */
  function refreshBackgroundThemes(): void {
    const { pet } = state;
    const rosters = deps.listViewerRosters();
    const activeRosterId = pet?.rosterId ?? "";
    const activatedRosterIds = activatedBackgroundRosterIds(renderer.albumUnlocksByRoster, activeRosterId);
    const questStoryUnlocks = pet?.questStoryUnlocks ?? {};
    const key = JSON.stringify([
      activeRosterId,
      activatedRosterIds,
      rosters.map(({ id }) => id),
      questStoryUnlocks,
    ]);
    if (key === themesKey) return;
    themesKey = key;
    const own = pet?.questAdventures ?? [];
    const questBackgrounds = collectBackgroundUnlocks(own.length > 0 ? own : catalogue.questAdventures);
    renderer.backgroundThemes.setCatalog(
      buildBackgroundThemeCatalog(rosters, {
        activeRosterId,
        activatedRosterIds,
        questBackgrounds,
        questStoryUnlocks,
      }),
    );
  }

  /** Syncs and returns every roster's entries. */
  async function refreshAlbumAccountSnapshot(): Promise<UnlocksByRoster> {
    await album.refreshAccountSnapshot({ rosterId: state.pet?.rosterId });
    refreshAlbumUnlocks();
    return renderer.albumUnlocksByRoster;
  }

  return {
    copyUnlocksToPet,
    refreshAlbumUnlocks,
    refreshBackgroundThemes,

    /** Loads the account's albums before a roster's pet appears, and unlocks that roster's background. */
    async openRoster(rosterId: string): Promise<void> {
      await album.load(rosterId);
      await album.refreshAccountSnapshot({ rosterId });
      await album.unlockForRoster(rosterId, DEFAULT_BACKGROUND_UNLOCK_KEY);
    },

    refreshAlbumAccountSnapshot,
    /** The entries that unlock eggs. They are replaced whenever one may have changed, so compare them by identity. */
    eggUnlocks: () => eggUnlocks,
    /** Syncs the albums first. */
    async loadEggUnlocks(): Promise<UnlocksByRoster> {
      await refreshAlbumAccountSnapshot();
      return eggUnlocks;
    },

    /** Unlocks a species that the pet has become. Eggs are not recorded. */
    recordAlbumUnlock(name: string): void {
      const species = state.pet?.ombrixData.find((entry) => entry.name === name);
      if (!species || species.stage <= 0) return;
      const rosterId = album.activeRosterId;
      void album.unlock(name).then((isNew) => {
        if (isNew) logger.info?.(`New Ombrix unlocked in Album (${rosterId}): ${name}`);
      });
    },

    /** Drains the pet's queue of encountered species into the album. */
    recordEncounters(pet: VPet): void {
      for (const { rosterId, marker, name } of pet._fieldGuideDiscoveryQueue.splice(0)) {
        void album.unlockForRoster(rosterId, marker).then(({ changed }) => {
          if (changed) logger.info?.(`Ombrix discovered in Field Guide (${rosterId}): ${name}`);
        });
      }
    },
  };
}

/** The rosters the player has raised a pet in, plus the active one. */
export function activatedBackgroundRosterIds(unlocks: UnlocksByRoster, activeRosterId: string): string[] {
  const played = Object.keys(unlocks).filter((id) => unlocks[id]?.includes(DEFAULT_BACKGROUND_UNLOCK_KEY));
  return uniqueStrings([...played, activeRosterId]).sort();
}
