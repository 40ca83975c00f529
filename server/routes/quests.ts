/*
 * Checks the shape of a request to resolve a story encounter and hands it to `resolveStory` with
 * the account id.
 */
import { Hono } from "hono";
import * as v from "valibot";
import type { ResolveStory } from "../pets/stories";
import type { PlayerHandlers } from "../requests";
import { Count, Name, PetId } from "../schemas";

export interface QuestDeps extends PlayerHandlers {
  resolveStory: ResolveStory;
}

/**
 * Count allows 0 for the indexes and the revision, but refuses -1, 1.5 and "1".
 */
const StoryEncounter = v.object({
  petId: PetId,
  stateRevision: Count,
  adventureId: Name,
  areaIndex: Count,
  encounterIndex: Count,
  encounterId: Name,
});

export function questRoutes({ resolveStory, command }: QuestDeps): Hono {
  return new Hono().post(
    "/story-encounters/resolve",
    command(StoryEncounter, ({ accountId, body }) => resolveStory(accountId, body)),
  );
}
