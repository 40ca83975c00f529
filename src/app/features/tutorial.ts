/*
 * Connects the tutorial's controller, which is given the progress, with the layer that shows the
 * guide. Loading a pet fetches the progress, the pet's own signals go to the controller, and after
 * a draw the current step is written to the canvas's data attributes. From the settings row the
 * player can resume or replay the guide while a pet is being played.
 */
import { createCanvasAttributes } from "../../panels/page-attributes";
import { singleFlight } from "../../shared/flight";
import type { Feature } from "../feature";
import type { Game } from "../game/game";
import { canLeaveScreen } from "../pet/interruptions";
import { playedPet } from "../state";
import { createTutorialController } from "../tutorial/controller";
import { createTutorialLayer } from "../tutorial/tutorial-layer";

/** Guides a new player through status, feeding, playing and training. */
export function tutorial(game: Game): Feature {
  const { cloudClient, state, renderer, features, playSound, logger } = game;
  const controller = createTutorialController({
    persist: cloudClient.updateTutorialProgress,
    now: () => new Date().toISOString(),
    logger,
  });
  const layer = createTutorialLayer({
    state,
    controller,
    renderer,
    screens: features.screens,
    playSound,
    isCovered: (pet): boolean =>
      // The first layer is the pet's own.
      features.layers.some((other, index) => index > 0 && other !== layer && other.isOpen()) ||
      features.popups.some((popup) => popup.isOpen(pet)) ||
      game.prompts.isBusy(),
  });
  const attributes = createCanvasAttributes(renderer.gameCanvas.dataset);

  /** After a failure no guide shows, since the player may have skipped them. The next pet tries again. */
  const loadProgress = singleFlight(async (isEligible: boolean) => {
    // Once the controller is ready, further pets cause no request and their eligibility is not
    // looked at.
    if (controller.isReady()) return;
    try {
      const { progress } = await cloudClient.getTutorialProgress();
      // Without stored progress, an eligible pet starts as "pending" and any other as "legacy".
      // `start` passes false and so gets "legacy".
      controller.initialize(progress ?? { status: isEligible ? "pending" : "legacy" });
    } catch (error) {
      logger.warn("Tutorial progress could not be loaded:", error);
    }
  });

  async function start(): Promise<void> {
    await loadProgress(false);
    controller.resumeOrReplay();
    // Read after the await, because the pet may have been swapped while the progress loaded.
    const pet = playedPet(state);
    // A battle, game or scene goes on, and the guide begins after it.
    if (pet && canLeaveScreen(pet)) Object.assign(pet, { screen: "GAME", menuPage: 0 });
    game.showDevice();
  }

  return {
    layers: { tutorial: layer },
    settingsRows: {
      tutorial: {
        value: controller.settingLabel,
        choose: start,
        isAvailable: () => playedPet(state) !== null,
      },
    },
    onPetCreated(pet) {
      pet.onTutorialSignal = controller.recordSignal;
    },
    // The promise is not returned, so `emitInTurn` does not hold up the pet's loading until the
    // server answers.
    onPetLoaded: (_, record) => void loadProgress(record._tutorialEligible === true),
    afterDraw() {
      const guide = layer.guide();
      attributes.write({
        tutorialStep: guide?.stepId ?? "",
        tutorialTarget: guide?.target ?? "",
        tutorialReplay: guide !== null && controller.isReplay(),
      });
    },
  };
}
