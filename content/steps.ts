import { writeCreatures } from "./creatures/write";
import type { ContentFiles } from "./files";
import { writeFonts } from "./fonts/write";
import { writeGraphicsManifest } from "./manifest";
import { writePictures } from "./pictures/write";
import { writeRosters } from "./rosters/write";
import { writeSounds } from "./sounds/sounds";

export interface ContentStep {
  readonly name: string;
  run(files: ContentFiles): void | Promise<void>;
}

/** One line a step, in this order: a step may read what earlier ones made. The list of pictures stays last. */
export const steps: readonly ContentStep[] = [
  { name: "fonts", run: writeFonts },
  { name: "pictures", run: writePictures },
  { name: "sounds", run: writeSounds },
  { name: "creatures", run: writeCreatures },
  { name: "rosters", run: writeRosters },
  { name: "list of pictures", run: writeGraphicsManifest },
];
