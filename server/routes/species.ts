/*
 * Answers species searches, single profiles and field guide pages from the species service,
 * turning an unknown species into a 404.
 */
import { Hono } from "hono";
import { CodedError } from "../../src/shared/errors";
import { clamp, toInteger } from "../../src/shared/numbers";
import type { SpeciesService } from "../species/species";

const DEFAULT_PAGE_SIZE = 10;
const MAX_PAGE_SIZE = 100;

export interface SpeciesDeps {
  species: SpeciesService;
}

/** Public: no sign-in is needed. */
export function speciesRoutes({ species }: SpeciesDeps): Hono {
  return new Hono()
    .get("/v1/ombrix", (c) => {
      // A size that comes out as 0 or not a number falls back to 10. The clamp then limits the
      // rest: 500 becomes 100 and -3 becomes 1.
      const limit = clamp(toInteger(c.req.query("pageSize")) || DEFAULT_PAGE_SIZE, 1, MAX_PAGE_SIZE);
      return c.json({ content: species.search(c.req.query("name") ?? "", limit) });
    })
    .get("/v1/ombrix/:nameOrId", (c) => {
      const profile = species.profile(c.req.param("nameOrId"));
      if (!profile) throw new CodedError("Unknown species", { status: 404, code: "NOT_FOUND" });
      return c.json(profile);
    })
    .get("/field-guide/:slug?", (c) => c.json(species.page(c.req.param("slug") ?? "")));
}
