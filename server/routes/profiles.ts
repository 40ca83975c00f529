/*
 * Looks up one profile by the name in the path and returns it under `profile`.
 */
import { Hono } from "hono";
import type { Profiles } from "../profiles/profiles";

export interface ProfileDeps {
  profiles: Profiles;
}

/** Public: no sign-in is needed. */
export function profileRoutes({ profiles }: ProfileDeps): Hono {
  return new Hono().get("/:name", (c) => c.json({ profile: profiles.read(c.req.param("name")) }));
}
