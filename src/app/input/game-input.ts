import { createTapGuard } from "../../render/touch/tap-guard";
import type { DeviceStage } from "../device/device-stage";
import type { Layer } from "../device/layers";
import { createCamera } from "./camera";
import { createCanvasInput } from "./canvas-input";
import { createWindowInput, isElsewhere } from "./window-input";

export interface GameInputDeps {
  stage: DeviceStage;
  layers: readonly Layer[];
  render(): unknown;
}

/** Everything by which the player plays: fingers, mouse, wheel and keys. */
export function createGameInput({ stage, layers, render }: GameInputDeps) {
  const { gameCanvas, device, buttons } = stage;
  const page = gameCanvas.ownerDocument;
  const taps = createTapGuard();
  const canvasInput = createCanvasInput({
    canvas: gameCanvas,
    layers,
    taps,
    render,
    vibrate: navigator.vibrate?.bind(navigator),
  });
  const camera = createCamera({
    device,
    isElsewhere: (target) => isElsewhere(page, target),
    onPinch: canvasInput.dropGesture,
  });
  const attachTo = createWindowInput({ canvasInput, camera, page, render });

  gameCanvas.addEventListener("pointerdown", canvasInput.press);
  gameCanvas.addEventListener("pointermove", canvasInput.move);
  gameCanvas.addEventListener("pointerleave", canvasInput.leave);
  page.addEventListener("visibilitychange", taps.reset);
  buttons.addEventListener("click", ({ target, detail }) => {
    if (!(target instanceof HTMLButtonElement)) return;
    canvasInput.key(new KeyboardEvent("keydown", { key: target.value }));
    // A button that a finger or the mouse has pressed gives the keys back.
    if (detail > 0) gameCanvas.focus({ preventScroll: true });
    void render();
  });

  return {
    isDragging: canvasInput.isDragging,
    applyCamera: camera.apply,

    /** Lets a window play the game, and the page's own for as long as it is open; answers with what ends that. */
    attachTo(window: Window): () => void {
      taps.reset();
      return attachTo(window);
    },
  };
}
