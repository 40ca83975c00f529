import { encodePng } from "../drawing/image";
import { addFile, type ContentFiles } from "../files";
import { addCutIn } from "./cut-in";
import { readLooks } from "./look";
import { drawCreatureSheet } from "./sheet";
import { loadStamps } from "./stamps";

const FIRST_FIGHTING_STAGE = 3;

/** Writes a sprite sheet for every species that has a look, and a cut-in for those old enough to battle. */
export function writeCreatures(files: ContentFiles): void {
  const stamps = loadStamps();
  for (const { key, stage, look } of readLooks()) {
    if (!look) continue;
    const sheet = drawCreatureSheet(stamps, look);
    addFile(files, `public/assets/sprites/sheets/${key}.png`, encodePng(sheet));
    if (stage >= FIRST_FIGHTING_STAGE) addCutIn(files, key, sheet);
  }
}
