import { existsSync } from "node:fs";
import { join } from "node:path";

/** The folder of the operator's own pages and downloads. */
export const siteFolder = (dataFolder: string) => join(dataFolder, "site");

export function hasSitePage(dataFolder: string, path: string): boolean {
  return existsSync(join(siteFolder(dataFolder), path, path.endsWith("/") ? "index.html" : ""));
}
