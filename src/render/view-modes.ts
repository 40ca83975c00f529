export interface CanvasSize {
  width: number;
  height: number;
}

/** Whether the screen is shown inside the device frame or on its own. */
export type ViewMode = "frame" | "frameless";

export const VIEW_MODE_FRAME: ViewMode = "frame";
export const MODE_FRAME_CLASS = "mode-frame";
/** All frame images have this size and the same screen cut-out. */
export const FRAME_CANVAS_SIZE: CanvasSize = { width: 160, height: 160 };
export const FRAME_SCREEN_RECT = { x: 32, y: 32, width: 96, height: 96 } as const;

const SCREEN_SIZE = 96;

export function normalizeViewMode(mode: unknown): ViewMode {
  return mode === "frameless" ? "frameless" : VIEW_MODE_FRAME;
}

/** Returns the document's CSS class for a view mode. */
export function viewModeClass(mode: unknown): string {
  return normalizeViewMode(mode) === "frameless" ? "frameless" : MODE_FRAME_CLASS;
}

/** A missing dimension defaults to 96. */
export function screenSize({ width, height }: Partial<CanvasSize> = {}): CanvasSize {
  return { width: Math.max(1, width || SCREEN_SIZE), height: Math.max(1, height || SCREEN_SIZE) };
}

/** The frame only fits 96 × 96. In frameless mode the roster's size is used. */
export function screenSizeForViewMode(mode: ViewMode, baseSize: Partial<CanvasSize>): CanvasSize {
  return mode === "frameless" ? screenSize(baseSize) : screenSize();
}
