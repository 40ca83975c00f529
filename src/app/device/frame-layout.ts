import { FRAME_CANVAS_SIZE } from "../../render/view-modes";

/** The size of a backdrop tile, in artwork pixels. */
export const BRICK_PIXELS = 236;

export interface AvailableSpace {
  viewportWidth?: number;
  viewportHeight?: number;
  /** The viewport minus the page's bars. */
  availableWidth?: number;
  availableHeight?: number;
}

export interface FrameLayout {
  /** The displayed size of one artwork pixel. */
  pixelSize: number;
  frameSize: number;
  brickSize: number;
}

/** Scales the frame image by the largest whole number that fits. */
export function computeFrameLayout(space: AvailableSpace): FrameLayout {
  const artwork = FRAME_CANVAS_SIZE.width;
  const width = space.availableWidth || space.viewportWidth || artwork;
  const height = space.availableHeight || space.viewportHeight || artwork;
  const pixelSize = Math.max(1, Math.floor(Math.min(width, height) / artwork));
  return { pixelSize, frameSize: artwork * pixelSize, brickSize: BRICK_PIXELS * pixelSize };
}
