/*
 * Turns the current stable release into the active one, or completes the files of a release that
 * is already active. The manifest comes first under a short time limit, then the refusals that
 * need no download, then the files, and the state changes last. Because the state can change while
 * the files load, the refusals are judged again inside the state mutation, and that second verdict
 * counts. Errors on the way become replies with `ok: false`.
 */
import { errorMessage } from "../../shared/errors";
import { FULL_ROLLOUT } from "../format/constants";
import type { ReleaseReply, ReleaseState } from "../format/messages";
import type { ReleaseSource } from "../format/pointer";
import { pruneReleaseCaches } from "./caches";
import { broadcastClientMessage, type WorkerContext } from "./context";
import { downloadVerifiedRelease } from "./download";
import { hasCompleteReleaseCache } from "./release-cache";
import { fetchReleaseManifest, type StableRelease } from "./stable-release";
import { activation, isOlderThanActive, isQuarantined, mutateReleaseState, readReleaseState } from "./state";

const NAVIGATION_POINTER_TIMEOUT_MS = 4000;
/** Browsers stop a worker that spends five minutes on one request. */
const NAVIGATION_RELEASE_DOWNLOAD_TIMEOUT_MS = 240_000;

/** Makes a fully rolled-out stable release the active one, without probation. Never throws. */
export function adoptStableReleaseForNavigation(worker: WorkerContext): Promise<ReleaseReply> {
  const failure = (status: string) => (error: unknown) => ({
    ok: false,
    status,
    reason: errorMessage(error),
  });
  // The second handler sees only a failed manifest fetch. Errors from `adopt` are caught inside
  // the first one, so the two statuses cannot be confused.
  return fetchReleaseManifest(worker, AbortSignal.timeout(NAVIGATION_POINTER_TIMEOUT_MS)).then(
    (release) => adopt(worker, release).catch(failure("adoption-failed")),
    failure("pointer-unavailable"),
  );
}

async function adopt(worker: WorkerContext, release: StableRelease): Promise<ReleaseReply> {
  const { source, manifest } = release;
  const { releaseId, generation } = source;
  const refuse = (status: string) => ({ ok: false, status, releaseId });
  const before = await readReleaseState(worker);
  const isActive = releaseId === before.activeReleaseId;
  // An active release skips these checks, since it needs no permission and at most a repair of its
  // files.
  if (!isActive) {
    const refusal = adoptionRefusal(before, source, worker.now());
    if (refusal) return refuse(refusal);
    if (manifest.rollout.basisPoints < FULL_ROLLOUT) return refuse("rollout-gated");
  }
  if (!(await downloadVerifiedReleaseForNavigation(worker, release))) {
    return refuse(isActive ? "repair-incomplete" : "download-timeout");
  }

  const reply = await mutateReleaseState(worker, async (state, write) => {
    // True for a repair, and also when another call activated this release during the download.
    if (releaseId === state.activeReleaseId) {
      // A rollback leaves the generation unknown.
      if (state.activeGeneration === 0) await write({ activeGeneration: generation });
      return { ok: true, status: "current", releaseId };
    }
    const refusal = adoptionRefusal(state, source, worker.now());
    if (refusal) return refuse(refusal);
    // The caches may have been pruned since the download ended, and an incomplete release must not
    // become active.
    if (!(await hasCompleteReleaseCache(worker, manifest))) return refuse("incomplete-release");
    await write(activation(state, releaseId, generation, worker.now()));
    return { ok: true, status: "adopted", releaseId };
  });
  // Runs after the state is written, so that pruning already counts the new release as installed.
  if (reply.status === "adopted") await announceActivation(worker, releaseId);
  return reply;
}

export async function announceActivation(worker: WorkerContext, releaseId: string): Promise<void> {
  await pruneReleaseCaches(worker);
  await broadcastClientMessage(worker, { type: "ZELVO_RELEASE_COMMITTED", releaseId });
}

function adoptionRefusal(state: ReleaseState, { releaseId, generation }: ReleaseSource, now: number) {
  if (isQuarantined(state, releaseId, now)) return "rejected";
  return isOlderThanActive(state, generation) ? "stale-pointer" : null;
}

/** Resolves to false if the time runs out. The download then continues in the background. */
function downloadVerifiedReleaseForNavigation(worker: WorkerContext, release: StableRelease) {
  return new Promise<boolean>((resolve, reject) => {
    // The third argument is passed to `resolve`, so the timer yields false. A promise settles
    // once, so a later end of the download changes nothing here.
    const timer = setTimeout(resolve, NAVIGATION_RELEASE_DOWNLOAD_TIMEOUT_MS, false);
    downloadVerifiedRelease(worker, release)
      .then(() => resolve(true), reject)
      .finally(() => clearTimeout(timer));
  });
}
