import { Readable } from "node:stream";
import type { Context } from "hono";
import { CodedError } from "../src/shared/errors";

/** For routes that anyone can call. Their forms have a few short fields. */
export const MAX_PUBLIC_BYTES = 8 * 1024;
/** For signed-in players, whose saves can carry the queues of days without a connection. */
export const MAX_PLAYER_BYTES = 2 * 1024 * 1024;
/** For requests that carry an idempotency key, which have to be compared. Twice a save with full queues. */
export const MAX_KEYED_BYTES = 1024 * 1024;

const MAX_DEPTH = 32;
/** Per list or record; twice a full queue. */
const MAX_ENTRIES = 4096;
/** A save with full queues has about 45,000 values. */
const MAX_VALUES = 65_536;

const QUOTE = 0x22;
const BACKSLASH = 0x5c;
const COMMA = 0x2c;
const [OPEN_LIST, CLOSE_LIST] = [0x5b, 0x5d];
const [OPEN_RECORD, CLOSE_RECORD] = [0x7b, 0x7d];

/** Call once per request. `count` gets the size of each part as it arrives, and may throw to refuse the rest. */
export function readBytes(
  c: Context,
  maxBytes: number,
  count: (bytes: number) => void = () => {},
): Promise<Buffer> {
  // Node's own stream is much faster than the web stream around it.
  const stream: Readable = c.env?.incoming ?? Readable.from(c.req.raw.body ?? []);
  return new Promise((resolve, reject) => {
    const chunks: Buffer[] = [];
    let size = 0;
    function collect(chunk: Buffer): void {
      size += chunk.length;
      chunks.push(chunk);
      try {
        if (size > maxBytes) {
          throw new CodedError("The request is too large", { status: 413, code: "BODY_TOO_LARGE" });
        }
        count(chunk.length);
      } catch (error) {
        stream.off("data", collect);
        chunks.length = 0;
        reject(error);
      }
    }
    stream.on("data", collect);
    stream.on("end", () => resolve(Buffer.concat(chunks)));
    // The client is gone, which is no failure of the server's.
    stream.on("error", () =>
      reject(new CodedError("The request was cut off", { status: 400, code: "REQUEST_CUT_OFF" })),
    );
  });
}

/** Returns undefined for an empty body. */
export function parseJson(json: Buffer): unknown {
  if (json.length === 0) return undefined;
  assertSimple(json);
  try {
    return JSON.parse(json.toString());
  } catch {
    throw new CodedError("The request is not JSON", { status: 400, code: "INVALID_JSON" });
  }
}

/**
 * Counts the values before they are parsed. The game's rules copy and expand them, so that a small body could
 * otherwise keep the server busy for seconds.
 */
function assertSimple(json: Buffer): void {
  /** The commas in each open list or record. */
  const commas = [0];
  let depth = 0;
  let values = 1;
  for (let index = 0; index < json.length; index += 1) {
    switch (json[index]) {
      case QUOTE:
        index = endOfString(json, index);
        continue;
      case COMMA:
        commas[depth] = (commas[depth] ?? 0) + 1;
        values += 1;
        break;
      case OPEN_LIST:
      case OPEN_RECORD:
        depth += 1;
        commas[depth] = 0;
        values += 1;
        break;
      case CLOSE_LIST:
      case CLOSE_RECORD:
        depth -= 1;
        // Anything but white space after the last bracket makes the parser stop there.
        if (depth <= 0) return;
    }
    if (depth > MAX_DEPTH || values > MAX_VALUES || (commas[depth] ?? 0) >= MAX_ENTRIES) {
      throw new CodedError("The request is too complex", { status: 400, code: "INVALID_INPUT" });
    }
  }
}

function endOfString(json: Buffer, start: number): number {
  let index = start + 1;
  while (index < json.length && json[index] !== QUOTE) index += json[index] === BACKSLASH ? 2 : 1;
  return index;
}
