import type { VPet } from "../../core/vpet";
import { encounteredMarker } from "../../events/discoveries";
import type { CanvasRenderer } from "../../render/canvas-renderer";
import { drawSpeciesGrid, type GridTile, speciesGridHeight } from "./species-grid";
import type { StatusPage } from "./status-page";

const MARGIN = 3;

/** The species of the creature's roster: raised, met, or still unknown. */
export const albumPage: StatusPage = {
  height: (_renderer, pet, { w }) =>
    MARGIN + speciesGridHeight(pet.ombrixData.filter(({ stage }) => stage > 0).length, w - 2 * MARGIN),

  draw(renderer, pet, view) {
    const place = { x: view.x + MARGIN, y: view.top + MARGIN, w: view.w - 2 * MARGIN };
    drawSpeciesGrid(renderer, "ALBUM", albumTiles(renderer, pet), place, view);
  },
};

function albumTiles({ albumUnlocks }: CanvasRenderer, pet: VPet): GridTile[] {
  return pet.ombrixData
    .filter(({ stage }) => stage > 0)
    .map((species) => {
      const isOwned = species.name === pet.name || albumUnlocks.has(species.name);
      return { species, isOwned, isKnown: isOwned || albumUnlocks.has(encounteredMarker(species.name)) };
    });
}
