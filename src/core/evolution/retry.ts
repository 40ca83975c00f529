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

/** The seconds to rest after the server refused an evolution; null for failures that time does not mend. */
export function evolutionRetryFromError(error: unknown, serverNow: number): number | null {
  return RETRY_CODES.has(errorCode(error)) ? readSeconds(error, serverNow, ERROR_RETRY_SECONDS) : null;
}

/** The seconds to rest after an answer that let the creature's chance fail. */
export function evolutionRetrySeconds(answer: unknown, serverNow: number): number {
  return readSeconds(answer, serverNow, CHANCE_RETRY_SECONDS);
}

/** An error carries the times itself or in its details. */
function readSeconds(record: unknown, serverNow: number, fallbackSeconds: number): number {
  const own = isRecord(record) ? record : {};
  const details = isRecord(own.details) ? own.details : {};
  const nextAttemptMs = Date.parse(String(details.nextAttemptAt ?? own.nextAttemptAt ?? ""));
  if (Number.isFinite(nextAttemptMs)) return Math.max(1, Math.ceil((nextAttemptMs - serverNow) / 1000));
  const stated = Math.ceil(finiteOr(details.retryAfterSeconds ?? own.retryAfterSeconds, 0));
  return stated > 0 ? stated : fallbackSeconds;
}
