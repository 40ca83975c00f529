import { encodePng } from "../drawing/picture";
import { addFile, type ContentFiles } from "../files";
import { addCutIn } from "./cut-in";
import { readLooks } from "./look";
import { drawCreatureSheet } from "./sheet";
import { loadStamps } from "./stamps";

const FIRST_FIGHTING_STAGE = 3;

/** Draws the sheet of every species that has a look, and a large one of those that fight. */
export function writeCreatures(files: ContentFiles): void {
  const stamps = loadStamps();
  for (const { key, stage, look } of readLooks()) {
    if (!look) continue;
    const sheet = drawCreatureSheet(stamps, look);
    addFile(files, `public/assets/sprites/sheets/${key}.png`, encodePng(sheet));
    if (stage >= FIRST_FIGHTING_STAGE) addCutIn(files, key, sheet);
  }
}
