import type { RosterRecord } from "../../data/rosters";
import { isAbsoluteAddress, withoutLeadingSlashes } from "../../shared/addresses";

/** Where a roster keeps its files. */
export type RosterFolder = Pick<RosterRecord, "id" | "assetsPath">;

/** Folders that lie directly in the assets folder; "legacy/" holds the pictures of restored old species. */
const SHARED_FOLDERS = /^(?:rosters|common|adventures|Skills|Counter|devices|legacy)\//;

export function defaultAssetsPath(rosterId: string): string {
  return `assets/rosters/${rosterId}/`;
}

/** A folder as seen from the assets folder, with a slash at its end; empty for the assets folder itself. */
export function folderInAssets(path: string): string {
  const folder = path.trim().replace(/^\/*(?:assets\/)?/, "");
  return folder.replace(/([^/])\/*$/, "$1/");
}

/** The full path of a file that a roster names, without a leading slash. */
export function rosterAssetPath({ id, assetsPath }: RosterFolder, asset: string | null | undefined): string {
  const path = withoutLeadingSlashes((asset ?? "").trim());
  if (!path || isAbsoluteAddress(path) || path.startsWith("assets/")) return path;
  if (SHARED_FOLDERS.test(path)) return `assets/${path}`;
  const folder = withoutLeadingSlashes(assetsPath || defaultAssetsPath(id));
  return `${folder.replace(/\/*$/, "/")}${path}`;
}

/** The address of a file that a roster names; empty for none. */
export function rosterAssetUrl(roster: RosterFolder, asset: string | null | undefined): string {
  const path = rosterAssetPath(roster, asset);
  if (!path || isAbsoluteAddress(path)) return path;
  return `/${path.split("/").map(encodeURIComponent).join("/")}`;
}
