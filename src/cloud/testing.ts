import { isRecord } from "../shared/records";
import { createKeyValueStore, type KeyValueStore, parseJson } from "../shared/storage";
import { type CloudClientDeps, createCloudClient } from "./client/cloud-client";

/** A storage in memory, with what it holds. */
export function memoryStorage(
  entries: Record<string, string> = {},
): KeyValueStore & { entries: Map<string, string> } {
  const stored = new Map(Object.entries(entries));
  const area = {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => void stored.set(key, value),
    removeItem: (key: string) => void stored.delete(key),
  };
  return { ...createKeyValueStore(() => area), entries: stored };
}

export interface SentRequest {
  method: string;
  path: string;
  headers: Headers;
  body: Record<string, unknown>;
}

type Reply = object | Error;

/** Answers requests with records, whole responses or failures, and keeps what was sent. */
export function fakeServer(reply: (request: SentRequest) => Reply | Promise<Reply> = () => ({})) {
  const sent: SentRequest[] = [];
  const fetch: typeof globalThis.fetch = async (path, init) => {
    const body = parseJson(typeof init?.body === "string" ? init.body : null);
    const request = {
      method: init?.method ?? "GET",
      path: String(path),
      headers: new Headers(init?.headers),
      body: isRecord(body) ? body : {},
    };
    sent.push(request);
    const answer = await reply(request);
    if (answer instanceof Error) throw answer;
    return answer instanceof Response ? answer : Response.json(answer);
  };
  return { fetch, sent };
}

/** A token as the server makes them, for the account of this id. */
export function tokenFor(userId: string | number | undefined): string {
  const claims = new TextEncoder().encode(JSON.stringify({ sub: userId }));
  const payload = btoa(String.fromCharCode(...claims)).replace(/=+$/, "");
  return ["header", payload.replaceAll("+", "-").replaceAll("/", "_"), "signature"].join(".");
}

/** A client on a computer of the signed-in account 9. */
export function testClient(changes: Partial<CloudClientDeps> = {}) {
  const storage = memoryStorage({ quenor_token: tokenFor(9) });
  return createCloudClient({
    storage,
    fetch: fakeServer().fetch,
    userAgent: "Browser",
    isOnline: () => true,
    now: () => 0,
    ...changes,
  });
}

/** The part of a phone's user agent that tells it from a computer. */
export const PHONE = "ZelvoAndroid/1";
