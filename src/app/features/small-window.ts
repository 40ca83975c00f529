import type { Feature } from "../feature";
import type { Game } from "../game/game";
import { canOpenSmallWindow, createSmallWindow } from "../window/small-window";

const BUTTON = `
  <button id="btn-pip" class="corner-button" type="button" aria-label="Open in a small window"
    title="Open in a small window">
    <svg width="22" height="18" viewBox="0 0 11 9" fill="currentColor" fill-rule="evenodd" aria-hidden="true">
      <path d="M0 0h11v9H0zM1 1h9v7H1zM5 4h4v3H5z"/>
    </svg>
  </button>`;

/** Keeps the device in view in a small always-on-top window. */
export function smallWindow({ stage, field, dialog, state, showDevice }: Game): Feature {
  const openPictureInPicture = createSmallWindow({
    host: window,
    device: stage.device,
    alert: (message) => void dialog.alert({ title: "Small Window", message }),
    onMoved(window) {
      field.setLoopWindow(window);
      field.resize();
      // Close the settings only if there is a pet to show instead.
      if (state.pet && !stage.area.contains(stage.device)) showDevice();
      // Closing the window while the tab is hidden hides the game, which must then be saved.
      if (!window && document.hidden) document.dispatchEvent(new Event("visibilitychange"));
    },
  });

  if (canOpenSmallWindow(window)) {
    stage.app.insertAdjacentHTML("beforeend", BUTTON);
    stage.app.lastElementChild?.addEventListener("click", openPictureInPicture);
  }
  return { settingsRows: { pip: { value: () => "OPEN", choose: openPictureInPicture } } };
}
