import { lookOf } from "../creatures/look";
import { drawCreatureCells } from "../creatures/sheet";
import { loadStamps } from "../creatures/stamps";
import { enlarge } from "../drawing/arrange";
import type { Picture } from "../drawing/picture";
import type { PictureTable } from "./table";

/** The old owl who keeps the eggs and greets new players. */
const KEEPER = lookOf("sage", { ramps: ["bark", "cream", "corn"] });
const FOLDER = "rosters/Fallback/bazok-sprite-database/entries/1308-hobrenn";

/** One pose, three times as large: the story scenes draw it in cells of 48 pixels. */
function drawKeeper(pose: number): Picture {
  const [cell] = drawCreatureCells(loadStamps(), KEEPER, [pose]);
  return enlarge(cell!, 3);
}

export const KEEPER_PICTURES: PictureTable = {
  [`${FOLDER}/0.png`]: () => drawKeeper(0),
  [`${FOLDER}/1.png`]: () => drawKeeper(1),
};
