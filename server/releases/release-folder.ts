import { existsSync, readFileSync, renameSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { RELEASE_MANIFEST_NAME } from "../../src/android-release-bootstrap/format/constants";
import {
  type ReleaseManifest,
  type ReleasePublicKeys,
  validateReleaseManifest,
} from "../../src/android-release-bootstrap/format/manifest";
import {
  type ReleaseSource,
  validateStablePointer,
} from "../../src/android-release-bootstrap/format/pointer";

/** Releases hold only paths, so any origin serves for validating them. */
const ORIGIN = "https://release.invalid";
export const RELEASE_SCOPE = `${ORIGIN}/`;

export type ReleaseFolder = ReturnType<typeof openReleaseFolder>;

/** The layout that `npm run release` writes and the server reads. Nothing in it is secret. */
export function openReleaseFolder(root: string) {
  const pointerFile = join(root, "stable.json");
  const keysFile = join(root, "keys.json");
  const releasePath = (releaseId: string) => join(root, "web", releaseId);
  const publicKeys = (): ReleasePublicKeys => (existsSync(keysFile) ? readJson(keysFile) : {});

  return {
    root,
    pointerFile,
    keysFile,
    packagedPath: join(root, "packaged"),
    releasePath,
    publicKeys,
    /** Null if nothing has been published. */
    readPointer: (): ReleaseSource | null =>
      existsSync(pointerFile) ? validateStablePointer(readJson(pointerFile), ORIGIN) : null,
    readManifest(releaseId: string): ReleaseManifest {
      const document = readJson(join(releasePath(releaseId), RELEASE_MANIFEST_NAME));
      return validateReleaseManifest(document, { scope: RELEASE_SCOPE, publicKeys: publicKeys() });
    },
  };
}

export function readJson(file: string) {
  return JSON.parse(readFileSync(file, "utf8"));
}

/** Writes through a rename, so that a running server never reads half a file. */
export function replaceJson(file: string, value: object): void {
  writeFileSync(`${file}.new`, `${JSON.stringify(value, null, 2)}\n`);
  renameSync(`${file}.new`, file);
}
