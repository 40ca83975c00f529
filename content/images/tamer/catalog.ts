/*
 * Checks that every listed avatar item already has its sheet among the files, then adds the
 * catalogue as JSON, so it has to run after the sheets are added.
 */
import { AVATAR_CATEGORIES } from "../../../src/data/avatar";
import { BUILT_IN_AVATAR_CATALOG } from "../../../src/data/built-in/avatar-catalog";
import { addFile, type ContentFiles } from "../../files";

/** Publishes the catalogue beside its sheets. Throws if an item has no sheet. */
export function writeAvatarCatalog(files: ContentFiles): void {
  const { assetRoot, items, folders } = BUILT_IN_AVATAR_CATALOG;
  for (const category of AVATAR_CATEGORIES) {
    // A category without a list counts as empty.
    for (const id of items[category] ?? []) {
      const sheet = `public${assetRoot}/${folders[category]}/${id}.png`;
      if (!files.has(sheet)) throw new Error(`The avatar item ${id} has no sheet at ${sheet}`);
    }
  }
  addFile(files, "public/assets/tamer/avatar-catalog.json", JSON.stringify(BUILT_IN_AVATAR_CATALOG));
}
