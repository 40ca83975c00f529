import { CodedError } from "../src/shared/errors";

/** For what the game does not allow now: the page goes by the code and shows the message. */
export function refusal(code: string, message: string, details?: object): CodedError {
  return new CodedError(message, { status: 409, code, details });
}

/** For a sender that works on an older copy of the creature: it first has to take the newer one over. */
export function staleCopy(): CodedError {
  return refusal("STALE_PET_STATE", "This Ombrix has changed meanwhile");
}
