/*
 * Reads and changes what belongs to an account rather than to one pet. Reads go through `query`
 * and changes through `command`, whose bodies are checked against the schemas here before a
 * service is called with the account id. The avatar catalog is the exception: it is a built-in
 * constant, answered without either wrapper and so without an account.
 */
import { Hono } from "hono";
import * as v from "valibot";
import { BUILT_IN_AVATAR_CATALOG } from "../../src/data/built-in/avatar-catalog";
import { TUTORIAL_STATUSES } from "../../src/data/tutorial";
import type { Avatars } from "../accounts/avatars";
import type { Preferences } from "../accounts/preferences";
import type { Tutorials } from "../accounts/tutorial";
import type { PlayerHandlers } from "../requests";
import { Count, maxJsonLength, Name, PlainRecord } from "../schemas";

export interface PreferencesDeps extends PlayerHandlers {
  preferences: Preferences;
  tutorials: Tutorials;
  avatars: Avatars;
}

/**
 * Counted in characters of the JSON text, so {"a":1} counts as 7.
 */
const MAX_AVATAR_LENGTH = 4096;

const Gameplay = v.object({ evolutionMode: v.picklist(["automatic", "manual"]) });
/**
 * `status` is required even when the request only reports a completed step.
 */
const TutorialChange = v.object({
  status: v.picklist(TUTORIAL_STATUSES),
  completedStepId: v.optional(Name),
});
/**
 * A missing `expectedRevision` and an explicit null both reach the service as null, whereas 0
 * stays a real revision.
 */
const AvatarChange = v.object({
  appearance: v.pipe(PlainRecord, maxJsonLength(MAX_AVATAR_LENGTH)),
  expectedRevision: v.nullish(Count, null),
});

/** Account-wide settings, tutorial progress and avatar. */
export function preferencesRoutes(deps: PreferencesDeps): Hono {
  // Reading the avatar adds `unlockedItems` to the stored record. The reply to a change holds just
  // what `avatars.change` returns, with nothing added here.
  const { preferences, tutorials, avatars, query, command } = deps;
  return new Hono()
    .get(
      "/gameplay-settings",
      query(({ accountId }) => preferences.read(accountId)),
    )
    .patch(
      "/gameplay-settings",
      command(Gameplay, ({ accountId, body }) => preferences.setEvolutionMode(accountId, body.evolutionMode)),
    )
    .get(
      "/tutorial/progress",
      query(({ accountId }) => ({ progress: tutorials.read(accountId) })),
    )
    .patch(
      "/tutorial/progress",
      command(TutorialChange, ({ accountId, body }) => ({ progress: tutorials.change(accountId, body) })),
    )
    .get("/avatar/catalog", (c) => c.json({ catalog: BUILT_IN_AVATAR_CATALOG }))
    .get(
      "/avatar/me",
      query(({ accountId }) => ({
        avatar: { ...avatars.read(accountId), unlockedItems: avatars.unlockedItems(accountId) },
      })),
    )
    .put(
      "/avatar/me",
      command(AvatarChange, ({ accountId, body: { appearance, expectedRevision } }) => ({
        avatar: avatars.change(accountId, appearance, expectedRevision),
      })),
    );
}
