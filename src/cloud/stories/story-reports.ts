/*
 * Sends finished story encounters to the server one at a time and applies what it answers. The
 * frame loop moves a finished story from the pet into the pending list, then sends the oldest
 * entry or hands it to Offline Play. A story leaves the list once it is accepted, handed over or
 * refused; after a passing failure it stays for a later try. Battle requests skip the list but
 * share the sending and applying steps. Saves and reports take turns through isSaving and the
 * pet's _questStoryReport.
 */
import { refreshBattlePreview } from "../../core/battles/opponent-preview";
import { ensureQuestState } from "../../core/quests/quest-state";
import { applyProjection } from "../../core/saving/projection";
import { inheritNextStateRevision } from "../../core/saving/reconciliation";
import type { GameEventInstance } from "../../data/events";
import type { Pet } from "../../data/pet";
import type { QuestStoryResolution } from "../../data/quest-fields";
import type { PetSaveRecord } from "../../data/save-record";
import { eventStoryResolution, STORY_BATTLE_KEY } from "../../events/scenes/story-resolution";
import { errorCode, errorMessage, isRetryableFailure, isSignedOutError } from "../../shared/errors";
import { singleFlight } from "../../shared/flight";
import type { Logger } from "../../shared/logger";
import { nonNegative, trimmedText } from "../../shared/stored-values";
import type { CloudClient } from "../client/cloud-client";
import { createRequestKey } from "../client/request-keys";
import type { EconomyResponse, StoryResolution } from "../client/responses";
import type { SetSyncStatus } from "../saving/sync-status";
import type { PendingStories } from "./pending-stories";

const RETRY_MS = 3000;

export interface StoryReportDeps {
  cloudClient: Pick<CloudClient, "isAuthenticated" | "resolveQuestStoryEncounter" | "getActivePet">;
  state: { readonly pet: Pet | null };
  pending: PendingStories;
  getPetId(): number | null;
  hasOfflineLease(): boolean;
  /** Hands a story to Offline Play, which reports it after its next sync. */
  queueOffline(petId: number, story: QuestStoryResolution): Promise<void>;
  ensureSaved(): Promise<void>;
  isSaving(): boolean;
  applyEconomy(response: EconomyResponse): unknown;
  setSyncStatus: SetSyncStatus;
  monotonicNow(): number;
  logger: Logger;
}

/** Reports finished story encounters to the server, which owns quest progress, and asks it for story battles. */
export function createStoryReports(deps: StoryReportDeps) {
  const { cloudClient, state, pending, setSyncStatus, monotonicNow, logger } = deps;
  // The earliest monotonic time for the next try, or zero if none has failed. A failure at 10,000
  // holds the whole list until 13,000.
  let retryAt = 0;
  /** Null for a guest. */
  const serverPetId = () => (cloudClient.isAuthenticated() ? deps.getPetId() : null);

  /** Sends a story, and once more if the page's revision was behind. A refusal is not cached, so the key is kept. */
  async function submitQuestStoryResolution(
    pet: Pet,
    petId: number,
    story: QuestStoryResolution,
  ): Promise<StoryResolution> {
    const { adventureId, areaIndex, encounterIndex, encounterId, choices, idempotencyKey } = story;
    const body = { petId, adventureId, areaIndex, encounterIndex, encounterId, choices };
    // Takes the record as an argument, so the second try can use the server's revision with the
    // same body and key.
    const send = ({ _serverStateRevision }: PetSaveRecord) =>
      cloudClient.resolveQuestStoryEncounter(
        { ...body, stateRevision: nonNegative(_serverStateRevision) },
        idempotencyKey,
      );
    try {
      return await send(pet);
    } catch (error) {
      if (errorCode(error) !== "STALE_PET_STATE") throw error;
      const active = await cloudClient.getActivePet({ observe: true });
      // If the server now has another pet active, its revision would not fit this story, so the
      // page's own is sent again.
      return send(active.id === petId ? active.state : pet);
    }
  }

  function applyQuestStoryResult(
    petId: number,
    { stateRevision, result }: StoryResolution,
    isLast = true,
  ): void {
    const { pet } = state;
    // The player may have switched pets while the request ran; the answer must not land on another
    // one.
    if (!pet || deps.getPetId() !== petId) return;
    if (result?.battle) deps.applyEconomy(result.battle);
    inheritNextStateRevision(pet, { stateRevision });
    // The projection would undo the stories that are still waiting; the last of them brings it again.
    if (!isLast || pending.list(petId).length > 0 || !applyProjection(pet, result?.projection)) return;
    ensureQuestState(pet);
    if (pet.screen !== "BATTLE") refreshBattlePreview(pet);
  }

  async function sendFirst(pet: Pet, petId: number, story: QuestStoryResolution): Promise<void> {
    try {
      const response = await submitQuestStoryResolution(pet, petId, story);
      // Removed before the result is applied, because applyQuestStoryResult counts what is left.
      // With two stories waiting, the first answer leaves one and skips the projection; the second
      // leaves none and applies it.
      pending.remove(petId, story);
      applyQuestStoryResult(petId, response);
      // Shown only after an earlier failure, to replace its message.
      if (retryAt > 0) setSyncStatus("synced", "Synced");
      retryAt = 0;
    } catch (error) {
      if (mayPassLater(error)) {
        retryAt = monotonicNow() + RETRY_MS;
        setSyncStatus("error", "Story pending");
        return;
      }
      // A refused story would fail again and block those behind it, so it is dropped.
      pending.remove(petId, story);
      setSyncStatus("error", errorMessage(error) || "Story sync failed");
      logger.warn("[quest-story] Resolution rejected:", error);
    }
  }

  // This path does not set _questStoryReport, so singleFlight has to keep later frames from
  // starting a second hand-over.
  const queueFirst = singleFlight(async (petId: number, story: QuestStoryResolution) => {
    try {
      await deps.queueOffline(petId, story);
      pending.remove(petId, story);
    } catch (error) {
      // It stays in the list, and is sent once Offline Play is off if it cannot be queued before.
      retryAt = monotonicNow() + RETRY_MS;
      setSyncStatus("error", "Story pending");
      logger.warn("[quest-story] Resolution could not be queued:", error);
    }
  });

  function holdSaves<Result>(pet: Pet, report: Promise<Result>): Promise<Result> {
    // The stored promise never rejects and clears itself once the report settles, so a failure
    // cannot block later reports. The caller gets the original promise and still sees the error.
    pet._questStoryReport = report
      .catch(() => {})
      .then(() => {
        pet._questStoryReport = null;
      });
    return report;
  }

  /** Runs in every frame, and never holds it up. */
  function processPendingQuestStory(pet: Pet): void {
    const finished = pet._pendingQuestStoryResolution;
    // Cleared at once, or the next frame would take the same story again.
    pet._pendingQuestStoryResolution = null;
    const petId = deps.getPetId();
    if (petId === null) return;
    // The key is stored with the story, so each retry, even after a reload, repeats it. If the
    // encounter is already listed, the list keeps the earlier entry and its key.
    if (finished) pending.add(petId, { ...finished, idempotencyKey: createRequestKey("narrative") });
    const first = pending.list(petId)[0];
    // Only the oldest story is considered, which keeps the order. It waits for the retry time, a
    // running report and a running save.
    if (!first || monotonicNow() < retryAt || pet._questStoryReport || deps.isSaving()) return;
    if (deps.hasOfflineLease()) void queueFirst(petId, first);
    else if (cloudClient.isAuthenticated()) void holdSaves(pet, sendFirst(pet, petId, first));
  }

  async function authorizeQuestStoryBattle(
    pet: Pet,
    instance: GameEventInstance,
  ): Promise<StoryResolution | null> {
    const petId = serverPetId();
    if (petId === null) return null;
    if (deps.hasOfflineLease()) throw new Error("Quest story battles require Online Play");
    const story = eventStoryResolution(pet, instance);
    const idempotencyKey = trimmedText(instance.locals[STORY_BATTLE_KEY]) || createRequestKey("narrative");
    // Kept in the event's locals, so asking again for the same battle reuses the key instead of
    // making a new request.
    instance.locals[STORY_BATTLE_KEY] = idempotencyKey;
    // The event begins to wait for its battle after this call returns. Saved then, it asks again after a reload.
    await Promise.resolve();
    // Another save can start while this one is awaited, so it repeats until none is running.
    do await deps.ensureSaved();
    while (deps.isSaving());
    // Nothing is awaited between the last isSaving check and holdSaves, so no save can start in
    // between.
    const report = submitQuestStoryResolution(pet, petId, { ...story, idempotencyKey }).then((response) => {
      applyQuestStoryResult(petId, response);
      return response;
    });
    return holdSaves(pet, report);
  }

  return {
    processPendingQuestStory,
    // Leaves the pending list and retry time alone and passes errors to the caller. In a batch,
    // only the story marked isLast may apply the projection.
    async reportStory(petId: number, story: QuestStoryResolution, { isLast }: { isLast: boolean }) {
      if (!state.pet) throw new Error("An active cloud Ombrix is required");
      applyQuestStoryResult(petId, await submitQuestStoryResolution(state.pet, petId, story), isLast);
    },
    installStoryBattles(pet: Pet): void {
      if (cloudClient.isAuthenticated())
        pet.authorizeQuestStoryBattle = ({ instance }) => authorizeQuestStoryBattle(pet, instance);
    },
  };
}

function mayPassLater(error: unknown): boolean {
  // A stale revision gets here when the second try is also behind; a later frame then starts over
  // with a fresh lookup.
  return isRetryableFailure(error) || isSignedOutError(error) || errorCode(error) === "STALE_PET_STATE";
}
