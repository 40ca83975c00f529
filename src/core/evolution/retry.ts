import { errorCode } from "../../shared/errors";
import { finiteOr } from "../../shared/numbers";
import { isRecord } from "../../shared/records";
import { CHANCE_RETRY_SECONDS } from "./timing";

const DEFAULT_EVOLUTION_RETRY_SECONDS = 900;

/** Error codes after which the request may be retried. */
const EVOLUTION_RETRY_CODES: ReadonlySet<string | null> = new Set([
  "PET_EVOLUTION_TOO_EARLY",
  "PET_EVOLUTION_REQUIREMENTS_UNVERIFIED",
  "PET_EVOLUTION_REQUIREMENTS_CONFLICT",
  "PET_EVOLUTION_MANUAL_CONFIRMATION_REQUIRED",
  "PET_EVOLUTION_CHANCE_COOLDOWN",
  "PET_EVOLUTION_CHANCE_FAILED",
]);

/** Returns the retry delay in seconds for a refused evolution, or null if the error is not retryable. */
export function evolutionRetryFromError(error: unknown, serverNow: number): number | null {
  return EVOLUTION_RETRY_CODES.has(errorCode(error))
    ? readSeconds(error, serverNow, DEFAULT_EVOLUTION_RETRY_SECONDS)
    : null;
}

/** Returns the retry delay in seconds for a response that reports a failed roll. */
export function evolutionRetrySeconds(response: unknown, serverNow: number): number {
  return readSeconds(response, serverNow, CHANCE_RETRY_SECONDS);
}

/** The retry time may be on the record itself or in its `details`. */
function readSeconds(record: unknown, serverNow: number, fallbackSeconds: number): number {
  const own = isRecord(record) ? record : {};
  const details = isRecord(own.details) ? own.details : {};
  const nextAttemptMs = Date.parse(String(details.nextAttemptAt ?? own.nextAttemptAt ?? ""));
  if (Number.isFinite(nextAttemptMs)) return Math.max(1, Math.ceil((nextAttemptMs - serverNow) / 1000));
  const stated = Math.ceil(finiteOr(details.retryAfterSeconds ?? own.retryAfterSeconds, 0));
  return stated > 0 ? stated : fallbackSeconds;
}
