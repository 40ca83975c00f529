import {
  copyFileSync,
  existsSync,
  mkdirSync,
  readFileSync,
  renameSync,
  rmSync,
  writeFileSync,
} from "node:fs";
import { dirname, join, resolve, sep } from "node:path";
import {
  FULL_ROLLOUT,
  GRAPHICS_MANIFEST_PATH,
  isReleaseId,
  RELEASE_ENTRYPOINT_NAME,
  RELEASE_LAZY_MANIFEST_NAME,
  RELEASE_MANIFEST_NAME,
  RELEASE_SCHEMA_VERSION,
} from "../../src/android-release-bootstrap/format/constants";
import { assertEntrypointMatchesManifest } from "../../src/android-release-bootstrap/format/entrypoint";
import {
  validateGraphicsIntegrity,
  validateLazyAssetIntegrity,
} from "../../src/android-release-bootstrap/format/integrity";
import {
  calculateReleaseId,
  verifyPublishedManifest,
} from "../../src/android-release-bootstrap/format/manifest";
import { createStablePointer } from "../../src/android-release-bootstrap/format/pointer";
import { type BuildContents, describeBuild, sha256 } from "./build-contents";
import { writePackagedClient } from "./packaged-client";
import {
  openReleaseFolder,
  RELEASE_SCOPE,
  type ReleaseFolder,
  readJson,
  replaceJson,
} from "./release-folder";
import { openSigningKey } from "./signing-key";

export interface PublishOptions {
  pageFolder: string;
  releaseFolder: string;
  keyFile: string;
  /** The share of players who get the release; all by default. */
  rolloutPercent?: number;
}

export interface Published {
  releaseId: string;
  generation: number;
}

/** What this game needs of the Android shell. */
const SHELL_REQUIREMENTS = {
  minShellVersionCode: 16,
  minWebViewMajor: 111,
  requiredCapabilities: ["widget-state-v1"],
  widgetSchemaVersion: 1,
};

const SALT_LENGTH = 16;

/** Signs the built game and makes it the stable release. The pointer moves last, once all has been verified. */
export async function publishRelease(options: PublishOptions): Promise<Published> {
  const { pageFolder, releaseFolder, keyFile, rolloutPercent = 100 } = options;
  if (!(rolloutPercent >= 0 && rolloutPercent <= 100)) {
    throw new Error("The rollout must be a percentage from 0 to 100.");
  }
  if ([pageFolder, releaseFolder].some((served) => resolve(keyFile).startsWith(resolve(served) + sep))) {
    throw new Error("The release key must not be kept in a folder that is served.");
  }
  const key = openSigningKey(keyFile);
  const folder = openReleaseFolder(releaseFolder);
  const build = describeBuild(pageFolder);
  const { entrypointSha256, files } = build;
  // The salt depends on the build alone, so raising the percentage keeps the players who already have it.
  const salt = sha256(entrypointSha256 + JSON.stringify(files)).slice(0, SALT_LENGTH);
  const rollout = { basisPoints: Math.round((rolloutPercent * FULL_ROLLOUT) / 100), salt };
  const content = {
    schemaVersion: RELEASE_SCHEMA_VERSION,
    entrypointSha256,
    ...SHELL_REQUIREMENTS,
    rollout,
    files,
  };
  const fields = { releaseId: await calculateReleaseId(content), basePath: "/", entrypoint: "/", ...content };

  mkdirSync(folder.root, { recursive: true });
  replaceJson(folder.keysFile, { ...folder.publicKeys(), [key.keyId]: key.publicKey });
  const target = folder.releasePath(fields.releaseId);
  if (!existsSync(target)) writeReleaseFiles(pageFolder, build, target);
  // The id does not depend on the key, so an existing release may need a new signature.
  replaceJson(join(target, RELEASE_MANIFEST_NAME), { ...fields, signature: key.sign(fields) });
  writePackagedClient(pageFolder, folder);
  return useRelease(releaseFolder, fields.releaseId);
}

/** Verifies a published release and points every player at it. */
export async function useRelease(releaseFolder: string, releaseId: string): Promise<Published> {
  const folder = openReleaseFolder(releaseFolder);
  if (!isReleaseId(releaseId) || !existsSync(folder.releasePath(releaseId))) {
    throw new Error(`There is no release ${releaseId} in ${releaseFolder}.`);
  }
  await verifyRelease(folder, releaseId);
  const previous = folder.readPointer();
  // Browsers refuse a lower generation than they have. The time exceeds even those of a folder that has been lost.
  const generation = Math.max((previous?.generation ?? 0) + 1, Math.floor(Date.now() / 1000));
  replaceJson(folder.pointerFile, createStablePointer(releaseId, generation, previous?.releaseId));
  return { releaseId, generation };
}

function writeReleaseFiles(pageFolder: string, build: BuildContents, target: string): void {
  const draft = `${target}.new`;
  rmSync(draft, { recursive: true, force: true });
  for (const name of build.names.flatMap((name) => [name, `${name}.br`, `${name}.gz`])) {
    if (!existsSync(join(pageFolder, name))) continue;
    mkdirSync(dirname(join(draft, name)), { recursive: true });
    copyFileSync(join(pageFolder, name), join(draft, name));
  }
  writeFileSync(join(draft, RELEASE_LAZY_MANIFEST_NAME), build.lazyManifest);
  writeFileSync(join(draft, RELEASE_ENTRYPOINT_NAME), build.entrypoint);
  renameSync(draft, target);
}

/** Applies the worker's own checks to the files on disk. */
async function verifyRelease(folder: ReleaseFolder, releaseId: string): Promise<void> {
  const path = (name: string) => join(folder.releasePath(releaseId), decodeURI(name));
  const trust = { scope: RELEASE_SCOPE, publicKeys: folder.publicKeys() };
  const manifest = await verifyPublishedManifest(readJson(path(RELEASE_MANIFEST_NAME)), trust);
  assertEntrypointMatchesManifest(
    readFileSync(path(RELEASE_ENTRYPOINT_NAME), "utf8"),
    manifest,
    RELEASE_SCOPE,
  );
  const files = [
    { url: RELEASE_ENTRYPOINT_NAME, sha256: manifest.entrypointSha256 },
    ...manifest.files,
    ...validateLazyAssetIntegrity(
      readJson(path(RELEASE_LAZY_MANIFEST_NAME)),
      manifest.files,
      RELEASE_SCOPE,
    ).values(),
    ...validateGraphicsIntegrity(readJson(path(GRAPHICS_MANIFEST_PATH)), RELEASE_SCOPE, true).values(),
  ];
  const damaged = files.find((file) => sha256(readFileSync(path(file.url))) !== file.sha256);
  if (damaged) throw new Error(`${path(damaged.url)} does not match the release's manifest.`);
}
