import type { CanvasRenderer } from "../../render/canvas-renderer";
import type { Logger } from "../../shared/logger";
import type { KeyValueStore } from "../../shared/storage";
import { createGameInput } from "../input/game-input";
import { createFrameClock } from "../loop/frame-clock";
import { createFrameLoop, type FrameSteps } from "../loop/frame-loop";
import { isTimedScreen } from "../loop/frame-pacing";
import type { PageState } from "../state";
import { applyFrameSizing, type DeviceStage, markViewMode } from "./device-stage";
import { type Layer, spokenText } from "./layers";
import { createQuestionGuard } from "./question-guard";
import { createScreen } from "./screen";

export interface PlayFieldDeps {
  state: Readonly<PageState>;
  stage: DeviceStage;
  renderer: CanvasRenderer;
  /** In drawing order. */
  layers: readonly Layer[];
  steps: FrameSteps;
  /** Remembers the zoom. */
  storage: Pick<KeyValueStore, "get" | "set">;
  onFrame(): void;
  afterDraw(): void;
  liveTimeAway(): Promise<unknown>;
  now(): number;
  monotonicNow(): number;
  logger: Logger;
}

/** Connects the device's drawing, frame loop and input. */
export function createPlayField({ state, stage, renderer, layers, storage, ...deps }: PlayFieldDeps) {
  const speak = () => {
    const text = spokenText(layers);
    if (stage.status.textContent !== text) stage.status.textContent = text;
  };
  const questions = createQuestionGuard({
    layers,
    isCovered: () => document.querySelector("dialog[open], #loading-overlay:not(.hidden)") !== null,
    monotonicNow: deps.monotonicNow,
  });

  /** Tells the drawing and the browser tests which answers are still ignored. */
  function showUnread(): void {
    const unread = questions.unread();
    if (unread === renderer.unread) return;
    renderer.unread = unread;
    if (unread) stage.gameCanvas.dataset["unread"] = unread;
    else delete stage.gameCanvas.dataset["unread"];
  }

  const { draw, render, isShowing } = createScreen({
    renderer,
    layers,
    beforeDraw() {
      questions.update();
      showUnread();
    },
    afterDraw() {
      deps.afterDraw();
      speak();
    },
  });
  const input = createGameInput({
    stage,
    layers,
    questions,
    storage,
    isTimed: () => isTimedScreen(state.pet?.screen),
    onInput: () => loop.onInput(),
    render,
  });
  const frames = createFrameClock<Window>({
    mainWindow: window,
    onFrame() {
      loop.onFrame();
      questions.showFrame();
      showUnread();
    },
    attachInput: input.attachTo,
  });
  const { isDragging } = input;
  const isSmallWindow = () => stage.device.parentElement !== stage.area;
  const loop = createFrameLoop({ ...deps, state, frames, isShowing, isDragging, isSmallWindow, draw });

  function resize(): void {
    applyFrameSizing(stage, renderer);
    input.applyCamera();
  }
  window.addEventListener("resize", resize);
  input.attachTo(window);

  return {
    render,
    resize,
    setLoopWindow: frames.setLoopWindow,

    /** Shows the device and starts the frame loop. */
    start(): void {
      stage.app.hidden = false;
      resize();
      frames.scheduleFrame();
      // The canvas is hidden, and so cannot be focused, until it has been drawn.
      draw();
      // Do not steal the focus from a form or dialog.
      if (document.activeElement === document.body) stage.gameCanvas.focus({ preventScroll: true });
    },

    /** Resizes the device, the screen and the pet for the current view mode. */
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
