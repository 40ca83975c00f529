import { createUuid } from "../../shared/ids";
import { finiteOr, wholePart } from "../../shared/numbers";
import { isRecord } from "../../shared/records";
import type { KeyValueStore } from "../../shared/storage";
import { parseJson } from "../../shared/storage";
import { textOrNull } from "../../shared/stored-values";
import type { PetSelection } from "./answers";
import { requireContract } from "./gameplay-contract";
import { requiresConnection } from "./online-only";
import { CloudRequestError } from "./request-error";

export const TOKEN_KEY = "quenor_token";
const ACTIVE_PET_KEY = "quenor_active_pet_id";
const DEVICE_KEY = "quenor_device_id";

export interface ClientCoreDeps {
  storage: KeyValueStore;
  fetch: typeof fetch;
  userAgent: string;
  /** What the platform reports; not knowing counts as online. */
  isOnline(): boolean;
  /** The Android shell's own id of the device, given the one that is stored. */
  getNativeDeviceId?: ((stored: string) => string) | undefined;
  /** Hears the number of the release that the server delivers, with every answer that names one. */
  onReleaseGeneration?: ((generation: number) => void) | undefined;
}

export interface RequestOptions {
  method?: "GET" | "POST" | "PUT" | "PATCH" | "DELETE";
  body?: object | undefined;
  /** Sends neither the token nor the device. */
  skipAuth?: boolean;
  headers?: Record<string, string>;
  /** The request may outlive the page. */
  keepalive?: boolean;
  /** 0 waits for ever. */
  timeoutMs?: number;
  requireRuntimeContract?: boolean;
}

export type ServerAnswer = Record<string, unknown>;

export interface OfflineLeaseCredentials {
  id: string;
  token: string;
}

export type ClientCore = ReturnType<typeof createClientCore>;

/** Who plays on which device, and how a request reaches the game server. */
export function createClientCore(deps: ClientCoreDeps) {
  const { storage, fetch, userAgent, isOnline, getNativeDeviceId, onReleaseGeneration } = deps;
  const deviceType = userAgent.includes("ZelvoAndroid/") ? "mobile" : "web";
  let generatedDeviceId = "";
  let selection: { revision: number; petId: number | null } = { revision: 0, petId: null };
  let lease: OfflineLeaseCredentials | null = null;

  function deviceId(): string {
    const stored = storage.get(DEVICE_KEY) ?? "";
    const native = askShell(stored);
    if (native) storage.set(DEVICE_KEY, native);
    if (native || stored) return native || stored;
    generatedDeviceId ||= `zelvo-${createUuid()}`;
    storage.set(DEVICE_KEY, generatedDeviceId);
    return generatedDeviceId;
  }

  function askShell(stored: string): string {
    try {
      return getNativeDeviceId?.(stored) ?? "";
    } catch {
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
    return {
      Accept: "application/json",
      ...(skipAuth ? {} : getDeviceHeaders()),
      ...headers,
      ...(body ? { "Content-Type": "application/json" } : {}),
      ...(token ? { Authorization: `Bearer ${token}` } : {}),
    };
  }

  /** Sends the request and waits for the whole answer; fails only when none came. */
  async function exchange(
    path: string,
    options: RequestOptions,
  ): Promise<{ answer: Response; text: string }> {
    const timeoutMs = Math.max(0, wholePart(options.timeoutMs));
    const signal = timeoutMs > 0 ? AbortSignal.timeout(timeoutMs) : null;
    try {
      const answer = await fetch(path, {
        method: options.method ?? "GET",
        headers: headersFor(options),
        body: options.body ? JSON.stringify(options.body) : null,
        keepalive: options.keepalive ?? false,
        signal,
      });
      return { answer, text: await answer.text() };
    } catch (cause) {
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
    const generation = Number(headers.get("X-Zelvo-Release-Generation"));
    if (!Number.isSafeInteger(generation) || generation <= 0) return;
    try {
      onReleaseGeneration?.(generation);
    } catch {
      // The request has nothing to do with releases.
    }
  }

  async function request(path: string, options: RequestOptions = {}): Promise<ServerAnswer> {
    if (deviceType === "mobile" && !isOnline() && requiresConnection(path, options.method ?? "GET")) {
      throw new CloudRequestError("ONLINE REQUIRED", { code: "ONLINE_REQUIRED" });
    }
    const { answer, text } = await exchange(path, options);
    if (options.requireRuntimeContract) requireContract(answer.headers);
    observeRelease(answer);
    return readAnswer(answer, text);
  }

  return {
    get token(): string | null {
      return storage.get(TOKEN_KEY) || null;
    },
    get userId(): string | null {
      return accountOf(storage.get(TOKEN_KEY));
    },
    get activePetId(): string | null {
      return storage.get(ACTIVE_PET_KEY) || null;
    },
    /** The account's choice of a creature as the newest answer told it. */
    get activePetRevision(): number {
      return selection.revision;
    },
    get accountActivePetId(): number | null {
      return selection.petId;
    },
    get deviceId(): string {
      return deviceId();
    },
    deviceType,
    getDeviceHeaders,
    headersFor,
    request,

    isAuthenticated: () => Boolean(storage.get(TOKEN_KEY)),
    signIn: (token: string) => void storage.set(TOKEN_KEY, token),
    /** Forgets the account on this device; the server is told by `revokeAllSessions`. */
    logout(): void {
      storage.remove(TOKEN_KEY);
      storage.remove(ACTIVE_PET_KEY);
      lease = null;
      selection = { revision: 0, petId: null };
    },
    setOfflineLeaseCredentials(credentials: OfflineLeaseCredentials | null): void {
      lease = credentials;
    },
    setActivePetId(id: number | string | null): void {
      if (id) storage.set(ACTIVE_PET_KEY, String(id));
      else storage.remove(ACTIVE_PET_KEY);
    },
    /** Answers may overtake each other: an older choice never replaces a newer one. */
    rememberActivePetSelection<Answer extends PetSelection>(answer: Answer): Answer {
      const revision = finiteOr(answer.activePetRevision, null);
      if (revision !== null && revision >= selection.revision) {
        const petId = finiteOr(answer.activePetId, 0);
        selection = { revision: Math.trunc(revision), petId: petId > 0 ? petId : null };
      }
      return answer;
    },
  };
}

/** The server's answer as a record; a refusal becomes a failure that says why. */
export function readAnswer(answer: Response, text: string): ServerAnswer {
  const parsed = parseJson(text);
  const { status } = answer;
  if (!answer.ok) throw refusalOf(status, isRecord(parsed) ? parsed : {});
  if (isRecord(parsed)) return parsed;
  throw new CloudRequestError("Server returned an invalid JSON response", {
    code: "INVALID_JSON_RESPONSE",
    status,
  });
}

export function refusalOf(status: number, details: ServerAnswer, retryAfterMs?: number): CloudRequestError {
  const usual =
    status === 503 ? "The game server is updating. Try again in a moment." : `Request failed: ${status}`;
  const code = textOrNull(details.code);
  return new CloudRequestError(textOrNull(details.error) || usual, { code, status, details, retryAfterMs });
}

/** The account that a token was made for. The server checks the token; the page only reads it. */
function accountOf(token: string | null): string | null {
  const payload = token?.split(".")[1]?.replaceAll("-", "+").replaceAll("_", "/");
  try {
    const bytes = Uint8Array.from(atob(payload ?? ""), (character) => character.charCodeAt(0));
    const claims = parseJson(new TextDecoder().decode(bytes));
    return (isRecord(claims) && textOrNull(claims.sub)) || null;
  } catch {
    return null;
  }
}
