/*
 * Each frame, the watch compares the pet's progress, the albums and the stored pets with those of
 * its last check, and does nothing if they are the same. Otherwise it works out which eggs are due
 * for a notice and hands them to the queue. The queue later runs the claim, which asks the server
 * if the player is signed in, writes the album and decides whether the notice is shown. That write
 * replaces the album map and so causes one more check, where the queue drops keys it already
 * knows.
 */
import type { AlbumStore } from "../../album/album-store";
import type { CloudClient } from "../../cloud/client/cloud-client";
import { listSelectableRosters } from "../../cloud/content/content-availability";
import type { RosterCatalogue } from "../../core/catalogue/current-catalogue";
import { groupRostersByDevice } from "../../core/catalogue/device-groups";
import { type AlbumUnlocks, type EggOption, eggOptionsForDevice } from "../../core/eggs/egg-options";
import { buildEggUnlockProgress, type ListedOrigin } from "../../core/eggs/unlock-progress";
import type { VPet } from "../../core/vpet";
import type { EggNotice } from "../../panels/overlays/egg-notice";
import type { FrameStep } from "../loop/frame-loop";
import type { PageState } from "../state";
import type { NoticeQueue } from "./notice-queue";

export interface EggWatchDeps {
  cloudClient: Pick<CloudClient, "isAuthenticated" | "claimPresentation">;
  state: Readonly<Pick<PageState, "content">>;
  catalogue: RosterCatalogue;
  album: Pick<AlbumStore, "unlockForRoster">;
  /** The map is replaced whenever an album changes, so it can be compared by identity. */
  eggUnlocks(): AlbumUnlocks;
  /** Replaced whenever the list is reloaded. Their wins unlock eggs too. */
  storedPets(): readonly ListedOrigin[];
  notices: Pick<NoticeQueue, "add">;
  showNotice(notice: EggNotice): void;
}

/** Checks for newly unlocked eggs whenever progress or an album changes, and announces each once. */
export function createEggWatch(deps: EggWatchDeps): FrameStep {
  const { cloudClient, state, catalogue, album, notices, showNotice } = deps;
  let lastAlbums: AlbumUnlocks | null = null;
  let lastStoredPets: readonly ListedOrigin[] | null = null;
  // No JSON text is empty, so the first frame always runs a check.
  let lastProgressKey = "";

  function newlyUnlockedEggs(pet: VPet): EggNotice[] {
    const { rosters, questAdventures: adventures } = catalogue;
    const progress = buildEggUnlockProgress({ pet, storedPets: deps.storedPets(), rosters, adventures });
    // Only an explicit `false` excludes a roster; one without an `official` value is kept.
    const official = listSelectableRosters(rosters, state.content).filter(
      (roster) => roster.official !== false,
    );
    return groupRostersByDevice(official).flatMap((device) =>
      eggOptionsForDevice(device, deps.eggUnlocks(), progress)
        .filter(({ shouldNotify }) => shouldNotify)
        .map((egg) => ({ egg, deviceName: device.name })),
    );
  }

  /** Records the egg in the album. Returns false if it has already been announced, here or on another device. */
  async function claim(key: string, { rosterId, unlockMarker }: EggOption): Promise<boolean> {
    // The server comes before the album. If the call fails, the album is untouched and the queue
    // can repeat the whole claim.
    const claimed = cloudClient.isAuthenticated()
      ? (await cloudClient.claimPresentation(key)).claimed
      : undefined;
    const { changed } = await album.unlockForRoster(rosterId, unlockMarker);
    // The server's answer wins, even if it is false. For a guest it is undefined, and the egg
    // counts as new if the album changed.
    return claimed ?? changed;
  }

  function announceEggUnlocks(pet: VPet): void {
    for (const notice of newlyUnlockedEggs(pet)) {
      // The same key stops duplicates in the queue and identifies the claim on the server.
      const key = `egg-unlock:${notice.egg.rosterId}:${notice.egg.unlockMarker}`;
      notices.add({
        key,
        kind: "Egg",
        claim: async () => ((await claim(key, notice.egg)) ? () => showNotice(notice) : null),
      });
    }
  }

  return (pet) => {
    const { wins, questAdventureId, pathsProgress, questAdventureProgress, questStoryUnlocks } = pet;
    // Compared as text, so that changes made inside the nested progress objects are noticed too.
    const progressKey = JSON.stringify([
      wins,
      questAdventureId,
      pathsProgress,
      questAdventureProgress,
      questStoryUnlocks,
    ]);
    const isSameAccount = deps.eggUnlocks() === lastAlbums && deps.storedPets() === lastStoredPets;
    if (progressKey === lastProgressKey && isSameAccount) return;
    lastStoredPets = deps.storedPets();
    lastProgressKey = progressKey;
    lastAlbums = deps.eggUnlocks();
    announceEggUnlocks(pet);
  };
}
