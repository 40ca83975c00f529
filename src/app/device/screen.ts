import type { CanvasRenderer } from "../../render/canvas-renderer";
import { type Layer, visibleLayers } from "./layers";

export interface ScreenDeps {
  renderer: Pick<CanvasRenderer, "clear" | "presentBuffer" | "setCanvasPresentationVisible" | "drawOverlay">;
  layers: readonly Layer[];
  /** Parts of the page that follow what the device shows; each finds out itself whether anything has changed. */
  followers: readonly (() => void)[];
}

/** Puts the layers together into the picture that the device shows. */
export function createScreen({ renderer, layers, followers }: ScreenDeps) {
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
    for (const follow of followers) follow();
  }

  return {
    draw,
    isShowing: () => layers.some((layer) => layer.isOpen()),

    /** Draws once for all changes that the present task makes; completes when they can be seen. */
    render(): Promise<void> {
      pending ??= Promise.resolve().then(() => {
        pending = null;
        draw();
      });
      return pending;
    },
  };
}
