import { isRecord } from "./records";

export interface CodedErrorFields {
  /** Upper-case words joined by underscores; null when the server named none. */
  code?: string | null;
  /** The HTTP status; 0 for a time-out, absent when no answer came. */
  status?: number;
  /** What the server answered. */
  details?: unknown;
  retryAfterMs?: number;
  cause?: unknown;
}

/** A failure the caller acts on: it branches on `code` and `status`, and shows the message. */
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

/** Reads the code of any failure, also of one that crossed a worker as a plain record. */
export function errorCode(error: unknown): string | null {
  const code = readField(error, "code");
  return typeof code === "string" ? code : null;
}

/** Reads the HTTP status of any failure; null when no answer came. */
export function errorStatus(error: unknown): number | null {
  const status = readField(error, "status");
  return typeof status === "number" ? status : null;
}

const PASSING_STATUSES: ReadonlySet<number> = new Set([408, 425, 429]);

/** Whether the same request may succeed by itself later: no proper answer came, or the server was busy. */
export function isRetryableFailure(error: unknown): boolean {
  const status = errorStatus(error) ?? 0;
  return status < 400 || status >= 500 || PASSING_STATUSES.has(status);
}

/** What browsers say when no answer came, each in words of its own. */
const NO_ANSWER = /^(?:Failed to fetch|Load failed|NetworkError)/;

/** The readable text of anything that was thrown. */
export function errorMessage(error: unknown): string {
  const message = readField(error, "message");
  if (typeof message !== "string") return String(error);
  return NO_ANSWER.test(message) ? "The game server cannot be reached. Is this device online?" : message;
}

function readField(error: unknown, field: string): unknown {
  return isRecord(error) ? error[field] : undefined;
}
