import { Hono } from "hono";
import { CodedError } from "../../src/shared/errors";

/** What this server has nothing to say about, as the page understands it. */
const FIXED_ANSWERS: Readonly<Record<string, object>> = {
  "/avatar/catalog": {},
  "/banner-ad": { enabled: false },
  "/game-announcements/active": { announcements: [] },
  "/push/config": { configured: false },
  "/rewarded-ad": { status: { enabled: false, canStart: false } },
  "/store/payment-configuration": { payments: { enabled: false, mode: null } },
};

/** Features that this server does not offer yet, by their part of the interface and the words for the player. */
const MISSING_FEATURES: Readonly<Record<string, string>> = {
  "/auth/*": "Accounts on this server have no mail",
  "/battle/*": "Battles against other players are not open yet",
  "/device-sessions/*": "Phones cannot be linked yet",
  "/economy/ombrimemory": "Memory cards are not open yet",
  "/events/*": "Events are not open yet",
  "/frames/*": "Frames cannot be bought yet",
  "/pets/*": "This is not open yet",
  "/push/*": "There are no notifications yet",
  "/quest/*": "Quest battles are not open yet",
  "/rewarded-ad/*": "There are no adverts here",
  "/tamers/*": "Player cards are not open yet",
  "/users/*": "Other players cannot be found yet",
};

export function fixedRoutes(): Hono {
  const routes = new Hono();
  for (const [path, answer] of Object.entries(FIXED_ANSWERS)) routes.get(path, (c) => c.json(answer));
  for (const path of ["/presence", "/ad-events/impression"]) routes.post(path, (c) => c.json({}));
  for (const [path, message] of Object.entries(MISSING_FEATURES)) {
    routes.all(path, () => {
      throw new CodedError(message, { status: 404, code: "NOT_AVAILABLE" });
    });
  }
  // A payment that cannot be made is known to the page by its code.
  return routes.all("/store/*", () => {
    throw new CodedError("Nothing is sold for money here", { status: 409, code: "PAYMENTS_DISABLED" });
  });
}
