import { createHash } from "node:crypto";
import { alphanumericKey } from "../../src/shared/names";
import { crop, enlarge, placed, sheetOf } from "../drawing/arrange";
import { encodePng, type Image } from "../drawing/image";
import { addFile, type ContentFiles } from "../files";
import { CELL } from "./figure";

export const CUT_IN_FOLDER = "assets/common/battle/stavick-cutins/";
export const CUT_IN_FRAME = { width: 64, height: 56 };

const SCALE = 3;
/** The sprite-sheet cell of each frame. A battle alternates the first two, then shows the eleventh (the strike). */
const FRAME_CELLS = [0, 1, 2, 3, 4, 5, 6, 8, 9, 10, 7, 11];
const STRIKE_CELL = 7;

/** Draws the enlarged frames for the banner that announces a special move. */
export function drawCutIn(sheet: Image): Image {
  const { width, height } = CUT_IN_FRAME;
  return sheetOf(
    FRAME_CELLS.map((cell) => {
      const large = enlarge(crop(sheet, cell * CELL, 0, CELL, CELL), SCALE);
      const [left, top] = [(width - large.width) / 2, height - large.height];
      return placed(large, width, height, cell === STRIKE_CELL ? left / 2 : left, top);
    }),
  );
}

/** The file name includes a content hash, so browsers can cache it. */
export function addCutIn(files: ContentFiles, speciesKey: string, sheet: Image): void {
  const image = encodePng(drawCutIn(sheet));
  const tag = createHash("sha256").update(image).digest("hex").slice(0, 10);
  addFile(files, `public/${CUT_IN_FOLDER}${alphanumericKey(speciesKey)}-${tag}.png`, image);
}
