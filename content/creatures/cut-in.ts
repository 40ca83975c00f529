import { createHash } from "node:crypto";
import { alphanumericKey } from "../../src/shared/names";
import { cut, enlarge, placed, sheetOf } from "../drawing/arrange";
import { encodePng, type Picture } from "../drawing/picture";
import { addFile, type ContentFiles } from "../files";
import { CELL } from "./figure";

export const CUT_IN_FOLDER = "assets/common/battle/stavick-cutins/";
export const CUT_IN_FRAME = { width: 64, height: 56 };

const SCALE = 3;
/** Cells of the creature's sheet; a battle shows the first two frames in turn, then the eleventh, the strike. */
const FRAME_CELLS = [0, 1, 2, 3, 4, 5, 6, 8, 9, 10, 7, 11];
const STRIKE_CELL = 7;

/** The creature as it fills the band that announces its special move. */
export function drawCutIn(sheet: Picture): Picture {
  const { width, height } = CUT_IN_FRAME;
  return sheetOf(
    FRAME_CELLS.map((cell) => {
      const large = enlarge(cut(sheet, cell * CELL, 0, CELL, CELL), SCALE);
      const [left, top] = [(width - large.width) / 2, height - large.height];
      return placed(large, width, height, cell === STRIKE_CELL ? left / 2 : left, top);
    }),
  );
}

/** The name tells one version of a picture from the next, so that pages may keep it. */
export function addCutIn(files: ContentFiles, speciesKey: string, sheet: Picture): void {
  const picture = encodePng(drawCutIn(sheet));
  const tag = createHash("sha256").update(picture).digest("hex").slice(0, 10);
  addFile(files, `public/${CUT_IN_FOLDER}${alphanumericKey(speciesKey)}-${tag}.png`, picture);
}
