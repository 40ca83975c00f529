import { createHash } from "node:crypto";
import { readdirSync, readFileSync } from "node:fs";
import { join, relative, sep } from "node:path";
import {
  BOOTSTRAP_FOLDER,
  CODE_FILE_PATTERN,
  GRAPHICS_MANIFEST_PATH,
  RELEASE_LAZY_MANIFEST_NAME,
  WATCHDOG_PATH,
  WORKER_NAME,
} from "../../src/android-release-bootstrap/format/constants";
import { type ReleaseFile, sortedByUrl } from "../../src/android-release-bootstrap/format/files";
import { createLazyAssetManifest } from "../../src/android-release-bootstrap/format/integrity";
import { RELEASE_SCOPE, readJson } from "./release-folder";

/** What a release made from one build holds. */
export interface BuildContents {
  /** The entry page, with the boot watchdog. */
  entrypoint: string;
  entrypointSha256: string;
  /** The critical files. */
  files: ReleaseFile[];
  lazyManifest: string;
  /** The build's files that belong to the release, relative to its folder. */
  names: string[];
}

/** Besides code, the game cannot start without these. */
const CRITICAL_DATA = [GRAPHICS_MANIFEST_PATH, "/canonical-battle-skills.json"];
const COMPRESSED_COPY = /\.(?:br|gz)$/;

export function sha256(data: string | Uint8Array): string {
  return createHash("sha256").update(data).digest("hex");
}

/** Every file below the folder, sorted, with "/" as separator and without the compressed copies. */
export function listFiles(folder: string): string[] {
  return readdirSync(folder, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile() && !COMPRESSED_COPY.test(entry.name))
    .map((entry) => relative(folder, join(entry.parentPath, entry.name)).replaceAll(sep, "/"))
    .sort();
}

export function describeBuild(pageFolder: string): BuildContents {
  // Pages and the worker are always served by the site itself.
  const names = listFiles(pageFolder).filter(
    (name) => name !== WORKER_NAME && !name.endsWith(".html") && !name.startsWith(`${BOOTSTRAP_FOLDER}/`),
  );
  const { integrity: graphics } = readJson(join(pageFolder, GRAPHICS_MANIFEST_PATH));
  const described = names
    .filter((name) => !Object.hasOwn(graphics, name))
    .map((name) => describeFile(name, readFileSync(join(pageFolder, name))));
  const isCritical = ({ url }: ReleaseFile) => CODE_FILE_PATTERN.test(url) || CRITICAL_DATA.includes(url);
  const lazyFiles = sortedByUrl(described.filter((file) => !isCritical(file)));
  const lazyManifest = JSON.stringify(createLazyAssetManifest(lazyFiles));
  const lazyManifestFile = describeFile(RELEASE_LAZY_MANIFEST_NAME, Buffer.from(lazyManifest));
  const entrypoint = readFileSync(join(pageFolder, "index.html"), "utf8").replace(
    "<script",
    `<script src="${WATCHDOG_PATH}"></script><script`,
  );
  const files = sortedByUrl([...described.filter(isCritical), lazyManifestFile]);
  return { entrypoint, entrypointSha256: sha256(entrypoint), files, lazyManifest, names };
}

function describeFile(name: string, data: Uint8Array): ReleaseFile {
  return { url: new URL(name, RELEASE_SCOPE).pathname, sizeBytes: data.length, sha256: sha256(data) };
}
