/*
 * Takes a game event through its three steps: authorize it, make calls within it, and complete it.
 * Each handler merges the sender with the checked body into one object for `gameEvents`.
 */
import { Hono } from "hono";
import * as v from "valibot";
import type { GameEvents } from "../events/game-events";
import type { PlayerHandlers } from "../requests";
import { Name, PetId, PlainRecord } from "../schemas";

export interface EventDeps extends PlayerHandlers {
  gameEvents: GameEvents;
}

const subject = { eventId: Name, subjectPetId: PetId };
/**
 * `locals` may be left out and then becomes an empty record.
 */
const Start = v.object({
  ...subject,
  signal: Name,
  mode: v.picklist(["canonical", "replay"]),
  returnScreen: Name,
  locals: v.optional(PlainRecord, {}),
});
/** The call's name and arguments are sent too, but the server's definition decides them. */
const Call = v.object({ ...subject, instanceId: Name, commandId: Name });
const End = v.object({ ...subject, instanceId: Name, status: v.picklist(["completed", "cancelled"]) });

/**
 * The body is spread last, so its fields would win over a sender field of the same name. Valibot's
 * `v.object` drops keys it does not list, so an extra `accountId` in a body never gets that far.
 */
export function eventRoutes({ gameEvents, command }: EventDeps): Hono {
  return new Hono()
    .post(
      "/authorize",
      command(Start, ({ body, ...sender }) => gameEvents.authorize({ ...sender, ...body })),
    )
    .post(
      "/call",
      command(Call, ({ body, ...sender }) => gameEvents.call({ ...sender, ...body })),
    )
    .post(
      "/complete",
      command(End, ({ body, ...sender }) => gameEvents.complete({ ...sender, ...body })),
    );
}
