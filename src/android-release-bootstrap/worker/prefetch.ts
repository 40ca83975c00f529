/*
 * Checks a list of asset addresses against the window's release, then fetches them through the
 * release's asset route into durable storage. The whole list is validated before the first
 * transfer starts, so one bad address or an excessive total size refuses the pack without any
 * download.
 */
import { errorMessage } from "../../shared/errors";
import { MAX_OFFLINE_ASSET_PACK_BYTES, MAX_OFFLINE_ASSET_PACK_FILES } from "../format/constants";
import { type ReleaseFile, resolveUrl, totalSize } from "../format/files";
import type { ReleaseReply } from "../format/messages";
import { readDescriptors, releaseFirstAsset, releaseOfBinding } from "./assets";
import { readClientReleaseBinding } from "./bindings";
import type { WorkerContext } from "./context";
import { startTransfers } from "./download";
import { getReleaseManifestForAssetRouting } from "./release-cache";

/** Stores the images and sounds that a window needs for Offline Play. */
export async function prefetchVerifiedRuntimeAssets(
  worker: WorkerContext,
  clientId: string,
  urls: unknown,
): Promise<ReleaseReply> {
  const refuse = (status: string) => ({ ok: false, status });
  if (!Array.isArray(urls) || urls.length === 0 || urls.length > MAX_OFFLINE_ASSET_PACK_FILES) {
    return refuse("invalid-asset-pack");
  }
  // The pack belongs to the release this window is bound to, which need not be the newest one.
  const releaseId = await releaseOfBinding(worker, await readClientReleaseBinding(worker, clientId));
  if (!releaseId) return refuse("no-active-release");
  const manifest = await getReleaseManifestForAssetRouting(worker, releaseId);
  if (!manifest) return refuse("release-cache-missing");
  const describe = await readDescriptors(worker, manifest, true);

  // As a set, it counts a file once in the size and the total even if two addresses lead to the
  // same descriptor.
  const files = new Set<ReleaseFile>();
  const requests: Request[] = [];
  for (const text of urls) {
    const url = resolveUrl(text, worker.origin);
    if (!url) return refuse("invalid-asset-url");
    const file = url.href.startsWith(`${worker.origin}/assets/`) ? describe(url.pathname) : undefined;
    // The query may be absent or name the exact digest. For the digest `ab12`, `/assets/a.png` and
    // `/assets/a.png?v=ab12` pass, while `?v=ff00` is refused.
    if (!file || url.hash || !["", `?v=${file.sha256}`].includes(url.search)) {
      return refuse("unverified-asset-url");
    }
    files.add(file);
    requests.push(new Request(url));
  }
  const totalBytes = totalSize(files);
  if (totalBytes > MAX_OFFLINE_ASSET_PACK_BYTES) return refuse("asset-pack-too-large");

  const transfers = startTransfers(requests, async (request) => {
    const { ok, status } = await releaseFirstAsset(worker, request, clientId, { requireDurableCache: true });
    // An error response does not reject by itself; throwing makes it fail the whole pack.
    if (!ok) throw new Error(`Offline asset prefetch returned ${status}`);
  });
  // The first failure decides the reply, without waiting for the remaining transfers.
  return Promise.all(transfers).then(
    () => ({ ok: true, status: "prefetched", releaseId, files: files.size, totalBytes }),
    (error) => ({ ...refuse("asset-prefetch-failed"), reason: errorMessage(error) }),
  );
}
