import { errorMessage } from "../../shared/errors";
import { singleFlight } from "../../shared/flight";
import { recordOrEmpty } from "../../shared/records";
import type { ReleaseMessage, ReleaseReply } from "../format/messages";
import { adoptStableReleaseForNavigation } from "./adoption";
import { isRuntimeAsset, releaseFirstAsset } from "./assets";
import { pruneReleaseCaches } from "./caches";
import { createWorkerContext, type WorkerContext, type WorkerPlatform } from "./context";
import { releaseAwareNavigation } from "./navigation";
import { prefetchVerifiedRuntimeAssets } from "./prefetch";
import { type BootVerdict, commitCandidateFromClient, rejectCandidateFromClient } from "./probation";
import { isStoredReleaseComplete, readUnverifiedManifest } from "./release-cache";
import { stageLatestRelease } from "./staging";
import { mutateReleaseState, NO_ACTIVE, NO_CANDIDATE, NO_PREVIOUS, readReleaseState } from "./state";

export interface InterceptedRequest {
  request: Request;
  clientId: string;
  resultingClientId: string;
}

type Operation = (message: Record<string, unknown>, clientId: string) => Promise<ReleaseReply>;

/** The worker's release handlers, apart from the browser events that call them. */
export function createReleaseWorker(platform: WorkerPlatform) {
  const worker = createWorkerContext(platform);
  const stage = singleFlight((cohortSeed: string) => stageLatestRelease(worker, cohortSeed));
  const adopt = singleFlight(() => adoptStableReleaseForNavigation(worker));

  const operations: Record<ReleaseMessage["type"], Operation> = {
    ZELVO_RELEASE_CHECK: ({ cohortSeed }) => stage(String(cohortSeed ?? "")),
    ZELVO_RELEASE_STATUS: async () => ({ ok: true, state: await readReleaseState(worker) }),
    ZELVO_RELEASE_ADOPT: () => adopt(),
    ZELVO_RELEASE_PREFETCH: ({ urls }, clientId) => prefetchVerifiedRuntimeAssets(worker, clientId, urls),
    ZELVO_RELEASE_COMMIT: (...sent) => commitCandidateFromClient(worker, readVerdict(...sent)),
    ZELVO_RELEASE_REJECT: (...sent) => rejectCandidateFromClient(worker, readVerdict(...sent)),
  };

  return {
    /** Rejects if the previous worker should stay in charge. */
    async install(): Promise<void> {
      await forgetReleasesOfUnknownKeys(worker);
      await assertStoredActiveReleaseIsUsable(worker);
    },

    activate: () => pruneReleaseCaches(worker),

    /** Returns null for a request that goes to the network untouched. */
    respond({ request, clientId, resultingClientId }: InterceptedRequest): Promise<Response> | null {
      const { origin, pathname } = new URL(request.url);
      if (request.method !== "GET" || origin !== worker.origin || pathname.startsWith("/api/")) return null;
      if (request.mode !== "navigate") {
        return isRuntimeAsset(pathname) ? releaseFirstAsset(worker, request, clientId) : null;
      }
      const relatedIds = [resultingClientId, clientId];
      const navigation = { request, clientId: resultingClientId || clientId, relatedIds };
      return releaseAwareNavigation(worker, navigation, adopt);
    },

    /** Returns null for a message that is not about releases. */
    reply(data: unknown, clientId: string): Promise<ReleaseReply> | null {
      const message = recordOrEmpty(data);
      const type = String(message["type"]);
      if (!type.startsWith("ZELVO_RELEASE_")) return null;
      const operation = (operations as Partial<Record<string, Operation>>)[type];
      if (!operation) return Promise.resolve({ ok: false, reason: "unsupported-message" });
      return operation(message, clientId).catch((error) => ({
        ok: false,
        status: "release-operation-failed",
        reason: errorMessage(error),
      }));
    },
  };
}

function readVerdict({ releaseId, attemptId }: Record<string, unknown>, clientId: string): BootVerdict {
  return { releaseId: String(releaseId ?? ""), attemptId: String(attemptId ?? ""), clientId };
}

/** After a change of keys these can never verify again, and would block every new worker. */
function forgetReleasesOfUnknownKeys(worker: WorkerContext): Promise<void> {
  async function hasUnknownKey(releaseId: string): Promise<boolean> {
    const manifest = releaseId && (await readUnverifiedManifest(worker, releaseId).catch(() => null));
    const { keyId } = recordOrEmpty(recordOrEmpty(manifest)["signature"]);
    return typeof keyId === "string" && !Object.hasOwn(worker.publicKeys, keyId);
  }
  return mutateReleaseState(worker, async (state, write) => {
    const changes = {
      ...((await hasUnknownKey(state.activeReleaseId)) && NO_ACTIVE),
      ...((await hasUnknownKey(state.candidateReleaseId)) && NO_CANDIDATE),
      ...((await hasUnknownKey(state.previousReleaseId)) && NO_PREVIOUS),
    };
    // The old worker is still running with its own queue, so do not write without need.
    if (Object.keys(changes).length > 0) await write(changes);
  });
}

async function assertStoredActiveReleaseIsUsable(worker: WorkerContext): Promise<void> {
  const { activeReleaseId } = await readReleaseState(worker);
  if (activeReleaseId && !(await isStoredReleaseComplete(worker, activeReleaseId))) {
    throw new Error("Stored active release is incomplete");
  }
}
