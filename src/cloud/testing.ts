import { isRecord } from "../shared/records";
import { createKeyValueStore, type KeyValueStore, parseJson } from "../shared/storage";
import { memoryArea } from "../shared/testing";
import { type CloudClientDeps, createCloudClient } from "./client/cloud-client";

/** In-memory storage that exposes its entries. */
export function memoryStorage(
  entries: Record<string, string> = {},
): KeyValueStore & { entries: Map<string, string> } {
  const stored = new Map(Object.entries(entries));
  const area = memoryArea(stored);
  return { ...createKeyValueStore(() => area), entries: stored };
}

export interface SentRequest {
  method: string;
  path: string;
  headers: Headers;
  body: Record<string, unknown>;
}

type Reply = object | Error;

/** A fake fetch that records requests. `reply` returns a JSON body, a Response or an error to throw. */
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
    const response = await reply(request);
    if (response instanceof Error) throw response;
    return response instanceof Response ? response : Response.json(response);
  };
  return { fetch, sent };
}

/** An unsigned token for this user id, in the server's format. */
export function tokenFor(userId: string | number | undefined): string {
  const claims = new TextEncoder().encode(JSON.stringify({ sub: userId }));
  const payload = btoa(String.fromCharCode(...claims)).replace(/=+$/, "");
  return ["header", payload.replaceAll("+", "-").replaceAll("/", "_"), "signature"].join(".");
}

/** A desktop client signed in as user 9. */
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

/** The user-agent marker of the Android app. */
export const PHONE = "ZelvoAndroid/1";
