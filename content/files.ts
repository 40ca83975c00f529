import { mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";

/** Folders owned by the content build; any other file in them is deleted. */
const OUTPUT_FOLDERS = ["public", "src/data/generated"];

/** An output path, relative to the project root. */
export type ContentPath = `public/${string}` | `src/data/generated/${string}`;

/** A build's output, kept in memory until every step has succeeded. */
export type ContentFiles = Map<string, Buffer>;

export function addFile(files: ContentFiles, path: ContentPath, data: string | Uint8Array): void {
  if (files.has(path)) throw new Error(`Two steps write ${path}`);
  files.set(path, Buffer.from(data));
}

function filesBelow(folder: string): string[] {
  return readdirSync(folder, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map((entry) => join(entry.parentPath, entry.name));
}

function hasContent(path: string, data: Buffer): boolean {
  try {
    return readFileSync(path).equals(data);
  } catch {
    return false;
  }
}

/** Syncs the output folders to exactly these files. Unchanged files are skipped so that watchers do not fire. */
export function writeFiles(root: string, files: ContentFiles): void {
  const wanted = new Set<string>();
  for (const [path, data] of files) {
    const target = join(root, path);
    wanted.add(target);
    if (hasContent(target, data)) continue;
    mkdirSync(dirname(target), { recursive: true });
    writeFileSync(target, data);
  }
  for (const folder of OUTPUT_FOLDERS) {
    mkdirSync(join(root, folder), { recursive: true });
    for (const path of filesBelow(join(root, folder))) if (!wanted.has(path)) rmSync(path);
  }
}
