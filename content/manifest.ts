import { createHash } from "node:crypto";
import { addFile, type ContentFiles } from "./files";

const PICTURE = /^public\/(assets\/.+\.(?:gif|jpe?g|png|svg|webp))$/;

/** Lists every picture with its checksum: the page asks for pictures by version and refuses roster files not listed. */
export function writeGraphicsManifest(files: ContentFiles): void {
  const versions: Record<string, string> = {};
  const integrity: Record<string, { sha256: string; sizeBytes: number }> = {};
  let totalBytes = 0;
  for (const [path, data] of [...files].sort(([a], [b]) => (a < b ? -1 : 1))) {
    const name = PICTURE.exec(path)?.[1];
    if (name === undefined) continue;
    const sha256 = createHash("sha256").update(data).digest("hex");
    versions[name] = sha256;
    integrity[name] = { sha256, sizeBytes: data.length };
    totalBytes += data.length;
  }
  const names = Object.keys(versions);
  const manifest = {
    schemaVersion: 1,
    files: names,
    versions,
    integrity,
    totalFiles: names.length,
    totalBytes,
  };
  addFile(files, "public/assets/runtime-graphics.json", JSON.stringify(manifest));
}
