import { mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";

/** The folders that hold nothing but what the content build writes. */
const OUTPUT_FOLDERS = ["public", "src/data/generated"];

/** Where a file goes, from the project's root. */
export type ContentPath = `public/${string}` | `src/data/generated/${string}`;

/** Everything one build makes; nothing reaches the disk before all of it is there. */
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

function holds(path: string, data: Buffer): boolean {
  try {
    return readFileSync(path).equals(data);
  } catch {
    return false;
  }
}

/** Brings the output folders to exactly these files; unchanged ones keep their time, so that watchers stay calm. */
export function writeFiles(root: string, files: ContentFiles): void {
  const wanted = new Set<string>();
  for (const [path, data] of files) {
    const target = join(root, path);
    wanted.add(target);
    if (holds(target, data)) continue;
    mkdirSync(dirname(target), { recursive: true });
    writeFileSync(target, data);
  }
  for (const folder of OUTPUT_FOLDERS) {
    mkdirSync(join(root, folder), { recursive: true });
    for (const path of filesBelow(join(root, folder))) if (!wanted.has(path)) rmSync(path);
  }
}
