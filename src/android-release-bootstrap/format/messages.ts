/** A request from a page to the worker, which replies once on the transferred port. */
export type ReleaseMessage =
  | { type: "ZELVO_RELEASE_CHECK"; cohortSeed: string; channel?: "stable" }
  | { type: "ZELVO_RELEASE_STATUS"; channel?: "stable" }
  | { type: "ZELVO_RELEASE_ADOPT" }
  | { type: "ZELVO_RELEASE_PREFETCH"; urls: readonly string[] }
  | { type: "ZELVO_RELEASE_COMMIT" | "ZELVO_RELEASE_REJECT"; releaseId: string; attemptId: string };

export interface ReleaseReply {
  ok: boolean;
  status?: string;
  reason?: string;
  releaseId?: string;
  activeReleaseId?: string;
  state?: ReleaseState;
  /** The size of a prefetched asset pack. */
  files?: number;
  totalBytes?: number;
}

/** A message that the worker sends to windows on its own. */
export type WorkerMessage =
  | { type: "ZELVO_RELEASE_STAGED" | "ZELVO_RELEASE_COMMITTED"; releaseId: string }
  | { type: "ZELVO_RELEASE_ROLLED_BACK"; releaseId: string; activeReleaseId: string }
  | { type: "ZELVO_RELEASE_RELOAD_REQUIRED"; releaseId: string; reason: string }
  | { type: "ZELVO_PUSH"; payload: PushPayload };

/** The body of a push message. The worker fills in defaults. */
export interface PushPayload {
  title?: string;
  body?: string;
  icon?: string;
  badge?: string;
  image?: string;
  /** Notifications with the same tag replace each other. */
  tag?: string;
  renotify?: unknown;
  actions?: unknown;
  /** A tap opens `url`. */
  data?: { url?: string; eventType?: string; [field: string]: unknown };
}

export const BATTLE_INVITE_EVENT_TYPE = "battle_invite";

/** The releases on this device. An empty id or a generation of 0 means none. */
export interface ReleaseState {
  schemaVersion: number;
  activeReleaseId: string;
  activeGeneration: number;
  /** Downloaded, and waiting to prove that it starts. */
  candidateReleaseId: string;
  candidateGeneration: number;
  /** The target of a rollback. */
  previousReleaseId: string;
  activeCommittedAt: number;
  candidateBootAttempt: CandidateBootAttempt | null;
  /** When each release was rejected. */
  rejectedReleases: Record<string, number>;
}

/** The probation of the candidate. Only this window may commit or reject it. */
export interface CandidateBootAttempt {
  releaseId: string;
  attemptId: string;
  clientId: string;
  startedAt: number;
}
