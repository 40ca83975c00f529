import type { PetPage } from "../../cloud/pet-page";
import { buildSpriteFallbackMap } from "../../core/catalogue/sprite-candidates";
import type { VPet } from "../../core/vpet";
import type { CanvasRenderer } from "../../render/canvas-renderer";
import type { Confirmations } from "../../render/page/dialog";
import { type PreloadDeps, preloadRoster } from "../../render/preload";
import type { Settings } from "../settings/settings";
import type { PageState } from "../state";
import type { PlayerAccount } from "./player-account";

export interface PetPageDeps
  extends PreloadDeps,
    Pick<PetPage, "requireSignIn" | "openStorage" | "openLowEnergyPopup" | "resetFrameClock"> {
  state: Readonly<PageState>;
  renderer: CanvasRenderer;
  settings: Settings;
  account: PlayerAccount;
  dialog: Confirmations;
  /** Gives the creature what it starts battles with. */
  equipForBattles(pet: VPet): void;
}

/** What the page does for the creature that it shows. */
export function createPetPage(deps: PetPageDeps): PetPage {
  const { state, renderer, settings, dialog } = deps;
  const { economy, discoveries, frames } = deps.account;
  const { assets } = renderer;

  return {
    ...deps,
    openRoster(roster) {
      void discoveries.openRoster(roster.id);
      return preloadRoster(deps, roster, buildSpriteFallbackMap(assets.getPublicAssetPath, roster));
    },
    loadSheet: (asset) => assets.loadAsset(assets.getAssetPath(`assets/${asset}`)),

    equipPet(pet) {
      discoveries.teach(pet);
      deps.equipForBattles(pet);
    },
    welcomePet(pet) {
      pet._progressionClockOffsetMs = state.content.serverAheadMs;
      economy.syncVPetFromEconomy();
    },
    applyEconomy: economy.applyEconomy,
    persistPetEnergy: economy.persistPetEnergy,
    refreshAccount(answer) {
      void frames.refresh();
      return economy.applyEconomy(answer) || economy.applyEnergyFromState(answer);
    },
    evolutionMode: { get: () => settings.evolutionMode, set: settings.setEvolutionMode },
    recordAlbumUnlock: discoveries.recordSpecies,
    refreshView() {
      settings.applyViewMode();
      discoveries.refresh();
    },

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

    chooseSecondEgg: () =>
      dialog.confirm({
        title: "Choose Bovella",
        message: "Choose which WENDAL Bovella will hatch for this new partner.",
        confirmLabel: "Vantor",
        cancelLabel: "Quorl Heart",
      }),
  };
}
