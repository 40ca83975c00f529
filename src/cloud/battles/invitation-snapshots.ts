/*
 * Keeps a short-lived snapshot of the invitations and refreshes it on load. A load goes from the
 * cache to the change feed and, if that yields nothing, to the full list. Cursor, etag, backoff
 * and the load in flight live together in one generation object, which each load captures at its
 * start. Invalidating swaps in a new object, so an older load still finishes but writes only to
 * the one it captured.
 */
import { CodedError, errorCode, errorStatus } from "../../shared/errors";
import type { Random } from "../../shared/random";
import type { CloudClient } from "../client/cloud-client";
import {
  applyLiveInviteDeltaPage,
  deltaError,
  getLiveInviteRetryBackoff,
  type LiveInviteSnapshot,
  normalizeEtag,
  validateInvitationDeltaResponse,
} from "./invitation-rules";

const CACHE_MS = 1500;
const PAGE_SIZE = 25;
/**
 * Bounds one load to four requests of 25 entries each. The stored cursor lets the next load go on
 * from there.
 */
const MAX_PAGES = 4;
const UNSUPPORTED_STATUSES = [404, 405, 501];

/** What has been read since the last invalidation. */
interface Generation {
  snapshot: LiveInviteSnapshot | null;
  expiresAt: number;
  /**
   * Null until a feed read has succeeded in this generation.
   */
  cursor: string | null;
  etag: string;
  failures: number;
  /**
   * On the scale of monotonicNow, not wall-clock time.
   */
  backoffUntil: number;
  loading: Promise<LiveInviteSnapshot> | null;
}

const newGeneration = (): Generation => ({
  snapshot: null,
  expiresAt: 0,
  cursor: null,
  etag: "",
  failures: 0,
  backoffUntil: 0,
  loading: null,
});

export interface InvitationSnapshotsDeps {
  cloudClient: Pick<CloudClient, "listBattleInvitationChanges" | "listBattleInvitations" | "me">;
  monotonicNow(): number;
  random: Random;
}

export type InvitationSnapshots = ReturnType<typeof createInvitationSnapshots>;

/** Loads the player's invitations from the change feed, or from the full list if the feed fails. */
export function createInvitationSnapshots({ cloudClient, monotonicNow, random }: InvitationSnapshotsDeps) {
  let current = newGeneration();
  // Kept outside the generation so that an invalidation does not bring back requests to an
  // unsupported feed.
  let isFeedSupported = true;

  async function pullFeed(generation: Generation): Promise<LiveInviteSnapshot> {
    // Works on local copies, so a failure on a later page leaves the stored cursor, etag and
    // snapshot matching each other.
    let { snapshot, cursor, etag } = generation;
    for (let count = 1; ; count += 1) {
      // The etag goes with the first page only, because later pages of the same load must be sent
      // in full.
      const position = { cursor, limit: PAGE_SIZE, etag: count === 1 ? etag : null };
      const response = await cloudClient.listBattleInvitationChanges(position);
      if (response.notModified) {
        if (!snapshot) throw deltaError("304 without a local snapshot");
        Object.assign(generation, { cursor, etag: normalizeEtag(response.etag) || etag });
        return snapshot;
      }
      const page = validateInvitationDeltaResponse(response);
      snapshot = applyLiveInviteDeltaPage(snapshot, page);
      cursor = page.nextCursor;
      etag = page.etag || etag;
      if (page.hasMore && count < MAX_PAGES) continue;
      // With pages left, the next request must not be answered with a 304.
      Object.assign(generation, { cursor, etag: page.hasMore ? "" : etag });
      return snapshot;
    }
  }

  /** Returns null if the full list is needed. */
  async function readFeed(generation: Generation): Promise<LiveInviteSnapshot | null> {
    // Without a snapshot there is nothing to serve, so the feed is asked even during a backoff.
    if (monotonicNow() < generation.backoffUntil && generation.snapshot) return generation.snapshot;
    try {
      const snapshot = await pullFeed(generation);
      Object.assign(generation, { failures: 0, backoffUntil: 0 });
      return snapshot;
    } catch (error) {
      isFeedSupported =
        !UNSUPPORTED_STATUSES.includes(errorStatus(error) ?? 0) &&
        errorCode(error) !== "BATTLE_INVITATION_DELTA_UNSUPPORTED";
      if (!isFeedSupported) return null;
      generation.failures += 1;
      const retryAfterMs = error instanceof CodedError ? error.retryAfterMs : 0;
      generation.backoffUntil =
        monotonicNow() + getLiveInviteRetryBackoff(generation.failures, { random, retryAfterMs });
      // An older snapshot is preferred to the full list. If there is none, null makes read fetch
      // that list.
      return generation.snapshot;
    }
  }

  async function readFullList(): Promise<LiveInviteSnapshot> {
    const { invitations, userId } = await cloudClient.listBattleInvitations();
    // The extra request for the user is made only if the list does not name one.
    const user = userId ? { id: userId } : ((await cloudClient.me()).user ?? null);
    return { invitations: Array.isArray(invitations) ? invitations : [], user };
  }

  async function read(generation: Generation): Promise<LiveInviteSnapshot> {
    const snapshot = (isFeedSupported && (await readFeed(generation))) || (await readFullList());
    // Also renews the expiry of an older snapshot served after a failure.
    Object.assign(generation, { snapshot, expiresAt: monotonicNow() + CACHE_MS });
    return snapshot;
  }

  return {
    async load({ force = false } = {}): Promise<LiveInviteSnapshot> {
      const generation = current;
      // Force skips the cache but still joins a load in flight and still respects the backoff.
      if (!force && generation.snapshot && monotonicNow() < generation.expiresAt) return generation.snapshot;
      // Cleared on failure as well, or later loads would keep getting the same rejected promise.
      generation.loading ??= read(generation).finally(() => {
        generation.loading = null;
      });
      return generation.loading;
    },

    /** Call after changing an invitation. A load in flight is neither cached nor shared afterwards. */
    invalidate(): void {
      current = newGeneration();
    },
    /** Changes its identity with each invalidation. */
    generation: (): object => current,
    backoffMs: () => Math.max(0, current.backoffUntil - monotonicNow()),
  };
}
