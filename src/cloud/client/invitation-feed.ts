/*
 * Asks the server which battle invitations changed since a cursor and turns the answer into one of
 * three outcomes: a not-modified marker, the changes with their new tag, or a thrown error. The
 * caller keeps the cursor and tag and hands them back on the next poll, as nothing is remembered
 * between calls here.
 */
import { clamp, toInteger } from "../../shared/numbers";
import { isRecord } from "../../shared/records";
import { parseJson } from "../../shared/storage";
import { type ClientCore, errorFromResponse } from "./client-core";
import { CloudRequestError } from "./request-error";
import type { InvitationChanges } from "./responses";

const DEFAULT_LIMIT = 25;
const MAX_LIMIT = 50;

export interface FeedPosition {
  cursor?: string | null;
  etag?: string | null;
  limit?: number;
}

export type InvitationFeedResponse =
  | { status: 304; notModified: true; etag: string }
  | (InvitationChanges & { etag: string; notModified?: undefined });

export interface InvitationFeedDeps {
  cloudClient: Pick<ClientCore, "headersFor">;
  fetch: typeof globalThis.fetch;
  now(): number;
}

/** Polls for invitation changes. Uses an ETag, so an unchanged list costs only a 304. */
export function createInvitationFeed({ cloudClient, fetch, now }: InvitationFeedDeps) {
  return async ({ cursor, etag, limit }: FeedPosition = {}): Promise<InvitationFeedResponse> => {
    // An empty or null cursor adds no parameter. A missing or zero limit becomes 25, and 80 is cut
    // to 50.
    const query = new URLSearchParams({
      ...(cursor && { cursor }),
      limit: String(clamp(toInteger(limit) || DEFAULT_LIMIT, 1, MAX_LIMIT)),
    });
    const response = await fetch(`/api/battle/invitations/changes?${query}`, {
      headers: cloudClient.headersFor({ headers: etag ? { "If-None-Match": etag } : {} }),
    });
    // An empty string stands for a missing header, so the tag is a string in every result.
    const newTag = response.headers.get("ETag") ?? "";
    // This must come before the body is parsed and `ok` is tested: a 304 has no body and does not
    // count as ok. Without a new tag, the one that was sent stays valid.
    if (response.status === 304) return { status: 304, notModified: true, etag: newTag || etag || "" };

    // The body is read before the status is judged, because a rejection carries its details there
    // too.
    const changes = parseJson(await response.text());
    if (!response.ok) {
      // "1.5" gives 1500 ms, a date already past gives 0, and a missing or unreadable header gives
      // undefined.
      const retryDelay = retryAfterMs(response.headers.get("Retry-After"), now());
      throw errorFromResponse(response.status, isRecord(changes) ? changes : {}, retryDelay);
    }
    // The tag comes last in the spread, so the header wins over an `etag` field in the body.
    if (isRecord(changes)) return { ...changes, etag: newTag };
    throw new CloudRequestError("Server returned an invalid battle invitation delta", {
      code: "INVALID_JSON_RESPONSE",
      status: response.status,
    });
  };
}

/** Parses a Retry-After header, given in seconds or as a date. */
function retryAfterMs(header: string | null, now: number): number | undefined {
  const text = header?.trim() ?? "";
  if (/^\d+(\.\d+)?$/.test(text)) return Math.ceil(Number(text) * 1000);
  const until = Date.parse(text);
  return Number.isNaN(until) ? undefined : Math.max(0, until - now);
}
