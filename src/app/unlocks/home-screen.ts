import type { DevicePopup } from "../../render/draw-device";
import type { Layer } from "../device/layers";
import { type PageState, playedPet } from "../state";

export interface HomeScreenDeps {
  state: Readonly<PageState>;
  layers: readonly Layer[];
  popups: readonly DevicePopup[];
  page: Pick<Document, "hidden" | "querySelector">;
}

/** Whether the pet's home screen is visible, with no menu, panel, popup or dialog over it. */
export function isHomeScreenFree({ state, layers, popups, page }: HomeScreenDeps): boolean {
  const pet = playedPet(state);
  if (pet?.screen !== "GAME" || pet.transitionTarget || pet.isEvolving || pet.isRebirthing) return false;
  // An evolution begins as soon as the server answers, and would play behind the notice.
  if (pet._pendingServerEvolutionTarget || pet._serverEvolutionAttemptInFlight) return false;
  // The tutorial pauses during a meal, and a notice must not slip in between two of its steps.
  if (pet.currentAction === "EATING") return false;
  return (
    !page.hidden &&
    layers.filter((layer) => layer.isOpen()).length === 1 &&
    !popups.some((popup) => popup.isOpen(pet)) &&
    !page.querySelector("dialog[open]")
  );
}
