import type { Feature } from "../feature";
import type { Game } from "../game/game";
import { playedPet } from "../state";
import { androidShell } from "../widget/android-shell";
import { createStatePublisher } from "../widget/publish-state";
import { widgetRow } from "../widget/widget-row";
import { openWidgetTarget } from "../widget/widget-target";

/** The Android home-screen widget: the state it reads from the canvas, and the shortcuts it opens. */
export function widget({
  state,
  renderer,
  render,
  panels,
  firstScreen,
  commands,
  showDevice,
  logger,
}: Game): Feature {
  const { openSettings, openStorage } = commands;
  const getPet = () => playedPet(state);
  // The settings row asks the bridge each time it is drawn.
  androidShell.__zelvoRefreshNativeWidgetStatus = async () => {
    if (panels.current()?.attributes().screen === "CANVAS_SETTINGS") await render();
  };
  return {
    settingsRows: { widget: widgetRow(androidShell.AndroidWidget, logger) },
    afterDraw: createStatePublisher({
      state,
      renderer,
      openPanel: panels.current,
      isFusing: commands.isFusing,
      rosterSelection: firstScreen.rosterSelection.state,
      hasWidgetBridge: () => typeof androidShell.AndroidWidget?.publishState === "function",
    }),
    onReady: () => openWidgetTarget({ location, history, getPet, openSettings, openStorage, showDevice }),
  };
}
