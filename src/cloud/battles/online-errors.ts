import { errorMessage, isConnectionFailure, isSignedOutError } from "../../shared/errors";

const MAX_LENGTH = 18;

/** Formats an error for a row of the device's online lists. */
export function normalizeOnlineError(error: unknown): string {
  const message = errorMessage(error).trim() || "Cloud error";
  if (isSignedOutError(error) || /token|auth|login/i.test(message)) return "LOGIN REQUIRED";
  return isConnectionFailure(error) ? "NO CONNECTION" : message.toUpperCase().slice(0, MAX_LENGTH);
}
