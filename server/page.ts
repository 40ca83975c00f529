import { Hono } from "hono";
import { etag } from "hono/etag";
import { isDevScenePath } from "../src/shared/preview-path";
import { isVersionedUrl } from "../src/shared/urls";
import { createFileServer } from "./files";
import { type ContentSources, securityHeadersWith } from "./security-headers";

const GRAPHICS_MANIFEST = "/assets/runtime-graphics.json";
const COMPACT_GRAPHICS_MANIFEST = "/assets/runtime-graphics.compact.json";

/** Serves the built game, as compressed by the build. A file is revalidated on every use unless its URL is versioned. */
export function pageRoutes(folder: string, sources: ContentSources = {}): Hono {
  const serveFiles = createFileServer();
  const compactManifest = serveFiles({ root: folder, path: COMPACT_GRAPHICS_MANIFEST });
  return new Hono()
    .use(securityHeadersWith(sources))
    .use(async (c, next) => {
      await next();
      if (c.res.status === 404) return;
      const isVersioned = isVersionedUrl(c.req.path, c.req.query("v"));
      // Set in place: c.header() would clone the response.
      c.res.headers.set("Cache-Control", isVersioned ? "max-age=31536000, immutable" : "no-cache");
      // serveStatic sets this on compressed responses only, but caches need it on the plain ones too.
      c.res.headers.set("Vary", "Accept-Encoding");
    })
    .use(etag())
    .on("GET", ["/tamers/:name", "/tamers/:name/"], serveFiles({ root: folder, path: "index.html" }))
    .get("/field-guide/*", serveFiles({ root: folder, path: "field-guide.html" }))
    .get(GRAPHICS_MANIFEST, (c, next) =>
      c.req.query("compact") === undefined ? next() : compactManifest(c, next),
    )
    .get("*", serveFiles({ root: folder, rewriteRequestPath }));
}

const rewriteRequestPath = (path: string) => (isDevScenePath(path) ? "/index.html" : path);
