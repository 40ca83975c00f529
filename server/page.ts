import { serveStatic } from "@hono/node-server/serve-static";
import { Hono } from "hono";
import { compress } from "hono/compress";
import { etag } from "hono/etag";

/** A bundle's name changes with its content. */
const HASHED_NAME = /-[\w-]{8}\.(?:css|js)$/;

/** Serves the built game. The browser asks anew for a file each time unless its address names its version. */
export function pageRoutes(folder: string): Hono {
  return new Hono()
    .use(async (c, next) => {
      await next();
      const fixed = c.req.query("v") !== undefined || HASHED_NAME.test(c.req.path);
      if (c.res.status !== 404) c.header("Cache-Control", fixed ? "max-age=31536000, immutable" : "no-cache");
    })
    .use(compress())
    .use(etag())
    .get("*", serveStatic({ root: folder }));
}
