import type { Feature } from "../feature";
import type { Game } from "../game/game";
import { playedPet } from "../state";
import { createStatePublisher } from "../widget/publish-state";
import { openWidgetTarget } from "../widget/widget-target";

/** The Android home-screen widget: the state it reads from the canvas, and the shortcuts it opens. */
export function widget({ state, renderer, panels, firstScreen, commands, showDevice }: Game): Feature {
  const { openSettings, openStorage } = commands;
  const getPet = () => playedPet(state);
  return {
    afterDraw: createStatePublisher({
      state,
      renderer,
      openPanel: panels.current,
      rosterSelection: firstScreen.rosterSelection.state,
    }),
    onReady: () => openWidgetTarget({ location, history, getPet, openSettings, openStorage, showDevice }),
  };
}
