import { finiteOr } from "../../shared/numbers";
import { recordOrEmpty } from "../../shared/records";
import { nonNegative, trimmedText } from "../../shared/stored-values";
import { DAY_SECONDS } from "../../shared/time";
import { isReleaseId, RELEASE_ATTEMPT_ID_PATTERN, RELEASE_SCHEMA_VERSION } from "../format/constants";
import { integerIn } from "../format/files";
import type { CandidateBootAttempt, ReleaseState } from "../format/messages";
import { usableClientId } from "./bindings";
import { jsonResponse } from "./bodies";
import { RELEASE_META_CACHE, RELEASE_STATE_KEY } from "./cache-names";
import type { WorkerContext } from "./context";

/** How long a rejected release is neither staged nor adopted. */
const RELEASE_RETRY_AFTER_MS = DAY_SECONDS * 1000;
const REJECTION_KEPT_MS = 7 * RELEASE_RETRY_AFTER_MS;

/** Changes that empty one slot of the state. */
export const NO_CANDIDATE = { candidateReleaseId: "", candidateGeneration: 0, candidateBootAttempt: null };
export const NO_ACTIVE = { activeReleaseId: "", activeGeneration: 0, activeCommittedAt: 0 };
export const NO_PREVIOUS = { previousReleaseId: "" };

/** Never fails: anything unreadable takes its default. */
export async function readReleaseState(worker: WorkerContext): Promise<ReleaseState> {
  const stored = await worker.caches
    .match(worker.scope + RELEASE_STATE_KEY, { cacheName: RELEASE_META_CACHE })
    .then((response) => response?.json())
    .then(recordOrEmpty, () => recordOrEmpty(null));
  const idOf = (value: unknown) => (isReleaseId(value) ? value : "");
  const candidateReleaseId = idOf(stored["candidateReleaseId"]);
  const rejections = Object.entries(recordOrEmpty(stored["rejectedReleases"]))
    .map(([id, time]) => [id, finiteOr(time, 0)] as const)
    .filter(([id, time]) => isReleaseId(id) && time > worker.now() - REJECTION_KEPT_MS);
  return {
    schemaVersion: RELEASE_SCHEMA_VERSION,
    activeReleaseId: idOf(stored["activeReleaseId"]),
    activeGeneration: integerIn(stored["activeGeneration"], 1) ?? 0,
    candidateReleaseId,
    candidateGeneration: integerIn(stored["candidateGeneration"], 1) ?? 0,
    previousReleaseId: idOf(stored["previousReleaseId"]),
    activeCommittedAt: nonNegative(stored["activeCommittedAt"]),
    candidateBootAttempt: readBootAttempt(recordOrEmpty(stored["candidateBootAttempt"]), candidateReleaseId),
    rejectedReleases: Object.fromEntries(rejections),
  };
}

function readBootAttempt(stored: Record<string, unknown>, releaseId: string): CandidateBootAttempt | null {
  const attemptId = String(stored["attemptId"]);
  const clientId = usableClientId(trimmedText(stored["clientId"]));
  const startedAt = nonNegative(stored["startedAt"]);
  const isValid = stored["releaseId"] === releaseId && RELEASE_ATTEMPT_ID_PATTERN.test(attemptId);
  return isValid && releaseId && clientId && startedAt ? { releaseId, attemptId, clientId, startedAt } : null;
}

export type WriteReleaseState = (changes: Partial<ReleaseState>) => Promise<void>;

/** The only way to change the state: operations run one at a time, each on a freshly read record. */
export function mutateReleaseState<Result>(
  worker: WorkerContext,
  operation: (state: Readonly<ReleaseState>, write: WriteReleaseState) => Promise<Result>,
): Promise<Result> {
  return worker.queue("state", async () => {
    const state = await readReleaseState(worker);
    return operation(state, async (changes) => {
      const cache = await worker.caches.open(RELEASE_META_CACHE);
      await cache.put(worker.scope + RELEASE_STATE_KEY, jsonResponse({ ...state, ...changes }));
    });
  });
}

/** The releases that the state names, newest first. */
export function installedReleaseIds(state: ReleaseState): string[] {
  return [state.candidateReleaseId, state.activeReleaseId, state.previousReleaseId].filter(Boolean);
}

export function isQuarantined(state: ReleaseState, releaseId: string, now: number): boolean {
  const rejectedAt = state.rejectedReleases[releaseId];
  return rejectedAt !== undefined && rejectedAt > now - RELEASE_RETRY_AFTER_MS;
}

/** False if either generation is unknown. */
export function isOlderThanActive(state: ReleaseState, generation: number): boolean {
  return generation > 0 && generation < state.activeGeneration;
}

/** The changes that make a release the active one. */
export function activation(
  state: ReleaseState,
  releaseId: string,
  generation: number,
  now: number,
): Partial<ReleaseState> {
  const { [releaseId]: _forgiven, ...rejectedReleases } = state.rejectedReleases;
  return {
    ...NO_CANDIDATE,
    previousReleaseId: state.activeReleaseId,
    activeReleaseId: releaseId,
    activeGeneration: generation,
    activeCommittedAt: now,
    rejectedReleases,
  };
}
