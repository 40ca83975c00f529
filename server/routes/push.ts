/*
 * Tells a browser whether push is available and with which public key, then stores or removes the
 * subscription it makes with that key. Subscriptions are kept by account and endpoint.
 */
import { Hono } from "hono";
import * as v from "valibot";
import type { Push } from "../push/push";
import type { PlayerHandlers } from "../requests";

export interface PushRouteDeps extends PlayerHandlers {
  push: Push;
}

const Endpoint = v.pipe(v.string(), v.maxLength(2048));
/**
 * Takes the URL-safe base64 alphabet with up to two trailing "=", so a key containing "+" or "/"
 * is refused.
 */
const Key = v.pipe(v.string(), v.regex(/^[\w-]{16,128}={0,2}$/, "This is not a push key"));

/**
 * The default {} is parsed too, so leaving out `preferences` gives `simulation: true`.
 */
const Subscribe = v.object({
  subscription: v.object({ endpoint: Endpoint, keys: v.object({ p256dh: Key, auth: Key }) }),
  preferences: v.optional(v.object({ simulation: v.optional(v.boolean(), true) }), {}),
});

export function pushRoutes({ query, command, push }: PushRouteDeps): Hono {
  const { subscriptions } = push;
  return new Hono()
    .get(
      "/config",
      query(({ accountId }) => {
        if (!push.isConfigured) return { configured: false };
        // True if the account has a subscription anywhere, not necessarily in this browser.
        const subscribed = subscriptions.list(accountId).length > 0;
        return { configured: true, publicKey: push.publicKey(), subscribed };
      }),
    )
    .put(
      "/subscription",
      command(Subscribe, ({ accountId, body }) => {
        subscriptions.save(accountId, body.subscription, body.preferences.simulation);
        return {};
      }),
    )
    .delete(
      "/subscription",
      command(v.object({ endpoint: Endpoint }), ({ accountId, body }) => {
        subscriptions.remove(accountId, body.endpoint);
        return {};
      }),
    );
}
