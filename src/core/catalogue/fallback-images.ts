/*
 * Lists paths where a substitute image for a species may be found, without checking that the files
 * exist. One function resolves the paths that the entry names itself, the other derives paths from
 * its names, image file and stage. Both are pure and return candidates in order of preference.
 */
import type { SpeciesEntry } from "../../data/rosters";
import { isAbsoluteUrl, withoutLeadingSlashes } from "../../shared/urls";

const FOLDER = "assets/rosters/Fallback/";
const LAST_STAGES = ["Ultimate-Super Ultimate"];

/** The folders to search for a fallback image, indexed by stage. */
const STAGE_FALLBACK_FOLDERS: readonly (readonly string[])[] = [
  ["Bovella"],
  ["Baby I"],
  ["Baby II"],
  ["Child", "Armor-Hybrid"],
  ["Adult", "Armor-Hybrid"],
  ["Perfect"],
];
/**
 * Used when the stage is unknown, so that no stage folder is left out.
 */
const ALL_FOLDERS = [
  "Bovella",
  "Baby I",
  "Baby II",
  "Child",
  "Armor-Hybrid",
  "Adult",
  "Perfect",
  ...LAST_STAGES,
];

export type SpeciesImageFields = Partial<
  Pick<
    SpeciesEntry,
    | "name"
    | "dubName"
    | "localizedName"
    | "asset"
    | "stage"
    | "fallbackAsset"
    | "fallbackAssetRef"
    | "fallbackAssets"
    | "assetFallbacks"
  >
>;

/** The fallback images that the species entry lists explicitly. */
export function ownFallbackPaths(species: SpeciesImageFields): string[] {
  // A missing single field becomes "" in the result instead of being dropped, so callers have to
  // expect empty strings.
  const { fallbackAsset, fallbackAssetRef, fallbackAssets = [], assetFallbacks = [] } = species;
  return [fallbackAsset, fallbackAssetRef, ...fallbackAssets, ...assetFallbacks].map(fallbackPath);
}

function fallbackPath(asset = ""): string {
  const path = withoutLeadingSlashes(asset.trim());
  // Empty, absolute and already complete paths stay as they are. Otherwise "common/egg.png"
  // becomes "assets/common/egg.png", and a bare "egg.png" is placed in the fallback folder.
  if (!path || isAbsoluteUrl(path) || path.startsWith("assets/")) return path;
  return /^(?:rosters|common)\//.test(path) ? `assets/${path}` : FOLDER + path;
}

/** Candidate paths in the shared fallback folder: the stage's subfolders first, then the root. */
export function fallbackFolderPaths(species: SpeciesImageFields): string[] {
  const { name = "", dubName, localizedName, asset = "", stage } = species;
  // The set removes repeats but keeps insertion order, so the image's own file name is tried
  // before the names.
  const files = new Set([
    asset.replace(/^.*\//s, ""),
    ...[name, name.replace(/[^a-z0-9]/gi, ""), dubName, localizedName].map(pngName),
  ]);
  files.delete("");
  // A stage beyond the table, such as 6, uses the folder of the last stages.
  const folders = stage === undefined ? ALL_FOLDERS : (STAGE_FALLBACK_FOLDERS[stage] ?? LAST_STAGES);
  return [
    ...folders.flatMap((folder) => [...files].map((file) => `${FOLDER}${folder}/${file}`)),
    ...[...files].flatMap((file) => [FOLDER + file, `${FOLDER}Lendrow/${file}`]),
  ];
}

function pngName(name = ""): string {
  const plain = name.trim().replace(/\.[a-z0-9]+$/i, "");
  return plain && `${plain}.png`;
}
