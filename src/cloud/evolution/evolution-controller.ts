/*
 * Asks the server to authorize evolutions of the active pet and starts the animation once one is
 * granted. `process` takes up a requested target, `send` waits for saves before it posts the
 * attempt, and `settle` or `fail` turns the outcome into pet state, a delay or a reload. The steps
 * share `attempt`, `running`, `backoff` and `authorization`, which carry the scope they were made
 * for and are dropped when the pet no longer matches it. An attempt that stays in place is sent
 * again with the same key and body.
 */
import { type EvolutionAttemptResult, isChangingSpecies } from "../../core/evolution/attempts";
import { evolutionRetryFromError, evolutionRetrySeconds } from "../../core/evolution/retry";
import { serverTime } from "../../core/queues/server-queue";
import type { StoredRecord } from "../../core/saving/save-record";
import type { VPet } from "../../core/vpet";
import { CodedError, errorCode, errorStatus } from "../../shared/errors";
import { latestOnly } from "../../shared/flight";
import type { Logger } from "../../shared/logger";
import { trimmedKey } from "../../shared/names";
import { nonNegative } from "../../shared/stored-values";
import type { CloudClient } from "../client/cloud-client";
import type { EvolutionAttemptRequest } from "../client/endpoints";
import { createRequestKey } from "../client/request-keys";
import type { EvolutionAttemptResponse, PetResponse } from "../client/responses";
import type { SessionState } from "../pet-page";
import type { PetSession } from "../saving/pet-session";
import type { SavePath } from "../saving/save-path";
import type { SetSyncStatus } from "../saving/sync-status";
import { type EvolutionScope, isSameScope, pendingTargetOf, scopeOf } from "./evolution-scope";

/**
 * Delay after a failure that keeps the attempt for resending, and after a failed reload.
 */
const RETRY_MS = 5000;
const UNDECIDED_SECONDS = 30;
const MAX_STALL_MS = 5000;

/** The server's pet differs from the local one, so it is reloaded. */
const RELOAD_CODES: ReadonlySet<string | null> = new Set([
  "STALE_PET_STATE",
  "PET_EVOLUTION_COMMIT_MISMATCH",
  "PET_EVOLUTION_ATTEMPT_IDENTITY_CONFLICT",
  "PET_EVOLUTION_AUTHORIZATION_PENDING",
]);

/**
 * The pet is told how long to wait after these, but no `backoff` is set here.
 */
const FAILED_CHANCE_CODES: ReadonlySet<string | null> = new Set([
  "PET_EVOLUTION_CHANCE_COOLDOWN",
  "PET_EVOLUTION_CHANCE_FAILED",
]);

/** Temporary server-side conditions; retried after a delay. */
const UNDECIDED_CODES: ReadonlySet<string | null> = new Set([
  "DEVICE_CONTROL_CONFLICT",
  "TRAINING_EVOLUTION_CONFLICT",
  "EVOLUTION_RNG_UNAVAILABLE",
]);

export interface EvolutionControllerDeps {
  cloudClient: Pick<CloudClient, "isAuthenticated" | "startEvolutionAttempt" | "getActivePet">;
  state: SessionState;
  session: Pick<PetSession, "getCurrentPetId">;
  /**
   * While a lease is held, `process` returns null before touching any state.
   */
  offline: { readonly lease: object | null };
  savePath: Pick<SavePath, "ensureSaved" | "isSaving">;
  loadServerPet(response: PetResponse, options: { force: boolean }): Promise<unknown>;
  setSyncStatus: SetSyncStatus;
  /**
   * Device time in milliseconds; the controller converts it with `serverNow` before comparing or
   * storing it.
   */
  now(): number;
  logger: Logger;
}

/** A server-authorized evolution whose animation is playing. */
export interface EvolutionAuthorization extends EvolutionScope {
  /**
   * Empty string if the receipt has no id.
   */
  id: string;
  targetName: string;
  /** The evolved pet from the server; null if the evolution is committed by the page's next save. */
  committedPet: PetResponse | null;
  receipt: EvolutionAttemptResponse;
}

/** A pending attempt. Retries reuse its key and body, so it takes effect once. */
interface Attempt {
  scope: EvolutionScope;
  targetName: string;
  key: string;
  /**
   * Null until the saves before the first send have finished, then fixed, so a resend carries the
   * same revision.
   */
  body: EvolutionAttemptRequest | null;
}

export type EvolutionController = ReturnType<typeof createServerEvolutionController>;

/** Requests server authorization for a signed-in pet's evolutions, one at a time. */
export function createServerEvolutionController(deps: EvolutionControllerDeps) {
  const { cloudClient, state, session, savePath, setSyncStatus, now, logger } = deps;
  // Each call starts a new run and returns the check that `send` makes after its waits. Calling it
  // without using the result cancels the run in progress.
  const beginRun = latestOnly();
  let attempt: Attempt | null = null;
  let running: { scope: EvolutionScope; result: Promise<EvolutionAttemptResponse | null> } | null = null;
  // `until` is in server time, in milliseconds.
  let backoff: { scope: EvolutionScope; until: number } | null = null;
  let authorization: EvolutionAuthorization | null = null;
  let pendingRequest: Promise<unknown> | null = null;
  /** When a committed evolution was first seen without its animation. */
  let stalledSince: number | null = null;

  /** Unlike this device's clock, it is not set back. */
  const serverNow = () => serverTime(now(), state.pet?._progressionClockOffsetMs ?? 0);
  // Null without a pet, or when the pet has no usable id or identity.
  const getScope = () => state.pet && scopeOf(state.pet, session.getCurrentPetId());
  /** Returns the pet only if it is still in the form that the attempt was made for. */
  const petIn = (scope: EvolutionScope): VPet | null => (isSameScope(scope, getScope()) ? state.pet : null);

  /** Advances the current attempt. Called every frame. */
  async function process(): Promise<EvolutionAttemptResponse | null> {
    const { pet } = state;
    if (!pet || isIdle(pet) || !cloudClient.isAuthenticated() || deps.offline.lease) return null;
    // Must come before the checks below, or a run or delay left from an earlier form would hold up
    // the new one.
    discardDifferentGeneration(pet);
    // `abandon` clears the authorization before its first wait, so frames that arrive during the
    // reload do not start a second one.
    if (isStalled(pet)) await abandon();
    const isBackingOff = backoff !== null && serverNow() < backoff.until;
    // Frames during a run share its promise. With no run, a save or a delay in progress gives null
    // and leaves the attempt for a later frame.
    if (running || savePath.isSaving() || isBackingOff) return running?.result ?? null;
    // An unanswered attempt takes precedence over a new target, which keeps its key in use for the
    // resend.
    attempt ??= nextAttempt(pet);
    if (!attempt) return null;
    const run = { scope: attempt.scope, result: send(attempt, beginRun()) };
    running = run;
    try {
      return await run.result;
    } finally {
      // A run that was discarded may end after a newer one has started, and must not clear that
      // one.
      if (running === run) running = null;
    }
  }

  /** A birth scene can fail. The committed evolution would then hold back all saves. */
  function isStalled(pet: VPet): boolean {
    // The timer restarts whenever the species change is under way. If the stall is first seen at
    // 10000, a check at 15000 still waits and one at 15001 gives up.
    if (!hasCommittedTransition() || isChangingSpecies(pet)) stalledSince = null;
    else stalledSince ??= serverNow();
    return stalledSince !== null && serverNow() - stalledSince > MAX_STALL_MS;
  }

  // Leftover controller state counts as activity, so `process` still reaches its discard and stall
  // checks when the pet itself requests nothing.
  function isIdle(pet: VPet): boolean {
    const isRequested = pet._pendingServerEvolutionTarget || pet._serverEvolutionAttemptInFlight;
    return !(isRequested || running || attempt || backoff || authorization);
  }

  /** Drops any state that belongs to an earlier form of the pet. */
  function discardDifferentGeneration(pet: VPet): void {
    const scope = getScope();
    if (running && !isSameScope(running.scope, scope)) {
      // Makes the old run's check fail, so its late answer is ignored.
      beginRun();
      running = null;
    }
    if (attempt && !isSameScope(attempt.scope, scope)) attempt = null;
    if (backoff && !isSameScope(backoff.scope, scope)) backoff = null;
    if (authorization && !isSameScope(authorization, scope)) authorization = null;
    // Runs even if nothing was discarded, so the flag cannot outlast the attempt it stands for.
    if (!attempt) pet._serverEvolutionAttemptInFlight = false;
  }

  function nextAttempt(pet: VPet): Attempt | null {
    const targetName = pet.drainServerEvolutionAttempt();
    if (!targetName) return null;
    const scope = getScope();
    // Without a scope and a verified identity, the target is refused locally and no request is
    // sent.
    if (scope && pet._serverCompetitiveIdentity?.verified) return newAttempt(scope, targetName);
    pet.resolveServerEvolutionAttempt({ authorized: false });
    return null;
  }

  async function send(sent: Attempt, isCurrent: () => boolean): Promise<EvolutionAttemptResponse | null> {
    try {
      // A resend already has its body, so it skips `prepare` and the wait for saves.
      sent.body ??= await prepare(sent);
      if (!isCurrent()) return null;
      const request = requestEvolution(sent, sent.body);
      // Waiters only learn that the request has ended; its error is handled by the `await` below.
      pendingRequest = request.catch(() => {});
      const { response, committedPet } = await request;
      if (!isCurrent()) return null;
      await settle(sent, response, committedPet);
      return response;
    } catch (error) {
      if (isCurrent()) await fail(sent, error);
      return null;
    }
  }

  /** The server evaluates its stored copy, so all saves must finish first. */
  async function prepare({ scope, targetName }: Attempt): Promise<EvolutionAttemptRequest> {
    // Another save may start while this one is awaited, so the loop ends only when none is
    // running.
    do await savePath.ensureSaved();
    while (savePath.isSaving());
    const { sourceName, identityChangedAt } = scope;
    return {
      sourceName,
      targetName,
      identityChangedAt,
      stateRevision: nonNegative(state.pet?._serverStateRevision),
      trigger: state.pet?.usesManualEvolutionControl() ? "manual" : "automatic",
    };
  }

  // `pendingRequest` stays set until the committed pet has been read too, not just until the
  // attempt is answered.
  async function requestEvolution(sent: Attempt, body: EvolutionAttemptRequest) {
    try {
      const response = await cloudClient.startEvolutionAttempt(sent.scope.petId, body, sent.key);
      return {
        response,
        committedPet: isCommitted(response) ? await readCommittedPet(sent, response) : null,
      };
    } finally {
      pendingRequest = null;
    }
  }

  // Confirms that the active pet is the evolved one before it is accepted. With revision 8 in the
  // response, an active pet at 8 passes and one at 7 is too old.
  async function readCommittedPet(sent: Attempt, response: EvolutionAttemptResponse): Promise<PetResponse> {
    const activePet = await cloudClient.getActivePet({ observe: true });
    const { petId = sent.scope.petId, targetName = sent.targetName, pet } = response;
    const isSame = activePet.id === petId && trimmedKey(activePet.state.name) === trimmedKey(targetName);
    const isOlder = revisionOf(activePet) < revisionOf(pet);
    if (isSame && !isOlder) return activePet;
    // `fail` finds this code in `RELOAD_CODES`, so a mismatch leads to a reload, not to a resend.
    throw new CodedError("Committed evolution does not match the active Ombrix", {
      code: "PET_EVOLUTION_COMMIT_MISMATCH",
    });
  }

  async function settle(
    { scope, targetName: wanted }: Attempt,
    receipt: EvolutionAttemptResponse,
    committedPet: PetResponse | null,
  ): Promise<void> {
    // The attempt has been answered, so it is cleared even if the pet has changed form and the
    // rest is skipped.
    attempt = null;
    backoff = null;
    const pet = petIn(scope);
    if (!pet) return;
    if (receipt.outcome !== "authorized") {
      const retryAfterSeconds = evolutionRetrySeconds(receipt, serverNow());
      pet.resolveServerEvolutionAttempt({ authorized: false, retryAfterSeconds });
      return;
    }
    const targetName = receipt.targetName || wanted;
    // Set before the pet is told, so `hasCommittedTransition` already holds for a committed
    // evolution when the animation begins.
    authorization = { ...scope, id: String(receipt.id ?? ""), targetName, committedPet, receipt };
    pet.resolveServerEvolutionAttempt({ authorized: true });
    if (pet.beginEvolutionTarget(targetName, { serverAuthorized: true })) return;
    // The authorization would block saves forever if the animation never starts.
    authorization = null;
    await reload(scope);
  }

  // The order of the branches matters: known codes are handled before the general test for a retry
  // delay. Every branch but the last gives up the attempt, so a later request gets a new key.
  async function fail(sent: Attempt, error: unknown): Promise<void> {
    const { scope } = sent;
    const code = errorCode(error);
    const pet = petIn(scope);
    const deny = (response: EvolutionAttemptResult) => {
      attempt = null;
      pet?.resolveServerEvolutionAttempt(response);
    };
    const retrySeconds = evolutionRetryFromError(error, serverNow());

    if (RELOAD_CODES.has(code)) {
      attempt = null;
      if (!pet) return;
      // The reload replaces the pet, so the attempt is not resolved as denied; only its flag is
      // cleared.
      pet._serverEvolutionAttemptInFlight = false;
      await reload(scope);
    } else if (FAILED_CHANCE_CODES.has(code)) {
      deny({ retryAfterSeconds: evolutionRetrySeconds(error, serverNow()) });
    } else if (retrySeconds !== null) {
      const isEarly = code === "PET_EVOLUTION_TOO_EARLY";
      // A delay of 12 seconds sets `until` 12000 ms ahead. Other errors with a delay leave the
      // waiting to the pet.
      if (isEarly) backoff = { scope, until: serverNow() + retrySeconds * 1000 };
      deny({ reason: isEarly ? "chance" : "requirements", retryAfterSeconds: retrySeconds });
    } else if (errorStatus(error) === 404 || UNDECIDED_CODES.has(code)) {
      backoff = { scope, until: serverNow() + UNDECIDED_SECONDS * 1000 };
      deny({ retryAfterSeconds: UNDECIDED_SECONDS });
    } else {
      // The attempt is kept, since the server may have acted on a request whose answer was lost.
      // After 5 seconds `process` resends it under the same key.
      backoff = { scope, until: serverNow() + RETRY_MS };
      setSyncStatus("error", code === "ONLINE_REQUIRED" ? "Online required" : "Retrying");
    }
  }

  /** Replaces the local pet with the server's copy. */
  async function reload(scope: EvolutionScope): Promise<void> {
    try {
      const response = await cloudClient.getActivePet({ observe: true });
      // If another pet has become active on the server, nothing is loaded.
      if (response.id === scope.petId) await deps.loadServerPet(response, { force: true });
    } catch (error) {
      // The error is not passed on, so callers continue as after a successful reload, but
      // `process` pauses for 5 seconds.
      backoff = { scope, until: serverNow() + RETRY_MS };
      setSyncStatus("error", "Retrying");
      logger.warn("Evolution state refresh failed:", error);
    }
  }

  // Without an argument, any target counts. With a name, it must also be the authorized one. The
  // result turns false once the pet's scope differs from the authorization's.
  function hasCommittedTransition(targetName = authorization?.targetName): boolean {
    return (
      authorization?.committedPet != null &&
      isSameScope(authorization, getScope()) &&
      trimmedKey(authorization.targetName) === trimmedKey(targetName)
    );
  }

  async function abandon(): Promise<void> {
    const scope = getScope();
    authorization = null;
    if (scope) await reload(scope);
  }

  return {
    process,
    get authorization(): EvolutionAuthorization | null {
      return authorization;
    },

    /** Settles when the evolution request finishes; null if none is pending. */
    get pendingRequest(): Promise<unknown> | null {
      return pendingRequest;
    },

    /** Whether the server already stores the evolved pet, which a local save must not overwrite. */
    hasCommittedTransition,

    // Passing an id protects a newer authorization from a caller that finishes an older one;
    // without an id, whichever is present is cleared.
    clearAuthorization(id?: string): void {
      if (id === undefined || authorization?.id === id) authorization = null;
    },

    /** Resumes an evolution that the loaded record shows as authorized but not committed. */
    queueHydrated(record: StoredRecord): void {
      const { pet } = state;
      if (!pet || !cloudClient.isAuthenticated()) return;
      // Comes first so that an attempt from an earlier form does not block this one at the
      // `attempt` check below.
      discardDifferentGeneration(pet);
      const scope = getScope();
      const stored = record._serverPendingEvolutionAuthorization;
      if (!stored || !scope || attempt) return;
      const targets = pet.getEvolutionStatus().branches.map(({ name }) => name);
      const revision = nonNegative(pet._serverStateRevision);
      const targetName = pendingTargetOf(stored, scope, { revision, targets });
      if (!targetName) return;
      attempt = newAttempt(scope, targetName);
      // The queued attempt replaces the pet's own request; the next `process` call that is free to
      // send takes it up.
      pet._pendingServerEvolutionTarget = null;
      pet._serverEvolutionAttemptInFlight = true;
    },

    /** Drops an evolution that cannot be completed locally and reloads the server's copy. */
    abandon,

    /** Clears all state on sign-out. */
    reset(): void {
      // Answers that arrive after sign-out are ignored. A request already sent still runs, and
      // `pendingRequest` shows it until it ends.
      beginRun();
      attempt = running = backoff = authorization = null;
      if (state.pet) state.pet._serverEvolutionAttemptInFlight = false;
    },
  };
}

function newAttempt(scope: EvolutionScope, targetName: string): Attempt {
  return { scope, targetName, key: createRequestKey("evolution"), body: null };
}

/**
 * Either sign of use is enough, but only on an authorized outcome.
 */
export function isCommitted({ outcome, committed, consumedAt }: EvolutionAttemptResponse): boolean {
  return outcome === "authorized" && Boolean(committed || consumedAt);
}

/**
 * The revision on the response wins over the one in its state, even if it is 0.
 */
function revisionOf(response: PetResponse | undefined): number {
  return nonNegative(response?.stateRevision ?? response?.state._serverStateRevision);
}
