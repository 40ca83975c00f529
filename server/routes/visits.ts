import { Hono } from "hono";
import * as v from "valibot";
import { readBody } from "../requests";

const Visit = v.object({ event: v.optional(v.picklist(["start", "heartbeat", "pageview", "end"])) });

/** The page reports its visits; a server for one machine keeps no statistics about its players. */
export function visitRoutes(): Hono {
  return new Hono().post("/", async (c) => {
    await readBody(c, Visit);
    return c.json({});
  });
}
