/** An off-screen canvas and its drawing context, with hard pixels. */
export interface Surface {
  canvas: HTMLCanvasElement;
  context: CanvasRenderingContext2D;
}

export function createSurface(
  width: number,
  height: number,
  settings?: CanvasRenderingContext2DSettings,
): Surface {
  const canvas = document.createElement("canvas");
  canvas.width = width;
  canvas.height = height;
  return { canvas, context: contextOf(canvas, settings) };
}

export function contextOf(
  canvas: HTMLCanvasElement,
  settings?: CanvasRenderingContext2DSettings,
): CanvasRenderingContext2D {
  const context = canvas.getContext("2d", settings);
  if (!context) throw new Error("This browser offers no 2-D canvas.");
  context.imageSmoothingEnabled = false;
  return context;
}

/** Empties a surface and gives it a size; for short-lived pictures that are put together in every frame. */
export function resetSurface({ canvas, context }: Surface, width: number, height: number): void {
  if (canvas.width === width && canvas.height === height) {
    context.clearRect(0, 0, width, height);
    return;
  }
  canvas.width = width;
  canvas.height = height;
  context.imageSmoothingEnabled = false;
}

/** Paints over everything visible on the surface and keeps its outline. */
export function tintSurface({ canvas, context }: Surface, colour: string): void {
  context.globalCompositeOperation = "source-in";
  context.fillStyle = colour;
  context.fillRect(0, 0, canvas.width, canvas.height);
  context.globalCompositeOperation = "source-over";
}
