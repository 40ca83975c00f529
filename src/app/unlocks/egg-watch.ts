import type { AlbumStore } from "../../album/album-store";
import type { CloudClient } from "../../cloud/client/cloud-client";
import { selectableRosters } from "../../cloud/content/content-availability";
import type { RosterCatalogue } from "../../core/catalogue/current-catalogue";
import { groupRostersByDevice } from "../../core/catalogue/device-groups";
import { type AlbumUnlocks, type EggOption, eggOptionsForDevice } from "../../core/eggs/egg-options";
import { buildEggUnlockProgress } from "../../core/eggs/unlock-progress";
import type { VPet } from "../../core/vpet";
import type { EggNotice, EggNotices } from "../../panels/overlays/egg-notice";
import type { Logger } from "../../shared/logger";
import type { FrameStep } from "../loop/frame-loop";
import type { PageState } from "../state";

export interface EggWatchDeps {
  client: Pick<CloudClient, "isAuthenticated" | "claimPresentation">;
  state: Readonly<Pick<PageState, "content">>;
  catalogue: RosterCatalogue;
  album: Pick<AlbumStore, "unlockForRoster">;
  /** Holds another map whenever an album has changed. */
  renderer: { readonly albumUnlocksByRoster: AlbumUnlocks };
  notices: EggNotices;
  logger: Logger;
}

/** Finds out in every frame whether the player has earned an egg, and tells of each once. */
export function createEggWatch(deps: EggWatchDeps): FrameStep {
  const { client, state, catalogue, album, renderer, notices, logger } = deps;
  let judgedAlbums: AlbumUnlocks | null = null;
  let judgedDeeds = "";
  let isJudging = false;

  function earnedEggs(pet: VPet): EggNotice[] {
    const { rosters, questAdventures: adventures } = catalogue;
    const progress = buildEggUnlockProgress({ pet, storedPets: [], rosters, adventures });
    const official = selectableRosters(rosters, state.content).filter((roster) => roster.official !== false);
    return groupRostersByDevice(official).flatMap((device) =>
      eggOptionsForDevice(device, renderer.albumUnlocksByRoster, progress)
        .filter(({ shouldNotify }) => shouldNotify)
        .map((egg) => ({ egg, deviceName: device.name })),
    );
  }

  /** Notes an egg in the album; false when another of the player's devices has told of it. */
  async function claim({ rosterId, unlockMarker }: EggOption): Promise<boolean> {
    const key = `egg-unlock:${rosterId}:${unlockMarker}`;
    const claimed = client.isAuthenticated() ? (await client.claimPresentation(key)).claimed : undefined;
    const { changed } = await album.unlockForRoster(rosterId, unlockMarker);
    return claimed ?? changed;
  }

  async function tellOfEarned(pet: VPet): Promise<void> {
    isJudging = true;
    try {
      for (const notice of earnedEggs(pet)) if (await claim(notice.egg)) notices.announce(notice);
    } catch (error) {
      logger.warn("Egg unlock check failed:", error);
    }
    isJudging = false;
  }

  return (pet) => {
    notices.openNext();
    if (isJudging) return;
    const { wins, questAdventureId, pathsProgress, questAdventureProgress, questStoryUnlocks } = pet;
    const deeds = JSON.stringify([
      wins,
      questAdventureId,
      pathsProgress,
      questAdventureProgress,
      questStoryUnlocks,
    ]);
    if (deeds === judgedDeeds && renderer.albumUnlocksByRoster === judgedAlbums) return;
    judgedDeeds = deeds;
    judgedAlbums = renderer.albumUnlocksByRoster;
    void tellOfEarned(pet);
  };
}
