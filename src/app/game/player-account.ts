import { createEconomyState } from "../../account/economy/economy-state";
import { createPlayRewards } from "../../account/economy/play-rewards";
import { createAlbumStore } from "../../album/album-store";
import { createDiscoveries } from "../../album/discoveries";
import type { CloudClient } from "../../cloud/client/cloud-client";
import { viewerRosters } from "../../cloud/content/content-availability";
import type { RosterCatalogue } from "../../core/catalogue/current-catalogue";
import { createFrames } from "../../panels/frames/frames";
import type { CanvasRenderer } from "../../render/canvas-renderer";
import type { Logger } from "../../shared/logger";
import type { KeyValueStore } from "../../shared/storage";
import type { PageState } from "../state";

export interface PlayerAccountDeps {
  client: CloudClient;
  state: Readonly<PageState>;
  storage: KeyValueStore;
  renderer: CanvasRenderer;
  catalogue: RosterCatalogue;
  hasGuestPet(): boolean;
  render(): unknown;
  logger: Logger;
}

export type PlayerAccount = ReturnType<typeof createPlayerAccount>;

/** What belongs to the player and not to one creature: purse, album and frames. */
export function createPlayerAccount(deps: PlayerAccountDeps) {
  const { state, catalogue } = deps;
  const economy = createEconomyState({ ...deps, play: state, now: Date.now });
  const settlePlayRewards = createPlayRewards({ ...deps, economy, now: Date.now });
  const album = createAlbumStore({ ...deps, onChange: () => discoveries.refresh() });
  const discoveries = createDiscoveries({
    ...deps,
    album,
    viewerRosters: () => viewerRosters(catalogue.rosters, state.content),
  });
  const frames = createFrames({ ...deps, onUnlocked: discoveries.readAll });
  return { economy, settlePlayRewards, album, discoveries, frames };
}
