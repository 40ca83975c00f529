import { createHash } from "node:crypto";
import { addFile, type ContentFiles } from "./files";

/** Sounds are listed so that Offline Play can verify them too. */
const LISTED_FILE = /^public\/(assets\/.+\.(?:gif|jpe?g|png|svg|webp|wav))$/;
/** A short version only has to differ from the same file's earlier ones. */
const SHORT_VERSION_LENGTH = 6;

/**
 * Writes the graphics manifest twice: in full, with the checksums that a release is verified against, and compactly,
 * with only the versions that the page appends to image URLs.
 */
export function writeGraphicsManifest(files: ContentFiles): void {
  const versions: Record<string, string> = {};
  const shortVersions: Record<string, string> = {};
  const integrity: Record<string, { sha256: string; sizeBytes: number }> = {};
  let totalBytes = 0;
  for (const [path, data] of [...files].sort(([a], [b]) => (a < b ? -1 : 1))) {
    const name = LISTED_FILE.exec(path)?.[1];
    if (name === undefined) continue;
    const sha256 = createHash("sha256").update(data).digest("hex");
    versions[name] = sha256;
    shortVersions[name] = sha256.slice(0, SHORT_VERSION_LENGTH);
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
  addFile(files, "public/assets/runtime-graphics.compact.json", JSON.stringify({ versions: shortVersions }));
}
