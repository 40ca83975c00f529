import type { RosterCatalogue } from "../core/catalogue/current-catalogue";
import { collectBackgroundUnlocks } from "../core/quests/quest-backgrounds";
import type { VPet } from "../core/vpet";
import { DEFAULT_BACKGROUND_UNLOCK_KEY } from "../data/backgrounds";
import type { RosterRecord } from "../data/rosters";
import type { CanvasRenderer } from "../render/canvas-renderer";
import { buildBackgroundThemeCatalog } from "../render/scene/background-themes";
import type { Logger } from "../shared/logger";
import { distinctTexts } from "../shared/stored-values";
import type { AlbumStore, UnlocksByRoster } from "./album-store";

export interface DiscoveriesDeps {
  album: AlbumStore;
  state: { readonly pet: VPet | null };
  renderer: Pick<
    CanvasRenderer,
    "albumUnlocksByRoster" | "setAlbumUnlocks" | "setAlbumUnlocksByRoster" | "backgroundThemes"
  >;
  catalogue: Pick<RosterCatalogue, "rosters" | "questAdventures">;
  /** What the player may see of the rosters. */
  viewerRosters(): readonly RosterRecord[];
  logger: Logger;
}

export type Discoveries = ReturnType<typeof createDiscoveries>;

/** Brings the album's entries to everything that goes by them, and what the game discovers into the album. */
export function createDiscoveries(deps: DiscoveriesDeps) {
  const { album, state, renderer, catalogue, logger } = deps;
  let themesKey = "";

  /** A creature knows what has been discovered, for its evolutions and its field guide. */
  function teach(pet: VPet): void {
    const unlocks = structuredClone(renderer.albumUnlocksByRoster) as Record<string, string[]>;
    pet._fieldGuideUnlocksByRoster = unlocks;
    pet._fieldGuideUnlocks = [...(unlocks[pet.rosterId] ?? [])];
  }

  /** To be called whenever the album or its account may have changed. */
  function refresh(): void {
    const { pet } = state;
    album.ensureAccountContext();
    const unlocks = album.getProjectedUnlocksByRoster(catalogue.rosters.map(({ id }) => id));
    renderer.setAlbumUnlocksByRoster(unlocks);
    renderer.setAlbumUnlocks(unlocks[album.activeRosterId ?? pet?.rosterId ?? ""] ?? []);
    if (pet) teach(pet);
    refreshThemes();
  }

  /** Offers the backgrounds of rosters that have been played, and those that stories have opened. */
  function refreshThemes(): void {
    const { pet } = state;
    const rosters = deps.viewerRosters();
    const activeRosterId = pet?.rosterId ?? "";
    const activatedRosterIds = playedRosterIds(renderer.albumUnlocksByRoster, activeRosterId);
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

  return {
    teach,
    refresh,
    refreshThemes,

    /** Shows the album of a roster whose creature is about to appear, which also opens its background. */
    async openRoster(rosterId: string): Promise<void> {
      await album.load(rosterId);
      await album.unlockForRoster(rosterId, DEFAULT_BACKGROUND_UNLOCK_KEY);
    },

    /** Every roster's entries, as the account has them now. */
    async readAll(): Promise<UnlocksByRoster> {
      await album.refreshAccountSnapshot({ rosterId: state.pet?.rosterId });
      refresh();
      return renderer.albumUnlocksByRoster;
    },

    /** Notes a species that the creature has become; an egg is none. */
    recordSpecies(name: string): void {
      const species = state.pet?.ombrixData.find((entry) => entry.name === name);
      if (species && (species.stage ?? 0) > 0) void album.unlock(name);
    },

    /** Takes over what the creature has met. */
    recordEncounters(pet: VPet): void {
      for (const { rosterId, marker, name } of pet._fieldGuideDiscoveryQueue.splice(0)) {
        void album.unlockForRoster(rosterId, marker).then(({ changed }) => {
          if (changed) logger.info?.(`Ombrix discovered in Field Guide (${rosterId}): ${name}`);
        });
      }
    },
  };
}

/** The rosters that the player has raised a creature of, and the present one. */
export function playedRosterIds(unlocks: UnlocksByRoster, activeRosterId: string): string[] {
  const played = Object.keys(unlocks).filter((id) => unlocks[id]?.includes(DEFAULT_BACKGROUND_UNLOCK_KEY));
  return distinctTexts([...played, activeRosterId]).sort();
}
