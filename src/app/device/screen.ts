import type { CanvasRenderer } from "../../render/canvas-renderer";
import { type Layer, visibleLayers } from "./layers";

export interface ScreenDeps {
  renderer: Pick<CanvasRenderer, "paint" | "setCanvasPresentationVisible" | "drawOverlay">;
  layers: readonly Layer[];
  beforeDraw?(): void;
  afterDraw(): void;
}

/** While the screen stands still, the rest of the page is brought up to date only this often. */
const STILL_FRAMES_PER_UPDATE = 10;

/** Draws the visible layers to the canvas. */
export function createScreen({ renderer, layers, beforeDraw, afterDraw }: ScreenDeps) {
  let pending: Promise<void> | null = null;
  let stillFrames = 0;

  function paint(): boolean {
    const visible = visibleLayers(layers);
    if (visible.length === 0) {
      renderer.setCanvasPresentationVisible(false);
      return true;
    }
    renderer.drawOverlay();
    return renderer.paint(() => {
      for (const layer of visible) layer.draw();
    });
  }

  function draw({ isRequested = false } = {}): void {
    beforeDraw?.();
    const isPainted = paint();
    stillFrames += 1;
    if (!isPainted && !isRequested && stillFrames < STILL_FRAMES_PER_UPDATE) return;
    stillFrames = 0;
    afterDraw();
  }

  return {
    draw,
    isShowing: () => layers.some((layer) => layer.isOpen()),

    /** Batches the current task's redraw requests into one draw, and resolves after it. */
    render(): Promise<void> {
      pending ??= Promise.resolve().then(() => {
        pending = null;
        draw({ isRequested: true });
      });
      return pending;
    },
  };
}
