import type { CanvasRenderer } from "../../render/canvas-renderer";
import type { Logger } from "../../shared/logger";
import { createGameInput } from "../input/game-input";
import { createFrameClock } from "../loop/frame-clock";
import { createFrameLoop, type FrameSteps } from "../loop/frame-loop";
import type { PageState } from "../state";
import { type DeviceStage, fitDevice, markViewMode } from "./device-stage";
import { type Layer, spokenText } from "./layers";
import { createScreen } from "./screen";

export interface PlayFieldDeps {
  state: Readonly<PageState>;
  stage: DeviceStage;
  renderer: CanvasRenderer;
  /** What the device can show, the lowest first. */
  layers: readonly Layer[];
  /** What happens to the creature in every frame. */
  steps: FrameSteps;
  /** Parts of the page that follow what the device shows. */
  followers: readonly (() => void)[];
  logger: Logger;
}

/** The device in play: it is drawn, lives frame by frame and hears the player. */
export function createPlayField({ state, stage, renderer, layers, ...deps }: PlayFieldDeps) {
  const now = () => performance.now();
  const speak = () => {
    const text = spokenText(layers);
    if (stage.status.textContent !== text) stage.status.textContent = text;
  };
  const { draw, render, isShowing } = createScreen({
    renderer,
    layers,
    followers: [...deps.followers, speak],
  });
  const input = createGameInput({ stage, layers, render });
  const frames = createFrameClock<Window>({
    mainWindow: window,
    onFrame: () => loop.onFrame(),
    attachInput: input.attachTo,
  });
  const { isDragging } = input;
  const loop = createFrameLoop({ ...deps, state, frames, isShowing, isDragging, draw, now });

  function resize(): void {
    fitDevice(stage, renderer);
    input.applyCamera();
  }
  window.addEventListener("resize", resize);
  input.attachTo(window);

  return {
    render,
    /** The time until now has been lived through elsewhere, or was spent loading. */
    skipTime: loop.skipTime,
    setSmallWindow: frames.setSmallWindow,

    /** Shows the device, and lets the creature live from now on. */
    start(): void {
      stage.app.hidden = false;
      resize();
      loop.skipTime();
      frames.schedule();
      // What has not been drawn yet takes no focus.
      draw();
      // A form or dialog that the player is in keeps the keys.
      if (document.activeElement === document.body) stage.gameCanvas.focus({ preventScroll: true });
    },

    /** Gives device, screen and creature the size of the present view. */
    showViewMode(): void {
      markViewMode(renderer.viewMode);
      resize();
      if (state.pet) {
        state.pet.viewCanvasSize = renderer.getViewCanvasSize();
        state.pet.recalculateDimensions();
      }
      void render();
    },
  };
}
