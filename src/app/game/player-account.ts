/*
 * Builds the parts that outlast a single pet and links them: a change in the album refreshes the
 * discoveries, an unlocked frame refreshes their account snapshot, and the frames hand new economy
 * data to the economy. Discoveries and frames share one function for listing rosters, so both work
 * from the same selection.
 */
import { createEconomyState } from "../../account/economy/economy-state";
import { createAlbumStore } from "../../album/album-store";
import { createDiscoveries } from "../../album/discoveries";
import type { CloudClient } from "../../cloud/client/cloud-client";
import { listViewerRosters } from "../../cloud/content/content-availability";
import type { RosterCatalogue } from "../../core/catalogue/current-catalogue";
import { runFrameChangeFade } from "../../panels/frames/frame-fade";
import { createFrames } from "../../panels/frames/frames";
import type { CanvasRenderer } from "../../render/canvas-renderer";
import type { Logger } from "../../shared/logger";
import type { KeyValueStore } from "../../shared/storage";
import type { PageState } from "../state";

export interface PlayerAccountDeps {
  cloudClient: CloudClient;
  state: Readonly<PageState>;
  storage: KeyValueStore;
  renderer: CanvasRenderer;
  catalogue: RosterCatalogue;
  hasGuestPet(): boolean;
  isOfflinePlayActive(): boolean;
  render(): unknown;
  logger: Logger;
}

export type PlayerAccount = ReturnType<typeof createPlayerAccount>;

/** State that belongs to the account rather than to one pet: economy, album and frames. */
export function createPlayerAccount(deps: PlayerAccountDeps) {
  const { state, catalogue } = deps;
  const economy = createEconomyState({ ...deps, state, now: Date.now });
  // `discoveries` needs the album and is declared below, so this callback must not run before that
  // line has.
  const album = createAlbumStore({ ...deps, onChange: () => discoveries.refreshAlbumUnlocks() });
  // Lists the rosters anew at each call, so the result follows `state.content` when that changes.
  const listRosters = () => listViewerRosters(catalogue.rosters, state.content);
  const discoveries = createDiscoveries({
    ...deps,
    album,
    listViewerRosters: listRosters,
  });
  const frames = createFrames({
    ...deps,
    listRosters,
    applyEconomy: economy.applyEconomy,
    onUnlocked: discoveries.refreshAlbumAccountSnapshot,
    // Fades the whole page body, not just the device.
    fade: (apply) => runFrameChangeFade(document.body, apply),
  });
  return { economy, album, discoveries, frames };
}
