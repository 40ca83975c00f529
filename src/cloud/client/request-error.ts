import { CodedError, type CodedErrorFields, errorCode, errorMessage, errorStatus } from "../../shared/errors";
import { isRecord } from "../../shared/records";

/** A request that the server rejected or the client aborted. */
export class CloudRequestError extends CodedError {
  override readonly name = "CloudRequestError";
  /** The account's active pet, if the error response includes it. */
  readonly activePetId: unknown;
  readonly activePetRevision: unknown;
  /** The path of a request that timed out. */
  readonly path: string | undefined;

  constructor(message: string, { path, ...fields }: CodedErrorFields & { path?: string } = {}) {
    super(message, fields);
    const details = isRecord(fields.details) ? fields.details : {};
    this.activePetId = details.activePetId ?? null;
    this.activePetRevision = details.activePetRevision ?? null;
    this.path = path;
  }
}

const DEVICE_CODES: ReadonlySet<string | null> = new Set(["DEVICE_CONTROL_CONFLICT", "MOBILE_LINK_REVOKED"]);

/** Whether another device controls the pet. */
export function isDeviceControlConflict(error: unknown): boolean {
  const namesOtherDevice = /another device/i.test(errorMessage(error));
  return DEVICE_CODES.has(errorCode(error)) || (errorStatus(error) === 409 && namesOtherDevice);
}

const STALE_STATE_CODES: ReadonlySet<string | null> = new Set([
  "STALE_PET_STATE",
  "STALE_SIMULATION_STATE",
  "PET_EVOLUTION_AUTHORIZATION_REQUIRED",
  "PET_SPECIES_TRANSITION_CONFLICT",
]);

/** Whether the server has a newer copy of the pet, onto which local changes must be rebased. */
export function isStaleStateError(error: unknown): boolean {
  return STALE_STATE_CODES.has(errorCode(error));
}
