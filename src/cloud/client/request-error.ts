import {
  CodedError,
  type CodedErrorFields,
  errorCode,
  errorMessage,
  errorStatus,
  isRetryableFailure,
} from "../../shared/errors";
import { isRecord } from "../../shared/records";

/** A request that the server refused, or that the client gave up. */
export class CloudRequestError extends CodedError {
  override readonly name = "CloudRequestError";
  /** Which creature the account plays now, where a refusal tells. */
  readonly activePetId: unknown;
  readonly activePetRevision: unknown;
  /** What timed out. */
  readonly path: string | undefined;

  constructor(message: string, { path, ...fields }: CodedErrorFields & { path?: string } = {}) {
    super(message, fields);
    const details = isRecord(fields.details) ? fields.details : {};
    this.activePetId = details.activePetId ?? null;
    this.activePetRevision = details.activePetRevision ?? null;
    this.path = path;
  }
}

/** Whether the server has decided against the request. A 401 has not: it asks for a new sign-in first. */
export function isFinalRefusal(error: unknown): boolean {
  return !isRetryableFailure(error) && errorStatus(error) !== 401;
}

const DEVICE_CODES: ReadonlySet<string | null> = new Set(["DEVICE_CONTROL_CONFLICT", "MOBILE_LINK_REVOKED"]);

/** Whether another device plays the creature. */
export function isDeviceConflict(error: unknown): boolean {
  const namesOtherDevice = /another device/i.test(errorMessage(error));
  return DEVICE_CODES.has(errorCode(error)) || (errorStatus(error) === 409 && namesOtherDevice);
}

const STALE_CODES: ReadonlySet<string | null> = new Set([
  "STALE_PET_STATE",
  "STALE_SIMULATION_STATE",
  "PET_EVOLUTION_AUTHORIZATION_REQUIRED",
  "PET_SPECIES_TRANSITION_CONFLICT",
]);

/** Whether the server's copy of the creature has moved on; the player's part is carried over to it. */
export function isStaleCopy(error: unknown): boolean {
  return STALE_CODES.has(errorCode(error));
}
