import type { Context } from "hono";
import type { ContentfulStatusCode } from "hono/utils/http-status";
import * as v from "valibot";
import { CodedError } from "../src/shared/errors";

/** The request's body as the schema describes it; anything else is refused with 400. */
export async function readBody<Schema extends v.GenericSchema>(
  c: Context,
  schema: Schema,
): Promise<v.InferOutput<Schema>> {
  const body = await c.req.json().catch(() => {
    throw new CodedError("The request is not JSON", { status: 400, code: "INVALID_JSON" });
  });
  const result = v.safeParse(schema, body);
  if (result.success) return result.output;
  const [issue] = result.issues;
  const details = { field: v.getDotPath(issue) };
  throw new CodedError(issue.message, { status: 400, code: "INVALID_INPUT", details });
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
