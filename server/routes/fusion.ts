/*
 * Connects two pet actions, completing a kinvex and fighting an event battle, to their handlers,
 * with the bodies checked first.
 */
import { Hono } from "hono";
import * as v from "valibot";
import type { EventBattles } from "../fusion/event-battles";
import type { CompleteKinvex } from "../fusion/pair-fusions";
import type { PlayerHandlers } from "../requests";
import { Name, PetId } from "../schemas";

export interface FusionDeps extends PlayerHandlers {
  completeKinvex: CompleteKinvex;
  eventBattles: EventBattles;
}

/** The evolved state is sent too, but the server builds its own. */
const Kinvex = v.object({ storedPetId: PetId, targetName: Name });
const EventBattle = v.object({ petId: PetId, kind: Name, eventId: Name, battleForm: v.optional(Name) });

/**
 * The handlers are passed as bare references and not called on their object, so they must work
 * without `this`. They receive the whole request and pick out what they need themselves.
 */
export function fusionRoutes({ completeKinvex, eventBattles, command }: FusionDeps): Hono {
  return new Hono()
    .post("/pets/:petId/complete-kinvex", command(Kinvex, completeKinvex))
    .post("/events/battles", command(EventBattle, eventBattles.fight, eventBattles.standing));
}
