import { existsSync } from "node:fs";
import { serveStatic } from "@hono/node-server/serve-static";
import { type Context, Hono } from "hono";
import {
  BOOTSTRAP_FOLDER,
  BOOTSTRAP_PAGE_PATH,
  RELEASE_STABLE_POINTER_PATH,
  WORKER_NAME,
} from "../../src/android-release-bootstrap/format/constants";
import { createStablePointer } from "../../src/android-release-bootstrap/format/pointer";
import { responseForRequestedByteRange } from "../../src/android-release-bootstrap/worker/bodies";
import type { Releases } from "../releases/releases";
import { securityHeaders } from "../security-headers";

export interface ReleaseDeps {
  releases: Releases;
}

/** Mounted at the root, ahead of the API and the page. */
export function releaseRoutes({ releases }: ReleaseDeps): Hono {
  function sendWorker(c: Context): Response {
    return c.body(releases.workerScript(), 200, {
      "Content-Type": "text/javascript; charset=utf-8",
      "Cache-Control": "no-cache",
      // The shell's copy lies below the scope that it controls.
      "Service-Worker-Allowed": "/",
    });
  }

  const files = new Hono()
    .use(securityHeaders)
    .use(async (c, next) => {
      await next();
      if (!c.res.ok) return;
      c.res.headers.set("Cache-Control", "max-age=31536000, immutable");
      c.res.headers.set("Vary", "Accept-Encoding");
    })
    .get("/:releaseId{[0-9a-f]{64}}/*", async (c, next) => {
      const rewriteRequestPath = (path: string) => path.replace(/^\/releases/, "");
      // The folder may not exist before the first release, and serveStatic logs that each time.
      if (!existsSync(releases.root)) return c.notFound();
      const serve = serveStatic({ root: releases.root, precompressed: true, rewriteRequestPath });
      const Range = c.req.header("Range");
      if (Range === undefined || c.req.method !== "GET") return serve(c, next);

      // serveStatic throws on an unsatisfiable range, and would cut a compressed file.
      for (const name of ["Range", "Accept-Encoding"]) c.req.raw.headers.delete(name);
      const file = await serve(c, next);
      if (!file?.ok) return file;
      return responseForRequestedByteRange(new Request(c.req.url, { headers: { Range } }), file);
    })
    .all("*", (c) => c.notFound());

  return new Hono()
    .use("/api/*", async (c, next) => {
      await next();
      const { release } = releases.offer();
      if (release) c.res.headers.set("X-Zelvo-Release-Generation", String(release.generation));
    })
    .use(BOOTSTRAP_PAGE_PATH, async (c, next) => {
      await next();
      // The site's policy would block the inline script. The page has a stricter one, which only lacks this rule.
      c.res.headers.set("Content-Security-Policy", "frame-ancestors 'none'");
    })
    .get(RELEASE_STABLE_POINTER_PATH, (c) => {
      const { release } = releases.offer();
      c.header("Cache-Control", "no-store");
      if (!release) return c.json({ error: "No release is offered", code: "NO_RELEASE" }, 404);
      return c.json(createStablePointer(release.releaseId, release.generation));
    })
    .get(`/${WORKER_NAME}`, securityHeaders, sendWorker)
    .get(`/${BOOTSTRAP_FOLDER}/${WORKER_NAME}`, securityHeaders, sendWorker)
    .route("/releases/web", files);
}
