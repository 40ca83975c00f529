import { FRAME_CANVAS_SIZE } from "../../render/view-modes";

/** The pattern behind the device repeats after so many of its pixels. */
export const BRICK_PIXELS = 236;

export interface Room {
  viewportWidth?: number;
  viewportHeight?: number;
  /** What the page's own bars leave of the viewport. */
  availableWidth?: number;
  availableHeight?: number;
}

export interface FrameLayout {
  /** Side of one pixel of the artwork. */
  pixelSize: number;
  frameSize: number;
  brickSize: number;
}

/** Enlarges the device picture by a whole number, as far as there is room. */
export function computeFrameLayout(room: Room): FrameLayout {
  const artwork = FRAME_CANVAS_SIZE.width;
  const width = room.availableWidth || room.viewportWidth || artwork;
  const height = room.availableHeight || room.viewportHeight || artwork;
  const pixelSize = Math.max(1, Math.floor(Math.min(width, height) / artwork));
  return { pixelSize, frameSize: artwork * pixelSize, brickSize: BRICK_PIXELS * pixelSize };
}
