/*
 * Obtains training challenges from the server, submits the played transcripts and applies the
 * results to the active pet. A journal with one entry per pet carries the state: `request` writes
 * "issue" before calling the server and "issued" once it has the challenge, and `complete`
 * replaces that with "completion" until the server has settled it. `recoverPendingTraining` picks
 * up from whichever entry is left. Since the active pet can change during any wait, identity is
 * checked again after a server answer and before it touches the pet. A pet gets access through
 * `installTrainingAuthorization`.
 */
import { isEnergyShortage } from "../../core/economy/economy";
import { applyCareReceipt, applyProgressionReceipt } from "../../core/queues/queue-receipts";
import { serverTime } from "../../core/queues/server-queue";
import { isSamePetIdentity } from "../../core/saving/live-presentation";
import { inheritNextStateRevision } from "../../core/saving/reconciliation";
import { applySaveRecord } from "../../core/saving/save-record";
import { validateTrainingChallenge } from "../../core/training/challenge";
import { createTrainingChallengeStore } from "../../core/training/challenge-store";
import type { VPet } from "../../core/vpet";
import type {
  TrainingChallenge,
  TrainingJournalEntry,
  TrainingRequest,
  TrainingTranscript,
} from "../../data/training";
import { CodedError, isPermanentFailure } from "../../shared/errors";
import { singleFlight } from "../../shared/flight";
import type { Logger } from "../../shared/logger";
import { copyData } from "../../shared/records";
import { stableStringify } from "../../shared/stable-json";
import type { KeyValueStore } from "../../shared/storage";
import { trimmedText } from "../../shared/stored-values";
import type { CloudClient } from "../client/cloud-client";
import { CloudRequestError } from "../client/request-error";
import { createRequestKey } from "../client/request-keys";
import type { PetResponse, TrainingChallengeResponse, TrainingCompletionResponse } from "../client/responses";
import type { OfflinePlay } from "../offline/offline-play";
import type { PetPage, SessionState } from "../pet-page";
import { type PetSession, recordOf } from "../saving/pet-session";
import type { SavePath } from "../saving/save-path";

export type ServerTraining = ReturnType<typeof createServerTraining>;

export interface ServerTrainingDeps {
  cloudClient: Pick<
    CloudClient,
    "isAuthenticated" | "userId" | "serverAheadMs" | "issueTrainingChallenge" | "completeTrainingChallenge"
  >;
  state: SessionState;
  session: Pick<PetSession, "getCurrentPetId" | "adoptServerPet">;
  savePath: Pick<SavePath, "ensureSaved">;
  offline: Pick<OfflinePlay, "lease">;
  storage: KeyValueStore;
  page: Pick<PetPage, "applyEconomy" | "openLowEnergyPopup">;
  now(): number;
  isOnline(): boolean;
  logger: Logger;
}

type Completion = Extract<TrainingJournalEntry, { kind: "completion" }>;

/**
 * Runs trainings that the server issues and scores. Each step is journaled first, so it survives a reload.
 */
export function createServerTraining(deps: ServerTrainingDeps) {
  const { cloudClient, state, session, page, logger } = deps;
  // The user is passed as a function, so the store can ask who is signed in now instead of keeping
  // the user from creation time.
  const journal = createTrainingChallengeStore({
    storage: deps.storage,
    getUserId: () => cloudClient.userId,
  });

  // Also handed to the pet as `shouldAuthorizeTraining`, so the game and `request` decide by the
  // same rule. An offline lease turns the server off even for a signed-in player.
  const usesServer = () => cloudClient.isAuthenticated() && !deps.offline.lease;
  // An unknown clock difference counts as zero.
  const serverNow = () => serverTime(deps.now(), cloudClient.serverAheadMs() ?? 0);
  const generation = () => trimmedText(state.pet?._serverCompetitiveIdentity?.changedAt);

  /** Drops an entry from another generation, which can no longer be played or scored. */
  function readJournal(petId: number): TrainingJournalEntry | null {
    const entry = journal.read(petId);
    // Both stamps must be present and differ. An entry stamped January 1 is dropped for a pet
    // stamped January 2, but kept if either side has no stamp.
    const isOutdated =
      entry?.generationChangedAt && generation() && entry.generationChangedAt !== generation();
    if (!isOutdated) return entry;
    journal.clear(petId);
    return null;
  }

  /** `askedAt` is when the player asked for it, on the server's clock. */
  async function request(wanted: TrainingRequest, askedAt = serverNow()): Promise<TrainingChallenge> {
    const petId = session.getCurrentPetId();
    if (petId === null || !usesServer()) throw onlineRequired();
    const entry = readJournal(petId);
    // A new request would overwrite the unsent result, as the pet has one journal entry. So this
    // call is refused, while a recovery is started to clear the way for a later attempt.
    if (entry?.kind === "completion") {
      void recoverPendingTraining();
      const code = "TRAINING_COMPLETION_PENDING";
      throw new CodedError("A training result is still syncing", { code });
    }
    // Compared by content, because an entry read back from storage is never the same object as the
    // request.
    const isRepeated = entry !== null && stableStringify(entry.request) === stableStringify(wanted);
    // A repeated request for a challenge that is still open needs no server call, so it also works
    // offline and costs nothing more.
    if (isRepeated && entry.kind === "issued" && !isExpired(entry.challenge)) return entry.challenge;
    // Fail before journaling, or the training would start and cost energy on reconnect.
    if (!deps.isOnline()) throw onlineRequired();
    // An "issue" entry means the outcome of the last call is unknown, so its key is sent again and
    // the server can recognise the retry. A different request, or an expired challenge, gets a new
    // key: difficulty 1 asked twice after a lost response shares a key, difficulty 2 does not.
    const requestKey =
      isRepeated && entry.kind === "issue" ? entry.requestKey : createRequestKey("training:issue");
    // Both entries share these fields, so the generation is the one from before the wait, even if
    // the pet changes while the server answers.
    const open = { petId, request: wanted, requestKey, generationChangedAt: generation() };
    // Must come before the call: if the page dies while waiting, this entry is what preserves the
    // key.
    journal.write({ kind: "issue", ...open, askedAt });
    const response = await issue(petId, wanted, requestKey, askedAt);
    // Clear even if the challenge turns out invalid: the same key would only return it again.
    journal.clear(petId);
    const challenge = readChallenge(response, petId);
    journal.write({ kind: "issued", ...open, challenge });
    return challenge;
  }

  async function issue(
    petId: number,
    wanted: TrainingRequest,
    key: string,
    askedAt: number,
  ): Promise<TrainingChallengeResponse> {
    try {
      const response = await cloudClient.issueTrainingChallenge(petId, wanted, key, askedAt);
      // Checked before the economy and revision are applied, so an answer for one pet does not
      // change another.
      if (session.getCurrentPetId() !== petId) {
        throw staleIdentity("Training partner changed during authorization");
      }
      page.applyEconomy(response);
      // The revision is looked for in the pet's state if the response has one, otherwise in the
      // response itself.
      if (state.pet) inheritNextStateRevision(state.pet, { ...(response.pet?.state ?? response) });
      return response;
    } catch (error) {
      if (isEnergyShortage(error)) page.openLowEnergyPopup();
      // A temporary failure such as a 503 leaves the entry, so the next attempt reuses its key. A
      // permanent one such as a 400 removes it, since repeating the key cannot help.
      if (isPermanentFailure(error)) journal.clear(petId);
      throw error;
    }
  }

  async function complete(done: {
    challenge: TrainingChallenge;
    transcript: TrainingTranscript;
  }): Promise<TrainingCompletionResponse> {
    const petId = session.getCurrentPetId();
    const { challenge, transcript } = done;
    if (petId === null || !challenge.id) throw new Error("Training challenge identity is missing");
    // Read without the generation check, so the stamp from when the training was requested is
    // carried into the completion. The comparison then happens once the server has answered.
    const entry = journal.read(petId);
    // Submitting the same challenge again keeps its key, so the server can tell a retry from a
    // second result.
    const isRepeated = entry?.kind === "completion" && entry.challenge.id === challenge.id;
    const completion: Completion = {
      kind: "completion",
      petId,
      challenge,
      transcript: copyData(transcript),
      completionKey: isRepeated ? entry.completionKey : createRequestKey("training:complete"),
      generationChangedAt: entry?.generationChangedAt ?? generation(),
    };
    // Replaces the "issued" entry before anything is sent. From here on, a reload resubmits the
    // result instead of restarting the training.
    journal.write(completion);
    return submitTrainingCompletion(completion);
  }

  async function submitTrainingCompletion(completion: Completion): Promise<TrainingCompletionResponse> {
    const { petId, challenge, transcript, completionKey } = completion;
    // The server applies the result to its stored copy.
    await deps.savePath.ensureSaved();
    let response: TrainingCompletionResponse;
    // A failed save has already rejected above, outside this block, and leaves the completion
    // journaled for the next attempt.
    try {
      response = await cloudClient.completeTrainingChallenge(petId, challenge.id, transcript, completionKey);
    } catch (error) {
      // Errors such as 503, 401 or 429 keep the entry, and the next recovery submits it again with
      // the same key.
      if (isPermanentFailure(error)) journal.clear(petId);
      throw error;
    }
    // The server has settled it, even if the active pet has changed since.
    journal.clear(petId);
    // Throws before anything is applied if the pet has changed. The entry is already gone, so the
    // mismatch is not retried.
    assertTrainingReceiptIdentity(completion);
    applyTrainingCompletionReceipt(response);
    // When the server repeats an earlier result, the caller gets that one. The receipts have been
    // applied from the outer result by then.
    return { ...response, result: response.result?.replay ?? response.result };
  }

  function assertTrainingReceiptIdentity({ petId, generationChangedAt }: Completion): void {
    if (session.getCurrentPetId() !== petId)
      throw staleIdentity("Training receipt belongs to another partner");
    if (generationChangedAt && generation() && generationChangedAt !== generation()) {
      throw staleIdentity("Training receipt belongs to another generation");
    }
  }

  function applyTrainingCompletionReceipt(response: TrainingCompletionResponse): void {
    const { pet } = state;
    if (!pet) return;
    const { pet: trained, result = {} } = response;
    // Goes first because it can throw on a changed identity, and then neither the receipts nor the
    // economy have been applied.
    if (trained) applyTrainedState(pet, trained);
    applyCareReceipt(pet, result.careReceipt);
    applyProgressionReceipt(pet, result.progressionReceipt);
    page.applyEconomy(response);
  }

  /** Applies the trained record without leaving the training screen. */
  function applyTrainedState(pet: VPet, trained: PetResponse): void {
    // Has to precede `adoptServerPet`, or the session would take over a record that belongs to
    // another pet.
    if (!isSamePetIdentity(pet, recordOf(trained))) {
      throw staleIdentity("Training receipt changed partner identity");
    }
    const taken = session.adoptServerPet(trained);
    // If the session declines the record, the pet keeps its present state. The receipts are still
    // applied by the caller.
    if (!taken) return;
    applySaveRecord(pet, taken.record);
    pet.restoreGameEventRuntime();
  }

  /** Resumes a training interrupted by a reload or a lost connection. Never rejects. */
  const recoverPendingTraining = singleFlight(async (): Promise<void> => {
    const petId = session.getCurrentPetId();
    const entry = petId !== null && state.pet && usesServer() ? readJournal(petId) : null;
    if (!entry) return;
    try {
      // A completion is sent again and its result shown. Anything else goes through `request`: an
      // "issue" entry with its original asking time, an "issued" one with 0, which matters only if
      // its challenge can't be reused.
      if (entry.kind === "completion") {
        const response = await submitTrainingCompletion(entry);
        state.pet?.presentAuthoritativeTrainingResult(response, entry.challenge);
      } else {
        // An expired training must not be replaced by a new one, which would cost energy unasked.
        const challenge = await request(entry.request, entry.kind === "issue" ? (entry.askedAt ?? 0) : 0);
        // The player may have switched pets during the wait, and the training must not start on
        // the new one.
        if (session.getCurrentPetId() === petId) state.pet?.startAuthorizedTraining(challenge);
      }
    } catch (error) {
      // A failure is only logged. Unless it was permanent, the entry remains for the next
      // recovery.
      logger.warn("Pending training recovery failed:", error);
    }
  });

  // A missing or unreadable date parses to NaN, and NaN compares as false, so such a challenge
  // counts as unexpired.
  function isExpired({ expiresAt }: TrainingChallenge): boolean {
    return Date.parse(expiresAt ?? "") <= deps.now();
  }

  return {
    installTrainingAuthorization(pet: VPet): void {
      pet.shouldAuthorizeTraining = usesServer;
      // Wrapped so that the pet cannot pass `askedAt`. A training asked for by the player is
      // stamped with the current server time.
      pet.requestTrainingAuthorization = (wanted) => request(wanted);
      pet.completeTrainingAuthorization = complete;
    },
    recoverPendingTraining,
  };
}

function readChallenge(response: TrainingChallengeResponse, petId: number): TrainingChallenge {
  // Separates the economy and pet data from the challenge, so they do not end up in the journal. A
  // response without a status counts as issued.
  const { economy: _, pet: __, status = "issued", ...issued } = response;
  if (status !== "issued") throw new Error("Server returned an invalid training challenge");
  return validateTrainingChallenge({ petId, status, ...issued });
}

/**
 * Being offline, signed out or on a lease all give this one code, so callers have a single case to
 * handle.
 */
function onlineRequired(): CloudRequestError {
  return new CloudRequestError("ONLINE REQUIRED", { code: "ONLINE_REQUIRED" });
}

function staleIdentity(message: string): CodedError {
  return new CodedError(message, { code: "STALE_TRAINING_IDENTITY" });
}
