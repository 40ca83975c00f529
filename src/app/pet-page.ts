/*
 * Assembles the PetPage object through which a pet reaches the page around it. Account, storage
 * and energy actions are passed on from the dependencies, while roster loading, album records,
 * view refreshes and player prompts are built here from the renderer, settings, discoveries and
 * dialog.
 */
import type { Discoveries } from "../album/discoveries";
import type { PetPage } from "../cloud/pets/play-state";
import { buildSpriteFallbackMap } from "../core/catalogue/sprite-candidates";
import type { CanvasRenderer } from "../render/canvas-renderer";
import type { Confirmations } from "../render/page/dialog";
import { type PreloadDeps, preloadRoster } from "../render/pictures/preload";
import type { Settings } from "./settings/settings";

export interface PetPageDeps
  extends Pick<
    PetPage,
    | "applyEconomy"
    | "persistPetEnergy"
    | "refreshAccount"
    | "equipPet"
    | "welcomePet"
    | "requireSignIn"
    | "openStorage"
    | "openLowEnergyPopup"
    | "resetFrameClock"
  > {
  renderer: CanvasRenderer;
  preload: PreloadDeps;
  settings: Settings;
  discoveries: Discoveries;
  dialog: Confirmations;
}

/** What the page does for the creature that it shows. */
export function createPetPage(deps: PetPageDeps): PetPage {
  const { renderer, settings, discoveries, dialog } = deps;
  const { assets } = renderer;

  // The spread comes first, so a member defined below would win over a dependency with the same
  // name.
  return {
    ...deps,
    openRoster(roster) {
      // Discoveries open in the background: the returned promise covers the preload alone, and
      // `void` marks the other result as deliberately not awaited.
      void discoveries.openRoster(roster.id);
      const fallbacks = buildSpriteFallbackMap(assets.getPublicAssetPath, roster);
      return preloadRoster(deps.preload, roster, fallbacks);
    },
    // Callers pass the name below assets/, since the prefix is added here.
    loadSheet: (asset) => assets.loadAsset(assets.getAssetPath(`assets/${asset}`)),

    evolutionMode: { get: () => settings.evolutionMode, set: settings.setEvolutionMode },
    recordAlbumUnlock: discoveries.recordSpecies,
    // The view mode is applied before the discoveries refresh.
    refreshView() {
      settings.applyViewMode();
      discoveries.refresh();
    },

    // Storage opens only after the alert is closed, so the player reads the message first. The
    // default name applies when name is undefined; an empty string would be shown as it is.
    async reportUnloadable({ name = "This partner" }) {
      await dialog.alert({
        title: "Save Recovery",
        message: `${name} cannot be shown by this version of the game. Nothing of it is lost. Choose another partner for now.`,
        confirmLabel: "Choose",
        tone: "danger",
      });
      deps.openStorage();
    },

    reportOnlineOnly: (change) =>
      dialog.alert({
        title: "Online Authority Required",
        message: `${change} needs the game server. Turn off Offline Play first.`,
        tone: "warning",
      }),

    // Both buttons are answers here: confirming means Vantor and cancelling means Quorl Heart, so
    // a cancel result must not be read as a refusal.
    chooseSecondEgg: () =>
      dialog.confirm({
        title: "Choose Bovella",
        message: "Choose which WENDAL Bovella will hatch for this new partner.",
        confirmLabel: "Vantor",
        cancelLabel: "Quorl Heart",
      }),
  };
}
