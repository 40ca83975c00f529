/*
 * Writes to the caches and keeps them from growing without bound. A write that hits the quota
 * first trims the public caches, then drops the caches of releases nobody needs, and is tried once
 * more. Runtime caches are also trimmed at intervals, counted in the worker's memory. A release
 * survives pruning while it is installed, bound to an open window or being downloaded.
 */
import { getLiveClientReleaseIds } from "./bindings";
import {
  APP_SHELL_CACHE,
  RELEASE_FILE_CACHE_PREFIX,
  RELEASE_RUNTIME_CACHE_PREFIX,
  RUNTIME_ASSET_CACHE,
} from "./cache-names";
import { forgetVerifiedManifests, type WorkerContext } from "./context";
import { installedReleaseIds, readReleaseState } from "./state";

export const MAX_APP_SHELL_ENTRIES = 32;
const MAX_RUNTIME_ASSET_ENTRIES = 4096;
/** Writes between two trims of a runtime cache. */
const RUNTIME_CACHE_PRUNE_INTERVAL = 64;

/** Stores a response. If the quota is full, frees space and retries once. */
export async function putCacheResponse(
  worker: WorkerContext,
  cacheName: string,
  url: string,
  response: Response,
): Promise<void> {
  const put = async (copy: Response) => (await worker.caches.open(cacheName)).put(url, copy);
  try {
    // A failed `put` may have consumed its body, so the first attempt gets a clone and the retry
    // the original.
    await put(response.clone());
  } catch (error) {
    if (!isQuotaExceededError(error)) throw error;
    await pruneCachesForQuota(worker, cacheName);
    await put(response);
  }
}

/** Like `putCacheResponse`, and keeps the cache within its size limit. */
export async function putRuntimeResponse(
  worker: WorkerContext,
  cacheName: string,
  url: string,
  response: Response,
): Promise<void> {
  await putCacheResponse(worker, cacheName, url, response);
  // One counter serves all runtime caches, so the 64th write trims only the cache that it went to.
  // The count starts again at 0 when the worker restarts.
  worker.runtimeCachePutsSincePrune += 1;
  if (worker.runtimeCachePutsSincePrune < RUNTIME_CACHE_PRUNE_INTERVAL) return;
  worker.runtimeCachePutsSincePrune = 0;
  await trimCacheEntries(worker, cacheName, MAX_RUNTIME_ASSET_ENTRIES);
}

/** Deletes the oldest entries. */
export async function trimCacheEntries({ caches }: WorkerContext, cacheName: string, maxEntries: number) {
  // `open` would create a missing cache.
  if (!(await caches.has(cacheName))) return;
  const cache = await caches.open(cacheName);
  // `keys` lists entries in insertion order. With 40 entries and a limit of 32, the slice holds
  // the first 8; with 32 or fewer it is empty.
  const excess = (await cache.keys()).slice(0, -maxEntries);
  await Promise.all(excess.map((request) => cache.delete(request)));
}

/** Deletes the caches of every release that is not installed, running in a window or being downloaded. */
export async function pruneReleaseCaches(worker: WorkerContext, extraKeep: string[] = []): Promise<void> {
  // The names are listed before the releases to keep are collected. A cache created in between is
  // not in the list and cannot be deleted by mistake.
  const names = await worker.caches.keys();
  const kept = new Set([
    ...worker.downloads.keys(),
    ...installedReleaseIds(await readReleaseState(worker)),
    ...(await getLiveClientReleaseIds(worker)),
  ]);
  for (const name of names) {
    const prefix = [RELEASE_FILE_CACHE_PREFIX, RELEASE_RUNTIME_CACHE_PREFIX].find((p) => name.startsWith(p));
    const releaseId = prefix && name.slice(prefix.length);
    // `kept` holds release ids, but `extraKeep` holds full cache names. A name without a release
    // prefix belongs to another kind of cache and stays.
    if (!releaseId || kept.has(releaseId) || extraKeep.includes(name)) continue;
    await worker.caches.delete(name);
    // The manifests in memory must not outlive the files they describe.
    forgetVerifiedManifests(worker, releaseId);
  }
}

/**
 * Halves the usual limits, to 2048 and 16 entries, to make room. The cache being written is
 * spared, even if its release would otherwise be pruned.
 */
async function pruneCachesForQuota(worker: WorkerContext, cacheNameToKeep: string): Promise<void> {
  await trimCacheEntries(worker, RUNTIME_ASSET_CACHE, MAX_RUNTIME_ASSET_ENTRIES / 2);
  await trimCacheEntries(worker, APP_SHELL_CACHE, MAX_APP_SHELL_ENTRIES / 2);
  await pruneReleaseCaches(worker, [cacheNameToKeep]);
}

function isQuotaExceededError(error: unknown): boolean {
  return error instanceof Error && (error.name === "QuotaExceededError" || /quota/i.test(error.message));
}
