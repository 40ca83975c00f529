/*
 * Fills a release's file cache so that it can start from the cache alone. Each critical file is
 * taken from the release's own cache, from another cache or from the server, and is verified
 * against the manifest. The integrity lists, the entry page and the stored manifest follow in that
 * order, and the manifest marks the cache as finished. A failure at any step leaves the marker
 * unwritten, and the next attempt goes on with the files already stored.
 */
import { MAX_RELEASE_ENTRY_BYTES } from "../format/constants";
import { assertEntrypointMatchesManifest } from "../format/entrypoint";
import { matchesReleaseFile, type ReleaseFile, sha256Digest } from "../format/files";
import {
  jsonResponse,
  readResponseBytesBounded,
  responseFromVerifiedBytes,
  VERIFIED_SIZE_HEADER,
  verifiedResponse,
} from "./bodies";
import { RELEASE_CACHE_MANIFEST_KEY, RUNTIME_ASSET_CACHE, releaseCacheName } from "./cache-names";
import { putCacheResponse } from "./caches";
import { fetchFresh, forgetVerifiedManifests, type WorkerContext } from "./context";
import {
  ENTRYPOINT_DIGEST_HEADER,
  hasCompleteReleaseCache,
  matchReleaseFile,
  readLazyAssetIntegrity,
  readRuntimeAssetIntegrity,
} from "./release-cache";
import type { StableRelease } from "./stable-release";
import { installedReleaseIds, readReleaseState } from "./state";

const RELEASE_DOWNLOAD_CONCURRENCY = 4;
const ENTRYPOINT_TYPE = "application/octet-stream";

/** Starts a few transfers that share the list. Each ends at its first failure. */
export function startTransfers<Item>(items: readonly Item[], transfer: (item: Item) => Promise<void>) {
  // All transfers pull from this one iterator, so each item is handed out once and a fast transfer
  // takes more of them. An array iterator has no `return` method, so a transfer that throws does
  // not end the loop for the others.
  const remaining = items.values();
  return Array.from({ length: RELEASE_DOWNLOAD_CONCURRENCY }, async () => {
    for (const item of remaining) await transfer(item);
  });
}

/**
 * Completes the release's file cache. Concurrent callers share one download, and a failed one keeps its verified files
 * for the next.
 */
export function downloadVerifiedRelease(worker: WorkerContext, release: StableRelease): Promise<void> {
  const { releaseId } = release.manifest;
  // Nothing is awaited between the lookup and the `set`, so two callers cannot both start a
  // download. The cleanup in `finally` runs later than the `set`, even if the download ends
  // quickly. While the entry exists, `pruneReleaseCaches` keeps the release's caches.
  const download =
    worker.downloads.get(releaseId) ??
    fillReleaseCache(worker, release).finally(() => worker.downloads.delete(releaseId));
  worker.downloads.set(releaseId, download);
  return download;
}

async function fillReleaseCache(worker: WorkerContext, release: StableRelease): Promise<void> {
  const { manifest } = release;
  const { releaseId } = manifest;
  if (await hasCompleteReleaseCache(worker, manifest)) return;
  // Manifests remembered from an earlier state of the cache could differ from what is stored now.
  forgetVerifiedManifests(worker, releaseId);
  const store = (url: string, response: Response) =>
    putCacheResponse(worker, releaseCacheName(releaseId), url, response);
  const otherReleases = installedReleaseIds(await readReleaseState(worker)).filter((id) => id !== releaseId);
  // The order of the search: other installed releases first, then the cache of public windows.
  const sources = [...otherReleases.map(releaseCacheName), RUNTIME_ASSET_CACHE];

  const transfers = startTransfers(manifest.files, async (file) => {
    // A verified file left by an interrupted download needs no second transfer.
    if (await matchReleaseFile(worker, releaseId, file)) return;
    const reused = await reuseVerifiedFile(worker, file, sources);
    await store(worker.origin + file.url, reused ?? (await downloadVerifiedFile(worker, release, file)));
  });
  // Let the other transfers finish before reporting a failure.
  await Promise.allSettled(transfers);
  // `allSettled` does not reject, so this line is what passes a failure on and stops the steps
  // below.
  await Promise.all(transfers);

  // Both lists have to be readable before the release may count as complete.
  await readRuntimeAssetIntegrity(worker, manifest, { required: true });
  await readLazyAssetIntegrity(worker, manifest);
  await store(worker.scope, await downloadEntrypoint(worker, release));
  // Written last: a cache without it is an unfinished download.
  const stored = { ...manifest, cachedEntrypointBodySha256: manifest.entrypointSha256 };
  await store(worker.scope + RELEASE_CACHE_MANIFEST_KEY, jsonResponse(stored));
}

async function reuseVerifiedFile(worker: WorkerContext, file: ReleaseFile, cacheNames: readonly string[]) {
  for (const cacheName of cacheNames) {
    const found = await worker.caches.match(worker.origin + file.url, { cacheName, ignoreSearch: true });
    const size = found?.headers.get(VERIFIED_SIZE_HEADER);
    // A known wrong size rules the copy out cheaply. Without the header, the body has to be read
    // to find out.
    if (size && Number(size) !== file.sizeBytes) continue;
    const verified = await verifiedResponse(found, file);
    if (verified) return verified;
  }
  return null;
}

async function downloadVerifiedFile(
  worker: WorkerContext,
  { source, manifest }: StableRelease,
  file: ReleaseFile,
): Promise<Response> {
  // Swaps the manifest's base path for the server's artifact base: with the base path `/r/`, the
  // file `/r/a.js` is fetched as `a.js` below `artifactBase`.
  const response = await fetchFresh(worker, source.artifactBase + file.url.slice(manifest.basePath.length));
  if (!response.ok) throw new Error(`Critical release file returned ${response.status}: ${file.url}`);
  // The expected size is also the limit, so an oversized answer is dropped before it is read in
  // full.
  const bytes = await readResponseBytesBounded(response, file.sizeBytes, `Critical release file ${file.url}`);
  if (!(await matchesReleaseFile(bytes, file))) {
    throw new Error(`Critical release file checksum mismatch: ${file.url}`);
  }
  return responseFromVerifiedBytes(response, bytes);
}

async function downloadEntrypoint(worker: WorkerContext, { source, manifest }: StableRelease) {
  const response = await fetchFresh(worker, source.entrypointUrl, { headers: { Accept: ENTRYPOINT_TYPE } });
  if (!response.ok || !response.headers.get("Content-Type")?.includes(ENTRYPOINT_TYPE)) {
    throw new Error(`Release entrypoint returned ${response.status}`);
  }
  const bytes = await readResponseBytesBounded(response, MAX_RELEASE_ENTRY_BYTES, "Release entrypoint");
  // The digest is compared before the text is parsed, so only the page that the manifest names
  // reaches the next check.
  if ((await sha256Digest(bytes)) !== manifest.entrypointSha256) {
    throw new Error("Release entrypoint body checksum did not match the manifest");
  }
  assertEntrypointMatchesManifest(new TextDecoder().decode(bytes), manifest, worker.scope);
  // The page arrives as a binary download. Without the new type and the removal of
  // Content-Disposition, a browser would not show it as a page.
  const entry = responseFromVerifiedBytes(response, bytes);
  entry.headers.delete("Content-Disposition");
  entry.headers.set("Content-Type", "text/html; charset=utf-8");
  entry.headers.set(ENTRYPOINT_DIGEST_HEADER, manifest.entrypointSha256);
  return entry;
}
