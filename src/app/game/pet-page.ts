/*
 * Gives the cloud services a set of callbacks, so that they can change the page without handling
 * the renderer, settings or dialogs themselves. Several calls go straight on to the account, the
 * settings or the features. Loading a pet has an order of its own: first its clock offset and
 * economy, then the features' hooks one by one.
 */
import type { PetPage } from "../../cloud/pet-page";
import { buildSpriteFallbackMap } from "../../core/catalogue/sprite-candidates";
import type { CanvasRenderer } from "../../render/canvas-renderer";
import type { Confirmations } from "../../render/page/dialog";
import { type PreloadDeps, preloadRoster } from "../../render/preload";
import type { Settings } from "../settings/settings";
import type { PageState } from "../state";
import type { FeatureHost } from "./feature-host";
import type { PlayerAccount } from "./player-account";

/**
 * Extends `PreloadDeps` because `openRoster` hands the whole object to `preloadRoster`.
 */
export interface PetPageDeps extends PreloadDeps, Pick<PetPage, "requireSignIn" | "openStorage"> {
  state: Readonly<PageState>;
  renderer: CanvasRenderer;
  settings: Settings;
  account: PlayerAccount;
  dialog: Confirmations;
  features: Pick<FeatureHost, "commands" | "emit" | "emitInTurn">;
}

/** The callbacks through which the cloud services update the page. */
export function createPetPage(deps: PetPageDeps): PetPage {
  const { state, renderer, settings, features, dialog } = deps;
  const { economy, discoveries, frames } = deps.account;
  const { assets } = renderer;

  return {
    requireSignIn: deps.requireSignIn,
    openStorage: deps.openStorage,
    openLowEnergyPopup: features.commands.openLowEnergyPopup,
    openRoster(roster) {
      // Not awaited: the returned promise stands for the preload alone.
      void discoveries.openRoster(roster.id);
      return preloadRoster(deps, roster, buildSpriteFallbackMap(assets.getPublicAssetPath, roster));
    },
    loadSheet: (asset) => assets.loadAsset(assets.getAssetPath(`assets/${asset}`)),

    onPetCreated: (pet) => features.emit("onPetCreated", pet),
    onPetLoaded(pet, record) {
      // Set before the hooks run, so each `onPetLoaded` meets a pet whose clock offset and economy
      // have been dealt with.
      pet._progressionClockOffsetMs = state.content.serverAheadMs;
      economy.syncVPetFromEconomy();
      return features.emitInTurn("onPetLoaded", pet, record);
    },
    applyEconomy: economy.applyEconomy,
    syncPetEnergyToEconomy: economy.syncPetEnergyToEconomy,
    refreshAccount(response, options) {
      void frames.refresh(options);
      // The frames refresh on their own and do not affect the result. `applyEnergyFromState` runs
      // only when `applyEconomy` returns something falsy.
      return economy.applyEconomy(response) || economy.applyEnergyFromState(response);
    },
    evolutionMode: { get: () => settings.evolutionMode, set: settings.setEvolutionMode },
    recordAlbumUnlock: discoveries.recordAlbumUnlock,
    refreshView() {
      settings.applyViewMode();
      discoveries.refreshAlbumUnlocks();
    },

    // The default stands in only for an undefined name. Storage opens after the alert has been
    // answered.
    async reportUnloadable({ name = "This partner" }) {
      await dialog.alert({
        title: "Save Recovery",
        message: `${name} cannot be loaded in this version of the game. Its save is safe. Choose another partner for now.`,
        confirmLabel: "Choose",
        tone: "danger",
      });
      deps.openStorage();
    },

    reportOnlineOnly: (change) =>
      dialog.alert({
        title: "Online Authority Required",
        message: `${change} changes this Ombrix's identity. Reconnect and turn off Offline Play first.`,
        tone: "warning",
      }),

    // Both labels name an egg, so the cancel button is a choice too, and its answer must not be
    // read as a refusal.
    chooseSecondEgg: () =>
      dialog.confirm({
        title: "Choose Bovella",
        message: "Choose which WENDAL Bovella will hatch for this new partner.",
        confirmLabel: "Vantor",
        cancelLabel: "Quorl Heart",
        isChoice: true,
      }),
  };
}
