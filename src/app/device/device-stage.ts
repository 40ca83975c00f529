import "./device-stage.css";
import type { CanvasRenderer } from "../../render/canvas-renderer";
import { MODE_FRAME_CLASS, type ViewMode, viewModeClass } from "../../render/view-modes";
import { computeFrameLayout } from "./frame-layout";

/** The game's DOM elements. Other components add theirs to `app`, around the device. */
export interface DeviceStage {
  /** Hidden until the frame loop starts. */
  app: HTMLElement;
  /** The space that the page's bars leave. The device is in it, unless it is in the small window. */
  area: HTMLElement;
  /** The frame image and the screen inside it. */
  device: HTMLElement;
  gameCanvas: HTMLCanvasElement;
  overlayCanvas: HTMLCanvasElement;
  /** Hit areas over the frame's buttons. Each button's `value` is the equivalent key. */
  buttons: HTMLElement;
  /** Hidden input for the search boxes drawn on the canvas. */
  searchField: HTMLInputElement;
  /** Live region for screen readers. */
  status: HTMLElement;
}

const MARKUP = `
  <h1 class="for-screen-readers">Zelvo</h1>
  <div class="device-area">
    <div class="ombricase">
      <div class="device-screen">
        <canvas id="gameCanvas" tabindex="0" role="application" aria-label="Zelvo" aria-describedby="device-keys"></canvas>
      </div>
      <canvas id="overlayCanvas" aria-hidden="true"></canvas>
      <div class="device-buttons">
        <button type="button" value="ArrowRight" aria-label="A: next"></button>
        <button type="button" value="Enter" aria-label="B: choose"></button>
        <button type="button" value="ArrowLeft" aria-label="C: previous or back"></button>
      </div>
      <input id="canvas-roster-search-input" type="search" tabindex="-1" aria-hidden="true" autocomplete="off" autocapitalize="off"
        spellcheck="false" enterkeyhint="search" aria-label="Search rosters">
    </div>
  </div>
  <p id="device-keys" class="for-screen-readers">
    Right arrow selects the next item, Enter confirms, Escape goes back.
  </p>
  <p id="device-status" class="for-screen-readers" role="status"></p>`;

export function createDeviceStage(): DeviceStage {
  const app = document.createElement("main");
  app.id = "app";
  app.hidden = true;
  app.innerHTML = MARKUP;
  document.body.append(app);
  const find = <Kind extends HTMLElement>(selector: string) => app.querySelector<Kind>(selector)!;
  return {
    app,
    area: find(".device-area"),
    device: find(".ombricase"),
    gameCanvas: find("#gameCanvas"),
    overlayCanvas: find("#overlayCanvas"),
    buttons: find(".device-buttons"),
    searchField: find("#canvas-roster-search-input"),
    status: find("#device-status"),
  };
}

/** The page's document, except that it counts as visible while the small window is. */
export function watchedPage({ device }: DeviceStage) {
  return {
    get hidden() {
      return device.ownerDocument.hidden;
    },
    getElementById: document.getElementById.bind(document),
    addEventListener: document.addEventListener.bind(document),
    removeEventListener: document.removeEventListener.bind(document),
  };
}

/** Sizes the device to the largest whole-number scale that fits, in physical pixels. */
export function applyFrameSizing({ area }: DeviceStage, renderer: CanvasRenderer): void {
  const density = window.devicePixelRatio || 1;
  const [availableWidth, availableHeight] = [area.clientWidth * density, area.clientHeight * density];
  const layout = computeFrameLayout({
    viewportWidth: window.innerWidth * density,
    viewportHeight: window.innerHeight * density,
    availableWidth,
    availableHeight,
  });
  const { width, height } = renderer.getViewCanvasSize();
  const room = Math.min(availableWidth / width, availableHeight / height);
  const screenPixel = renderer.viewMode === "frame" ? layout.pixelSize : Math.max(1, Math.floor(room));
  const sizes = {
    "--frame-pixel-size": layout.pixelSize,
    "--frame-size": layout.frameSize,
    "--frame-brick-size": layout.brickSize,
    "--screen-width": width * screenPixel,
    "--screen-height": height * screenPixel,
  };
  const { style } = document.documentElement;
  for (const [name, size] of Object.entries(sizes)) style.setProperty(name, `${size / density}px`);
}

/** Sets the body class that switches the styles between framed and frameless mode. */
export function markViewMode(mode: ViewMode): void {
  document.body.classList.remove(MODE_FRAME_CLASS, "frameless");
  document.body.classList.add(viewModeClass(mode));
}
