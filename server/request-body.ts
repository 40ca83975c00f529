import type { IncomingMessage } from "node:http";
import type { Context, MiddlewareHandler } from "hono";
import { bodyLimit } from "hono/body-limit";
import { CodedError } from "../src/shared/errors";

const MAX_BODY_BYTES = 2 * 1024 * 1024;

const limitStreamedBody = bodyLimit({
  maxSize: MAX_BODY_BYTES,
  onError: () => {
    throw new CodedError("The request is too large", { status: 413, code: "BODY_TOO_LARGE" });
  },
});

/**
 * Node's own stream of a body that declares an allowed length, to which Node holds it. Reading that is much
 * faster than the web stream which Hono would wrap around it.
 */
function boundedStream(c: Context): IncomingMessage | undefined {
  const incoming: IncomingMessage | undefined = c.env?.incoming;
  return Number(incoming?.headers["content-length"]) <= MAX_BODY_BYTES ? incoming : undefined;
}

export const limitBody: MiddlewareHandler = (c, next) =>
  boundedStream(c) ? next() : limitStreamedBody(c, next);

/** Call once per request. */
export function readText(c: Context): Promise<string> {
  const stream = boundedStream(c);
  if (!stream) return c.req.text();
  return new Promise((resolve, reject) => {
    const chunks: Buffer[] = [];
    stream.on("data", (chunk: Buffer) => chunks.push(chunk));
    stream.on("end", () => resolve(Buffer.concat(chunks).toString()));
    stream.on("error", reject);
  });
}
