import type { VPet } from "../../core/vpet";
import type { PetSaveRecord } from "../../data/save-record";
import { errorCode, errorStatus, isRetryableFailure } from "../../shared/errors";
import { latestOnly } from "../../shared/flight";
import type { Logger } from "../../shared/logger";
import { trimmedKey } from "../../shared/names";
import { isRecord } from "../../shared/records";
import type { PetAnswer, SaveAnswer } from "../client/answers";
import type { CloudClient } from "../client/cloud-client";
import { isDeviceConflict, isFinalRefusal, isStaleCopy } from "../client/request-error";
import type { SaveOptions } from "../client/save-request";
import { raiseDeviceControl, readAccountSelection } from "../device-events";
import type { OfflinePlay } from "../offline/offline-play";
import type { PetPage } from "../pet-page";
import type { Scheduler } from "../scheduler";
import type { PetSession, SaveSnapshot } from "./pet-session";
import { takeSaveAnswer } from "./save-answer";
import type { CloudSaveClient } from "./save-client";
import type { SetSyncStatus } from "./sync-status";
import { isInTimedScene } from "./timed-scene";
import type { UnsentSaveStore } from "./unsent-save";

const DEFERRAL_MS = 500;

const LOST_ATTEMPT_CODES: ReadonlySet<string | null> = new Set([
  "STALE_EVOLUTION_ATTEMPT",
  "PET_EVOLUTION_ATTEMPT_INVALID",
]);

/** An evolution that the server has allowed and that is not over yet. */
export interface EvolutionAuthority {
  /** Ends when the server has judged the creature; null when it is not doing so. */
  readonly judgement: Promise<unknown> | null;
  /** Whether the server's record already shows the new species: the creature's own must not replace it. */
  hasCommittedTransition(): boolean;
  readonly authorization: { id: string; petId: number; targetName: string } | null;
  clearAuthorization(id: string): void;
}

export interface SavePathDeps {
  client: Pick<CloudClient, "token" | "deviceId" | "deviceType" | "savePetState" | "releaseDeviceController">;
  session: PetSession;
  saver: Pick<CloudSaveClient, "save">;
  unsent: UnsentSaveStore;
  evolution: EvolutionAuthority;
  offline: Pick<OfflinePlay, "lease" | "queueSnapshot">;
  page: Pick<PetPage, "applyEconomy" | "requireSignIn">;
  /** Answers null when the server could not be reached. */
  recoverStaleState(): Promise<PetAnswer | null>;
  setSyncStatus: SetSyncStatus;
  /** The window, whose listeners hear that another device plays the creature. */
  events: Pick<EventTarget, "dispatchEvent">;
  scheduler: Scheduler;
  logger: Logger;
}

export type SaveOutcome =
  | SaveAnswer
  | { evolutionCommitPending: true }
  | { offlineQueued: true; batchId: string }
  | { offlineQueued: false; error: string }
  | null;

/** One record on its way to the server. */
interface CloudSave {
  petId: number;
  state: PetSaveRecord;
  change: SaveOptions;
  /** What was `reborn` when this save began. */
  reborn: VPet | null;
  isNewest(): boolean;
}

export type SavePath = ReturnType<typeof createSavePath>;

/** Keeps the creature: on the device for a guest, on the server for everyone else. */
export function createSavePath(deps: SavePathDeps) {
  const { client, session, saver, unsent, evolution, offline, scheduler, logger } = deps;
  const beginSave = latestOnly();
  let requests = 0;
  let callOffDeferral: (() => void) | null = null;
  let isIdleSaveDue = false;
  let isRecovering = false;
  let lastFailure: unknown = null;
  /** The egg of a new generation that the server has not heard of; every save tells of it until one arrives. */
  let reborn: VPet | null = null;

  async function saveGame(force = false, { rebirth = false } = {}): Promise<SaveOutcome> {
    const pet = session.getPet();
    if (!pet) return null;
    if (force) {
      callOffDeferral?.();
      callOffDeferral = null;
      return save(rebirth);
    }
    if (evolution.hasCommittedTransition()) return { evolutionCommitPending: true };
    if (isInTimedScene(pet)) deferSave();
    else saveWhenIdle();
    return null;
  }

  function deferSave(): void {
    callOffDeferral ??= scheduler.after(DEFERRAL_MS, () => {
      callOffDeferral = null;
      void saveGame();
    });
  }

  function saveWhenIdle(): void {
    if (isIdleSaveDue) return;
    isIdleSaveDue = true;
    scheduler.whenIdle(() => {
      isIdleSaveDue = false;
      // A battle that plays by its script ends with a save of its own.
      if (!session.getPet()?.battleScript) void save();
    });
  }

  async function save(isReborn = false): Promise<SaveOutcome> {
    // A record that came in between would be another one than the server judges.
    if (evolution.judgement) await evolution.judgement;
    if (evolution.hasCommittedTransition()) return { evolutionCommitPending: true };
    const record = keepRecord();
    if (!record) return null;
    const { cloudPetId: petId, state } = record;
    if (petId === null) {
      if (session.isKept()) deps.setSyncStatus("local", "Local");
      else deps.setSyncStatus("error", "Not saved");
      return null;
    }
    if (offline.lease) return queueOffline(state);
    if (isReborn) reborn = session.getPet();
    const change = unsavedChange(petId, state);
    return sendSave({ petId, state, change, reborn, isNewest: beginSave() });
  }

  /** Writes the creature down as the active record. */
  function keepRecord(): SaveSnapshot | null {
    const snapshot = session.buildSaveSnapshot();
    return snapshot && { ...snapshot, state: session.keepState(snapshot.state) };
  }

  /** How the creature became what it is, while the server has yet to see it. */
  function unsavedChange(petId: number, { name }: PetSaveRecord): SaveOptions {
    const { authorization } = evolution;
    const isAllowed =
      authorization?.petId === petId && trimmedKey(authorization.targetName) === trimmedKey(name);
    return {
      ...(isAllowed && { evolutionAttemptId: authorization.id }),
      ...(reborn && reborn === session.getPet() && { rebirth: true }),
    };
  }

  async function queueOffline(state: PetSaveRecord): Promise<SaveOutcome> {
    deps.setSyncStatus("local", "Offline");
    try {
      const { batchId } = await offline.queueSnapshot(state);
      forgetFailure();
      return { offlineQueued: true, batchId };
    } catch (error) {
      lastFailure = error;
      deps.setSyncStatus("error", "Online required");
      logger.warn("Offline snapshot was not queued:", error);
      return { offlineQueued: false, error: errorCode(error) ?? "OFFLINE_SAVE_FAILED" };
    }
  }

  function forgetFailure(): void {
    lastFailure = null;
    unsent.forget();
  }

  async function sendSave(sent: CloudSave): Promise<SaveOutcome> {
    deps.setSyncStatus("saving", "Saving");
    requests += 1;
    const request = saver.save(sent.petId, sent.state, client.token ?? "", {
      id: client.deviceId,
      type: client.deviceType,
      ...sent.change,
    });
    const ended = request.finally(() => {
      requests -= 1;
    });
    return ended.then(
      (answer) => finishSave(sent, answer),
      (error) => settleFailure(error, sent),
    );
  }

  function finishSave(sent: CloudSave, answer: SaveAnswer): SaveAnswer {
    const { petId, state, change, isNewest } = sent;
    const pet = session.getPet();
    if (pet && session.getCurrentPetId() === petId) {
      takeSaveAnswer(pet, state, answer, isNewest());
      if (isNewest()) deps.page.applyEconomy(answer);
      keepRecord();
    }
    if (reborn === sent.reborn) reborn = null;
    if (change.evolutionAttemptId) evolution.clearAuthorization(change.evolutionAttemptId);
    if (isNewest()) {
      forgetFailure();
      deps.setSyncStatus("synced", "Synced");
    }
    return answer;
  }

  async function settleFailure(error: unknown, sent: CloudSave): Promise<SaveOutcome> {
    const { petId, state, change, isNewest } = sent;
    const { evolutionAttemptId } = change;
    const code = errorCode(error);
    const showStatus: SetSyncStatus = (...status) => {
      if (isNewest()) deps.setSyncStatus(...status);
    };
    if (isNewest()) {
      lastFailure = error;
      if (isFinalRefusal(error)) unsent.forget();
      else unsent.keep({ petId, state, change });
    }
    // The server has lent the creature to this device since.
    if (isRetryableFailure(error) && offline.lease) return queueOffline(state);
    if (evolutionAttemptId && LOST_ATTEMPT_CODES.has(code)) evolution.clearAuthorization(evolutionAttemptId);

    if (isDeviceConflict(error)) {
      showStatus("error", "In another device");
      const selection = readAccountSelection(isRecord(error) ? error.details : null);
      raiseDeviceControl(deps.events, { status: "another-device", petId, ...selection });
    } else if (isStaleCopy(error) && !isRecovering) {
      showStatus("saving", "Resyncing");
      return recover(error);
    } else {
      const isSignedOut = errorStatus(error) === 401;
      showStatus("error", isSignedOut ? "Login required" : "Offline");
      logger.warn("Cloud save failed:", error);
      if (isSignedOut) deps.page.requireSignIn();
    }
    return null;
  }

  /** The server's copy takes the creature's place, with what was done here carried over to it. */
  async function recover(failure: unknown): Promise<SaveOutcome> {
    isRecovering = true;
    lastFailure = null;
    try {
      const answer = await deps.recoverStaleState();
      // Saving what was carried over may have failed since.
      if (!answer) lastFailure ??= failure;
      return answer;
    } finally {
      isRecovering = false;
    }
  }

  /** The page is being left: what it sends now has to outlive it. */
  async function saveOnExit(): Promise<void> {
    if (evolution.hasCommittedTransition()) return;
    const record = keepRecord();
    if (!record || record.cloudPetId === null) return;
    const { cloudPetId: petId, state } = record;
    const change = unsavedChange(petId, state);
    const isChanged = Object.keys(change).length > 0;
    // This one may be lost or refused, and nobody will be here to notice.
    const hasNews = (lastFailure && !isFinalRefusal(lastFailure)) || state._pendingCareActions?.length;
    if (hasNews) unsent.keep({ petId, state, change });
    try {
      if (offline.lease) await offline.queueSnapshot(state);
      // Giving up control brings the record along, but cannot tell of a change of species.
      else if (client.deviceType === "web" && !isChanged) {
        await client.releaseDeviceController(petId, state, { keepalive: true });
      } else await client.savePetState(petId, state, { keepalive: true, ...change });
    } catch (error) {
      logger.warn("Page-exit save failed:", error);
    }
  }

  /**
   * Saves, and fails when the server may still take the creature as it is now. What another device plays, or what the
   * account has let go, is not to be saved here.
   */
  async function ensureSaved(): Promise<void> {
    if (!session.getPet()) return;
    await saveGame(true);
    const isElsewhere = isDeviceConflict(lastFailure) || errorStatus(lastFailure) === 404;
    if (lastFailure && !isElsewhere) throw lastFailure;
  }

  return {
    saveGame,
    ensureSaved,
    saveOnExit,
    isSaving: () => requests > 0,
    /** Why the newest record has not reached the server; null when it has, or is on its way. */
    getLastFailure: () => lastFailure,
  };
}
