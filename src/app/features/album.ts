import { TOKEN_KEY } from "../../cloud/client/client-core";
import { createEggNotices } from "../../panels/overlays/egg-notice";
import type { Feature } from "../feature";
import type { Game } from "../game/game";
import { createEggWatch } from "../unlocks/egg-watch";

/** Records what the player discovers, and announces the eggs that this unlocks. */
export function album(game: Game): Feature {
  const { client, state, catalogue, renderer, panels, account, firstScreen, playSound, logger } = game;
  const { discoveries } = account;
  const notices = createEggNotices({
    panels,
    playSound,
    isFree: () =>
      state.pet?.screen === "GAME" && !state.pet.isEvolving && !firstScreen.rosterSelection.state(),
  });
  window.addEventListener(
    "storage",
    ({ key }) => key === TOKEN_KEY && discoveries.refreshAlbumAccountSnapshot(),
  );

  return {
    steps: {
      discoveries(pet, { result }) {
        discoveries.recordEncounters(pet);
        if (result && "needsSave" in result) discoveries.refreshBackgroundThemes();
      },
      eggUnlocks: createEggWatch({
        client,
        state,
        catalogue,
        album: account.album,
        renderer,
        notices,
        logger,
      }),
    },
    onPetCreated: discoveries.copyUnlocksToPet,
    beforeFirstScreen: () => discoveries.refreshAlbumUnlocks(),
  };
}
