/*
 * Draws the picture of an egg option's species, cut from its roster image, inside a box, or
 * nothing without an image.
 */
import type { EggOption } from "../core/eggs/egg-options";
import type { CanvasRenderer } from "../render/canvas-renderer";
import type { LayoutRect } from "../shared/rects";
import { drawImageContain, rosterImage, speciesCell } from "./panel-images";

export function drawEggImage(
  renderer: CanvasRenderer,
  { roster, species, asset }: EggOption,
  box: LayoutRect,
): void {
  const sheet = rosterImage(renderer, roster, asset);
  // A name missing from the roster gives an empty entry.
  const entry = roster.ombrixData.find(({ name }) => name === species) ?? {};
  if (sheet) drawImageContain(renderer.ctx, sheet, speciesCell(sheet, entry), box);
}
