/*
 * Lists the steps that generate the game's content, each of which adds to one shared collection of
 * files. The array order is the dependency order.
 */
import { writeCreatures } from "./creatures/write";
import type { ContentFiles } from "./files";
import { writeFonts } from "./fonts/write";
import { writeAvatarCatalog } from "./images/tamer/catalog";
import { writeImages } from "./images/write";
import { writeGraphicsManifest } from "./manifest";
import { writeRosters } from "./rosters/write";
import { writeSounds } from "./sounds/sounds";

export interface ContentStep {
  readonly name: string;
  /**
   * A step may be asynchronous, so its promise has to settle before the next step starts;
   * otherwise later steps could miss its files.
   */
  run(files: ContentFiles): void | Promise<void>;
}

/** Steps run in order and may read earlier steps' files. The image manifest must stay last. */
export const steps: readonly ContentStep[] = [
  { name: "fonts", run: writeFonts },
  { name: "images", run: writeImages },
  { name: "avatar catalogue", run: writeAvatarCatalog },
  { name: "sounds", run: writeSounds },
  { name: "creatures", run: writeCreatures },
  { name: "rosters", run: writeRosters },
  { name: "image manifest", run: writeGraphicsManifest },
];
