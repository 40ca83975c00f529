import type { Feature } from "../feature";
import type { Game } from "../game/game";

/** What covers the pet's screen: canvas panels and the roster selection. */
export function device({ panels, firstScreen, renderer }: Game): Feature {
  // Otherwise whatever was first shown during an outage would stay invisible until a reload.
  window.addEventListener("online", () => renderer.retryFailedImages());
  return { layers: { panel: panels.layer, rosters: firstScreen.rosterSelection.layer } };
}
