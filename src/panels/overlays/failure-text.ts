import { errorMessage, errorStatus } from "../../shared/errors";

const LONGEST = 64;
const UNAUTHORIZED = 401;

/** What a panel shows of a failure, in one line. */
export function panelFailureText(error: unknown): string {
  const message = errorMessage(error).trim() || "Cloud error";
  const needsLogin = errorStatus(error) === UNAUTHORIZED || /token|auth|login/i.test(message);
  return needsLogin ? "LOGIN REQUIRED" : message.toUpperCase().slice(0, LONGEST);
}
