/*
 * Covers everything players do with each other: presence, search, invitations, challenges to
 * defenders and the ranked ladder. Plain reads go through `query` and changes through `command`,
 * while actions that commit a pet go through the local `battle` wrapper, which adds a device
 * check. The parts of `online` do the work, and their results are returned bare or under a named
 * field.
 */
import { Hono } from "hono";
import { etag } from "hono/etag";
import * as v from "valibot";
import { clamp, toInteger } from "../../src/shared/numbers";
import type { Economies } from "../economy/economies";
import type { OnlineBattles } from "../online/online-battles";
import type { DeviceControl } from "../pets/devices";
import { type Command, NoBody, type PlayerHandlers, type PlayerRequest, validate } from "../requests";
import { PetId as Id, Name } from "../schemas";

export interface OnlineDeps extends PlayerHandlers {
  online: OnlineBattles;
  economies: Economies;
  devices: DeviceControl;
}

/**
 * Both the default and the upper limit for invitation lists. In the changes feed, a `limit` of 10
 * gives 10, one of 40 is cut to 25, and 0 counts as not given and so gives 25.
 */
const FEED_LENGTH = 25;

/**
 * Shared by the schemas of all requests that can start a fight, so `battleForm` is optional in
 * each of them.
 */
const FORM = { battleForm: v.optional(Name) };
const Invite = v.object({ ...FORM, recipientUserId: Id });
const Answer = v.object({ ...FORM, action: v.picklist(["accept", "decline", "cancel"]) });
const Challenge = v.object({ ...FORM, defenderId: Id });
const Participation = v.object({ participating: v.boolean() });

/** The fighter is always the account's stored active pet; a `petId` or `state` in a request is ignored. */
export function onlineRoutes({ online, economies, devices, query, command }: OnlineDeps): Hono {
  const { players, duels, defenders, ladder, invitations } = online;
  // Checks the id from the path by the same rule as ids in a body, so a malformed one fails before
  // `invitations` is called.
  const invitationId = ({ path }: PlayerRequest) => validate(Id, path.param("id"));

  /** A command that commits the pet to a battle, which only the device that plays it may do. */
  const battle = <Schema extends v.GenericSchema>(
    schema: Schema,
    work: (request: Command<v.InferOutput<Schema>>) => object,
  ) =>
    command(
      schema,
      (request) => {
        // Runs before `work`, and its result is not used, so a device that may not play the pet
        // has to be stopped by a throw here, before the battle changes anything.
        devices.check(request.accountId, request.deviceId);
        return work(request);
      },
      ({ accountId }) => ({ economy: economies.read(accountId) }),
    );

  // The changes feed keeps no position: each reply has `reset: true`, the current list and the
  // cursor `"0"`, so a client replaces what it holds. `etag` lets an unchanged list be answered
  // with a 304 and no body.
  return new Hono()
    .post(
      "/presence",
      // Any signed-in request counts as a sign of life.
      query(() => ({})),
    )
    .get(
      "/users/battle-targets",
      query(({ accountId }) => ({ users: players.online(accountId) })),
    )
    .get(
      "/users/search",
      query(({ accountId, path }) => ({ users: players.search(accountId, validate(Name, path.query("q"))) })),
    )
    .get(
      "/battle/invitations",
      query(({ accountId }) => ({
        userId: accountId,
        invitations: invitations.list(accountId, FEED_LENGTH),
      })),
    )
    .get(
      "/battle/invitations/changes",
      etag(),
      query(({ accountId, path }) => ({
        schemaVersion: 1,
        userId: accountId,
        reset: true,
        hasMore: false,
        invitations: invitations.list(
          accountId,
          clamp(toInteger(path.query("limit")) || FEED_LENGTH, 1, FEED_LENGTH),
        ),
        removedIds: [],
        nextCursor: "0",
      })),
    )
    .post(
      "/battle/invitations",
      battle(Invite, ({ accountId, body }) =>
        invitations.send(accountId, body.recipientUserId, body.battleForm),
      ),
    )
    .post(
      "/battle/invitations/:id/respond",
      command(Answer, (request) => {
        const { accountId, deviceId, body } = request;
        // Only accepting commits the pet, so declining or cancelling works from any of the
        // player's devices. This is why the route uses `command` and not `battle`, which would
        // check every answer.
        if (body.action === "accept") devices.check(accountId, deviceId);
        const invitation = invitations.respond(
          accountId,
          invitationId(request),
          body.action,
          body.battleForm,
        );
        // The economy is read after `respond`, so the reply includes any change the answer made to
        // it.
        return { ...invitation, economy: economies.read(accountId) };
      }),
    )
    .post(
      "/battle/invitations/:id/ready",
      battle(NoBody, (request) => invitations.ready(request.accountId, invitationId(request))),
    )
    .post(
      "/battle/defender",
      command(NoBody, ({ accountId }) => defenders.publish(accountId)),
    )
    .get(
      "/battle/opponents",
      query(({ accountId }) => ({ opponents: defenders.opponents(accountId) })),
    )
    .get(
      "/battle/ranking",
      query(({ accountId }) => ({ ranking: defenders.ranking(accountId) })),
    )
    .get(
      "/battle/challenges",
      query(({ accountId }) => ({ challenges: duels.history(accountId) })),
    )
    .post(
      "/battle/challenges",
      battle(Challenge, ({ accountId, body }) =>
        defenders.challenge(accountId, body.defenderId, body.battleForm),
      ),
    )
    .get(
      "/battle/ranked",
      // A command, because it renews the player's snapshot.
      command(NoBody, ({ accountId }) => ladder.standing(accountId)),
    )
    .patch(
      "/battle/ranked",
      command(Participation, ({ accountId, body }) => ladder.setParticipation(accountId, body.participating)),
    )
    .post(
      "/battle/ranked/challenge",
      battle(v.object(FORM), ({ accountId, body }) =>
        invitations.challengeNextRank(accountId, body.battleForm),
      ),
    );
}
