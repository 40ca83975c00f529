/*
 * Turns a species entry into an ordered list of picture paths to try, either from the fallbacks it
 * states or from file names guessed from its fields. Nothing is loaded or verified here, so a
 * returned path may not exist. The two exported functions are independent and hold no state.
 */
import type { SpeciesEntry } from "../../data/rosters";
import { isAbsoluteAddress, withoutLeadingSlashes } from "../../shared/addresses";

const FOLDER = "assets/rosters/Fallback/";
const LAST_STAGES = ["Ultimate-Super Ultimate"];

/** By stage, the folders that may hold a picture of a species of it. */
const STAGE_FOLDERS: readonly (readonly string[])[] = [
  ["Bovella"],
  ["Baby I"],
  ["Baby II"],
  ["Child", "Armor-Hybrid"],
  ["Adult", "Armor-Hybrid"],
  ["Perfect"],
];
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

export type PicturedSpecies = Partial<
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

/** The further pictures that a species names itself. */
export function ownFallbackPaths(species: PicturedSpecies): string[] {
  // The single fields come before the lists, and the order within each list is kept.
  const { fallbackAsset, fallbackAssetRef, fallbackAssets = [], assetFallbacks = [] } = species;
  return [fallbackAsset, fallbackAssetRef, ...fallbackAssets, ...assetFallbacks].map(fallbackPath);
}

/**
 * The default turns an undefined field into "", which passes through unchanged.
 */
function fallbackPath(asset = ""): string {
  const path = withoutLeadingSlashes(asset.trim());
  if (!path || isAbsoluteAddress(path) || path.startsWith("assets/")) return path;
  return /^(?:rosters|common)\//.test(path) ? `assets/${path}` : FOLDER + path;
}

/** Where a general picture of a species may lie: by its stage, then in the folder itself. */
export function fallbackFolderPaths(species: PicturedSpecies): string[] {
  const { name = "", dubName, localizedName, asset = "", stage } = species;
  // For the name "Old Hill" and the asset "a/near.png" this gives near.png, Old Hill.png and
  // OldHill.png, in that order.
  const files = new Set([
    asset.replace(/^.*\//s, ""),
    ...[name, name.replace(/[^a-z0-9]/gi, ""), dubName, localizedName].map(pngName),
  ]);
  // An absent asset or name leaves an empty string, which would otherwise produce paths that end
  // in a folder.
  files.delete("");
  const folders = stage === undefined ? ALL_FOLDERS : (STAGE_FOLDERS[stage] ?? LAST_STAGES);
  // Works through all file names in one folder before the next. Three names at stage 3 give 3 × 2
  // stage paths and 3 × 2 general ones, 12 in all.
  return [
    ...folders.flatMap((folder) => [...files].map((file) => `${FOLDER}${folder}/${file}`)),
    ...[...files].flatMap((file) => [FOLDER + file, `${FOLDER}Lendrow/${file}`]),
  ];
}

function pngName(name = ""): string {
  // Removes an extension first, so that "near.png" does not become "near.png.png".
  const plain = name.trim().replace(/\.[a-z0-9]+$/i, "");
  return plain && `${plain}.png`;
}
