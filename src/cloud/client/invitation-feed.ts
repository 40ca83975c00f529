import { clamp, wholePart } from "../../shared/numbers";
import { isRecord } from "../../shared/records";
import { parseJson } from "../../shared/storage";
import type { InvitationChanges } from "./answers";
import { type ClientCore, refusalOf } from "./client-core";
import { CloudRequestError } from "./request-error";

const USUAL_COUNT = 25;
const MOST_CHANGES = 50;

export interface FeedPosition {
  cursor?: string | null;
  etag?: string | null;
  limit?: number;
}

export type InvitationFeedAnswer =
  | { status: 304; notModified: true; etag: string }
  | (InvitationChanges & { etag: string; notModified?: undefined });

export interface InvitationFeedDeps {
  client: Pick<ClientCore, "headersFor">;
  fetch: typeof globalThis.fetch;
  now(): number;
}

/** Asks what has changed among the battle invitations. It is asked often, so an unchanged list comes without a body. */
export function createInvitationFeed({ client, fetch, now }: InvitationFeedDeps) {
  return async ({ cursor, etag, limit }: FeedPosition = {}): Promise<InvitationFeedAnswer> => {
    const query = new URLSearchParams({
      ...(cursor && { cursor }),
      limit: String(clamp(wholePart(limit) || USUAL_COUNT, 1, MOST_CHANGES)),
    });
    const answer = await fetch(`/api/battle/invitations/changes?${query}`, {
      headers: client.headersFor({ headers: etag ? { "If-None-Match": etag } : {} }),
    });
    const newTag = answer.headers.get("ETag") ?? "";
    if (answer.status === 304) return { status: 304, notModified: true, etag: newTag || etag || "" };

    const changes = parseJson(await answer.text());
    if (!answer.ok) {
      const pause = retryAfterMs(answer.headers.get("Retry-After"), now());
      throw refusalOf(answer.status, isRecord(changes) ? changes : {}, pause);
    }
    if (isRecord(changes)) return { ...changes, etag: newTag };
    throw new CloudRequestError("Server returned an invalid battle invitation delta", {
      code: "INVALID_JSON_RESPONSE",
      status: answer.status,
    });
  };
}

/** The pause that a busy server asks for, in seconds or until a date. */
function retryAfterMs(header: string | null, now: number): number | undefined {
  const text = header?.trim() ?? "";
  if (/^\d+(\.\d+)?$/.test(text)) return Math.ceil(Number(text) * 1000);
  const until = Date.parse(text);
  return Number.isNaN(until) ? undefined : Math.max(0, until - now);
}
