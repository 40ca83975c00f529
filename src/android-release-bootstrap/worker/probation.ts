/*
 * Runs the trial of a candidate release, from the boot attempt to the verdict. Preparing an
 * attempt records its id and window in the release state; a later commit or rejection from a
 * window counts against the candidate only if both still match. Decisions are made inside state
 * mutations, while announcements and cache pruning follow once the mutation has finished. A
 * rejection can also hit the active release, which then gives way to the previous one.
 */
import { MINUTE_MS } from "../../shared/time";
import { isReleaseId, RELEASE_ATTEMPT_ID_PATTERN } from "../format/constants";
import { hexDigest } from "../format/files";
import type { CandidateBootAttempt, ReleaseReply, ReleaseState } from "../format/messages";
import { announceActivation } from "./adoption";
import { clearClientReleaseBinding, readClientReleaseBinding, usableClientId } from "./bindings";
import { pruneReleaseCaches } from "./caches";
import { broadcastClientMessage, findWindow, type WorkerContext } from "./context";
import { isStoredReleaseComplete } from "./release-cache";
import {
  activation,
  isOlderThanActive,
  mutateReleaseState,
  NO_ACTIVE,
  NO_CANDIDATE,
  NO_PREVIOUS,
} from "./state";

/** After this long, another window may take the probation over. */
const CANDIDATE_BOOT_PROBATION_MS = 2 * MINUTE_MS;
/** A rejection this soon after a commit rolls the release back. */
const ACTIVE_RELEASE_ROLLBACK_WINDOW_MS = 2 * MINUTE_MS;
/**
 * 16 bytes give an attempt id of 32 hex characters.
 */
const ATTEMPT_ID_BYTES = 16;

/** A window's verdict on the release that it runs. */
export type BootVerdict = Omit<CandidateBootAttempt, "startedAt">;

type Probation =
  | { ok: true; status: "created"; attemptId: string }
  | { ok: false; status: "state-changed" | "occupied" | "client-id-unavailable" };

export function randomHex(byteCount: number): string {
  return hexDigest(crypto.getRandomValues(new Uint8Array(byteCount)));
}

/** Lets one window at a time try the candidate. An interrupted attempt is taken over, not counted as a failure. */
export function prepareCandidateBootAttempt(worker: WorkerContext, releaseId: string, windowId: string) {
  // The raw id may be unusable; that is refused only after the checks on the candidate and its
  // rival.
  const clientId = usableClientId(windowId);
  return mutateReleaseState<Probation>(worker, async (state, write) => {
    if (state.candidateReleaseId !== releaseId) return { ok: false, status: "state-changed" };
    // A window that already holds the attempt is not its own rival, so a reload gets a new attempt
    // at once.
    const rival = state.candidateBootAttempt?.clientId === clientId ? null : state.candidateBootAttempt;
    // With the clock at 420000 ms the limit is 300000: an attempt begun at 300001 is recent, one
    // begun at 300000 is not.
    const isRecent = rival !== null && rival.startedAt > worker.now() - CANDIDATE_BOOT_PROBATION_MS;
    // Both conditions are needed. A recent attempt whose window cannot be found is taken over
    // early, and an old one is taken over even if its window is still open.
    if (isRecent && (await findWindow(worker, rival.clientId))) return { ok: false, status: "occupied" };
    if (!clientId) return { ok: false, status: "client-id-unavailable" };
    const attemptId = randomHex(ATTEMPT_ID_BYTES);
    // Overwriting the attempt invalidates the earlier id, so a late verdict that carries it no
    // longer matches.
    await write({ candidateBootAttempt: { releaseId, attemptId, clientId, startedAt: worker.now() } });
    if (rival) await clearClientReleaseBinding(worker, rival.clientId);
    return { ok: true, status: "created", attemptId };
  });
}

export async function commitCandidateFromClient(worker: WorkerContext, verdict: BootVerdict) {
  return (await verdictRefusal(worker, verdict)) ?? commitCandidate(worker, verdict);
}

export async function rejectCandidateFromClient(worker: WorkerContext, verdict: BootVerdict) {
  return (await verdictRefusal(worker, verdict)) ?? rejectCandidate(worker, verdict.releaseId, verdict);
}

/**
 * Returns null when the verdict may proceed. The binding check stops a window from judging a
 * release that it does not run.
 */
async function verdictRefusal(worker: WorkerContext, verdict: BootVerdict): Promise<ReleaseReply | null> {
  if (!isReleaseId(verdict.releaseId)) return { ok: false, reason: "invalid-release" };
  if (!RELEASE_ATTEMPT_ID_PATTERN.test(verdict.attemptId)) return { ok: false, status: "invalid-attempt" };
  const isBound = (await readClientReleaseBinding(worker, verdict.clientId)) === verdict.releaseId;
  return isBound ? null : { ok: false, status: "client-not-bound-to-release" };
}

/**
 * Both ids must match: the window id alone would let an earlier load of the same window speak for
 * the current attempt.
 */
function isCurrentAttempt({ candidateBootAttempt: attempt }: ReleaseState, verdict: BootVerdict): boolean {
  return attempt?.attemptId === verdict.attemptId && attempt.clientId === verdict.clientId;
}

async function commitCandidate(worker: WorkerContext, verdict: BootVerdict): Promise<ReleaseReply> {
  const { releaseId } = verdict;
  const refuse = (status: string) => ({ ok: false, status, releaseId });
  const reply = await mutateReleaseState<ReleaseReply>(worker, async (state, write) => {
    // Repeating a commit that already succeeded is answered with `active` and writes nothing.
    if (releaseId !== state.candidateReleaseId) {
      const isActive = releaseId === state.activeReleaseId;
      return { ok: isActive, status: isActive ? "active" : "not-candidate" };
    }
    if (!isCurrentAttempt(state, verdict)) return refuse("attempt-not-current");
    // The files are verified again, since the cache may have changed after the page was served.
    if (!(await isStoredReleaseComplete(worker, releaseId))) return refuse("incomplete-release");
    if (isOlderThanActive(state, state.candidateGeneration)) return refuse("stale-candidate");
    await write(activation(state, releaseId, state.candidateGeneration, worker.now()));
    return { ok: true, status: "committed", releaseId };
  });
  // Announced only for a fresh commit, and only after the new state has been written.
  if (reply.status === "committed") await announceActivation(worker, releaseId);
  return reply;
}

/** Quarantines the candidate, or rolls back an active release that was committed moments ago. */
export async function rejectCandidate(worker: WorkerContext, releaseId: string, verdict?: BootVerdict) {
  const reply = await mutateReleaseState<ReleaseReply>(worker, async (state, write) => {
    const { activeReleaseId, candidateReleaseId, previousReleaseId } = state;
    // Copies the earlier rejections and adds this one with its time. It takes effect only in the
    // branches that write it.
    const rejectedReleases = { ...state.rejectedReleases, [releaseId]: worker.now() };
    if (releaseId === candidateReleaseId) {
      // A rollback requested through a navigation has no verdict and skips this check, so it can
      // reject a candidate whatever its attempt.
      if (verdict && !isCurrentAttempt(state, verdict)) return { ok: false, status: "attempt-not-current" };
      await write({ ...NO_CANDIDATE, rejectedReleases });
      return { ok: true, status: "rejected", releaseId, activeReleaseId };
    }
    const isRecent = state.activeCommittedAt > worker.now() - ACTIVE_RELEASE_ROLLBACK_WINDOW_MS;
    // A waiting candidate also blocks the rollback. With a commit at 300000 ms, a rejection at
    // 419999 is still in time and one at 420000 is too late.
    if (releaseId !== activeReleaseId || !isRecent || candidateReleaseId) {
      return { ok: false, status: "not-rollbackable" };
    }
    // An empty previous id is allowed and leaves no active release. A named one must be intact,
    // because windows will start it next.
    if (previousReleaseId && !(await isStoredReleaseComplete(worker, previousReleaseId))) {
      return { ok: false, status: "previous-release-incomplete" };
    }
    // `activeReleaseId` comes after the spreads so that its value wins. The previous slot is
    // cleared, so a second rollback cannot return to the same release.
    await write({ ...NO_ACTIVE, ...NO_PREVIOUS, activeReleaseId: previousReleaseId, rejectedReleases });
    const status = previousReleaseId ? "rolled-back-active" : "rolled-back-to-empty";
    return { ok: true, status, releaseId, activeReleaseId: previousReleaseId };
  });
  if (reply.ok) {
    // The message also goes out when only a candidate was rejected; `activeReleaseId` then names
    // the unchanged active release.
    const { activeReleaseId = "" } = reply;
    await pruneReleaseCaches(worker);
    await broadcastClientMessage(worker, { type: "ZELVO_RELEASE_ROLLED_BACK", releaseId, activeReleaseId });
  }
  return reply;
}
