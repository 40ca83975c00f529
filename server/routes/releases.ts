/*
 * Serves the web releases and what a client needs to find them. The stable pointer names the
 * release on offer, the worker script is sent from two paths, and the files lie under their
 * release id. The offer is asked for again on each pointer or API request, so a new one shows
 * without rebuilding the routes.
 */
import { type Context, Hono } from "hono";
import {
  BOOTSTRAP_FOLDER,
  BOOTSTRAP_PAGE_PATH,
  RELEASE_STABLE_POINTER_PATH,
  WORKER_NAME,
} from "../../src/android-release-bootstrap/format/constants";
import { createStablePointer } from "../../src/android-release-bootstrap/format/pointer";
import { createFileServer } from "../files";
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

  const serveFiles = createFileServer();
  // The closing catch-all answers 404 for any other path below the mount point, so such a request
  // never falls through to routes mounted later.
  const files = new Hono()
    .use(securityHeaders)
    .use(async (c, next) => {
      await next();
      // Only a success may be cached for a year. A cached 404 would go on hiding a file that
      // appears later.
      if (!c.res.ok) return;
      c.res.headers.set("Cache-Control", "max-age=31536000, immutable");
      c.res.headers.set("Vary", "Accept-Encoding");
    })
    .get(
      "/:releaseId{[0-9a-f]{64}}/*",
      serveFiles({
        root: releases.root,
        // The path still includes the mount point: /releases/web/<id>/app.js becomes
        // /web/<id>/app.js, which is looked up below the root.
        rewriteRequestPath: (path) => path.replace(/^\/releases/, ""),
        hasRanges: true,
      }),
    )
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
      // Set before the branch so that the 404 is not stored either, and a client sees the first
      // release as soon as it is offered.
      c.header("Cache-Control", "no-store");
      if (!release) return c.json({ error: "No release is offered", code: "NO_RELEASE" }, 404);
      return c.json(createStablePointer(release.releaseId, release.generation));
    })
    .get(`/${WORKER_NAME}`, securityHeaders, sendWorker)
    .get(`/${BOOTSTRAP_FOLDER}/${WORKER_NAME}`, securityHeaders, sendWorker)
    .route("/releases/web", files);
}
