/*
 * Records encounters on the pet's steps and, every half second, checks for newly unlocked eggs,
 * whose notice opens in the panels. Both share the account's discoveries, which also give a new
 * pet its unlocks and are refreshed before the first screen. A storage event, which browsers send
 * for changes made by other tabs, refreshes the account snapshot when the sign-in token changes.
 */
import { TOKEN_KEY } from "../../cloud/client/client-core";
import { openEggNotice } from "../../panels/overlays/egg-notice";
import type { Feature } from "../feature";
import type { Game } from "../game/game";
import { everySeconds } from "../loop/frame-loop";
import { createEggWatch } from "../unlocks/egg-watch";

const EGG_WATCH_SECONDS = 0.5;

/** Records what the player discovers, and announces the eggs that this unlocks. */
export function album(game: Game): Feature {
  const { cloudClient, state, catalogue, panels, account, playSound } = game;
  const { discoveries } = account;
  window.addEventListener(
    "storage",
    ({ key }) => key === TOKEN_KEY && discoveries.refreshAlbumAccountSnapshot(),
  );

  return {
    steps: {
      discoveries(pet, { result }) {
        discoveries.recordEncounters(pet);
        // Presence of the key decides, not its value: a result with needsSave set to false
        // refreshes the themes too.
        if (result && "needsSave" in result) discoveries.refreshBackgroundThemes();
      },
      eggUnlocks: everySeconds(
        EGG_WATCH_SECONDS,
        createEggWatch({
          cloudClient,
          state,
          catalogue,
          album: account.album,
          eggUnlocks: discoveries.eggUnlocks,
          storedPets: game.services.petStorage.storedPets,
          notices: game.unlockNotices,
          showNotice: (notice) => openEggNotice({ panels, playSound }, notice),
        }),
      ),
    },
    onPetCreated: discoveries.copyUnlocksToPet,
    beforeFirstScreen: () => discoveries.refreshAlbumUnlocks(),
  };
}
