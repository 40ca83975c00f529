import { drawFigure } from "../drawing/letters";
import { encodePng, type Picture } from "../drawing/picture";
import { addFile, type ContentFiles } from "../files";

/** Pictures by their served path below "assets/", each drawn when the build asks for it. */
export type PictureTable = Readonly<Record<string, () => Picture>>;

/** A row of a table: the figure that a block of text shows. */
export function figure(...letters: Parameters<typeof drawFigure>): () => Picture {
  return () => drawFigure(...letters);
}

export function addPictures(files: ContentFiles, table: PictureTable): void {
  for (const [path, draw] of Object.entries(table))
    addFile(files, `public/assets/${path}`, encodePng(draw()));
}
