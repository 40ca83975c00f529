import { createTapGuard } from "../../render/touch/tap-guard";
import type { DeviceStage } from "../device/device-stage";
import type { Layer } from "../device/layers";
import { type CameraDeps, createCamera } from "./camera";
import { type CanvasInputDeps, createCanvasInput } from "./canvas-input";
import { createDoubleTaps } from "./double-taps";
import { createWindowInput, isOutsideCanvasTarget } from "./window-input";

export interface GameInputDeps {
  stage: DeviceStage;
  layers: readonly Layer[];
  questions: CanvasInputDeps["questions"];
  storage: CameraDeps["storage"];
  /** Whether a game is running in which the moment of a tap counts. */
  isTimed(): boolean;
  /** Any press, key or turn of the wheel, also on the page's dialogs. */
  onInput(): void;
  render(): unknown;
}

/** Wires up touch, mouse, wheel and keyboard input. */
export function createGameInput(deps: GameInputDeps) {
  const { stage, layers, questions, storage, isTimed, onInput, render } = deps;
  const { gameCanvas, device, buttons } = stage;
  const page = gameCanvas.ownerDocument;
  // Fast tapping with two fingers must not zoom.
  const canPinch = () => !isTimed();
  const taps = createTapGuard();
  const doubleTaps = createDoubleTaps(gameCanvas, layers);
  const canvasInput = createCanvasInput({
    canvas: gameCanvas,
    layers,
    taps,
    questions,
    doubleTaps,
    canPinch,
    render,
    vibrate: navigator.vibrate?.bind(navigator),
  });
  const camera = createCamera({
    device,
    screen: gameCanvas,
    storage,
    canPinch,
    isOutsideCanvasTarget: (target) => isOutsideCanvasTarget(page, target),
    onPinch: canvasInput.cancelGesture,
  });
  const attachTo = createWindowInput({ canvasInput, doubleTaps, camera, page, onInput, render });

  gameCanvas.addEventListener("pointerdown", canvasInput.press);
  gameCanvas.addEventListener("pointermove", canvasInput.move);
  gameCanvas.addEventListener("pointerleave", canvasInput.leave);
  page.addEventListener("visibilitychange", taps.reset);
  for (const button of buttons.querySelectorAll("button")) {
    // A held Enter would press the button again and again.
    button.addEventListener("keydown", (event) => event.repeat && event.preventDefault());
    button.addEventListener("click", (event) => {
      canvasInput.key(new KeyboardEvent("keydown", { key: button.value }), event);
      // After a pointer click, return the keyboard focus to the canvas.
      if (event.detail > 0) gameCanvas.focus({ preventScroll: true });
      void render();
    });
  }

  return {
    isDragging: canvasInput.isDragging,
    applyCamera: camera.fit,

    /** Attaches the input listeners to a window. Returns a function that detaches them. */
    attachTo(window: Window): () => void {
      taps.reset();
      return attachTo(window);
    },
  };
}
