/*
 * Sends JSON requests to the game server and holds the session they belong to. Token, device id
 * and active pet id are kept in storage and survive a reload; the lease and the highest pet
 * revision exist only in memory. A request passes two local checks before it is sent. Its response
 * then updates the server clock, passes the contract check if one was asked for, and reports its
 * release generation, all before the body is parsed and an error status is thrown.
 */
import { createUuid } from "../../shared/ids";
import { finiteOr, toInteger } from "../../shared/numbers";
import { isRecord } from "../../shared/records";
import type { KeyValueStore } from "../../shared/storage";
import { parseJson } from "../../shared/storage";
import { textOrNull } from "../../shared/stored-values";
import { requireContract } from "./gameplay-contract";
import { isClosedUnderLease, requiresOnlineConnection } from "./online-only";
import { CloudRequestError } from "./request-error";
import type { PetSelection } from "./responses";
import { convertPetTimes, createServerClock } from "./server-clock";

export const TOKEN_KEY = "quenor_token";
const ACTIVE_PET_KEY = "quenor_active_pet_id";
const DEVICE_KEY = "quenor_device_id";

export interface ClientCoreDeps {
  storage: KeyValueStore;
  fetch: typeof fetch;
  userAgent: string;
  /** An unknown connection state counts as online. */
  isOnline(): boolean;
  now(): number;
  /** Returns the Android shell's device id, given the stored one. */
  getNativeDeviceId?: ((stored: string) => string) | undefined;
  /** Called for every response that carries a release generation header. */
  onReleaseGenerationObserved?: ((generation: number) => void) | undefined;
}

export interface RequestOptions {
  method?: "GET" | "POST" | "PUT" | "PATCH" | "DELETE";
  body?: object | undefined;
  /** Omits the token and the device headers. */
  skipAuth?: boolean;
  headers?: Record<string, string>;
  /** The request may outlive the page. */
  keepalive?: boolean;
  /** 0 disables the timeout. */
  timeoutMs?: number;
  requireRuntimeContract?: boolean;
}

export type ServerResponse = Record<string, unknown>;

export interface OfflineLeaseCredentials {
  id: string;
  token: string;
}

export type ClientCore = ReturnType<typeof createClientCore>;

/** Holds the session (token, device, active pet) and sends requests to the game server. */
export function createClientCore(deps: ClientCoreDeps) {
  const { storage, fetch, userAgent, isOnline, getNativeDeviceId, onReleaseGenerationObserved } = deps;
  // Decided once, when the client is created. Besides the header it controls the offline check in
  // `request`, which does not apply to "web".
  const deviceType = userAgent.includes("ZelvoAndroid/") ? "mobile" : "web";
  const serverClock = createServerClock();
  // Holds the generated id for the life of the client. If storage cannot keep it, this is what
  // stops each call from making up a new one.
  let generatedDeviceId = "";
  let activePetRevision = 0;
  let lease: OfflineLeaseCredentials | null = null;

  function deviceId(): string {
    const stored = storage.get(DEVICE_KEY) ?? "";
    const native = readNativeDeviceId(stored);
    // Written back so that the shell's id remains as the stored one and still serves when a later
    // call to the shell fails.
    if (native) storage.set(DEVICE_KEY, native);
    if (native || stored) return native || stored;
    generatedDeviceId ||= `zelvo-${createUuid()}`;
    storage.set(DEVICE_KEY, generatedDeviceId);
    return generatedDeviceId;
  }

  function readNativeDeviceId(stored: string): string {
    try {
      return getNativeDeviceId?.(stored) ?? "";
    } catch {
      // The empty string makes `deviceId` fall back to the stored or generated id, so a failing
      // shell does not fail the request.
      return "";
    }
  }

  function getDeviceHeaders(): Record<string, string> {
    return {
      "X-Zelvo-Device-Id": deviceId(),
      "X-Zelvo-Device-Type": deviceType,
      ...(lease?.id ? { "X-Zelvo-Offline-Lease-Id": lease.id } : {}),
      ...(lease?.token ? { "X-Zelvo-Offline-Lease": lease.token } : {}),
    };
  }

  function headersFor({ skipAuth, headers, body }: RequestOptions): Record<string, string> {
    const token = skipAuth ? null : storage.get(TOKEN_KEY);
    // Later entries win. A caller's headers can replace `Accept` and the device headers, but not
    // the content type of a request with a body, nor the authorization if there is a token.
    return {
      Accept: "application/json",
      ...(skipAuth ? {} : getDeviceHeaders()),
      ...headers,
      ...(body ? { "Content-Type": "application/json" } : {}),
      ...(token ? { Authorization: `Bearer ${token}` } : {}),
    };
  }

  /** Sends the request and reads the whole body. Rejects only on a network error or timeout. */
  async function fetchText(
    path: string,
    options: RequestOptions,
  ): Promise<{ response: Response; text: string }> {
    // A negative value becomes 0 and so also means no timeout.
    const timeoutMs = Math.max(0, toInteger(options.timeoutMs));
    const signal = timeoutMs > 0 ? AbortSignal.timeout(timeoutMs) : null;
    try {
      const response = await fetch(path, {
        method: options.method ?? "GET",
        headers: headersFor(options),
        body: options.body ? JSON.stringify(options.body) : null,
        keepalive: options.keepalive ?? false,
        signal,
      });
      // The body is read inside the `try` because the signal covers it too: a server that sends
      // headers and then stalls still ends in `REQUEST_TIMEOUT`.
      return { response, text: await response.text() };
    } catch (cause) {
      // Only the timer can abort this signal, so an aborted signal means a timeout. Other
      // failures, such as the `TypeError` of a lost connection, pass through unchanged.
      if (!signal?.aborted) throw cause;
      throw new CloudRequestError(`Request timed out after ${timeoutMs} ms`, {
        code: "REQUEST_TIMEOUT",
        status: 0,
        path,
        cause,
      });
    }
  }

  function observeRelease({ headers }: Response): void {
    // An absent header is null, which `Number` turns into 0, so the next line rejects it along
    // with negative, fractional and non-numeric values.
    const generation = Number(headers.get("X-Zelvo-Release-Generation"));
    if (!Number.isSafeInteger(generation) || generation <= 0) return;
    try {
      onReleaseGenerationObserved?.(generation);
    } catch {
      // A failing callback must not fail the request.
    }
  }

  async function request(path: string, options: RequestOptions = {}): Promise<ServerResponse> {
    const { method = "GET" } = options;
    // Applies to phones and browsers alike and carries status 409, whereas the offline refusal
    // below has no status. Both throw before anything is sent.
    if (lease && isClosedUnderLease(path, method)) {
      throw new CloudRequestError("Turn off Offline Play first", { code: "ONLINE_REQUIRED", status: 409 });
    }
    if (deviceType === "mobile" && !isOnline() && requiresOnlineConnection(path, method)) {
      throw new CloudRequestError("ONLINE REQUIRED", { code: "ONLINE_REQUIRED" });
    }
    const sentAt = deps.now();
    const { response, text } = await fetchText(path, options);
    serverClock.observe(response.headers, sentAt, deps.now());
    // Comes before the parsing, so an incompatible server is named as such even when it answers
    // with an error status.
    if (options.requireRuntimeContract) requireContract(response);
    // Has to precede `parseResponse`, which throws for an error status; otherwise a 500 could not
    // report its generation.
    observeRelease(response);
    const parsed = parseResponse(response, text);
    // Works on the parsed object in place. It follows `observe`, so the offset already takes this
    // response into account.
    convertPetTimes(parsed, serverClock.aheadMs(), deps.now());
    return parsed;
  }

  return {
    get token(): string | null {
      return storage.get(TOKEN_KEY) || null;
    },
    get userId(): string | null {
      return userIdOf(storage.get(TOKEN_KEY));
    },
    get activePetId(): string | null {
      return storage.get(ACTIVE_PET_KEY) || null;
    },
    /** The newest active-pet revision seen in any response. */
    get activePetRevision(): number {
      return activePetRevision;
    },
    get deviceId(): string {
      return deviceId();
    },
    deviceType,
    serverAheadMs: serverClock.aheadMs,
    headersFor,
    request,

    isAuthenticated: () => Boolean(storage.get(TOKEN_KEY)),
    signIn: (token: string) => void storage.set(TOKEN_KEY, token),
    /** Clears the local session only; `revokeAllSessions` ends it on the server. */
    logout(): void {
      storage.remove(TOKEN_KEY);
      storage.remove(ACTIVE_PET_KEY);
      // Without this, the old lease would go on closing paths and adding its headers after the
      // next sign-in. The device id is left in storage, as it belongs to the device.
      lease = null;
      // Revisions of the next account may start lower; a kept 5 would outrank its 1.
      activePetRevision = 0;
    },
    setOfflineLeaseCredentials(credentials: OfflineLeaseCredentials | null): void {
      lease = credentials;
    },
    setActivePetId(id: number | string | null): void {
      if (id) storage.set(ACTIVE_PET_KEY, String(id));
      else storage.remove(ACTIVE_PET_KEY);
    },
    /** Responses can arrive out of order, so an older selection never replaces a newer one. */
    rememberActivePetSelection<Result extends PetSelection>(response: Result): Result {
      // Keeps the revision only; the stored id changes through `setActivePetId`. Fractions are cut
      // off, so 6.9 counts as 6.
      activePetRevision = Math.max(activePetRevision, Math.trunc(finiteOr(response.activePetRevision, 0)));
      return response;
    },
  };
}

/** Parses a JSON response body. Throws a `CloudRequestError` for an error status or invalid JSON. */
export function parseResponse(response: Response, text: string): ServerResponse {
  // Parsed before the status is looked at, because an error body can hold `error` and `code`. An
  // HTML error page gives empty details and the fallback message.
  const parsed = parseJson(text);
  const { status } = response;
  if (!response.ok) throw errorFromResponse(status, isRecord(parsed) ? parsed : {});
  if (isRecord(parsed)) return parsed;
  throw new CloudRequestError("Server returned an invalid JSON response", {
    code: "INVALID_JSON_RESPONSE",
    status,
  });
}

export function errorFromResponse(
  status: number,
  details: ServerResponse,
  retryAfterMs?: number,
): CloudRequestError {
  const fallback =
    status === 503 ? "The game server is updating. Try again in a moment." : `Request failed: ${status}`;
  const code = textOrNull(details.code);
  return new CloudRequestError(textOrNull(details.error) || fallback, {
    code,
    status,
    details,
    retryAfterMs,
  });
}

/** Reads the user id from a token without verifying it; the server does that. */
function userIdOf(token: string | null): string | null {
  // Tokens use the URL-safe base64 alphabet, but `atob` knows only the standard one.
  const payload = token?.split(".")[1]?.replaceAll("-", "+").replaceAll("_", "/");
  try {
    // `atob` yields one character per byte. Decoding those bytes as UTF-8 keeps ids with
    // characters outside ASCII intact.
    const bytes = Uint8Array.from(atob(payload ?? ""), (character) => character.charCodeAt(0));
    const claims = parseJson(new TextDecoder().decode(bytes));
    return (isRecord(claims) && textOrNull(claims.sub)) || null;
  } catch {
    // `atob` throws on malformed text. The user id is then null, although `isAuthenticated` still
    // reports true for the stored token.
    return null;
  }
}
