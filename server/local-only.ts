import type { MiddlewareHandler } from "hono";
import { CodedError } from "../src/shared/errors";
import { isLoopbackHost } from "../src/shared/urls";

const FORWARDING_HEADER = /^(?:forwarded|via|x-forwarded-.+|x-real-ip)$/;

/** Guards the test modes, which give goods away: a proxy or a rebound domain can make a stranger look local. */
export const localOnly: MiddlewareHandler = async ({ req }, next) => {
  const isForwarded = Object.keys(req.header()).some((name) => FORWARDING_HEADER.test(name));
  if (isForwarded || !isLoopbackHost(new URL(req.url).hostname)) {
    throw new CodedError("Not found", { status: 404, code: "NOT_FOUND" });
  }
  await next();
};
