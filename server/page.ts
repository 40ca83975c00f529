import { createHash } from "node:crypto";
import { readFileSync, statSync } from "node:fs";
import { serveStatic } from "@hono/node-server/serve-static";
import { type Context, Hono } from "hono";
import { etag } from "hono/etag";
import { isDevScenePath } from "../src/shared/preview-path";
import { isVersionedUrl } from "../src/shared/urls";
import { type ContentSources, securityHeadersWith } from "./security-headers";

const GRAPHICS_MANIFEST = "/assets/runtime-graphics.json";
const COMPACT_GRAPHICS_MANIFEST = "/assets/runtime-graphics.compact.json";

/** Serves the built game, as compressed by the build. A file is revalidated on every use unless its URL is versioned. */
export function pageRoutes(folder: string, sources: ContentSources = {}): Hono {
  const tagOf = createFileTags();
  const page = {
    root: folder,
    precompressed: true,
    onFound: (path: string, c: Context) => c.header("ETag", tagOf(path)),
  };
  return new Hono()
    .use(securityHeadersWith(sources))
    .use(async (c, next) => {
      // No file of the game needs ranges, and serveStatic throws on an unsatisfiable one. A server may ignore them.
      c.req.raw.headers.delete("Range");
      await next();
    })
    .use(async (c, next) => {
      await next();
      if (c.res.status === 404) return;
      const isVersioned = isVersionedUrl(c.req.path, c.req.query("v"));
      c.header("Cache-Control", isVersioned ? "max-age=31536000, immutable" : "no-cache");
      // serveStatic sets this on compressed responses only, but caches need it on the plain ones too.
      c.header("Vary", "Accept-Encoding");
    })
    .use(etag())
    .on("GET", ["/tamers/:name", "/tamers/:name/"], serveStatic({ ...page, path: "index.html" }))
    .get("/field-guide/*", serveStatic({ ...page, path: "field-guide.html" }))
    .get("*", serveStatic({ ...page, rewriteRequestPath }));
}

/**
 * Hashes each file once. Without this, `etag` would do so for every request, from a copy of the response in memory, and
 * a burst of requests for large files would fill it.
 */
function createFileTags() {
  const known = new Map<string, { changedAt: number; tag: string }>();
  return function tagOf(path: string): string {
    const { mtimeMs: changedAt } = statSync(path);
    const last = known.get(path);
    if (last?.changedAt === changedAt) return last.tag;
    const tag = `"${createHash("sha1").update(readFileSync(path)).digest("hex")}"`;
    known.set(path, { changedAt, tag });
    return tag;
  };
}

function rewriteRequestPath(path: string, c: Context): string {
  if (isDevScenePath(path)) return "/index.html";
  return path === GRAPHICS_MANIFEST && c.req.query("compact") !== undefined
    ? COMPACT_GRAPHICS_MANIFEST
    : path;
}
