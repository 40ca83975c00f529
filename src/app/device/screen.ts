import type { CanvasRenderer } from "../../render/canvas-renderer";
import { type Layer, visibleLayers } from "./layers";

export interface ScreenDeps {
  renderer: Pick<CanvasRenderer, "clear" | "presentBuffer" | "setCanvasPresentationVisible" | "drawOverlay">;
  layers: readonly Layer[];
  afterDraw(): void;
}

/** Draws the visible layers to the canvas. */
export function createScreen({ renderer, layers, afterDraw }: ScreenDeps) {
  let pending: Promise<void> | null = null;

  function draw(): void {
    const visible = visibleLayers(layers);
    if (visible.length === 0) {
      renderer.setCanvasPresentationVisible(false);
    } else {
      renderer.clear();
      for (const layer of visible) layer.draw();
      renderer.presentBuffer();
    }
    renderer.drawOverlay();
    afterDraw();
  }

  return {
    draw,
    isShowing: () => layers.some((layer) => layer.isOpen()),

    /** Batches the current task's redraw requests into one draw, and resolves after it. */
    render(): Promise<void> {
      pending ??= Promise.resolve().then(() => {
        pending = null;
        draw();
      });
      return pending;
    },
  };
}
