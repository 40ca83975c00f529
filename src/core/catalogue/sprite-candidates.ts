import { rosterIdentityMap, speciesFallbackAssets } from "../../data/built-in/roster-tables";
import type { RosterRecord } from "../../data/rosters";
import { decodeAssetPath, isAbsoluteUrl } from "../../shared/urls";
import { packedSprites } from "../sprites/packed-sprites";
import { currentRosters, currentSpeciesIndex, findRoster } from "./current-catalogue";
import { fallbackFolderPaths, ownFallbackPaths, type SpeciesImageFields } from "./fallback-images";
import { findRosterEntry, type SpeciesRequest, sameSpeciesOtherRosters } from "./find-species";
import { defaultAssetsPath, type RosterFolder, rosterAssetPath } from "./roster-assets";
import { resolveRosterId } from "./roster-ids";
import {
  isSameSpecies,
  type ListedSpecies,
  preferDeviceTypeFirst,
  type SpeciesIndex,
  type SpeciesNames,
  speciesIndexCandidates,
  speciesKeys,
} from "./species-index";

type ShownSpecies = SpeciesNames & SpeciesImageFields;

const extraFallbacks = new Map(Object.entries(speciesFallbackAssets));
const assetsPaths = new Map(
  rosterIdentityMap.rosters.map((roster) => [roster.canonicalRosterId, roster.assetsPaths.zelvo]),
);

export interface CandidateOptions {
  index?: SpeciesIndex;
  /** The device type to prefer among other rosters; defaults to that of the species' own roster. */
  deviceType?: string;
}

/** Returns the image paths to try for a roster's species, best first. */
export function spriteCandidatesOf(
  roster: RosterFolder & Pick<Partial<RosterRecord>, "deviceType">,
  species: ShownSpecies,
  { index = currentSpeciesIndex(), deviceType = roster.deviceType }: CandidateOptions = {},
): string[] {
  const { asset = "" } = species;
  const listed = speciesIndexCandidates(index, species).filter(({ entry }) => isSameSpecies(species, entry));
  const others = preferDeviceTypeFirst(listed, deviceType);
  // An explicit sheet wins, even if the roster binds a different one to that species name.
  if (packedSprites.isSheet(asset)) return distinctPaths([asset, ...others.map(({ entry }) => entry.asset)]);

  const packed = packedSprites.spriteBindingFor(
    roster.id,
    packedSprites.spriteEntryIndexForAsset(roster.id, asset),
  );
  if (packed) return [packed.asset];
  return distinctPaths([
    rosterAssetPath(roster, asset),
    ...ownFallbackPaths(species),
    ...speciesKeys(species).flatMap((key) => extraFallbacks.get(key) ?? []),
    ...fallbackFolderPaths(species),
    ...others
      .filter((other) => other.roster.id !== roster.id)
      .map((other) => rosterAssetPath(other.roster, other.entry.asset)),
  ]);
}

export interface SpriteSearch extends SpeciesRequest {
  rosterId: string;
  /** The player's current roster, whose sheets are preferred; omit it for other players' pets. */
  activeRosterId?: string;
  /** The asset folder to use if the roster is not in the catalogue. */
  assetsPath?: string;
  stage?: number;
}

/** Returns the image paths to try for a pet, searching all rosters; empty without a name or asset. */
export function spriteCandidatesFor(search: SpriteSearch): readonly string[] {
  const { rosterId, activeRosterId, assetsPath, name, speciesId, stage } = search;
  const asset = isAbsoluteUrl(search.asset ?? "") ? "" : (search.asset ?? "");
  if (!name && !asset) return [];
  const preferred = findRoster(activeRosterId || rosterId);
  const options = { deviceType: preferred?.deviceType };
  const match = bestMatch(sameSpeciesOtherRosters(search), rosterId, preferred);
  if (match) return match.entry.spriteCandidates ?? spriteCandidatesOf(match.roster, match.entry, options);

  const roster = findRoster(rosterId);
  const entry = roster && findRosterEntry(roster, { asset, name, speciesId });
  const species: ShownSpecies = entry ?? { name: name ?? "", speciesId: speciesId ?? "", stage };
  const folder = roster ?? { id: rosterId, assetsPath: assetsPath || unknownRosterFolder(rosterId) };
  return spriteCandidatesOf(folder, { ...species, asset: species.asset || asset }, options);
}

function bestMatch(
  listed: readonly ListedSpecies[],
  rosterId: string,
  preferred: RosterRecord | null,
): ListedSpecies | undefined {
  return (
    listed.find(({ roster }) => roster.id === preferred?.id) ??
    listed.find(({ roster }) => preferred?.deviceType && roster.deviceType === preferred.deviceType) ??
    listed.find(({ roster }) => roster.id === rosterId) ??
    listed[0]
  );
}

function unknownRosterFolder(rosterId: string): string {
  if (!rosterId) return "assets/";
  return assetsPaths.get(resolveRosterId(rosterId)) ?? defaultAssetsPath(rosterId);
}

/**
 * Maps the decoded URL of each species' first image to the URLs to try if it fails to load. If two species
 * share a first image, the preferred roster wins.
 */
export function buildSpriteFallbackMap(
  urlOf: (path: string) => string,
  preferred: RosterRecord | null = null,
): Map<string, readonly string[]> {
  const others = currentRosters().filter(({ id }) => id !== preferred?.id);
  const fallbacks = new Map<string, readonly string[]>();
  for (const roster of preferred ? [preferred, ...others] : others) {
    for (const entry of roster.ombrixData) {
      const [first, ...rest] = entry.spriteCandidates ?? spriteCandidatesOf(roster, entry);
      if (first === undefined || rest.length === 0) continue;
      const key = decodeAssetPath(urlOf(first));
      if (!fallbacks.has(key)) fallbacks.set(key, rest.map(urlOf));
    }
  }
  return fallbacks;
}

function distinctPaths(paths: readonly (string | undefined)[]): string[] {
  const distinct = new Set(paths.map((path) => path?.trim() ?? ""));
  distinct.delete("");
  return [...distinct];
}
