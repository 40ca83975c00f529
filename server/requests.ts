import { createHash } from "node:crypto";
import type { Context, HonoRequest } from "hono";
import type { ContentfulStatusCode } from "hono/utils/http-status";
import * as v from "valibot";
import { CodedError } from "../src/shared/errors";
import { stableStringify } from "../src/shared/stable-json";
import { DAY_SECONDS } from "../src/shared/time";
import type { Accounts, Player } from "./accounts/accounts";
import type { Database } from "./data/database";

/** A request of a signed-in player. */
export interface PlayerRequest {
  player: Player;
  accountId: number;
  /** Empty for a sender that does not name its device. */
  deviceId: string;
  /** The creature that the path names. */
  petId: number;
  path: HonoRequest;
}

export interface Command<Body = unknown> extends PlayerRequest {
  body: Body;
}

type Answer = (c: Context) => Promise<Response>;

/** Both answer only to a valid token. */
export interface PlayerHandlers {
  /** For what is only read. */
  query(work: (request: PlayerRequest) => object): Answer;
  /** For what changes something: the change and its answer are stored together or not at all. */
  command<Schema extends v.GenericSchema>(
    schema: Schema,
    work: (command: Command<v.InferOutput<Schema>>) => object,
  ): Answer;
}

/** For commands whose path says it all. */
export const NoBody = v.unknown();

const KEPT_DAYS = 30;
const LONGEST_KEY = 200;

export function createPlayerHandlers(
  database: Database,
  accounts: Accounts,
  now: () => number,
): PlayerHandlers {
  database.run("DELETE FROM kept_answers WHERE answered_at < ?", now() - KEPT_DAYS * DAY_SECONDS * 1000);

  function identify(c: Context): PlayerRequest {
    const [, token = ""] = /^Bearer (\S+)$/.exec(c.req.header("Authorization") ?? "") ?? [];
    const player = accounts.identify(token);
    const deviceId = c.req.header("X-Zelvo-Device-Id") ?? "";
    return { player, accountId: player.id, deviceId, petId: Number(c.req.param("petId")), path: c.req };
  }

  return {
    query: (work) => async (c) => c.json(work(identify(c))),

    command: (schema, work) => async (c) => {
      const request = identify(c);
      const body = await readBody(c, schema);
      const key = c.req.header("Idempotency-Key");
      const run = () => work({ ...request, body });
      return c.json(await database.commit(() => (key ? once(request, body, key, run) : run())));
    },
  };

  /** A repeated request gets the first one's answer. A refusal is not kept: it may pass later. */
  function once({ accountId, path }: PlayerRequest, body: unknown, key: string, run: () => object): object {
    if (key.length > LONGEST_KEY) throw new CodedError("The key is too long", { status: 400 });
    const request = createHash("sha256").update(path.path).update(stableStringify(body)).digest("base64url");
    const kept = database.get<{ request: string; answer: string }>(
      "SELECT request, answer FROM kept_answers WHERE account_id = ? AND key = ?",
      accountId,
      key,
    );
    if (kept?.request === request) return JSON.parse(kept.answer);
    if (kept) {
      const code = "IDEMPOTENCY_CONFLICT";
      throw new CodedError("This key belongs to another request", { status: 409, code });
    }
    const answer = run();
    database.run(
      "INSERT INTO kept_answers (account_id, key, request, answer, answered_at) VALUES (?, ?, ?, ?, ?)",
      accountId,
      key,
      request,
      JSON.stringify(answer),
      now(),
    );
    return answer;
  }
}

/** The request's body as the schema describes it; anything else is refused with 400. */
export async function readBody<Schema extends v.GenericSchema>(
  c: Context,
  schema: Schema,
): Promise<v.InferOutput<Schema>> {
  const text = await c.req.text();
  return check(schema, text === "" ? undefined : parseJson(text));
}

/** A part of a request as the schema describes it; anything else is refused with 400. */
export function check<Schema extends v.GenericSchema>(schema: Schema, part: unknown): v.InferOutput<Schema> {
  const result = v.safeParse(schema, part);
  if (result.success) return result.output;
  const [issue] = result.issues;
  const details = { field: v.getDotPath(issue) };
  throw new CodedError(issue.message, { status: 400, code: "INVALID_INPUT", details });
}

function parseJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    throw new CodedError("The request is not JSON", { status: 400, code: "INVALID_JSON" });
  }
}

/** Answers a refusal as it was thrown; any other failure is a fault of ours, told to the log only. */
export function answerFailure(error: Error, c: Context): Response {
  if (error instanceof CodedError && error.status !== undefined) {
    const { message, code, status, details } = error;
    return c.json({ ...Object(details), error: message, code }, status as ContentfulStatusCode);
  }
  console.error(`${c.req.method} ${c.req.path} failed:`, error);
  return c.json({ error: "Something went wrong on the server", code: "INTERNAL_ERROR" }, 500);
}
