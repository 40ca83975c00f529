import { isRecord } from "./records";

export interface CodedErrorFields {
  /** UPPER_SNAKE_CASE; null when the server sent none. */
  code?: string | null;
  /** The HTTP status; 0 for a timeout, absent when there was no response. */
  status?: number;
  /** The response body. */
  details?: unknown;
  retryAfterMs?: number;
  cause?: unknown;
}

/** An error that callers branch on by `code` and `status`; its message can be shown to the player. */
export class CodedError extends Error {
  override readonly name: string = "CodedError";
  readonly code: string | null;
  readonly status: number | undefined;
  readonly details: unknown;
  readonly retryAfterMs: number | undefined;

  constructor(message: string, { code = null, status, details, retryAfterMs, cause }: CodedErrorFields = {}) {
    super(message, cause === undefined ? undefined : { cause });
    this.code = code;
    this.status = status;
    this.details = details;
    this.retryAfterMs = retryAfterMs;
  }
}

/** Also works on errors that came from a worker as plain objects. */
export function errorCode(error: unknown): string | null {
  const code = readField(error, "code");
  return typeof code === "string" ? code : null;
}

/** The HTTP status of any thrown value; null when there was no response. */
export function errorStatus(error: unknown): number | null {
  const status = readField(error, "status");
  return typeof status === "number" ? status : null;
}

/** The body of the error response; empty when there was none. */
export function errorDetails(error: unknown): Record<string, unknown> {
  const details = readField(error, "details");
  return isRecord(details) ? details : {};
}

const RETRYABLE_STATUSES: ReadonlySet<number> = new Set([408, 425, 429]);

/** Whether a retry may succeed: there was no valid response, or the server was busy or failed. */
export function isRetryableFailure(error: unknown): boolean {
  const status = errorStatus(error) ?? 0;
  return status < 400 || status >= 500 || RETRYABLE_STATUSES.has(status);
}

/** Whether the session has ended, so that the player has to sign in again. */
export function isSignedOutError(error: unknown): boolean {
  return errorStatus(error) === 401;
}

/** Whether retrying is pointless. A 401 is not permanent: the request can succeed after signing in again. */
export function isPermanentFailure(error: unknown): boolean {
  return !isRetryableFailure(error) && !isSignedOutError(error);
}

/** Whether the request failed on the way: the server could not be reached, or did not answer in time. */
export function isConnectionFailure(error: unknown): boolean {
  return error instanceof TypeError || errorCode(error) === "REQUEST_TIMEOUT";
}

/** The messages that different browsers give for a failed request or import, and the bundler's for a style sheet. */
const NETWORK_ERROR =
  /^(?:Request timed out|Failed to fetch|Load failed|NetworkError|Importing a module script|error loading dynamically|Unable to preload)/;

/** A readable message for any thrown value. */
export function errorMessage(error: unknown): string {
  const message = readField(error, "message");
  if (typeof message !== "string") return String(error);
  return NETWORK_ERROR.test(message) ? "The game server cannot be reached. Is this device online?" : message;
}

function readField(error: unknown, field: string): unknown {
  return isRecord(error) ? error[field] : undefined;
}
