import { errorCode } from "../../shared/errors";
import { finiteOr } from "../../shared/numbers";
import { isRecord } from "../../shared/records";
import { CHANCE_RETRY_SECONDS } from "./timing";

const ERROR_RETRY_SECONDS = 900;

/** Refusals after which the creature may ask again later. */
const RETRY_CODES: ReadonlySet<string | null> = new Set([
  "PET_EVOLUTION_TOO_EARLY",
  "PET_EVOLUTION_REQUIREMENTS_UNVERIFIED",
  "PET_EVOLUTION_REQUIREMENTS_CONFLICT",
  "PET_EVOLUTION_MANUAL_CONFIRMATION_REQUIRED",
  "PET_EVOLUTION_CHANCE_COOLDOWN",
  "PET_EVOLUTION_CHANCE_FAILED",
]);

export interface EvolutionRetry {
  /** Milliseconds since the epoch. */
  untilMs: number;
  retryAfterSeconds: number;
}

/** When to ask again after the server refused an evolution; null for failures that time does not mend. */
export function evolutionRetryFromError(error: unknown, nowMs: number): EvolutionRetry | null {
  return RETRY_CODES.has(errorCode(error)) ? readRetry(error, nowMs, ERROR_RETRY_SECONDS) : null;
}

/** The seconds to rest after an answer that let the creature's chance fail. */
export function evolutionRetrySeconds(answer: unknown, nowMs: number): number {
  return readRetry(answer, nowMs, CHANCE_RETRY_SECONDS).retryAfterSeconds;
}

/** An error carries the times itself or in its details. */
function readRetry(record: unknown, nowMs: number, fallbackSeconds: number): EvolutionRetry {
  const own = isRecord(record) ? record : {};
  const details = isRecord(own.details) ? own.details : {};
  const nextAttemptMs = Date.parse(String(details.nextAttemptAt ?? own.nextAttemptAt ?? ""));
  if (Number.isFinite(nextAttemptMs)) {
    const retryAfterSeconds = Math.max(1, Math.ceil((nextAttemptMs - nowMs) / 1000));
    return { untilMs: nextAttemptMs, retryAfterSeconds };
  }
  const stated = Math.ceil(finiteOr(details.retryAfterSeconds ?? own.retryAfterSeconds, 0));
  const retryAfterSeconds = stated > 0 ? stated : fallbackSeconds;
  return { untilMs: nowMs + retryAfterSeconds * 1000, retryAfterSeconds };
}
