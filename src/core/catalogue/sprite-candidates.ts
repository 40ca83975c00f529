import { rosterIdentityMap, speciesFallbackAssets } from "../../data/built-in/roster-tables";
import type { RosterRecord } from "../../data/rosters";
import { decodeAssetPath, isAbsoluteAddress } from "../../shared/addresses";
import { packedSprites } from "../sprites/packed-sprites";
import { currentRosters, currentSpeciesIndex, findRoster } from "./current-catalogue";
import { fallbackFolderPaths, ownFallbackPaths, type PicturedSpecies } from "./fallback-pictures";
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

type ShownSpecies = SpeciesNames & PicturedSpecies;

const furtherPictures = new Map(Object.entries(speciesFallbackAssets));
const assetsPaths = new Map(
  rosterIdentityMap.rosters.map((roster) => [roster.canonicalRosterId, roster.assetsPaths.zelvo]),
);

export interface CandidateOptions {
  index?: SpeciesIndex;
  /** Whose pictures come first among those of other rosters; that of the species' own roster unless given. */
  deviceType?: string;
}

/** The pictures to try for a species of a roster, the best first. */
export function spriteCandidatesOf(
  roster: RosterFolder & Pick<Partial<RosterRecord>, "deviceType">,
  species: ShownSpecies,
  { index = currentSpeciesIndex(), deviceType = roster.deviceType }: CandidateOptions = {},
): string[] {
  const { asset = "" } = species;
  const listed = speciesIndexCandidates(index, species).filter(({ entry }) => isSameSpecies(species, entry));
  const others = preferDeviceTypeFirst(listed, deviceType);
  // A sheet stands for itself, also where the roster has another one for a species of that name.
  if (packedSprites.isSheet(asset)) return distinctPaths([asset, ...others.map(({ entry }) => entry.asset)]);

  const packed = packedSprites.bindingFor(roster.id, packedSprites.entryIndexFor(roster.id, asset));
  if (packed) return [packed.asset];
  return distinctPaths([
    rosterAssetPath(roster, asset),
    ...ownFallbackPaths(species),
    ...speciesKeys(species).flatMap((key) => furtherPictures.get(key) ?? []),
    ...fallbackFolderPaths(species),
    ...others
      .filter((other) => other.roster.id !== roster.id)
      .map((other) => rosterAssetPath(other.roster, other.entry.asset)),
  ]);
}

export interface SpriteSearch extends SpeciesRequest {
  rosterId: string;
  /** The roster on the device, whose sheets come first; absent for creatures of other players. */
  activeRosterId?: string;
  /** The folder of a roster that the catalogue does not have. */
  assetsPath?: string;
  stage?: number;
}

/** The pictures to try for a creature of which only names are known, whatever its roster; none for a nameless one. */
export function spriteCandidatesFor(search: SpriteSearch): readonly string[] {
  const { rosterId, activeRosterId, assetsPath, name, speciesId, stage } = search;
  const asset = isAbsoluteAddress(search.asset ?? "") ? "" : (search.asset ?? "");
  if (!name && !asset) return [];
  const home = findRoster(activeRosterId || rosterId);
  const options = { deviceType: home?.deviceType };
  const seen = nearestOf(sameSpeciesOtherRosters(search), rosterId, home);
  if (seen) return seen.entry.spriteCandidates ?? spriteCandidatesOf(seen.roster, seen.entry, options);

  const roster = findRoster(rosterId);
  const entry = roster && findRosterEntry(roster, { asset, name, speciesId });
  const species: ShownSpecies = entry ?? { name: name ?? "", speciesId: speciesId ?? "", stage };
  const folder = roster ?? { id: rosterId, assetsPath: assetsPath || folderOfUnknown(rosterId) };
  return spriteCandidatesOf(folder, { ...species, asset: species.asset || asset }, options);
}

function nearestOf(
  listed: readonly ListedSpecies[],
  rosterId: string,
  home: RosterRecord | null,
): ListedSpecies | undefined {
  return (
    listed.find(({ roster }) => roster.id === home?.id) ??
    listed.find(({ roster }) => home?.deviceType && roster.deviceType === home.deviceType) ??
    listed.find(({ roster }) => roster.id === rosterId) ??
    listed[0]
  );
}

function folderOfUnknown(rosterId: string): string {
  if (!rosterId) return "assets/";
  return assetsPaths.get(resolveRosterId(rosterId)) ?? defaultAssetsPath(rosterId);
}

/**
 * Addresses to try when the first picture of a species cannot be had, by its decoded address. Where two species share
 * their first picture, that of the preferred roster decides.
 */
export function buildSpriteFallbackMap(
  addressOf: (path: string) => string,
  preferred: RosterRecord | null = null,
): Map<string, readonly string[]> {
  const others = currentRosters().filter(({ id }) => id !== preferred?.id);
  const fallbacks = new Map<string, readonly string[]>();
  for (const roster of preferred ? [preferred, ...others] : others) {
    for (const entry of roster.ombrixData) {
      const [first, ...further] = entry.spriteCandidates ?? spriteCandidatesOf(roster, entry);
      if (first === undefined || further.length === 0) continue;
      const key = decodeAssetPath(addressOf(first));
      if (!fallbacks.has(key)) fallbacks.set(key, further.map(addressOf));
    }
  }
  return fallbacks;
}

function distinctPaths(paths: readonly (string | undefined)[]): string[] {
  const distinct = new Set(paths.map((path) => path?.trim() ?? ""));
  distinct.delete("");
  return [...distinct];
}
