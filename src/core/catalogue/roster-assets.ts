import type { RosterRecord } from "../../data/rosters";
import { isAbsoluteUrl, withoutLeadingSlashes } from "../../shared/urls";

export type RosterFolder = Pick<RosterRecord, "id" | "assetsPath">;

/** Top-level folders under assets/; "legacy/" holds the images of archived species. */
const KNOWN_ASSET_FOLDERS = /^(?:rosters|common|adventures|Skills|Counter|devices|legacy)\//;

export function defaultAssetsPath(rosterId: string): string {
  return `assets/rosters/${rosterId}/`;
}

/** Makes a folder path relative to assets/, with a trailing slash; returns "" for assets/ itself. */
export function folderInAssets(path: string): string {
  const folder = path.trim().replace(/^\/*(?:assets\/)?/, "");
  return folder.replace(/([^/])\/*$/, "$1/");
}

/** Resolves a roster's asset to a full path without a leading slash. */
export function rosterAssetPath({ id, assetsPath }: RosterFolder, asset: string | null | undefined): string {
  const path = withoutLeadingSlashes((asset ?? "").trim());
  if (!path || isAbsoluteUrl(path) || path.startsWith("assets/")) return path;
  if (KNOWN_ASSET_FOLDERS.test(path)) return `assets/${path}`;
  const folder = withoutLeadingSlashes(assetsPath || defaultAssetsPath(id));
  return `${folder.replace(/\/*$/, "/")}${path}`;
}

/** Returns the URL of a roster's asset, or "" if there is no asset. */
export function rosterAssetUrl(roster: RosterFolder, asset: string | null | undefined): string {
  const path = rosterAssetPath(roster, asset);
  if (!path || isAbsoluteUrl(path)) return path;
  return `/${path.split("/").map(encodeURIComponent).join("/")}`;
}
