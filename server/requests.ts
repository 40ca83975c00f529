import { createHash } from "node:crypto";
import type { Context, HonoRequest } from "hono";
import type { ContentfulStatusCode } from "hono/utils/http-status";
import * as v from "valibot";
import { withCurrentNames, withFormerNames } from "../src/core/saving/current-names";
import { CodedError } from "../src/shared/errors";
import { finiteOr } from "../src/shared/numbers";
import { isRecord } from "../src/shared/records";
import { stableStringify } from "../src/shared/stable-json";
import { MINUTE_MS } from "../src/shared/time";
import type { Accounts, Player } from "./accounts/accounts";
import type { Database } from "./data/database";
import { createResponseCache } from "./data/response-cache";
import type { LeaseLock } from "./leases/lease-lock";
import { MAX_KEYED_BYTES, MAX_PLAYER_BYTES, MAX_PUBLIC_BYTES, parseJson, readBytes } from "./request-body";
import { createTurns } from "./turns";

/** An authenticated request. */
export interface PlayerRequest {
  player: Player;
  accountId: number;
  /** Empty if the request has no device header. */
  deviceId: string;
  /** Whether the request comes from the Android app. */
  isPhone: boolean;
  /** The secret of an Offline Play lease; empty if the request has none. */
  leaseToken: string;
  /** From the `:petId` path parameter. */
  petId: number;
  path: HonoRequest;
}

export interface Command<Body = unknown> extends PlayerRequest {
  body: Body;
}

type Handler = (c: Context) => Promise<Response>;

/** Route handler factories. All require a valid token. */
export interface PlayerHandlers {
  /** For a handler that must await an outside service, and so makes its own transactions. */
  identify(c: Context): PlayerRequest;
  /** For read-only requests. */
  query(work: (request: PlayerRequest) => object): Handler;
  /**
   * For mutations. The change and its cached response are stored in one transaction. `current` adds fields
   * that are never cached, for a request that may be repeated much later.
   */
  command<Schema extends v.GenericSchema, Result extends object>(
    schema: Schema,
    work: (command: Command<v.InferOutput<Schema>>) => Result,
    current?: (command: Command<v.InferOutput<Schema>>, result: Result) => object,
  ): Handler;
}

/** For commands without a request body. */
export const NoBody = v.unknown();

const MAX_KEY_LENGTH = 200;
/** A battle or training that arrives later than this after the player's press is no longer wanted. */
const MAX_START_DELAY_MS = 2 * MINUTE_MS;
/** A validation message quotes the invalid value. */
const MAX_MESSAGE_LENGTH = 200;

export function createPlayerHandlers(
  database: Database,
  accounts: Accounts,
  now: () => number,
  leaseLock: Pick<LeaseLock, "during">,
  onRequest: (accountId: number) => void,
): PlayerHandlers {
  const cache = createResponseCache(database, now);
  const turns = createTurns();

  function identify(c: Context): PlayerRequest {
    const [, token = ""] = /^Bearer (\S+)$/.exec(c.req.header("Authorization") ?? "") ?? [];
    const player = accounts.identify(token);
    onRequest(player.id);
    const deviceId = (c.req.header("X-Zelvo-Device-Id") ?? "").slice(0, MAX_KEY_LENGTH);
    const isPhone = deviceId !== "" && c.req.header("X-Zelvo-Device-Type") === "mobile";
    return {
      player,
      accountId: player.id,
      deviceId,
      isPhone,
      leaseToken: c.req.header("X-Zelvo-Offline-Lease") ?? "",
      petId: Number(c.req.param("petId")),
      path: c.req,
    };
  }

  return {
    identify,

    query: (work) => async (c) => {
      const request = identify(c);
      return turns.take(request.accountId, async () => c.json(work(request)));
    },

    command: (schema, work, current) => async (c) => {
      const request = identify(c);
      const key = c.req.header("Idempotency-Key");
      async function respond(json: Buffer): Promise<Response> {
        const sent = validate(schema, parseJson(json));
        // The page may have been opened before a species was renamed. Nothing behind this meets a former name.
        const body = withCurrentNames(sent);
        const run = () => work({ ...request, body });
        const askedAt = finiteOr(c.req.header("X-Zelvo-Asked-At"), null);
        const isLate = askedAt !== null && now() - askedAt > MAX_START_DELAY_MS;
        const answer = () => {
          const result = key ? once(request, sent, key, isLate ? refuseLate : run) : run();
          return { ...result, ...current?.({ ...request, body }, result) };
        };
        return c.json(await database.commit(() => leaseLock.during(request, answer)));
      }
      const maxBytes = key ? MAX_KEYED_BYTES : MAX_PLAYER_BYTES;
      return turns.take(request.accountId, respond, (count) => readBytes(c, maxBytes, count));
    },
  };

  /**
   * Replays the cached response for a repeated idempotency key. Errors are not cached, so a retry can
   * succeed. If a species was renamed between two attempts, the second may have either name.
   */
  function once<Result>(
    { accountId, path }: PlayerRequest,
    sent: unknown,
    key: string,
    run: () => Result,
  ): Result {
    if (key.length > MAX_KEY_LENGTH) throw new CodedError("The key is too long", { status: 400 });
    const request = hashRequest(path.path, sent);
    const cached = cache.read(accountId, key);
    if (cached && [request, hashRequest(path.path, withFormerNames(sent))].includes(cached.request)) {
      return JSON.parse(cached.response);
    }
    if (cached) {
      const code = "IDEMPOTENCY_CONFLICT";
      throw new CodedError("This key belongs to another request", { status: 409, code });
    }
    const response = run();
    cache.write(accountId, key, { request, response: JSON.stringify(response) });
    return response;
  }
}

/** Without a cached response, the battle or training has not begun. */
function refuseLate(): never {
  throw new CodedError("This was asked for too long ago", { status: 410, code: "REQUEST_LAPSED" });
}

function hashRequest(path: string, body: unknown): string {
  // The revision is a precondition, not part of what is asked: the first attempt may itself have raised it.
  const asked = isRecord(body) ? { ...body, stateRevision: undefined } : body;
  return createHash("sha256").update(path).update(stableStringify(asked)).digest("base64url");
}

/** Reads the body of a request that anyone may send. Throws a 400 if it is invalid. */
export async function readBody<Schema extends v.GenericSchema>(
  c: Context,
  schema: Schema,
): Promise<v.InferOutput<Schema>> {
  return validate(schema, parseJson(await readBytes(c, MAX_PUBLIC_BYTES)));
}

/** Validates part of a request. Throws a 400 if it is invalid. */
export function validate<Schema extends v.GenericSchema>(
  schema: Schema,
  part: unknown,
): v.InferOutput<Schema> {
  const result = v.safeParse(schema, part);
  if (result.success) return result.output;
  const [issue] = result.issues;
  const details = { field: v.getDotPath(issue) };
  throw new CodedError(issue.message.slice(0, MAX_MESSAGE_LENGTH), {
    status: 400,
    code: "INVALID_INPUT",
    details,
  });
}

/** Turns a `CodedError` into its response. Any other error is logged and returned as a generic 500. */
export function errorResponse(error: Error, c: Context): Response {
  if (error instanceof CodedError && error.status !== undefined) {
    const { message, code, status, details } = error;
    if (status === 429) c.header("Retry-After", String(Object(details).retryAfterSeconds ?? 1));
    return c.json({ ...Object(details), error: message, code }, status as ContentfulStatusCode);
  }
  console.error(`${c.req.method} ${c.req.path} failed:`, error);
  return c.json({ error: "Something went wrong on the server", code: "INTERNAL_ERROR" }, 500);
}
