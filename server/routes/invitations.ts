import { Hono } from "hono";
import { etag } from "hono/etag";
import type { PlayerHandlers } from "../requests";

/** Battle invitations. They cannot be sent yet, so every list is empty. */
export function invitationRoutes({ query }: PlayerHandlers): Hono {
  return new Hono()
    .use(etag())
    .get(
      "/",
      query(({ accountId }) => ({ userId: accountId, invitations: [] })),
    )
    .get(
      "/changes",
      query(({ accountId }) => ({
        schemaVersion: 1,
        userId: accountId,
        reset: true,
        hasMore: false,
        invitations: [],
        removedIds: [],
        nextCursor: "0",
      })),
    );
}
