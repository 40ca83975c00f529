import type { EvolutionAnswer } from "../../core/evolution/attempts";
import { evolutionRetryFromError, evolutionRetrySeconds } from "../../core/evolution/retry";
import { serverTime } from "../../core/queues/server-queue";
import type { StoredRecord } from "../../core/saving/save-record";
import type { VPet } from "../../core/vpet";
import { CodedError, errorCode, errorStatus } from "../../shared/errors";
import { latestOnly } from "../../shared/flight";
import type { Logger } from "../../shared/logger";
import { trimmedKey } from "../../shared/names";
import { nonNegative } from "../../shared/stored-values";
import type { EvolutionAttemptAnswer, PetAnswer } from "../client/answers";
import type { CloudClient } from "../client/cloud-client";
import type { EvolutionAttemptRequest } from "../client/endpoints";
import { newRequestKey } from "../client/request-keys";
import type { PlayState } from "../pet-page";
import type { PetSession } from "../saving/pet-session";
import type { SavePath } from "../saving/save-path";
import type { SetSyncStatus } from "../saving/sync-status";
import { type EvolutionScope, isSameScope, pendingTargetOf, scopeOf } from "./evolution-scope";

const RETRY_MS = 5000;
const UNDECIDED_SECONDS = 30;

/** The server has another creature than the page: that one is shown. */
const RELOAD_CODES: ReadonlySet<string | null> = new Set([
  "STALE_PET_STATE",
  "PET_EVOLUTION_COMMIT_MISMATCH",
  "PET_EVOLUTION_ATTEMPT_IDENTITY_CONFLICT",
  "PET_EVOLUTION_AUTHORIZATION_PENDING",
]);

const FAILED_CHANCE_CODES: ReadonlySet<string | null> = new Set([
  "PET_EVOLUTION_CHANCE_COOLDOWN",
  "PET_EVOLUTION_CHANCE_FAILED",
]);

/** The server cannot decide just now. */
const UNDECIDED_CODES: ReadonlySet<string | null> = new Set([
  "DEVICE_CONTROL_CONFLICT",
  "TRAINING_EVOLUTION_CONFLICT",
  "EVOLUTION_RNG_UNAVAILABLE",
]);

export interface EvolutionControllerDeps {
  client: Pick<CloudClient, "isAuthenticated" | "startEvolutionAttempt" | "getActivePet">;
  play: PlayState;
  session: Pick<PetSession, "getCurrentPetId">;
  offline: { readonly lease: object | null };
  savePath: Pick<SavePath, "ensureSaved" | "isSaving">;
  playPet(answer: PetAnswer, options: { force: boolean }): Promise<unknown>;
  setSyncStatus: SetSyncStatus;
  now(): number;
  logger: Logger;
}

/** An evolution that the server has allowed and that the creature is playing. */
export interface EvolutionAuthorization extends EvolutionScope {
  id: string;
  targetName: string;
  /** The creature as the server has evolved it; null when it waits for the page's save. */
  committedPet: PetAnswer | null;
  receipt: EvolutionAttemptAnswer;
}

/** An attempt on its way. Repeated with its key and body, it takes effect once. */
interface Attempt {
  scope: EvolutionScope;
  targetName: string;
  key: string;
  body: EvolutionAttemptRequest | null;
}

export type EvolutionController = ReturnType<typeof createEvolutionController>;

/** Asks the server for the evolutions that a signed-in player's creature is ready for, one at a time. */
export function createEvolutionController(deps: EvolutionControllerDeps) {
  const { client, play, session, savePath, setSyncStatus, now, logger } = deps;
  const beginRun = latestOnly();
  let attempt: Attempt | null = null;
  let running: { scope: EvolutionScope; result: Promise<EvolutionAttemptAnswer | null> } | null = null;
  let rest: { scope: EvolutionScope; until: number } | null = null;
  let authorization: EvolutionAuthorization | null = null;
  let judgement: Promise<unknown> | null = null;

  const serverNow = () => serverTime(now(), play.pet?._progressionClockOffsetMs ?? 0);
  const getScope = () => play.pet && scopeOf(play.pet, session.getCurrentPetId());
  /** The creature, as long as it is still in the form that the attempt was made for. */
  const petIn = (scope: EvolutionScope): VPet | null => (isSameScope(scope, getScope()) ? play.pet : null);

  /** Goes one step further; called in every frame. */
  async function process(): Promise<EvolutionAttemptAnswer | null> {
    const { pet } = play;
    if (!pet || !client.isAuthenticated() || deps.offline.lease) return null;
    discardOtherForms(pet);
    const isResting = rest !== null && now() < rest.until;
    if (running || savePath.isSaving() || isResting) return running?.result ?? null;
    attempt ??= nextAttempt(pet);
    if (!attempt) return null;
    const run = { scope: attempt.scope, result: send(attempt, beginRun()) };
    running = run;
    try {
      return await run.result;
    } finally {
      if (running === run) running = null;
    }
  }

  /** Forgets what concerns a form that the creature no longer has. */
  function discardOtherForms(pet: VPet): void {
    const scope = getScope();
    if (running && !isSameScope(running.scope, scope)) {
      beginRun();
      running = null;
    }
    if (attempt && !isSameScope(attempt.scope, scope)) attempt = null;
    if (rest && !isSameScope(rest.scope, scope)) rest = null;
    if (authorization && !isSameScope(authorization, scope)) authorization = null;
    if (!attempt) pet._serverEvolutionAttemptInFlight = false;
  }

  function nextAttempt(pet: VPet): Attempt | null {
    const targetName = pet.drainServerEvolutionAttempt();
    if (!targetName) return null;
    const scope = getScope();
    if (scope && pet._serverCompetitiveIdentity?.verified) return newAttempt(scope, targetName);
    pet.resolveServerEvolutionAttempt({ authorized: false });
    return null;
  }

  async function send(sent: Attempt, isCurrent: () => boolean): Promise<EvolutionAttemptAnswer | null> {
    try {
      sent.body ??= await prepare(sent);
      if (!isCurrent()) return null;
      const asked = ask(sent, sent.body);
      judgement = asked.catch(() => {});
      const { answer, committedPet } = await asked;
      if (!isCurrent()) return null;
      await settle(sent, answer, committedPet);
      return answer;
    } catch (error) {
      if (isCurrent()) await fail(sent, error);
      return null;
    }
  }

  /** The server judges the creature that it has stored, so no other save may be on its way. */
  async function prepare({ scope, targetName }: Attempt): Promise<EvolutionAttemptRequest> {
    do await savePath.ensureSaved();
    while (savePath.isSaving());
    const { sourceName, identityChangedAt } = scope;
    return {
      sourceName,
      targetName,
      identityChangedAt,
      stateRevision: nonNegative(play.pet?._serverStateRevision),
      trigger: play.pet?.usesManualEvolutionControl() ? "manual" : "automatic",
    };
  }

  async function ask(sent: Attempt, body: EvolutionAttemptRequest) {
    try {
      const answer = await client.startEvolutionAttempt(sent.scope.petId, body, sent.key);
      return { answer, committedPet: isCommitted(answer) ? await readCommittedPet(sent, answer) : null };
    } finally {
      judgement = null;
    }
  }

  async function readCommittedPet(sent: Attempt, answer: EvolutionAttemptAnswer): Promise<PetAnswer> {
    const activePet = await client.getActivePet({ observe: true });
    const { petId = sent.scope.petId, targetName = sent.targetName, pet } = answer;
    const isSame = activePet.id === petId && trimmedKey(activePet.state.name) === trimmedKey(targetName);
    const isOlder = revisionOf(activePet) < revisionOf(pet);
    if (isSame && !isOlder) return activePet;
    throw new CodedError("Committed evolution does not match the active Ombrix", {
      code: "PET_EVOLUTION_COMMIT_MISMATCH",
    });
  }

  async function settle(
    { scope, targetName: wanted }: Attempt,
    receipt: EvolutionAttemptAnswer,
    committedPet: PetAnswer | null,
  ): Promise<void> {
    attempt = null;
    rest = null;
    const pet = petIn(scope);
    if (!pet) return;
    if (receipt.outcome !== "authorized") {
      const retryAfterSeconds = evolutionRetrySeconds(receipt, serverNow());
      pet.resolveServerEvolutionAttempt({ authorized: false, retryAfterSeconds });
      return;
    }
    const targetName = receipt.targetName || wanted;
    authorization = { ...scope, id: String(receipt.id ?? ""), targetName, committedPet, receipt };
    pet.resolveServerEvolutionAttempt({ authorized: true });
    if (pet.beginEvolutionTarget(targetName, { serverAuthorized: true })) return;
    // A creature that does not play its evolution would never be saved again.
    authorization = null;
    await reload(scope);
  }

  async function fail(sent: Attempt, error: unknown): Promise<void> {
    const { scope } = sent;
    const code = errorCode(error);
    const pet = petIn(scope);
    const refuse = (answer: EvolutionAnswer) => {
      attempt = null;
      pet?.resolveServerEvolutionAttempt(answer);
    };
    const retrySeconds = evolutionRetryFromError(error, serverNow());

    if (RELOAD_CODES.has(code)) {
      attempt = null;
      if (!pet) return;
      pet._serverEvolutionAttemptInFlight = false;
      await reload(scope);
    } else if (FAILED_CHANCE_CODES.has(code)) {
      refuse({ retryAfterSeconds: evolutionRetrySeconds(error, serverNow()) });
    } else if (retrySeconds !== null) {
      const isEarly = code === "PET_EVOLUTION_TOO_EARLY";
      if (isEarly) rest = { scope, until: now() + retrySeconds * 1000 };
      refuse({ reason: isEarly ? "chance" : "requirements", retryAfterSeconds: retrySeconds });
    } else if (errorStatus(error) === 404 || UNDECIDED_CODES.has(code)) {
      rest = { scope, until: now() + UNDECIDED_SECONDS * 1000 };
      refuse({ retryAfterSeconds: UNDECIDED_SECONDS });
    } else {
      rest = { scope, until: now() + RETRY_MS };
      setSyncStatus("error", code === "ONLINE_REQUIRED" ? "Online required" : "Retrying");
    }
  }

  /** Shows the creature as the server has it. */
  async function reload(scope: EvolutionScope): Promise<void> {
    try {
      const answer = await client.getActivePet({ observe: true });
      if (answer.id === scope.petId) await deps.playPet(answer, { force: true });
    } catch (error) {
      rest = { scope, until: now() + RETRY_MS };
      setSyncStatus("error", "Retrying");
      logger.warn("Evolution state refresh failed:", error);
    }
  }

  return {
    process,
    getScope,
    get authorization(): EvolutionAuthorization | null {
      return authorization;
    },

    /** Ends when the server has judged the creature; null when it is not doing so. */
    get judgement(): Promise<unknown> | null {
      return judgement;
    },

    /** Whether the server's record already shows the new species: the creature's own must not replace it. */
    hasCommittedTransition(targetName = authorization?.targetName): boolean {
      return (
        authorization?.committedPet != null &&
        isSameScope(authorization, getScope()) &&
        trimmedKey(authorization.targetName) === trimmedKey(targetName)
      );
    },

    clearAuthorization(id?: string): void {
      if (id === undefined || authorization?.id === id) authorization = null;
    },

    /** Goes on with an evolution that the server had allowed when the creature was stored. */
    resume(record: StoredRecord): void {
      const { pet } = play;
      if (!pet || !client.isAuthenticated()) return;
      discardOtherForms(pet);
      const scope = getScope();
      const stored = record._serverPendingEvolutionAuthorization;
      if (!stored || !scope || attempt) return;
      const targets = pet.getEvolutionStatus().branches.map(({ name }) => name);
      const revision = nonNegative(pet._serverStateRevision);
      const targetName = pendingTargetOf(stored, scope, { revision, targets });
      if (!targetName) return;
      attempt = newAttempt(scope, targetName);
      pet._pendingServerEvolutionTarget = null;
      pet._serverEvolutionAttemptInFlight = true;
    },

    /** The creature that cannot become its target is shown as the server has it. */
    async abandon(): Promise<void> {
      const scope = getScope();
      authorization = null;
      if (scope) await reload(scope);
    },

    /** Forgets everything; the player signs out. */
    reset(): void {
      beginRun();
      attempt = running = rest = authorization = null;
      if (play.pet) play.pet._serverEvolutionAttemptInFlight = false;
    },
  };
}

function newAttempt(scope: EvolutionScope, targetName: string): Attempt {
  return { scope, targetName, key: newRequestKey("evolution"), body: null };
}

function isCommitted({ outcome, committed, consumedAt }: EvolutionAttemptAnswer): boolean {
  return outcome === "authorized" && Boolean(committed || consumedAt);
}

function revisionOf(answer: PetAnswer | undefined): number {
  return nonNegative(answer?.stateRevision ?? answer?.state._serverStateRevision);
}
