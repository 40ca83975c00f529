/*
 * Checks requests to resolve a story encounter or to consume a stored host, then passes them to
 * the story services through `command`.
 */
import { Hono } from "hono";
import * as v from "valibot";
import { STORED_HOST } from "../../src/core/stories/hosts";
import type { PlayerHandlers } from "../requests";
import { Count, Name, PetId } from "../schemas";
import type { ConsumeHost } from "../stories/hosts";
import type { StoryEncounters } from "../stories/story-encounters";

export interface StoryDeps extends PlayerHandlers {
  storyEncounters: StoryEncounters;
  consumeHost: ConsumeHost;
}

const MAX_CHOICES = 32;

/**
 * Missing `choices` become an empty list, so the resolver need not handle undefined. A list of 33
 * is refused.
 */
const StoryEncounter = v.object({
  petId: PetId,
  stateRevision: Count,
  adventureId: Name,
  areaIndex: Count,
  encounterIndex: Count,
  encounterId: Name,
  choices: v.optional(
    v.pipe(v.array(v.object({ choiceId: Name, optionId: Name })), v.maxLength(MAX_CHOICES)),
    [],
  ),
});
/**
 * `storedPetId` is separate from the `petId` in the path. As a PetId it may arrive as "12" and
 * becomes the number 12.
 */
const Host = v.object({ storedPetId: PetId, hostType: v.literal(STORED_HOST), expectedRevision: Count });

export function storyRoutes({ storyEncounters, consumeHost, command }: StoryDeps): Hono {
  return new Hono()
    .post(
      "/quest/story-encounters/resolve",
      command(StoryEncounter, storyEncounters.resolve, storyEncounters.standing),
    )
    .post("/pets/:petId/consume-host", command(Host, consumeHost));
}
