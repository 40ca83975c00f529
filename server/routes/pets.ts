/*
 * Connects the pet requests to the services for storage, saving, evolution and training. Handlers
 * are wrapped in `query` or `command`, which supply the account, the path and, for a command, the
 * body checked against its schema. The handlers only rearrange these into the arguments a service
 * takes and return its result, so the schemas here settle which client fields reach the services.
 */
import { Hono } from "hono";
import { compress } from "hono/compress";
import * as v from "valibot";
import type { AttemptEvolution } from "../pets/evolution";
import type { Save } from "../pets/saves";
import type { StorageBox } from "../pets/storage-box";
import type { Trainings } from "../pets/trainings";
import { NoBody, type PlayerHandlers } from "../requests";
import { Count, Name, PetState, SaveOrigin } from "../schemas";

export interface PetDeps extends PlayerHandlers {
  storageBox: StorageBox;
  save: Save;
  attemptEvolution: AttemptEvolution;
  trainings: Trainings;
}

const NewPet = v.object({ state: PetState, imported: v.optional(v.boolean(), false) });
/**
 * A missing `rebirth` becomes false, while the entries of SaveOrigin stay undefined when absent.
 */
const SavedState = v.object({ ...SaveOrigin, state: PetState, rebirth: v.optional(v.boolean(), false) });
const EvolutionAttempt = v.object({
  sourceName: Name,
  targetName: Name,
  identityChangedAt: Name,
  stateRevision: Count,
  trigger: v.picklist(["manual", "automatic"]),
});
/**
 * `difficulty` must be a number: 1 passes and "1" does not.
 */
const Training = v.object({
  mode: v.picklist(["easy", "medium", "hard", "zurgo"]),
  difficulty: v.picklist([0, 1, 2]),
  rulesVersion: Name,
});

/**
 * The state route spreads `body` after `sender`, so SavedState must not gain an `accountId` or
 * `petId` entry, which would replace the requester's. Methods such as `storageBox.list` are passed
 * bare and cannot rely on `this`. Completing a training accepts any body, so its shape is still
 * unchecked when `trainings.complete` gets it.
 */
export function petRoutes({ storageBox, save, attemptEvolution, trainings, query, command }: PetDeps): Hono {
  return new Hono()
    .get("/", compress(), query(storageBox.list))
    .post(
      "/",
      command(NewPet, ({ body, ...requester }) => storageBox.add(requester, body)),
    )
    .get(
      "/active",
      compress(),
      command(NoBody, ({ path, ...requester }) =>
        storageBox.active(requester, { catchUp: path.query("catchUp") === "1" }),
      ),
    )
    .post(
      "/:petId/activate",
      command(NoBody, ({ petId, ...requester }) => storageBox.activate(requester, petId)),
    )
    .post(
      "/:petId/store",
      command(NoBody, ({ accountId, petId }) => storageBox.store(accountId, petId)),
    )
    .delete(
      "/:petId",
      command(NoBody, ({ accountId, petId }) => storageBox.release(accountId, petId)),
    )
    .patch(
      "/:petId/state",
      command(SavedState, ({ body, ...sender }) => save({ ...sender, ...body })),
    )
    .post(
      "/:petId/evolution-attempts",
      command(EvolutionAttempt, ({ body, ...sender }) => attemptEvolution(sender, body)),
    )
    .post("/:petId/training/challenges", command(Training, trainings.issue))
    .post(
      "/:petId/training/challenges/:trainingId/complete",
      command(v.unknown(), (request) => trainings.complete(request, request.path.param("trainingId") ?? "")),
    );
}
