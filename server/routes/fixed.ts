import { Hono } from "hono";
import { CodedError } from "../../src/shared/errors";

/** Constant responses for features that are switched off on this server. */
const FIXED_RESPONSES: Readonly<Record<string, object>> = {
  "/avatar/catalog": {},
};

/** Features not implemented yet, by API path, with the message for the player. */
const MISSING_FEATURES: Readonly<Record<string, string>> = {
  "/frames/*": "Frames cannot be bought yet",
  "/pets/*": "This feature is not available yet",
};

export function fixedRoutes(): Hono {
  const routes = new Hono();
  for (const [path, response] of Object.entries(FIXED_RESPONSES)) routes.get(path, (c) => c.json(response));
  for (const [path, message] of Object.entries(MISSING_FEATURES)) {
    routes.all(path, () => {
      throw new CodedError(message, { status: 404, code: "NOT_AVAILABLE" });
    });
  }
  return routes;
}
