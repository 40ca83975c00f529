/*
 * Fills in the image files that the species of the rosters point to. A species with a look and a
 * grid format gets a freshly drawn sheet; otherwise the shared sheet in `files` is copied, and
 * without one nothing is written. Shared sheets must therefore be in `files` before this runs.
 */
import type { RosterRecord } from "../../src/data/rosters";
import { slug } from "../../src/shared/names";
import { GRID_LAYOUTS, isGridFormat, packGrid } from "../creatures/layouts";
import { readLooks } from "../creatures/look";
import { drawCreatureCells } from "../creatures/sheet";
import { loadStamps } from "../creatures/stamps";
import { encodePng } from "../drawing/image";
import { addFile, type ContentFiles, type ContentPath } from "../files";
import { sheetPath } from "./records";

/** Writes each species' image to its own asset path, in its own `format`, unless that file already exists. */
export function addOwnImages(files: ContentFiles, rosters: readonly RosterRecord[]): void {
  const stamps = loadStamps();
  // Looked up by `slug(name)`, so the keys must have that form.
  const looks = new Map(readLooks().map(({ key, look }) => [key, look]));
  for (const { assetsPath, ombrixData } of rosters) {
    for (const { name, asset = "", format } of ombrixData) {
      // An asset that starts with `rosters/` is relative to `public/assets/`, not to its own
      // roster's folder.
      const path: ContentPath = `public/${asset.startsWith("rosters/") ? "assets/" : assetsPath}${asset}`;
      const look = looks.get(slug(name));
      const image =
        look && isGridFormat(format)
          ? encodePng(packGrid(format, drawCreatureCells(stamps, look, GRID_LAYOUTS[format].cells)))
          : files.get(`public/${sheetPath(name)}`);
      // When several species share a path, the first one with an image wins.
      if (image && !files.has(path)) addFile(files, path, image);
    }
  }
}
