import { isVersionedUrl, withoutQuery } from "../../shared/urls";
import { APP_SHELL_CACHE, RUNTIME_ASSET_CACHE } from "./cache-names";
import { MAX_APP_SHELL_ENTRIES, putCacheResponse, putRuntimeResponse, trimCacheEntries } from "./caches";
import type { WorkerContext } from "./context";

// Responses for windows that run no release. The caches stand in for a network that is down.

export async function networkFirstNavigation(worker: WorkerContext, request: Request): Promise<Response> {
  const key = withoutQuery(request.url);
  const response = await worker.fetch(request).catch(async (error) => {
    const cached = await worker.caches.match(key, { cacheName: APP_SHELL_CACHE, ignoreVary: true });
    return cached ?? Promise.reject(error);
  });
  // Downloads are navigations too, and must not wait for a copy to be stored.
  if (response.ok && response.headers.get("Content-Type")?.includes("text/html")) {
    await putCacheResponse(worker, APP_SHELL_CACHE, key, response.clone())
      .then(() => trimCacheEntries(worker, APP_SHELL_CACHE, MAX_APP_SHELL_ENTRIES))
      .catch((error) => worker.logger.warn("Zelvo app-shell cache update failed:", error));
  }
  return response;
}

/** Serves a versioned URL from the cache while refreshing it. Any other file could be stale, so it is network first. */
export async function staleWhileRevalidate(worker: WorkerContext, request: Request): Promise<Response> {
  const cached = () => worker.caches.match(request.url, { cacheName: RUNTIME_ASSET_CACHE, ignoreVary: true });
  const { pathname, searchParams } = new URL(request.url);
  const hit = isVersionedUrl(pathname, searchParams.get("v")) ? await cached() : undefined;
  const fresh = worker.fetch(request).then((response) => {
    if (response.status === 200) {
      putRuntimeResponse(worker, RUNTIME_ASSET_CACHE, request.url, response.clone()).catch((error) =>
        worker.logger.warn("Zelvo runtime cache update failed:", error),
      );
    }
    return response;
  });
  if (!hit) return fresh.catch(async (error) => (await cached()) ?? Promise.reject(error));
  fresh.catch(() => {});
  return hit;
}
