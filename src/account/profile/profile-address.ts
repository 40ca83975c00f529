import { decodeAssetPath } from "../../shared/urls";

export function tamerProfilePath(name: string): string {
  return `/tamers/${encodeURIComponent(name.trim())}`;
}

/** The player that a page path names, or "". */
export function tamerNameInPath(path: string): string {
  return decodeAssetPath(/^\/tamers\/([^/]+)\/?$/.exec(path)?.[1] ?? "").trim();
}
