import { existsSync } from "node:fs";
import { join } from "node:path";
import { serveStatic } from "@hono/node-server/serve-static";
import { Hono, type MiddlewareHandler } from "hono";
import { COMMISSIONS_PATH, FIELD_GUIDE_PATH, SITE_LINKS } from "../../src/data/site";
import { CodedError } from "../../src/shared/errors";
import { securityHeaders } from "../security-headers";
import { readAnnouncements } from "../site/announcements";
import { hasSitePage, siteFolder } from "../site/site-folder";

export interface SiteDeps {
  dataFolder: string;
  pageFolder: string;
  /** The scene preview is a development aid, so a public server has none. */
  isPublic: boolean;
}

/** Only these are served from the operator's folder, so that nothing in it can replace a file of the game. */
const OPERATOR_FOLDERS = [
  ...SITE_LINKS.filter(({ path }) => path !== FIELD_GUIDE_PATH).map(({ path }) => path.split("/")[1]),
  "images",
];

export function siteApiRoutes({ dataFolder, pageFolder, isPublic }: SiteDeps): Hono {
  function exists(path: string): boolean {
    if (path === FIELD_GUIDE_PATH) return existsSync(join(pageFolder, "field-guide.html"));
    return hasSitePage(dataFolder, path);
  }

  return new Hono()
    .get("/site", (c) => c.json({ paths: SITE_LINKS.map(({ path }) => path).filter(exists) }))
    .get("/game-announcements/active", async (c) =>
      c.json({ announcements: await readAnnouncements(dataFolder) }),
    )
    .get("/dev/scenes/hobrenn", (c) => {
      if (isPublic) throw new CodedError("The scene preview is off", { status: 404, code: "NOT_FOUND" });
      return c.json({});
    });
}

/** Serves the operator's own pages and downloads. */
export function sitePageRoutes({ dataFolder }: SiteDeps): Hono {
  const root = siteFolder(dataFolder);
  const serve: MiddlewareHandler = async (c, next) => {
    // The folder is optional and may be added while the server runs.
    if (!existsSync(root)) return next();
    // serveStatic throws on an unsatisfiable range.
    c.req.raw.headers.delete("Range");
    c.header("Cache-Control", "no-cache");
    return serveStatic({ root })(c, next);
  };
  const routes = new Hono().get(COMMISSIONS_PATH, securityHeaders, serve);
  for (const folder of OPERATOR_FOLDERS) routes.get(`/${folder}/*`, securityHeaders, serve);
  return routes;
}
