/*
 * Puts finished quest stories into a narrative outbox and later submits them one at a time, in the
 * order the outbox lists them. An accepted story is acknowledged, one refused for good is set
 * aside, and any other failure rejects and ends the flush with that story still pending. The
 * idempotency key is fixed when a story is queued and goes along with each attempt, so a repeat
 * can be recognised as the same story.
 */
import { type QuestProgressState, questAdventuresOf } from "../../core/quests/adventures";
import { areaEncounters } from "../../core/quests/encounters";
import type { QuestStoryResolution } from "../../data/quest-fields";
import { CodedError, errorCode, isPermanentFailure } from "../../shared/errors";
import type { Logger } from "../../shared/logger";
import type { CloudClient } from "../client/cloud-client";
import { createRequestKey } from "../client/request-keys";
import type { NarrativeOutbox, NarrativeOutboxEntry, NarrativeRequest } from "./narrative-outbox";

/** Refusals that say nothing about the story itself. */
const TEMPORARY_CODES: ReadonlySet<string | null> = new Set([null, "STALE_PET_STATE", "PET_OFFLINE_LEASED"]);

export interface OfflineStoriesDeps {
  cloudClient: Pick<CloudClient, "userId" | "deviceId">;
  outbox: NarrativeOutbox;
  state: { readonly pet: QuestProgressState | null };
  /** Sends one story. While others follow, the server's quest progress is behind the page's. */
  submit(petId: number, story: QuestStoryResolution, options: { isLast: boolean }): Promise<unknown>;
  logger: Logger;
}

export type OfflineStories = ReturnType<typeof createOfflineStories>;

/** Queues the stories finished during Offline Play, and replays them to the server in order. */
export function createOfflineStories({ cloudClient, outbox, state, submit, logger }: OfflineStoriesDeps) {
  const identityOf = (petId: number) => ({
    userId: cloudClient.userId,
    deviceId: cloudClient.deviceId,
    petId: String(petId),
  });

  /** Returns false if the story will never be accepted. */
  async function replay(
    petId: number,
    pet: QuestProgressState,
    entry: NarrativeOutboxEntry,
    isLast: boolean,
  ) {
    const { idempotencyKey, payload } = entry;
    try {
      // Looked up before the attempt is marked, so a story that matches no installed content is
      // not counted as tried. The mismatch error goes through the same test below as a refusal by
      // the server.
      const position = locateQuestEncounter(pet, payload.ids);
      await outbox.markAttempt(identityOf(petId), idempotencyKey);
      const story = { rosterId: "", eventId: "", ...payload.ids, ...position, choices: payload.choices };
      await submit(petId, { ...story, idempotencyKey }, { isLast });
      return true;
    } catch (error) {
      // A null code counts as temporary as well, so a story is given up only for a permanent
      // failure whose code is outside the set.
      if (!isPermanentFailure(error) || TEMPORARY_CODES.has(errorCode(error))) throw error;
      logger.warn("[quest-story] Offline story set aside:", error);
      return false;
    }
  }

  return {
    async queueNarrativeEntry(petId: number, story: QuestStoryResolution): Promise<void> {
      // The key is also written to the caller's object, so queueing that object again reuses it.
      story.idempotencyKey ??= createRequestKey("narrative");
      const { idempotencyKey, rosterId, adventureId, areaId, encounterId, eventId, choices } = story;
      const ids = { rosterId, adventureId, areaId, encounterId, eventId };
      await outbox.enqueue(identityOf(petId), { idempotencyKey, ids, choices });
    },

    /** Rejects, leaving the remaining stories pending, if a retry may succeed. */
    async flushNarrativeOutbox(petId: number): Promise<void> {
      const { pet } = state;
      if (!pet) return;
      const entries = await outbox.listPending(identityOf(petId));
      for (const entry of entries) {
        const isAccepted = await replay(petId, pet, entry, entry === entries.at(-1));
        // The chosen method is called without its object, so `acknowledge` and `setAside` must not
        // rely on `this`. Waiting here settles one entry before the next is sent.
        await (isAccepted ? outbox.acknowledge : outbox.setAside)(identityOf(petId), entry.idempotencyKey);
      }
    },

    async setAsideAll(petId: number): Promise<void> {
      for (const { idempotencyKey } of await outbox.listPending(identityOf(petId))) {
        await outbox.setAside(identityOf(petId), idempotencyKey);
      }
    },
  };
}

/** Finds the encounter by its id, since an update may have moved it within its area. */
function locateQuestEncounter(pet: QuestProgressState, ids: NarrativeRequest["ids"]) {
  const areas = questAdventuresOf(pet).find(({ id }) => id === ids.adventureId)?.areas ?? [];
  for (const [index, area] of areas.entries()) {
    // The area index counts from 1 and the encounter index from 0: the first encounter of the
    // second area gives 2 and 0. That area matches by its own id or as "area-2".
    const areaIndex = index + 1;
    const encounterIndex = areaEncounters(area).findIndex(({ id }) => id === ids.encounterId);
    if (encounterIndex >= 0 && [area.id, `area-${areaIndex}`].includes(ids.areaId)) {
      return { areaIndex, encounterIndex };
    }
  }
  const fields = { code: "NARRATIVE_CONTENT_MISMATCH", status: 422 };
  throw new CodedError("Offline narrative entry no longer matches installed content", fields);
}
