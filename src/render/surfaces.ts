/** An off-screen canvas and its context, with image smoothing off. */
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
  if (!context) throw new Error("This browser does not support 2D canvas.");
  context.imageSmoothingEnabled = false;
  return context;
}

/** Resizing clears the canvas. Returns false, leaving it untouched, if the size already matches. */
export function resizeCanvas(context: CanvasRenderingContext2D, width: number, height: number): boolean {
  const { canvas } = context;
  if (canvas.width === width && canvas.height === height) return false;
  canvas.width = width;
  canvas.height = height;
  context.imageSmoothingEnabled = false;
  return true;
}

/** Recolours every visible pixel, keeping its alpha. */
export function tintSurface({ canvas, context }: Surface, colour: string): void {
  context.globalCompositeOperation = "source-in";
  context.fillStyle = colour;
  context.fillRect(0, 0, canvas.width, canvas.height);
  context.globalCompositeOperation = "source-over";
}
