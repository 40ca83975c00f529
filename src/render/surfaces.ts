/** An off-screen canvas and its context, with image smoothing off. */
export interface Surface {
  canvas: HTMLCanvasElement;
  context: CanvasRenderingContext2D;
}

export function createSurface(width: number, height: number): Surface {
  const canvas = document.createElement("canvas");
  canvas.width = width;
  canvas.height = height;
  return { canvas, context: contextOf(canvas) };
}

/**
 * `willReadFrequently` keeps the pixels in main memory. On the GPU they are erased whenever its process restarts,
 * which would leave everything that is drawn only once, such as the fonts and the device frame, blank.
 */
export function contextOf(canvas: HTMLCanvasElement): CanvasRenderingContext2D {
  const context = canvas.getContext("2d", { willReadFrequently: true });
  if (!context) throw new Error("This browser does not support 2D canvas.");
  context.imageSmoothingEnabled = false;
  return context;
}

/** Resizing clears the canvas. Returns false, leaving it untouched, if the size already matches. */
export function resizeCanvas(context: CanvasRenderingContext2D, width: number, height: number): boolean {
  const { canvas } = context;
  if (canvas.width === width && canvas.height === height) return false;
  resetCanvas(context, width, height);
  return true;
}

/** Clears the pixels and all drawing state, including clips and saved states. */
export function resetCanvas(context: CanvasRenderingContext2D, width: number, height: number): void {
  context.canvas.width = width;
  context.canvas.height = height;
  context.imageSmoothingEnabled = false;
}

/** Recolours every visible pixel, keeping its alpha. */
export function tintSurface({ canvas, context }: Surface, colour: string): void {
  context.globalCompositeOperation = "source-in";
  context.fillStyle = colour;
  context.fillRect(0, 0, canvas.width, canvas.height);
  context.globalCompositeOperation = "source-over";
}
