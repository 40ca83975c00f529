import { Hono } from "hono";
import * as v from "valibot";
import { readBody } from "../requests";

const Visit = v.object({ event: v.optional(v.picklist(["start", "heartbeat", "pageview", "end"])) });

/** Accepts usage events and discards them: this server keeps no statistics. */
export function visitRoutes(): Hono {
  return new Hono().post("/", async (c) => {
    await readBody(c, Visit);
    return c.json({});
  });
}
