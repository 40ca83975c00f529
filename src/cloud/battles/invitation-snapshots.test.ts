/*
 * Runs createInvitationSnapshots against a fake client and a clock that moves only when a test
 * sets it. The cases cover sharing and caching of loads, the page limit, backoff, the switch to
 * the full list and invalidation.
 */
import { expect, it, vi } from "vitest";
import { CodedError } from "../../shared/errors";
import type { FeedPosition } from "../client/invitation-feed";
import { createInvitationSnapshots } from "./invitation-snapshots";

/**
 * With reset set, the first page can be applied without an earlier snapshot.
 */
const PAGE = {
  schemaVersion: 1,
  reset: true,
  invitations: [{ id: 1 }],
  removedIds: [],
  nextCursor: "c",
  etag: "tag",
};
const force = { force: true };

function setUp(hasMore = false) {
  const clock = { now: 0 };
  const feed = vi.fn(async (_?: FeedPosition) => ({ ...PAGE, hasMore }));
  const fullList = vi.fn(async () => ({ userId: 7, invitations: [{ id: 2 }] }));
  const cloudClient = { listBattleInvitationChanges: feed, listBattleInvitations: fullList, me: vi.fn() };
  // A random value of 0.5 makes the jitter factor exactly 1, so the first backoff is exactly
  // 15,000 ms.
  return {
    clock,
    feed,
    fullList,
    ...createInvitationSnapshots({ cloudClient, monotonicNow: () => clock.now, random: () => 0.5 }),
  };
}

it("shares one request in a burst, then asks conditionally", async () => {
  const { load, feed, clock } = setUp();
  // The forced load joins the one in flight, and the next load is answered from the cache at time
  // 0.
  await Promise.all([load(), load(force)]);
  await load();
  // The cache lasts while the time is below 1500, so it has just expired here.
  clock.now = 1500;
  await load();
  expect(feed.mock.calls.map(([position]) => position?.etag)).toEqual(["", "tag"]);
});

it("stops after four pages and continues unconditionally", async () => {
  const { load, feed } = setUp(true);
  await load();
  expect(feed).toHaveBeenCalledTimes(4);
  await load(force);
  // Index 4 is the fifth request, the first one of the second load.
  expect(feed.mock.calls[4]?.[0]).toMatchObject({ cursor: "c", etag: "" });
});

it("serves the cached snapshot while backing off", async () => {
  const { load, feed, clock } = setUp();
  const cached = await load();
  feed.mockRejectedValueOnce(new CodedError("Busy", { status: 503 }));
  expect(await load(force)).toBe(cached);
  clock.now = 14_999;
  await load(force);
  expect(feed).toHaveBeenCalledTimes(2);
  clock.now = 15_000;
  await load(force);
  expect(feed).toHaveBeenCalledTimes(3);
});

it("uses the full list for good once the feed is unsupported", async () => {
  const { load, invalidate, feed } = setUp();
  feed.mockRejectedValueOnce(new CodedError("Unknown", { status: 404 }));
  await load();
  // Drops the snapshot but not the knowledge that the feed is unsupported.
  invalidate();
  expect(await load()).toEqual({ invitations: [{ id: 2 }], user: { id: 7 } });
  expect(feed).toHaveBeenCalledTimes(1);
});

it("does not cache a load that began before an invalidation", async () => {
  const { load, invalidate, feed } = setUp();
  // Left unawaited so that the invalidation falls while the request is in flight.
  const outdated = load();
  invalidate();
  await outdated;
  await load();
  expect(feed).toHaveBeenCalledTimes(2);
});
