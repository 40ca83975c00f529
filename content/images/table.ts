import { encodePng, type Image } from "../drawing/image";
import { drawFigure } from "../drawing/letters";
import { addFile, type ContentFiles } from "../files";

/** Draw functions by image path, relative to "assets/". */
export type ImageTable = Readonly<Record<string, () => Image>>;

/** Makes a table entry that draws outlined pixel art. */
export function figure(...letters: Parameters<typeof drawFigure>): () => Image {
  return () => drawFigure(...letters);
}

export function addImages(files: ContentFiles, table: ImageTable): void {
  for (const [path, draw] of Object.entries(table))
    addFile(files, `public/assets/${path}`, encodePng(draw()));
}
