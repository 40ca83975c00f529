/*
 * Draws two bitmap font sheets as PNG files, builds one web font, and adds all three to the given
 * collection under their public paths.
 */
import { encodePng } from "../drawing/image";
import { addFile, type ContentFiles } from "../files";
import { drawBattleFont, drawTextFont } from "./sheets";
import { buildWebFont } from "./web-font";

export function writeFonts(files: ContentFiles): void {
  addFile(files, "public/assets/TinyFont.png", encodePng(drawTextFont()));
  addFile(files, "public/assets/common/fonts/bazok-battle-small.png", encodePng(drawBattleFont()));
  addFile(files, "public/assets/common/fonts/zelvo.ttf", buildWebFont());
}
