/*
 * Looks up cached release files and hands them out only after checking them, apart from two raw
 * readers. A manifest is verified first, then its digests vouch for the entry page and the listed
 * files, and two of those files are JSON documents that describe further assets. Verified
 * manifests and asset maps are kept in the worker's memory per release, while the completeness
 * check reads the stored manifest and files anew. Most failures here end as null with a warning,
 * but the asset map readers throw.
 */
import {
  GRAPHICS_MANIFEST_PATH,
  MAX_RELEASE_ENTRY_BYTES,
  MAX_RELEASE_MANIFEST_BYTES,
  RELEASE_LAZY_MANIFEST_NAME,
} from "../format/constants";
import { assertEntrypointMatchesManifest } from "../format/entrypoint";
import { decodeJson, type ReleaseFile, sha256Digest } from "../format/files";
import {
  type IntegrityMap,
  validateGraphicsIntegrity,
  validateLazyAssetIntegrity,
} from "../format/integrity";
import { type ReleaseManifest, sameReleaseManifest, verifyPublishedManifest } from "../format/manifest";
import { readResponseBytesBounded, verifiedResponse } from "./bodies";
import { RELEASE_CACHE_MANIFEST_KEY, releaseCacheName } from "./cache-names";
import type { WorkerContext } from "./context";

// Reads a release's file cache. Nothing in it is trusted: every read is verified against the signed manifest.

export const ENTRYPOINT_DIGEST_HEADER = "X-Zelvo-Entrypoint-SHA256";

export function matchInRelease(worker: WorkerContext, releaseId: string, url: string) {
  return worker.caches.match(new URL(url, worker.scope).href, { cacheName: releaseCacheName(releaseId) });
}

/** Returns the stored manifest without verifying it, or null if there is none. */
export async function readUnverifiedManifest(worker: WorkerContext, releaseId: string): Promise<unknown> {
  const response = await matchInRelease(worker, releaseId, RELEASE_CACHE_MANIFEST_KEY);
  if (!response) return null;
  const label = "Cached release manifest";
  return decodeJson(await readResponseBytesBounded(response, MAX_RELEASE_MANIFEST_BYTES, label));
}

/** Returns null if the manifest is missing or fails any check. */
async function readCachedReleaseManifest(worker: WorkerContext, releaseId: string) {
  try {
    const stored = await readUnverifiedManifest(worker, releaseId);
    const manifest = stored ? await verifyPublishedManifest(stored, worker) : null;
    // A manifest can be validly signed and still belong to another release, so its id must match
    // the cache it was found in.
    return manifest?.releaseId === releaseId ? manifest : null;
  } catch (error) {
    return integrityFailure(worker, releaseId, error);
  }
}

/** Like `readCachedReleaseManifest`, but verified only once. */
export async function getReleaseManifestForAssetRouting(worker: WorkerContext, releaseId: string) {
  // Only a verified manifest is remembered. After a failure the next call reads the cache again.
  const manifest =
    worker.releaseManifestsById.get(releaseId) ?? (await readCachedReleaseManifest(worker, releaseId));
  if (manifest) worker.releaseManifestsById.set(releaseId, manifest);
  return manifest;
}

/** Returns the entry page if the cache holds this whole release intact, otherwise null. Never throws. */
export async function readCompleteRelease(
  worker: WorkerContext,
  manifest: ReleaseManifest,
): Promise<{ html: string; headers: Headers } | null> {
  const { releaseId, entrypointSha256 } = manifest;
  try {
    // The stored copy is read again because the manifest passed in may come from memory and prove
    // nothing about the cache now.
    const stored = await readCachedReleaseManifest(worker, releaseId);
    if (!stored || !sameReleaseManifest(stored, manifest)) return null;
    const entry = await matchInRelease(worker, releaseId, worker.scope);
    if (!entry) return null;
    const bytes = await readResponseBytesBounded(entry, MAX_RELEASE_ENTRY_BYTES, "Cached release entrypoint");
    // Three values must equal the manifest's digest: the one computed from the body, the one
    // recorded in the header and the one stored with the manifest. A missing header yields
    // undefined and fails too.
    const digests = [
      await sha256Digest(bytes),
      entry.headers.get(ENTRYPOINT_DIGEST_HEADER)?.toLowerCase(),
      stored.cachedEntrypointBodySha256,
    ];
    if (digests.some((digest) => digest !== entrypointSha256)) return null;
    const html = new TextDecoder().decode(bytes);
    assertEntrypointMatchesManifest(html, manifest, worker.scope);
    // Files are checked one after another, and the first that does not verify ends the loop, so a
    // damaged release is not read to its end.
    for (const file of manifest.files) {
      if (!(await verifiedResponse(await matchInRelease(worker, releaseId, file.url), file))) return null;
    }
    // The result is not needed here. An invalid lazy manifest throws, which makes the release
    // incomplete; a valid one is then in memory for later use.
    await readLazyAssetIntegrity(worker, manifest);
    return { html, headers: entry.headers };
  } catch (error) {
    return integrityFailure(worker, releaseId, error);
  }
}

export async function hasCompleteReleaseCache(worker: WorkerContext, manifest: ReleaseManifest) {
  return (await readCompleteRelease(worker, manifest)) !== null;
}

/** Checks a release against its own stored manifest. */
export async function isStoredReleaseComplete(worker: WorkerContext, releaseId: string): Promise<boolean> {
  // Skips the remembered manifests on purpose of the check: the answer must reflect what is stored
  // at this moment.
  const manifest = await readCachedReleaseManifest(worker, releaseId);
  return manifest !== null && hasCompleteReleaseCache(worker, manifest);
}

/** Returns a verified critical file. A damaged copy is deleted. */
export async function matchReleaseFile(worker: WorkerContext, releaseId: string, file: ReleaseFile) {
  return matchVerified(worker, releaseCacheName(releaseId), worker.origin + file.url, file);
}

/** Returns a cache entry if it is the described file, and deletes it if it is anything else. */
export async function matchVerified(
  { caches }: WorkerContext,
  cacheName: string,
  url: string,
  file: ReleaseFile | undefined,
): Promise<Response | null> {
  const stored = await caches.match(url, { cacheName });
  const verified = file ? await verifiedResponse(stored, file) : null;
  // An entry without a descriptor is deleted as well, because nothing vouches for it. Nothing is
  // deleted when the cache had no entry.
  if (stored && !verified) await (await caches.open(cacheName)).delete(url);
  return verified;
}

export function readLazyAssetIntegrity(worker: WorkerContext, { releaseId, files }: ReleaseManifest) {
  return memoised(worker.lazyAssetIntegrityByReleaseId, releaseId, async () => {
    const file = files.find(({ url }) => url.endsWith(`/${RELEASE_LAZY_MANIFEST_NAME}`));
    // A release may come without a lazy manifest; the empty map is remembered like any other.
    if (!file) return new Map();
    const document = await readSignedJson(worker, releaseId, file, "Lazy asset manifest");
    return validateLazyAssetIntegrity(document, files, worker.scope);
  });
}

export function readRuntimeAssetIntegrity(
  worker: WorkerContext,
  { releaseId, files }: ReleaseManifest,
  { required = false } = {},
) {
  // Unlike the lazy manifest, a missing graphics manifest is an error: `readSignedJson` receives
  // undefined and throws.
  return memoised(worker.runtimeAssetIntegrityByReleaseId, releaseId, async () => {
    const file = files.find(({ url }) => url.endsWith(GRAPHICS_MANIFEST_PATH));
    const document = await readSignedJson(worker, releaseId, file, "Runtime graphics manifest");
    return validateGraphicsIntegrity(document, worker.scope, required);
  });
}

async function readSignedJson(
  worker: WorkerContext,
  releaseId: string,
  file: ReleaseFile | undefined,
  label: string,
): Promise<unknown> {
  // A file that the manifest does not list and one that is absent from the cache lead to the same
  // error. A stored file that fails its check gets a different one.
  const stored = file && (await matchInRelease(worker, releaseId, file.url));
  if (!stored) throw new Error(`${label} is not cached`);
  const verified = await verifiedResponse(stored, file);
  if (!verified) throw new Error(`${label} failed release integrity`);
  return verified.json();
}

/**
 * The map is stored only after the read succeeds, so a failure is retried on the next call. Two
 * calls at the same time may both read. An empty map counts as a hit, because `??` passes over
 * only null and undefined.
 */
async function memoised(
  memo: Map<string, IntegrityMap>,
  releaseId: string,
  read: () => Promise<IntegrityMap>,
): Promise<IntegrityMap> {
  const files = memo.get(releaseId) ?? (await read());
  memo.set(releaseId, files);
  return files;
}

/**
 * Returns null so that a catch block can log the error and give its result in one statement.
 */
function integrityFailure({ logger }: WorkerContext, releaseId: string, error: unknown): null {
  logger.warn(`Zelvo cached release integrity failed for ${releaseId}:`, error);
  return null;
}
