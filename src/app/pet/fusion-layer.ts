/*
 * Plays the fusion of two pets as a device layer. Calling start stores a presentation, advance
 * moves it on by each frame's time, and draw and speak read from it. The layer is open while there
 * is both a presentation and a played pet.
 */
import {
  advanceFusionPresentation,
  createFusionPresentation,
  type FusedPets,
  type FusionPresentation,
  fusionPresentationState,
} from "../../core/fusion/presentation";
import { loadBattleOverlayModules } from "../../render/battle/lazy-modules";
import type { AvatarPainter } from "../../render/battle/tamers";
import type { CanvasRenderer } from "../../render/canvas-renderer";
import type { Layer } from "../device/layers";
import type { Frame } from "../loop/frame-loop";
import { type PageState, playedPet } from "../state";

export interface FusionLayerDeps {
  state: Readonly<PageState>;
  renderer: CanvasRenderer;
  paintAvatar: AvatarPainter;
}

/** Shows two pets becoming one. Meanwhile the pet stands still and takes no input. */
export function createFusionLayer({ state, renderer, paintAvatar }: FusionLayerDeps) {
  // Null means that no fusion is being shown; a new start replaces the current one.
  let shown: FusionPresentation | null = null;

  const layer: Layer = {
    isOpen: () => shown !== null && playedPet(state) !== null,
    isOpaque: true,
    draw() {
      if (!shown || !state.pet) return;
      // The drawing module loads lazily, and until it is there nothing is drawn. Calling preload
      // early avoids that gap.
      loadBattleOverlayModules()?.drawFusionIntro(
        renderer,
        fusionPresentationState(state.pet, shown),
        paintAvatar,
      );
    },
    speak() {
      const fusion = shown?.fusions.player;
      return fusion
        ? `${fusion.components.map(({ name }) => name).join(" and ")} become ${fusion.result.name}`
        : "";
    },
    press: () => true,
    hover: () => false,
    // Tab is left unclaimed so that keyboard focus can still move.
    key: ({ key }) => key !== "Tab",
    wheel: () => true,
  };

  return {
    layer,
    preload: () => void loadBattleOverlayModules(),
    start(pets: FusedPets): void {
      shown = createFusionPresentation(pets);
    },
    /** Takes the frame's time away from the steps that follow. */
    advance(frame: Frame): void {
      if (!shown) return;
      // A null result closes the layer. The time must be used here before it is set to zero.
      shown = advanceFusionPresentation(shown, frame.seconds);
      frame.seconds = 0;
    },
  };
}
