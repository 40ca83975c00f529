import { evaluateRuntimeCompatibility } from "../format/compatibility";
import {
  MAX_RELEASE_MANIFEST_BYTES,
  MAX_RELEASE_STABLE_POINTER_BYTES,
  RELEASE_STABLE_POINTER_PATH,
} from "../format/constants";
import { decodeJson } from "../format/files";
import { type ReleaseManifest, verifyPublishedManifest } from "../format/manifest";
import { type ReleaseSource, validateStablePointer } from "../format/pointer";
import { readResponseBytesBounded } from "./bodies";
import { pruneReleaseCaches } from "./caches";
import { fetchFresh, type WorkerContext } from "./context";
import { installedReleaseIds, mutateReleaseState, NO_ACTIVE, NO_CANDIDATE, NO_PREVIOUS } from "./state";

/** The release that the server offers, with its verified manifest. */
export interface StableRelease {
  source: ReleaseSource;
  manifest: ReleaseManifest;
}

/** Throws unless the server offers a release that is signed and can run here. */
export async function fetchReleaseManifest(
  worker: WorkerContext,
  signal: AbortSignal | null = null,
): Promise<StableRelease> {
  const source = await fetchReleaseSource(worker, signal);
  const response = await fetchFresh(worker, source.manifestUrl, { signal });
  if (!response.ok) throw new Error(`Release manifest returned ${response.status}`);
  const bytes = await readResponseBytesBounded(response, MAX_RELEASE_MANIFEST_BYTES, "Release manifest");
  const manifest = await verifyPublishedManifest(decodeJson(bytes), worker);
  if (manifest.releaseId !== source.releaseId) {
    throw new Error("Stable release pointer did not match the signed manifest");
  }
  const { ok, reason } = evaluateRuntimeCompatibility(manifest, worker.shell);
  if (!ok) throw new Error(`Release is incompatible with this Android shell: ${reason}`);
  return { source, manifest };
}

async function fetchReleaseSource(worker: WorkerContext, signal: AbortSignal | null): Promise<ReleaseSource> {
  const headers = { Accept: "application/json" };
  const response = await fetchFresh(worker, worker.origin + RELEASE_STABLE_POINTER_PATH, { headers, signal });
  const { ok, status } = response;
  // The server has stopped offering releases, so the installed ones would only grow stale.
  if (status === 404 && !worker.shell) await forgetReleases(worker);
  if (status === 404 || status === 501) throw new Error("Stable release pointer is unavailable");
  if (!ok) throw new Error(`Stable release pointer returned ${status}`);
  const label = "Stable release pointer";
  const bytes = await readResponseBytesBounded(response, MAX_RELEASE_STABLE_POINTER_BYTES, label);
  return validateStablePointer(decodeJson(bytes), worker.origin);
}

async function forgetReleases(worker: WorkerContext): Promise<void> {
  const hadReleases = await mutateReleaseState(worker, async (state, write) => {
    if (installedReleaseIds(state).length === 0) return false;
    await write({ ...NO_ACTIVE, ...NO_CANDIDATE, ...NO_PREVIOUS });
    return true;
  });
  if (hadReleases) await pruneReleaseCaches(worker);
}
