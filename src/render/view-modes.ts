export interface CanvasSize {
  width: number;
  height: number;
}

/** The screen inside the picture of the device, or alone. */
export type ViewMode = "frame" | "frameless";

export const VIEW_MODE_FRAME: ViewMode = "frame";
export const MODE_FRAME_CLASS = "mode-frame";
/** Every device picture has this size, and its screen is open at the same place. */
export const FRAME_CANVAS_SIZE: CanvasSize = { width: 160, height: 160 };
export const FRAME_SCREEN_RECT = { x: 32, y: 32, width: 96, height: 96 } as const;

const SCREEN_SIZE = 96;

export function normalizeViewMode(mode: unknown): ViewMode {
  return mode === "frameless" ? "frameless" : VIEW_MODE_FRAME;
}

/** The class that the document bears in a view mode. */
export function viewModeClass(mode: unknown): string {
  return normalizeViewMode(mode) === "frameless" ? "frameless" : MODE_FRAME_CLASS;
}

/** A missing side is 96 pixels long. */
export function screenSize({ width, height }: Partial<CanvasSize> = {}): CanvasSize {
  return { width: Math.max(1, width || SCREEN_SIZE), height: Math.max(1, height || SCREEN_SIZE) };
}

/** The device picture has room for 96 × 96 only; alone, the screen has the size its roster asks for. */
export function screenSizeForViewMode(mode: ViewMode, baseSize: Partial<CanvasSize>): CanvasSize {
  return mode === "frameless" ? screenSize(baseSize) : screenSize();
}
