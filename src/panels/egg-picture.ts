/*
 * Draws an egg option's species from its roster picture, contained in a box, or nothing if there
 * is no picture.
 */
import type { EggOption } from "../core/eggs/egg-options";
import type { CanvasRenderer } from "../render/canvas-renderer";
import type { LayoutRect } from "../shared/rects";
import { drawContained, rosterPicture, speciesCell } from "./panel-pictures";

export function drawEggPicture(
  renderer: CanvasRenderer,
  { roster, species, asset }: EggOption,
  box: LayoutRect,
): void {
  const sheet = rosterPicture(renderer, roster, asset);
  // A species that is not found becomes an empty entry.
  const entry = roster.ombrixData.find(({ name }) => name === species) ?? {};
  if (sheet) drawContained(renderer.ctx, sheet, speciesCell(sheet, entry), box);
}
