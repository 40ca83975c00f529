/*
 * Turns the lists of on-demand files into maps from absolute path to size and digest. Lazy assets
 * come as a sorted list of complete entries, while the graphics manifest spreads its data over a
 * list of names, an integrity record and a version record. Both validators first check the
 * declared totals through one shared helper, then read the entries one at a time, and compare the
 * byte total last. They throw at the first entry that breaks a rule, so a partly filled map is
 * never returned.
 */
import { isRecord, recordOrEmpty } from "../../shared/records";
import { withoutLeadingSlashes } from "../../shared/urls";
import { MAX_RELEASE_BYTES, MAX_RELEASE_LAZY_FILES } from "./constants";
import { isStrictlyAscending, type ReleaseFile, readReleaseFile, totalSize } from "./files";

/** Files that load on first use, by absolute path. They are signed through the critical file that lists them. */
export type IntegrityMap = ReadonlyMap<string, ReleaseFile>;

const INTEGRITY_SCHEMA_VERSION = 1;

/**
 * Keeps the order of the files. The caller must pass them sorted by URL, or
 * validateLazyAssetIntegrity refuses the result.
 */
export function createLazyAssetManifest(files: readonly ReleaseFile[]) {
  const totals = { totalFiles: files.length, totalBytes: totalSize(files) };
  return { schemaVersion: INTEGRITY_SCHEMA_VERSION, files, ...totals };
}

export function validateLazyAssetIntegrity(
  value: unknown,
  criticalFiles: readonly ReleaseFile[],
  scope: string,
): IntegrityMap {
  const document = recordOrEmpty(value);
  const entries = listedFiles(document);
  if (
    document["schemaVersion"] !== INTEGRITY_SCHEMA_VERSION ||
    !entries ||
    entries.length > MAX_RELEASE_LAZY_FILES
  ) {
    throw new Error("Lazy asset integrity schema is invalid");
  }
  const criticalPaths = new Set(criticalFiles.map((file) => file.url));
  const files = new Map<string, ReleaseFile>();
  for (const entry of entries) {
    const { url } = recordOrEmpty(entry);
    const file = readReleaseFile(url, entry, scope);
    // The URL must already be in its resolved form, so "assets/a.ttf" is refused although it
    // resolves to a valid path. A path may not be listed twice or also be a critical file, which
    // leaves one digest for each path.
    if (!file || file.url !== url || criticalPaths.has(file.url) || files.has(file.url)) {
      throw new Error(`Invalid lazy asset integrity entry: ${url || "<empty>"}`);
    }
    files.set(file.url, file);
  }
  if (!isStrictlyAscending([...files.keys()])) {
    throw new Error("Lazy asset integrity entries are not strictly sorted");
  }
  const size = totalSize(files.values());
  // The size limit covers critical and lazy files together, so the room left for lazy files
  // shrinks as the critical set grows.
  if (size !== document["totalBytes"] || size + totalSize(criticalFiles) > MAX_RELEASE_BYTES) {
    throw new Error("Lazy asset integrity byte total did not match");
  }
  return files;
}

/** Validates the integrity section of the graphics manifest. Unless it is `required`, a missing one is empty. */
export function validateGraphicsIntegrity(value: unknown, scope: string, required: boolean): IntegrityMap {
  const document = recordOrEmpty(value);
  const { schemaVersion, integrity, versions, totalBytes } = document;
  const files = new Map<string, ReleaseFile>();
  if (schemaVersion !== INTEGRITY_SCHEMA_VERSION || !isRecord(integrity)) {
    if (required) throw new Error("Runtime graphics integrity schema is missing");
    return files;
  }
  const entries = listedFiles(document);
  if (!entries) throw new Error("Runtime graphics integrity totals are invalid");
  // Together with the duplicate check in the loop, equal counts mean that no integrity record is
  // left without a listed file.
  if (Object.keys(integrity).length !== entries.length) {
    throw new Error("Runtime graphics integrity coverage is incomplete");
  }
  for (const entry of entries) {
    const path = withoutLeadingSlashes(String(entry ?? ""));
    // Parent segments and double slashes are refused before URL resolution, which would otherwise
    // fold "a/../b" into "b" and hide them.
    const file = /\.\.|\/\//.test(path) ? null : readReleaseFile(path, integrity[path], scope);
    // The records are keyed by the name as listed, but the map by the encoded path: "assets/a
    // b.png" is stored as "/assets/a%20b.png".
    if (!file || files.has(file.url) || recordOrEmpty(versions)[path] !== file.sha256) {
      throw new Error(`Invalid runtime graphics integrity entry: ${path || "<empty>"}`);
    }
    files.set(file.url, file);
  }
  if (totalSize(files.values()) !== totalBytes) {
    throw new Error("Runtime graphics integrity byte total did not match");
  }
  return files;
}

/** Returns null unless `files` is a list with well-formed totals. */
function listedFiles({ files, totalFiles, totalBytes }: Record<string, unknown>): unknown[] | null {
  // Numeric strings are not accepted as totals here, unlike the sizes of single files.
  const hasByteTotal = Number.isSafeInteger(totalBytes) && Number(totalBytes) >= 0;
  return Array.isArray(files) && totalFiles === files.length && hasByteTotal ? files : null;
}
