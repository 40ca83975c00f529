import { ALBUM_PAGE, openAlbumAt } from "../../panels/status/status-window";
import type { Feature } from "../feature";
import type { Game } from "../game/game";
import { canLeaveScreen } from "../pet/interruptions";
import { playedPet } from "../state";

export function fieldGuide({ state, renderer, showDevice, playSound }: Game): Feature {
  function openFieldGuide(): void {
    const pet = playedPet(state);
    if (!pet || !canLeaveScreen(pet)) return;
    Object.assign(pet, { screen: "STATUS", menuPage: ALBUM_PAGE });
    playSound("Decision");
    showDevice();
  }
  return {
    commands: {
      openFieldGuide,
      openSpeciesProfile: ({ name }) => state.pet && openAlbumAt(name, state.pet, renderer),
    },
    menuEntries: { "field-guide": openFieldGuide },
  };
}
