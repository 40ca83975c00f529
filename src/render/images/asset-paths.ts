import type { RosterRecord } from "../../data/rosters";
import { decodeAssetPath, isAbsoluteUrl, withoutLeadingSlashes } from "../../shared/urls";

/** Version of each file by its path from the site's root. */
export type AssetVersions = Readonly<Record<string, string>>;

type RosterFolders = Pick<Partial<RosterRecord>, "assetsPath" | "settings">;

/** Names served from the assets folder itself, whatever the roster. */
const ROOT_NAMES =
  /^(?:DefaultBanner\.png|TinyFont\.png|(?:rosters|common|Counter|adventures|Skills|Sounds|sprites|tamer)\/)/;

/** Names served from the common folder of the roster's image size. */
const COMMON_NAMES =
  /^(?:popups\.|Poop\.png|Meat|Protein|Damage|Hit\.png|Critical\.png|Guard\.png|Balloon\.png|Emojis\/|icon_|Grave\.png|Switch\.png|Wave\.png|Lock_icon\.png)/;

export const DEFAULT_COMMON_SIZE = 16;

/** Turns the logical path of an image ("assets/Poop.png") into its real path on the site, without a leading slash. */
export function locateAsset(path: string, roster: RosterFolders | null): string {
  const plain = withoutLeadingSlashes(path).replace(/^(?:assets\/){2,}/, "assets/");
  if (!plain.startsWith("assets/")) return plain;
  const name = plain.slice("assets/".length);
  if (name.startsWith("legacy/")) return `assets/${name.slice("legacy/".length)}`;
  if (ROOT_NAMES.test(name)) return plain;
  if (COMMON_NAMES.test(name)) {
    return `assets/common/${roster?.settings?.ui?.commonAssetSize || DEFAULT_COMMON_SIZE}/${name}`;
  }
  return roster?.assetsPath ? withoutLeadingSlashes(roster.assetsPath) + name : plain;
}

/** Returns a file's URL, versioned so that a changed file bypasses the browser cache. */
export function assetUrl(path: string, versions: AssetVersions = {}): string {
  if (isAbsoluteUrl(path)) return path;
  const plain = withoutLeadingSlashes(path);
  const version = versions[decodeAssetPath(plain)];
  const query = version ? `${plain.includes("?") ? "&" : "?"}v=${encodeURIComponent(version)}` : "";
  return `/${plain}${query}`;
}

/** Roster images that the manifest does not list are not requested. Before the manifest loads, all are allowed. */
export function isUnlistedRosterAsset(url: string, versions: AssetVersions | undefined): boolean {
  if (isAbsoluteUrl(url)) return false;
  const path = /assets\/.*/s.exec(decodeAssetPath(url))?.[0];
  if (!path) return false;
  // An absolute URL that was appended to a folder by mistake.
  if (/\/https?:.*\//.test(path)) return true;
  if (!path.startsWith("assets/rosters/") || path.startsWith("assets/rosters/Fallback/")) return false;
  return versions !== undefined && !(path in versions);
}
