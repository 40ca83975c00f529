import { lookOf } from "../creatures/look";
import { drawCreatureCells } from "../creatures/sheet";
import { loadStamps } from "../creatures/stamps";
import { enlarge } from "../drawing/arrange";
import type { Image } from "../drawing/image";
import type { ImageTable } from "./table";

/** The old owl who keeps the eggs and greets new players. */
const KEEPER = lookOf("sage", { ramps: ["bark", "cream", "corn"] });
const FOLDER = "rosters/Fallback/bazok-sprite-database/entries/1308-hobrenn";

/** One pose at triple size, because story scenes use 48-pixel cells. */
function drawKeeper(pose: number): Image {
  const [cell] = drawCreatureCells(loadStamps(), KEEPER, [pose]);
  return enlarge(cell!, 3);
}

export const KEEPER_IMAGES: ImageTable = {
  [`${FOLDER}/0.png`]: () => drawKeeper(0),
  [`${FOLDER}/1.png`]: () => drawKeeper(1),
};
