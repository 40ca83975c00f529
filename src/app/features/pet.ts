import type { VPet } from "../../core/vpet";
import { createStatusWindow } from "../../panels/status/status-window";
import type { Feature } from "../feature";
import type { Game } from "../game/game";
import { createAutosave, createGrowth, createLife, createPetSounds } from "../loop/life";
import { petScreens } from "../pet/device-screens";
import { createPetLayer } from "../pet/pet-layer";

/** The pet's own screens and controls, and the frame steps that keep it alive, saved and growing. */
export function pet(game: Game): Feature {
  const { state, features, commands, services, energy, isOfflinePlayActive } = game;
  const { saveGame, evolveTo, rebirthPartner } = services;
  const layer = createPetLayer({
    state,
    renderer: game.renderer,
    content: features,
    search: game.search,
    energy: { pay: energy.pay, lacksEnergy: energy.hitNeedsEnergy, offer: commands.openLowEnergyPopup },
    playSound: game.playSound,
    saveGame,
    openStorage: commands.openStorage,
    openSettings: commands.openSettings,
    openCareShop: commands.openCareShop,
    openSpeciesProfile: commands.openSpeciesProfile,
    pressGrave: commands.pressGrave,
    reviveFromBackup: commands.reviveFromBackup,
  });
  const isCovered = (current: VPet) =>
    features.popups.some((popup) => popup.isOpen(current)) ||
    game.panels.current() !== null ||
    game.firstScreen.rosterSelection.state() !== null ||
    game.stage.device.ownerDocument.querySelector("dialog[open]") !== null;

  return {
    screens: { ...petScreens, STATUS: createStatusWindow(features.statusPages) },
    layers: { pet: layer },
    steps: {
      // Set to the start of the elapsed time, because the tick then advances the clock by it.
      clock: (current, { seconds }) => current.syncGameClock(Date.now() - seconds * 1000),
      autosave: createAutosave(saveGame),
      life: createLife({ state, isOfflinePlayActive, isCovered }),
      evolution: () => void services.evolution.process(),
      sounds: createPetSounds(game.sounds),
      growth: createGrowth({ state, saveGame, evolveTo, rebirthPartner, isOfflinePlayActive }),
    },
    // A training that is resumed on loading must not begin behind a panel.
    onPetLoaded(loaded) {
      loaded.isCovered = isCovered(loaded);
    },
    onFrame: () => void services.heartbeat.sendDeviceHeartbeat(game.monotonicNow()),
  };
}
