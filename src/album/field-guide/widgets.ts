/*
 * Finds the picture for a species in a roster and draws it as a small icon. The lookup gives
 * either a sheet with the cell to cut from it, or the word "loading" or "missing", and the drawing
 * branches on that result. Asking starts the request but does not wait for it, so a caller has to
 * ask again to get from "loading" to the picture.
 */
import { rosterAssetUrl } from "../../core/catalogue/roster-assets";
import type { RosterRecord, SpeciesEntry } from "../../data/rosters";
import { drawImageContain, LOCK_IMAGE, speciesCell } from "../../panels/panel-images";
import type { CanvasRenderer } from "../../render/canvas-renderer";
import { drawSilhouette } from "../../render/images/pet-sprites";
import { drawPart, fitIntoSquare } from "../../render/images/sprites";
import { drawInkCenteredText } from "../../render/text/text-fitting";
import { THEME } from "../../render/theme";
import type { LayoutRect } from "../../shared/rects";

export const HIGHLIGHT = "#d9f2ff";

const ICON_SIZE = 16;

/** The first frame of a species' sheet, once it has loaded. Asking starts the request. */
export function speciesSprite(
  { assets }: CanvasRenderer,
  roster: RosterRecord,
  species: Partial<SpeciesEntry>,
) {
  const path = rosterAssetUrl(roster, species.asset);
  const url = path && assets.getPublicAssetPath(path);
  const sheet = url ? assets.imageAt(url) : null;
  if (sheet) return { sheet, cell: speciesCell(sheet, species) };
  return assets.isLoading(url) ? "loading" : "missing";
}

/** Draws a small sprite centred in a box, or a lock if the species has none. */
export function drawSpeciesIcon(
  renderer: CanvasRenderer,
  sprite: ReturnType<typeof speciesSprite>,
  box: LayoutRect,
  isKnown = true,
): void {
  const { ctx } = renderer;
  if (typeof sprite === "string") {
    // Only a missing sprite shows the lock. One that is still loading shows a question mark, as
    // does a missing one while there is no lock image to draw.
    const lock = sprite === "missing" ? renderer.image(LOCK_IMAGE) : null;
    if (lock) drawImageContain(ctx, lock, { x: 0, y: 0, w: ICON_SIZE, h: ICON_SIZE }, box);
    else drawInkCenteredText(renderer, "?", box.x, box.y, box.w, box.h, THEME.textDim);
    return;
  }
  const { sheet, cell } = sprite;
  const size = Math.min(ICON_SIZE, box.w);
  // A box 20 wide gives a size of 16 and a margin of 2. The margin serves both axes, so the box is
  // taken to be square.
  const margin = Math.floor((box.w - size) / 2);
  const place = fitIntoSquare({ width: cell.w, height: cell.h }, box.x + margin, box.y + margin, size);
  if (isKnown) drawPart(ctx, sheet, cell, place);
  else drawSilhouette(renderer, sheet, cell, place);
}
