/*
 * Shows the species of the pet's roster as a grid and reads the owned ones aloud. `height`, `draw`
 * and `speak` start from the same filtered list, so the measured size, the tiles and the spoken
 * count agree.
 */
import type { VPet } from "../../core/vpet";
import type { SpeciesEntry } from "../../data/rosters";
import { encounteredMarker } from "../../events/scenes/discoveries";
import type { CanvasRenderer } from "../../render/canvas-renderer";
import { drawSpeciesGrid, type GridTile, speciesGridHeight, speciesTileTop } from "./species-grid";
import { type StatusPage, TOUCH_SCROLL_SCALE } from "./status-page";

const MARGIN = 3;

/** The roster's species, each shown as raised, met or unknown. */
export const albumPage: StatusPage = {
  touchScrollScale: TOUCH_SCROLL_SCALE,

  // The width must match the one in `draw`, or the grid would be measured with a different width
  // than it is drawn with.
  height: (_renderer, pet, { w }) => MARGIN + speciesGridHeight(grownSpecies(pet).length, w - 2 * MARGIN),

  draw(renderer, pet, view) {
    const place = { x: view.x + MARGIN, y: view.top + MARGIN, w: view.w - 2 * MARGIN };
    drawSpeciesGrid(renderer, "ALBUM", albumTiles(renderer, pet), place, view);
  },

  speak(pet, renderer) {
    const tiles = albumTiles(renderer, pet);
    const names = tiles.flatMap(({ species, isOwned }) => (isOwned && species ? [species.name] : []));
    return `Album: ${names.length} of ${tiles.length}, ${names.join(", ")}`;
  },
};

/** Returns the scroll offset that puts a species' row where the first row starts. */
export function albumScrollOf(pet: VPet, name: string, pageWidth: number): number {
  const index = grownSpecies(pet).findIndex((species) => species.name === name);
  const topOf = (place: number) => speciesTileTop(place, pageWidth - 2 * MARGIN);
  // An unknown name gives index -1, which is treated as the first tile and so yields offset 0.
  return topOf(Math.max(0, index)) - topOf(0);
}

function grownSpecies({ ombrixData }: VPet): SpeciesEntry[] {
  return ombrixData.filter(({ stage }) => stage > 0);
}

function albumTiles({ albumUnlocks }: CanvasRenderer, pet: VPet): GridTile[] {
  return grownSpecies(pet).map((species) => {
    // The current pet counts as owned even before its name is in `albumUnlocks`. That set also
    // holds the markers of species that were only met.
    const isOwned = species.name === pet.name || albumUnlocks.has(species.name);
    return { species, isOwned, isKnown: isOwned || albumUnlocks.has(encounteredMarker(species.name)) };
  });
}
