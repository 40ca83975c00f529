import type { Feature } from "../feature";
import type { Game } from "../game/game";

/** What covers the pet's screen: canvas panels and the roster selection. */
export function device({ panels, firstScreen }: Game): Feature {
  return { layers: { panel: panels.layer, rosters: firstScreen.rosterSelection.layer } };
}
