import { isEnergyShortage } from "../../core/economy/economy";
import { applyCareReceipt, applyProgressionReceipt } from "../../core/queues/queue-receipts";
import { isSamePetIdentity } from "../../core/saving/live-presentation";
import { inheritServerStateRevision } from "../../core/saving/reconciliation";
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
import { CodedError } from "../../shared/errors";
import { singleFlight } from "../../shared/flight";
import type { Logger } from "../../shared/logger";
import { copyData } from "../../shared/records";
import { stableStringify } from "../../shared/stable-json";
import type { KeyValueStore } from "../../shared/storage";
import { trimmedText } from "../../shared/stored-values";
import type { PetAnswer, TrainingChallengeAnswer, TrainingCompletionAnswer } from "../client/answers";
import type { CloudClient } from "../client/cloud-client";
import { CloudRequestError, isFinalRefusal } from "../client/request-error";
import { newRequestKey } from "../client/request-keys";
import type { OfflinePlay } from "../offline/offline-play";
import type { PetPage, PlayState } from "../pet-page";
import { type PetSession, recordOf } from "../saving/pet-session";
import type { SavePath } from "../saving/save-path";

export type ServerTraining = ReturnType<typeof createServerTraining>;

export interface ServerTrainingDeps {
  client: Pick<
    CloudClient,
    "isAuthenticated" | "userId" | "issueTrainingChallenge" | "completeTrainingChallenge"
  >;
  play: PlayState;
  session: Pick<PetSession, "getCurrentPetId" | "takeServerPet">;
  savePath: Pick<SavePath, "ensureSaved">;
  offline: Pick<OfflinePlay, "lease">;
  storage: KeyValueStore;
  page: Pick<PetPage, "applyEconomy" | "openLowEnergyPopup">;
  now(): number;
  isOnline(): boolean;
  logger: Logger;
}

type Completion = Extract<TrainingJournalEntry, { kind: "completion" }>;

/** Lets the server issue and judge trainings. Each step is written down first, so that a reload loses none. */
export function createServerTraining(deps: ServerTrainingDeps) {
  const { client, play, session, page, logger } = deps;
  const journal = createTrainingChallengeStore({ storage: deps.storage, getUserId: () => client.userId });

  const isJudgedByServer = () => client.isAuthenticated() && !deps.offline.lease;
  const generation = () => trimmedText(play.pet?._serverCompetitiveIdentity?.changedAt);

  /** An open training of another generation can neither be played nor judged any more. */
  function readJournal(petId: number): TrainingJournalEntry | null {
    const entry = journal.read(petId);
    const isOutdated =
      entry?.generationChangedAt && generation() && entry.generationChangedAt !== generation();
    if (!isOutdated) return entry;
    journal.clear(petId);
    return null;
  }

  async function request(wanted: TrainingRequest): Promise<TrainingChallenge> {
    const petId = session.getCurrentPetId();
    if (petId === null || !isJudgedByServer()) throw onlineRequired();
    const entry = readJournal(petId);
    if (entry?.kind === "completion") {
      void recover();
      const code = "TRAINING_COMPLETION_PENDING";
      throw new CodedError("A training result is still syncing", { code });
    }
    const isRepeated = entry !== null && stableStringify(entry.request) === stableStringify(wanted);
    if (isRepeated && entry.kind === "issued" && !isOver(entry.challenge)) return entry.challenge;
    // What has been refused here must not begin, and cost energy, when the connection returns.
    if (!deps.isOnline()) throw onlineRequired();
    const requestKey =
      isRepeated && entry.kind === "issue" ? entry.requestKey : newRequestKey("training:issue");
    const open = { petId, request: wanted, requestKey, generationChangedAt: generation() };
    journal.write({ kind: "issue", ...open });
    const answer = await ask(petId, wanted, requestKey);
    // Whatever came, the same request would only bring it again.
    journal.clear(petId);
    const challenge = readChallenge(answer, petId);
    journal.write({ kind: "issued", ...open, challenge });
    return challenge;
  }

  async function ask(petId: number, wanted: TrainingRequest, key: string): Promise<TrainingChallengeAnswer> {
    try {
      const answer = await client.issueTrainingChallenge(petId, wanted, key);
      if (session.getCurrentPetId() !== petId) {
        throw staleIdentity("Training partner changed during authorization");
      }
      page.applyEconomy(answer);
      if (play.pet) inheritServerStateRevision(play.pet, { ...(answer.pet?.state ?? answer) });
      return answer;
    } catch (error) {
      if (isEnergyShortage(error)) page.openLowEnergyPopup();
      if (isFinalRefusal(error)) journal.clear(petId);
      throw error;
    }
  }

  async function complete(done: {
    challenge: TrainingChallenge;
    transcript: TrainingTranscript;
  }): Promise<TrainingCompletionAnswer> {
    const petId = session.getCurrentPetId();
    const { challenge, transcript } = done;
    if (petId === null || !challenge.id) throw new Error("Training challenge identity is missing");
    const entry = journal.read(petId);
    const isRepeated = entry?.kind === "completion" && entry.challenge.id === challenge.id;
    const completion: Completion = {
      kind: "completion",
      petId,
      challenge,
      transcript: copyData(transcript),
      completionKey: isRepeated ? entry.completionKey : newRequestKey("training:complete"),
      generationChangedAt: entry?.generationChangedAt ?? generation(),
    };
    journal.write(completion);
    return submit(completion);
  }

  async function submit(completion: Completion): Promise<TrainingCompletionAnswer> {
    const { petId, challenge, transcript, completionKey } = completion;
    // The server trains the creature that it has stored.
    await deps.savePath.ensureSaved();
    let answer: TrainingCompletionAnswer;
    try {
      answer = await client.completeTrainingChallenge(petId, challenge.id, transcript, completionKey);
    } catch (error) {
      if (isFinalRefusal(error)) journal.clear(petId);
      throw error;
    }
    // The server has settled it; nothing is left to be sent, whoever is on the page by now.
    journal.clear(petId);
    checkIdentity(completion);
    takeOver(answer);
    return { ...answer, result: answer.result?.replay ?? answer.result };
  }

  function checkIdentity({ petId, generationChangedAt }: Completion): void {
    if (session.getCurrentPetId() !== petId)
      throw staleIdentity("Training receipt belongs to another partner");
    if (generationChangedAt && generation() && generationChangedAt !== generation()) {
      throw staleIdentity("Training receipt belongs to another generation");
    }
  }

  function takeOver(answer: TrainingCompletionAnswer): void {
    const { pet } = play;
    if (!pet) return;
    const { pet: trained, result = {} } = answer;
    if (trained) learn(pet, trained);
    applyCareReceipt(pet, result.careReceipt);
    applyProgressionReceipt(pet, result.progressionReceipt);
    page.applyEconomy(answer);
  }

  /** The creature as its training has left it. The game that it has just played stays on the screen. */
  function learn(pet: VPet, trained: PetAnswer): void {
    if (!isSamePetIdentity(pet, recordOf(trained))) {
      throw staleIdentity("Training receipt changed partner identity");
    }
    const taken = session.takeServerPet(trained);
    if (!taken) return;
    applySaveRecord(pet, taken.record);
    pet.restoreGameEventRuntime();
  }

  /** Goes on with what a reload or a lost connection has interrupted; never fails. */
  const recover = singleFlight(async (): Promise<void> => {
    const petId = session.getCurrentPetId();
    const entry = petId !== null && play.pet && isJudgedByServer() ? readJournal(petId) : null;
    if (!entry) return;
    try {
      if (entry.kind === "completion") {
        const answer = await submit(entry);
        play.pet?.presentAuthoritativeTrainingResult(answer, entry.challenge);
      } else {
        const challenge = await request(entry.request);
        if (session.getCurrentPetId() === petId) play.pet?.startAuthorizedTraining(challenge);
      }
    } catch (error) {
      logger.warn("Pending training recovery failed:", error);
    }
  });

  function isOver({ expiresAt }: TrainingChallenge): boolean {
    return Date.parse(expiresAt ?? "") <= deps.now();
  }

  return {
    /** Lends a creature its trainings. */
    equip(pet: VPet): void {
      pet.shouldAuthorizeTraining = isJudgedByServer;
      pet.requestTrainingAuthorization = request;
      pet.completeTrainingAuthorization = complete;
    },
    recover,
  };
}

function readChallenge(answer: TrainingChallengeAnswer, petId: number): TrainingChallenge {
  const { economy: _, pet: __, status = "issued", ...issued } = answer;
  if (status !== "issued") throw new Error("Server returned an invalid training challenge");
  return validateTrainingChallenge({ petId, status, ...issued });
}

function onlineRequired(): CloudRequestError {
  return new CloudRequestError("ONLINE REQUIRED", { code: "ONLINE_REQUIRED" });
}

function staleIdentity(message: string): CodedError {
  return new CodedError(message, { code: "STALE_TRAINING_IDENTITY" });
}
