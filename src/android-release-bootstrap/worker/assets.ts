/*
 * Answers asset requests so that a window gets files of one release only. The window's binding is
 * resolved to a release id, and without one the request goes to the public site's handling.
 * Otherwise the lookup tries the critical files, the release's own runtime cache, the runtime
 * caches of other installed releases and finally the server. It yields either a response or a
 * reason string, and a reason becomes a request to reload. A file with a descriptor is verified
 * before it is stored or served.
 */
import { withoutLeadingSlashes } from "../../shared/urls";
import { CODE_FILE_PATTERN, isReleaseId, releaseBasePath } from "../format/constants";
import type { ReleaseFile } from "../format/files";
import type { ReleaseManifest } from "../format/manifest";
import { PUBLIC_CLIENT_BINDING, readClientReleaseBinding } from "./bindings";
import { responseForRequestedByteRange, verifiedResponse } from "./bodies";
import { releaseRuntimeCacheName } from "./cache-names";
import { putRuntimeResponse } from "./caches";
import { fetchFresh, type WorkerContext } from "./context";
import { staleWhileRevalidate } from "./public-site";
import { releaseReloadRequired } from "./refusals";
import {
  getReleaseManifestForAssetRouting,
  matchReleaseFile,
  matchVerified,
  readLazyAssetIntegrity,
  readRuntimeAssetIntegrity,
} from "./release-cache";
import { installedReleaseIds, readReleaseState } from "./state";

const ASSET_EXTENSION = /\.(?:css|gif|jpe?g|m?js|json|mp3|ogg|png|svg|wasm|wav|webp|woff2?)$/i;

/**
 * Why no response could be given. `releaseFirstAsset` tells these strings from a `Response` by
 * `typeof`, so a reason has to stay a plain string.
 */
type ReloadReason =
  | "release-cache-missing"
  | "critical-asset-missing"
  | "asset-integrity-manifest-invalid"
  | "unverified-release-asset"
  | "runtime-asset-missing"
  | "runtime-asset-integrity";

interface AssetRequest {
  request: Request;
  releaseId: string;
  /** Fail unless the file ends up in the cache. */
  requireDurableCache: boolean;
}

/**
 * The `/assets/` prefix is enough without a known extension, while `/downloads/` is excluded even
 * with one: `/downloads/a.png` gives false.
 */
export function isRuntimeAsset(path: string): boolean {
  return !path.startsWith("/downloads/") && (path.startsWith("/assets/") || ASSET_EXTENSION.test(path));
}

/** Serves a file from the window's own release. If that is impossible, the window is asked to reload. */
export async function releaseFirstAsset(
  worker: WorkerContext,
  request: Request,
  clientId: string,
  { requireDurableCache = false } = {},
): Promise<Response> {
  const binding = await readClientReleaseBinding(worker, clientId);
  // A durable request from a public window still needs a release to store into. "public" is no
  // release id, so `releaseOfBinding` then falls back to the active release.
  const isPublic = binding === PUBLIC_CLIENT_BINDING && !requireDurableCache;
  const releaseId = isPublic ? "" : await releaseOfBinding(worker, binding);
  if (!releaseId) return staleWhileRevalidate(worker, request);
  const result = await findAsset(worker, { request, releaseId, requireDurableCache });
  return typeof result === "string" ? releaseReloadRequired(worker, clientId, releaseId, result) : result;
}

/** The bound release, otherwise the active one, otherwise "". */
export async function releaseOfBinding(worker: WorkerContext, binding: string): Promise<string> {
  return isReleaseId(binding) ? binding : (await readReleaseState(worker)).activeReleaseId;
}

/** Returns a lookup of the release's on-demand files by path. */
export async function readDescriptors(worker: WorkerContext, manifest: ReleaseManifest, required = false) {
  // The lazy files win if both maps list a path. `required` applies to the second map alone.
  const lazyFiles = await readLazyAssetIntegrity(worker, manifest);
  const graphics = await readRuntimeAssetIntegrity(worker, manifest, { required });
  return (path: string) => lazyFiles.get(path) ?? graphics.get(path);
}

async function findAsset(worker: WorkerContext, asset: AssetRequest): Promise<Response | ReloadReason> {
  const { request, releaseId } = asset;
  const { pathname } = new URL(request.url);
  const manifest = await getReleaseManifestForAssetRouting(worker, releaseId);
  if (!manifest) return "release-cache-missing";
  // Compared by path, so a query string does not matter here. A critical file belongs to the
  // release's complete cache, so its absence leads to a reload and not to a fetch.
  const critical = manifest.files.find((file) => file.url === pathname);
  if (critical) return (await matchReleaseFile(worker, releaseId, critical)) ?? "critical-asset-missing";

  let file: ReleaseFile | undefined;
  try {
    file = (await readDescriptors(worker, manifest))(pathname);
  } catch (error) {
    worker.logger.warn(`Zelvo lazy/runtime integrity manifest failed for ${releaseId}:`, error);
    return "asset-integrity-manifest-invalid";
  }
  // Code without a descriptor cannot be verified, so it is refused before any cache or server is
  // asked. Other files without one may go on.
  if (!file && CODE_FILE_PATTERN.test(pathname)) return "unverified-release-asset";
  const cached = await matchVerified(worker, releaseRuntimeCacheName(releaseId), request.url, file);
  if (cached) return responseForRequestedByteRange(request, cached);

  const state = await readReleaseState(worker);
  // An update keeps its unchanged images and sounds, even if the connection drops right after it.
  for (const otherId of installedReleaseIds(state).filter((id) => id !== releaseId)) {
    // The other release's copy is checked against this release's descriptor, so a file that
    // changed between the two is not reused. Without a descriptor there is nothing to compare, and
    // the copy is ignored.
    const found = await worker.caches.match(request.url, { cacheName: releaseRuntimeCacheName(otherId) });
    const reused = file && (await verifiedResponse(found, file));
    // Storing it under this release keeps the file when the other release's caches are pruned.
    if (file && reused) return storeAndRespond(worker, asset, file, reused);
  }
  // Only the active release and the candidate fetch from the server. A window on any other release
  // has to reload once a file is missing from the caches.
  if (![state.activeReleaseId, state.candidateReleaseId].includes(releaseId)) return "runtime-asset-missing";
  return fetchReleaseRuntimeAsset(worker, asset, file);
}

async function fetchReleaseRuntimeAsset(
  worker: WorkerContext,
  asset: AssetRequest,
  file: ReleaseFile | undefined,
): Promise<Response | ReloadReason> {
  const { request, releaseId } = asset;
  const { pathname, search } = new URL(request.url);
  const url = worker.origin + releaseBasePath(releaseId) + withoutLeadingSlashes(pathname) + search;
  const headers = new Headers(request.headers);
  // Only a whole file can be verified.
  if (file) for (const name of ["Range", "If-Range"]) headers.delete(name);
  const response = await fetchFresh(worker, url, { headers });
  if ([404, 410].includes(response.status)) {
    // An image of the operator's own pages is on the site, but in no release.
    return file ? "runtime-asset-missing" : staleWhileRevalidate(worker, request);
  }
  // An error status, or a file without a descriptor, is passed on unverified and is not stored.
  if (!file || !response.ok) return response;
  const verified = await verifiedResponse(response, file);
  return verified ? storeAndRespond(worker, asset, file, verified) : "runtime-asset-integrity";
}

async function storeAndRespond(
  worker: WorkerContext,
  { request, releaseId, requireDurableCache }: AssetRequest,
  file: ReleaseFile,
  verified: Response,
): Promise<Response> {
  const cacheName = releaseRuntimeCacheName(releaseId);
  try {
    // `put` consumes the body, so the cache gets a clone and the original is left for the answer.
    await putRuntimeResponse(worker, cacheName, request.url, verified.clone());
    if (requireDurableCache) await assertPersisted(worker, cacheName, request.url, file);
  } catch (error) {
    // Normally a failed write costs only the cached copy, as the verified response can still be
    // served. A durable request must report it instead.
    if (requireDurableCache) throw error;
    worker.logger.warn("Zelvo release runtime cache update failed:", error);
  }
  return responseForRequestedByteRange(request, verified);
}

/**
 * Reads the entry back after the write. The plain lookup comes first so that a missing entry and a
 * damaged one give different errors.
 */
async function assertPersisted(worker: WorkerContext, cacheName: string, url: string, file: ReleaseFile) {
  if (!(await worker.caches.match(url, { cacheName }))) {
    throw new Error("Offline asset was not persisted in the release cache");
  }
  if (!(await matchVerified(worker, cacheName, url, file))) {
    throw new Error("Persisted offline asset failed integrity verification");
  }
}
