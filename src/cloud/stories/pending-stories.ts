import type { QuestStoryResolution } from "../../data/quest-fields";
import { isRecord } from "../../shared/records";
import type { KeyValueStore } from "../../shared/storage";

export type PendingStories = ReturnType<typeof createPendingStories>;

/** Each pet's finished story encounters that the server has not confirmed yet, oldest first. They survive a reload. */
export function createPendingStories(storage: KeyValueStore) {
  const lists = new Map<number, readonly QuestStoryResolution[]>();
  const keyOf = (petId: number) => `zelvo_pending_quest_stories_v1:${petId}`;

  function list(petId: number): readonly QuestStoryResolution[] {
    let stories = lists.get(petId);
    if (!stories) {
      const stored = storage.getJson(keyOf(petId));
      stories = Array.isArray(stored) ? stored.filter(isStory) : [];
      lists.set(petId, stories);
    }
    return stories;
  }

  function write(petId: number, stories: readonly QuestStoryResolution[]): void {
    lists.set(petId, stories);
    if (stories.length > 0) storage.setJson(keyOf(petId), stories);
    else storage.remove(keyOf(petId));
  }

  return {
    list,
    /** An encounter is queued once, however often it is played, which keeps the list short. */
    add(petId: number, story: QuestStoryResolution): void {
      const stories = list(petId);
      if (!stories.some(({ encounterId }) => encounterId === story.encounterId))
        write(petId, [...stories, story]);
    },
    remove(petId: number, story: QuestStoryResolution): void {
      write(
        petId,
        list(petId).filter((other) => other !== story),
      );
    },
  };
}

/** The server checks the other fields, and a story that it refuses is dropped. */
function isStory(stored: unknown): stored is QuestStoryResolution {
  return isRecord(stored) && typeof stored.idempotencyKey === "string";
}
