/*
 * Works out which species belong to an egg, or to a whole roster, and draws them as an endless row
 * of walking sprites. The list is rebuilt on each draw, and positions follow from the renderer's
 * clock alone, so no animation state is kept between frames.
 */
import type { EggOption } from "../core/eggs/egg-options";
import type { EvolutionRoute, RosterRecord, SpeciesEntry } from "../data/rosters";
import type { CanvasRenderer } from "../render/canvas-renderer";
import { clipped } from "../render/text/text-fitting";
import { alphanumericKey } from "../shared/names";
import type { LayoutRect } from "../shared/rects";
import { drawImageContain, rosterImage, speciesCell } from "./panel-images";

const SPACING = 20;
const SPRITE_SIZE = 16;
const PIXELS_PER_SECOND = 16;
const STEP_MS = 260;

type Egg = Pick<EggOption, "id" | "species">;

/** Returns the species an egg can become, in evolution order; without an egg, the whole roster. */
export function paradeSpecies({ ombrixData }: RosterRecord, egg: Egg | null = null): SpeciesEntry[] {
  // Stage 0 and species without an asset are not listed, but the search still follows their
  // routes.
  const canWalk = ({ asset, stage }: SpeciesEntry) => Boolean(asset) && stage > 0;
  if (!egg?.species) return ombrixData.filter(canWalk);
  // A Map keeps the last value set for a key, so reversing the list makes the first of two species
  // with the same key win.
  const byName = new Map(ombrixData.toReversed().map((species) => [alphanumericKey(species.name), species]));
  // Breadth-first search: iterating a Set also visits members added during the loop.
  const names = new Set([alphanumericKey(egg.species)]);
  const met: SpeciesEntry[] = [];
  for (const name of names) {
    const species = byName.get(name);
    if (!species) continue;
    if (canWalk(species)) met.push(species);
    for (const route of species.nextEvolutions ?? []) {
      if (isOpenTo(route, egg)) names.add(alphanumericKey(route.name));
    }
  }
  return met;
}

function isOpenTo({ requirements }: EvolutionRoute, { id }: Egg): boolean {
  // A route without eggRoute is open to each egg; flat lets a single id and a list of ids be
  // checked alike.
  return !requirements?.eggRoute || [requirements.eggRoute].flat().includes(id);
}

/** Draws the species walking past in an endless loop. */
export function drawEvolutionParade(
  renderer: CanvasRenderer,
  roster: RosterRecord,
  rect: LayoutRect,
  egg: Egg | null = null,
): void {
  const species = paradeSpecies(roster, egg);
  if (species.length === 0) return;
  const now = renderer.now();
  const cycle = species.length * SPACING;
  // Wrapping at a full cycle hides the jump. With 3 species the cycle is 60 pixels: after 5
  // seconds 80 % 60 gives 20, so place 1 stands at the left edge.
  const offset = Math.floor(((now / 1000) * PIXELS_PER_SECOND) % cycle);
  const first = Math.floor(offset / SPACING);
  const last = Math.floor((offset + rect.w) / SPACING);
  const top = rect.y + Math.floor((rect.h - SPRITE_SIZE) / 2);
  clipped(renderer.ctx, rect, () => {
    for (let place = first; place <= last; place += 1) {
      const index = place % species.length;
      const walker = species[index];
      const sheet = walker && rosterImage(renderer, roster, walker.asset);
      // A walker without an image leaves its gap, so the others keep their places.
      if (!sheet) continue;
      // Adding the index puts neighbours on opposite steps; the pose changes every 260 ms.
      const step = (Math.floor(now / STEP_MS) + index) % 2;
      const x = rect.x + place * SPACING - offset + 2;
      const box = { x, y: top, w: SPRITE_SIZE, h: SPRITE_SIZE };
      drawImageContain(renderer.ctx, sheet, speciesCell(sheet, walker, 1 + step), box);
    }
  });
}
