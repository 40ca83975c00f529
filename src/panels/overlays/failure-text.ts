import { errorMessage, isSignedOutError } from "../../shared/errors";

const MAX_LENGTH = 64;

/** Formats an error as one line for a panel. */
export function panelFailureText(error: unknown): string {
  const message = errorMessage(error).trim() || "Cloud error";
  return isSignedOutError(error) ? "LOGIN REQUIRED" : message.toUpperCase().slice(0, MAX_LENGTH);
}
