/*
 * Matches generated cut-in images to species of the book and describes each for the battle screen.
 * The key in the file name is what links the two, so an image without a species, or a species
 * without an image, is left out.
 */
import type { IllustratedCutIn } from "../../src/data/battle-cut-ins";
import { speciesKey } from "../../src/shared/names";
import { CUT_IN_FOLDER, CUT_IN_FRAME } from "../creatures/cut-in";
import type { ContentFiles } from "../files";
import type { SpeciesBook } from "../species/book";

const IMAGE = new RegExp(`^public/(${CUT_IN_FOLDER}([a-z0-9]+)-[0-9a-f]{10}\\.png)$`);
const FRAME_COUNT = 12;
/** Cut-in stages count from 0 at the first baby and are capped at this value. */
const MAX_STAGE = 5;

/** Lists the generated cut-ins by species key. */
export function buildCutIns(files: ContentFiles, { species }: SpeciesBook): Record<string, IllustratedCutIn> {
  const paths = new Map(
    [...files.keys()].flatMap((path) => {
      // A path that does not match gives an empty list, and flatMap then drops it.
      const [, assetPath, key] = IMAGE.exec(path) ?? [];
      return assetPath && key ? [[key, assetPath] as const] : [];
    }),
  );
  const cutIns: Record<string, IllustratedCutIn> = {};
  // Lower stages come first, so the records are inserted in that order. Stage 7 gives 6, which is
  // capped to 5.
  for (const { name, stage } of species.toSorted((a, b) => a.stage - b.stage)) {
    const assetPath = paths.get(speciesKey(name));
    if (assetPath === undefined) continue;
    cutIns[speciesKey(name)] = {
      name,
      assetPath,
      frameWidth: CUT_IN_FRAME.width,
      frameHeight: CUT_IN_FRAME.height,
      frameCount: FRAME_COUNT,
      stage: Math.min(stage - 1, MAX_STAGE),
      sourceType: "STAVICK",
      author: "Stavick",
    };
  }
  return cutIns;
}
