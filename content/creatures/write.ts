import { encodePng } from "../drawing/picture";
import { addFile, type ContentFiles } from "../files";
import { readLooks } from "./look";
import { drawCreatureSheet } from "./sheet";
import { loadStamps } from "./stamps";

/** Draws the sheet of every species that has a look. */
export function writeCreatures(files: ContentFiles): void {
  const stamps = loadStamps();
  for (const { key, look } of readLooks())
    if (look)
      addFile(files, `public/assets/sprites/sheets/${key}.png`, encodePng(drawCreatureSheet(stamps, look)));
}
