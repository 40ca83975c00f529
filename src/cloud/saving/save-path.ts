import { isWaitingForBattle } from "../../battle/pending-starts";
import type { VPet } from "../../core/vpet";
import type { PetSaveRecord } from "../../data/save-record";
import {
  errorCode,
  errorStatus,
  isPermanentFailure,
  isRetryableFailure,
  isSignedOutError,
} from "../../shared/errors";
import { latestOnly } from "../../shared/flight";
import { createUuid } from "../../shared/ids";
import type { Logger } from "../../shared/logger";
import { trimmedKey } from "../../shared/names";
import { isRecord } from "../../shared/records";
import type { CloudClient } from "../client/cloud-client";
import { isDeviceControlConflict, isStaleStateError } from "../client/request-error";
import type { PetResponse, SaveResponse } from "../client/responses";
import type { SaveOptions } from "../client/save-request";
import { dispatchDeviceControl, readAccountSelection } from "../device-events";
import type { OfflinePlay } from "../offline/offline-play";
import type { PetPage } from "../pet-page";
import type { Scheduler } from "../scheduler";
import type { PetSession, SaveSnapshot } from "./pet-session";
import type { CloudSaveClient } from "./save-client";
import { applySaveResponse } from "./save-response";
import type { SetSyncStatus } from "./sync-status";
import { isInTimedScene } from "./timed-scene";
import type { UnsentSave, UnsentSaveStore } from "./unsent-save";

const DEFERRAL_MS = 500;
/** Longer than any scene should last, so that one that hangs cannot stop saving. */
const MAX_DEFERRAL_MS = 120_000;
/** A reborn egg only hatches once the server knows of it. */
const REBIRTH_RETRY_MS = 5000;

const LOST_ATTEMPT_CODES: ReadonlySet<string | null> = new Set([
  "STALE_EVOLUTION_ATTEMPT",
  "PET_EVOLUTION_ATTEMPT_INVALID",
]);

/** What saving needs to know about an evolution in progress. */
export interface EvolutionAuthority {
  /** Saves wait for this while an evolution request is pending; null otherwise. */
  readonly pendingRequest: Promise<unknown> | null;
  /** Whether the server already stores the evolved pet, which a local save must not overwrite. */
  hasCommittedTransition(): boolean;
  readonly authorization: { id: string; petId: number; targetName: string } | null;
  clearAuthorization(id: string): void;
}

export interface SavePathDeps {
  cloudClient: Pick<
    CloudClient,
    "token" | "deviceId" | "deviceType" | "savePetState" | "releaseDeviceController"
  >;
  session: PetSession;
  saver: Pick<CloudSaveClient, "save">;
  unsent: UnsentSaveStore;
  evolution: EvolutionAuthority;
  offline: Pick<OfflinePlay, "lease" | "queueSnapshot">;
  page: Pick<PetPage, "applyEconomy" | "requireSignIn">;
  /** Returns null if recovery fails. */
  recoverStaleCloudState(): Promise<PetResponse | null>;
  setSyncStatus: SetSyncStatus;
  /** Receives device-control events; normally the window. */
  events: Pick<EventTarget, "dispatchEvent">;
  scheduler: Scheduler;
  logger: Logger;
}

export type SaveOutcome =
  | SaveResponse
  | { evolutionCommitPending: true }
  | { offlineQueued: true; batchId: string }
  | { offlineQueued: false; error: string }
  | null;

/** A save in flight. */
interface CloudSave {
  petId: number;
  state: PetSaveRecord;
  change: SaveOptions;
  /** The value of `reborn` when this save started. */
  reborn: VPet | null;
  isNewest(): boolean;
}

export type SavePath = ReturnType<typeof createSavePath>;

/** Saves the pet: locally for a guest, to the server for a signed-in player. */
export function createSavePath(deps: SavePathDeps) {
  const { cloudClient, session, saver, unsent, evolution, offline, scheduler, logger } = deps;
  const beginSave = latestOnly();
  const pageId = createUuid();
  let requests = 0;
  let cancelDeferral: (() => void) | null = null;
  let deferredMs = 0;
  let isIdleSaveDue = false;
  let isRecovering = false;
  let lastFailure: unknown = null;
  /** The egg of an unsaved rebirth. Every save carries the rebirth flag until one succeeds. */
  let reborn: VPet | null = null;

  async function saveGame(force = false, { rebirth = false } = {}): Promise<SaveOutcome> {
    const pet = session.getPet();
    if (!pet) return null;
    if (rebirth) reborn = pet;
    if (force) {
      cancelDeferral?.();
      cancelDeferral = null;
      return save();
    }
    if (evolution.hasCommittedTransition()) return { evolutionCommitPending: true };
    if (mustWait(pet)) deferSave();
    else saveWhenIdle();
    return null;
  }

  function mustWait(pet: VPet): boolean {
    // A battle raises the revision, so a save that overlaps its request would be refused as stale.
    return deferredMs < MAX_DEFERRAL_MS && (isWaitingForBattle(pet) || isInTimedScene(pet));
  }

  function deferSave(delayMs = DEFERRAL_MS): void {
    cancelDeferral ??= scheduler.after(delayMs, () => {
      cancelDeferral = null;
      deferredMs += delayMs;
      void saveGame();
    });
  }

  function saveWhenIdle(): void {
    if (isIdleSaveDue) return;
    isIdleSaveDue = true;
    scheduler.whenIdle(() => {
      isIdleSaveDue = false;
      const pet = session.getPet();
      if (pet && mustWait(pet)) deferSave();
      else void save();
    });
  }

  async function save(): Promise<SaveOutcome> {
    deferredMs = 0;
    // Saving now would change the record that the server is evaluating.
    if (evolution.pendingRequest) await evolution.pendingRequest;
    const storyReport = session.getPet()?._questStoryReport;
    if (storyReport) await storyReport;
    if (evolution.hasCommittedTransition()) return { evolutionCommitPending: true };
    const record = storeSnapshot();
    if (!record) return null;
    const { cloudPetId: petId, state } = record;
    if (petId === null) {
      if (session.isActiveStateStored()) deps.setSyncStatus("local", "Local");
      else deps.setSyncStatus("error", "Not saved");
      return null;
    }
    if (offline.lease) return queueOffline(state);
    const change = saveOptions(petId, state);
    return sendSave({ petId, state, change, reborn, isNewest: beginSave() });
  }

  /** Snapshots the pet into the active state. */
  function storeSnapshot(): SaveSnapshot | null {
    const snapshot = session.buildSaveSnapshot();
    return snapshot && { ...snapshot, state: session.setActiveState(snapshot.state) };
  }

  /** The save's origin, and the evolution or rebirth that the server has not seen yet, if any. */
  function saveOptions(petId: number, { name }: PetSaveRecord): SaveOptions {
    const { authorization } = evolution;
    const isAllowed =
      authorization?.petId === petId && trimmedKey(authorization.targetName) === trimmedKey(name);
    return {
      pageId,
      ...(session.getPet()?.isPaused && { paused: true }),
      ...(isAllowed && { evolutionAttemptId: authorization.id }),
      ...(reborn && reborn === session.getPet() && { rebirth: true }),
    };
  }

  async function queueOffline(state: PetSaveRecord): Promise<SaveOutcome> {
    deps.setSyncStatus("local", "Offline");
    try {
      const { batchId } = await offline.queueSnapshot(state);
      clearFailure();
      return { offlineQueued: true, batchId };
    } catch (error) {
      lastFailure = error;
      deps.setSyncStatus("error", "Online required");
      logger.warn("Offline snapshot was not queued:", error);
      return { offlineQueued: false, error: errorCode(error) ?? "OFFLINE_SAVE_FAILED" };
    }
  }

  function clearFailure(): void {
    lastFailure = null;
    dropKeptSave();
  }

  function keepSave({ petId, state, change }: UnsentSave): void {
    unsent.write({ petId, state: session.withoutUnchangedSettings(state), change });
  }

  /** Another tab's kept save stays for the next start. */
  function dropKeptSave(): void {
    if (unsent.read()?.change.pageId === pageId) unsent.clear();
  }

  async function sendSave(sent: CloudSave): Promise<SaveOutcome> {
    deps.setSyncStatus("saving", "Saving");
    requests += 1;
    const request = saver.save(sent.petId, sent.state, cloudClient.token ?? "", {
      id: cloudClient.deviceId,
      type: cloudClient.deviceType,
      ...sent.change,
    });
    const ended = request.finally(() => {
      requests -= 1;
    });
    return ended.then(
      (response) => finishSave(sent, response),
      (error) => settleFailure(error, sent),
    );
  }

  function finishSave(sent: CloudSave, response: SaveResponse): SaveResponse {
    const { petId, state, change, isNewest } = sent;
    const pet = session.getPet();
    if (pet && session.getCurrentPetId() === petId) {
      session.markSynced(state);
      applySaveResponse(pet, state, response, isNewest());
      if (isNewest()) deps.page.applyEconomy(response);
      storeSnapshot();
    }
    if (reborn === sent.reborn) reborn = null;
    if (change.evolutionAttemptId) evolution.clearAuthorization(change.evolutionAttemptId);
    if (isNewest()) {
      clearFailure();
      deps.setSyncStatus("synced", "Synced");
    }
    return response;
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
      if (isPermanentFailure(error)) dropKeptSave();
      else keepSave(sent);
    }
    // An offline lease began while the request was in flight.
    if (offline.lease && (isRetryableFailure(error) || code === "PET_OFFLINE_LEASED"))
      return queueOffline(state);
    if (evolutionAttemptId && LOST_ATTEMPT_CODES.has(code)) evolution.clearAuthorization(evolutionAttemptId);

    if (isDeviceControlConflict(error)) {
      showStatus("error", "In another device");
      const selection = readAccountSelection(isRecord(error) ? error.details : null);
      dispatchDeviceControl(deps.events, { status: "another-device", petId, ...selection });
    } else if (isStaleStateError(error) && !isRecovering) {
      showStatus("saving", "Resyncing");
      return recover(error);
    } else {
      const isSignedOut = isSignedOutError(error);
      showStatus("error", isSignedOut ? "Login required" : "Offline");
      logger.warn("Cloud save failed:", error);
      if (isSignedOut) deps.page.requireSignIn();
      else if (change.rebirth && isRetryableFailure(error)) deferSave(REBIRTH_RETRY_MS);
    }
    return null;
  }

  /** Loads the server's copy and rebases local changes onto it. */
  async function recover(failure: unknown): Promise<SaveOutcome> {
    isRecovering = true;
    lastFailure = null;
    try {
      const response = await deps.recoverStaleCloudState();
      // Keep a newer failure from saving the rebased changes.
      if (!response) lastFailure ??= failure;
      return response;
    } finally {
      isRecovering = false;
    }
  }

  /** Saves on page exit, with a request that outlives the page. */
  async function saveOnExit(): Promise<void> {
    if (evolution.hasCommittedTransition()) return;
    const record = storeSnapshot();
    if (!record || record.cloudPetId === null) return;
    const { cloudPetId: petId, state } = record;
    const change = saveOptions(petId, state);
    const isChanged = change.rebirth || change.evolutionAttemptId;
    // The page will be gone if this request fails, so keep a copy for the next start.
    const hasUnsentChanges =
      (lastFailure && !isPermanentFailure(lastFailure)) ||
      state._pendingCareActions?.length ||
      state._pendingProgressionEvents?.length;
    if (hasUnsentChanges && !offline.lease) keepSave({ petId, state, change });
    try {
      if (offline.lease) await offline.queueSnapshot(state);
      // Releasing control also saves the record, but cannot carry a species change.
      else if (cloudClient.deviceType === "web" && !isChanged) {
        await cloudClient.releaseDeviceController(petId, state, { keepalive: true, ...change });
      } else await cloudClient.savePetState(petId, state, { keepalive: true, ...change });
    } catch (error) {
      logger.warn("Page-exit save failed:", error);
    }
  }

  /**
   * Saves now and rejects on failure, except if another device controls the pet or it has been deleted: then
   * there is nothing left to save from here.
   */
  async function ensureSaved(): Promise<void> {
    if (!session.getPet()) return;
    await saveGame(true);
    const isElsewhere = isDeviceControlConflict(lastFailure) || errorStatus(lastFailure) === 404;
    if (lastFailure && !isElsewhere) throw lastFailure;
  }

  return {
    saveGame,
    ensureSaved,
    saveOnExit,
    isSaving: () => requests > 0,
    /** The newest save's error; null if it succeeded or is still in flight. */
    getLastFailure: () => lastFailure,
  };
}
