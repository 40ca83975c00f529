/*
 * Gathers what the roster selection needs to show eggs as open or locked: the rosters this player
 * may pick, the album entries, and the battle progress of the current and stored pets. Content
 * availability is settled first; albums and stored pets then load side by side.
 */
import type { CloudClient } from "../../cloud/client/cloud-client";
import { ensureContentAvailability, listSelectableRosters } from "../../cloud/content/content-availability";
import type { RosterCatalogue } from "../../core/catalogue/current-catalogue";
import type { AlbumUnlocks } from "../../core/eggs/egg-options";
import { buildEggUnlockProgress } from "../../core/eggs/unlock-progress";
import type { RosterSelectOptions } from "../../panels/roster-selection/roster-selection";
import type { Logger } from "../../shared/logger";
import type { PageState } from "../state";

export interface EggOfferDeps {
  cloudClient: Pick<CloudClient, "isAuthenticated" | "listPets" | "getContentAvailability">;
  catalogue: RosterCatalogue;
  state: Readonly<PageState>;
  /** Fetches the album entries that unlock eggs. */
  readAlbums(): Promise<AlbumUnlocks>;
  logger: Logger;
}

/** Loads the rosters that the player can choose from, and the progress that unlocks their eggs. */
export async function loadEggOffer(deps: EggOfferDeps): Promise<RosterSelectOptions> {
  const { cloudClient, catalogue, state, readAlbums, logger } = deps;
  // Must finish before state.content is read for the rosters and the marketplace switch below.
  await ensureContentAvailability(cloudClient, state);
  const listed = cloudClient.isAuthenticated() ? cloudClient.listPets() : Promise.resolve({ pets: [] });
  const [unlocksByRoster, { pets: storedPets = [] }] = await Promise.all([
    readAlbums(),
    listed.catch((error) => {
      // A failed pet list costs only the progress of the stored pets, and the offer still loads. A
      // failed album read is not caught here and rejects the whole offer.
      logger.warn("Egg unlock battle progress could not be loaded:", error);
      return { pets: [] };
    }),
  ]);
  const { rosters, questAdventures: adventures } = catalogue;
  return {
    rosters: listSelectableRosters(rosters, state.content),
    unlocksByRoster,
    progression: buildEggUnlockProgress({ pet: state.pet, storedPets, rosters, adventures }),
    customRosterMarketplaceEnabled: state.content.customRosterMarketplace,
  };
}
