import { CodedError } from "../src/shared/errors";

/**
 * A 409 for an action that the game rules do not allow now. Clients branch on the code and show the message.
 */
export function conflict(code: string, message: string, details?: object): CodedError {
  return new CodedError(message, { status: 409, code, details });
}

/** The client's copy of the pet is out of date and must be reloaded first. */
export function staleStateError(): CodedError {
  return conflict("STALE_PET_STATE", "This Ombrix has changed since it was loaded");
}

/** The request would store more than one account may. */
export function tooLargeError(message: string): CodedError {
  return new CodedError(message, { status: 413, code: "TOO_LARGE" });
}

/** A 429, sent with a Retry-After header. */
export function tooManyRequestsError(message: string, retryAfterSeconds: number): CodedError {
  return new CodedError(message, { status: 429, code: "TOO_MANY_REQUESTS", details: { retryAfterSeconds } });
}
