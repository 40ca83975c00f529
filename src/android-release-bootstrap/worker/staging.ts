import { isReleaseRolloutEligible } from "../format/compatibility";
import type { ReleaseReply, ReleaseState } from "../format/messages";
import type { ReleaseSource } from "../format/pointer";
import { pruneReleaseCaches } from "./caches";
import { broadcastClientMessage, type WorkerContext } from "./context";
import { downloadVerifiedRelease } from "./download";
import { fetchReleaseManifest } from "./stable-release";
import { isOlderThanActive, isQuarantined, mutateReleaseState, readReleaseState } from "./state";

/** Downloads the stable release and makes it the candidate, if this device is in its rollout. */
export async function stageLatestRelease(worker: WorkerContext, cohortSeed: string): Promise<ReleaseReply> {
  const release = await fetchReleaseManifest(worker);
  const { source, manifest } = release;
  const { releaseId, generation } = source;
  const before = await readReleaseState(worker);
  if (releaseId === before.activeReleaseId || releaseId === before.candidateReleaseId) {
    // Repairs a damaged cache.
    await downloadVerifiedRelease(worker, release);
    return { ok: true, status: releaseId === before.activeReleaseId ? "active" : "candidate", releaseId };
  }
  const refusal = stagingRefusal(before, source, worker.now());
  if (refusal) return refusal;
  if (!isReleaseRolloutEligible(manifest.rollout, cohortSeed)) {
    return { ok: true, status: "rollout-excluded", releaseId };
  }
  await downloadVerifiedRelease(worker, release);

  const reply = await mutateReleaseState(worker, async (state, write) => {
    const lateRefusal = stagingRefusal(state, source, worker.now());
    if (lateRefusal) return lateRefusal;
    await write({
      candidateReleaseId: releaseId,
      candidateGeneration: generation,
      candidateBootAttempt: state.candidateReleaseId === releaseId ? state.candidateBootAttempt : null,
    });
    return { ok: true, status: "staged", releaseId };
  });
  await pruneReleaseCaches(worker);
  if (reply.status === "staged") {
    await broadcastClientMessage(worker, { type: "ZELVO_RELEASE_STAGED", releaseId });
  }
  return reply;
}

function stagingRefusal(state: ReleaseState, source: ReleaseSource, now: number): ReleaseReply | null {
  const { releaseId, generation } = source;
  // A stale pointer is not a failure: the newer active release simply stays.
  if (releaseId === state.activeReleaseId || isOlderThanActive(state, generation)) {
    return { ok: true, status: "active", releaseId: state.activeReleaseId };
  }
  return isQuarantined(state, releaseId, now) ? { ok: false, status: "rejected", releaseId } : null;
}
