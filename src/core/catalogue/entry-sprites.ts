import type { RosterRecord, SpeciesEntry } from "../../data/rosters";
import type { SpriteBinding } from "../../data/sprites";
import { wholePart } from "../../shared/numbers";
import { packedSprites } from "../sprites/packed-sprites";
import { findRoster } from "./current-catalogue";
import { findRosterEntry } from "./find-species";
import { preferDeviceTypeFirst, type SpeciesIndex, speciesIndexCandidates } from "./species-index";

interface BoundSprite extends SpriteBinding {
  /** The variant that the roster asked for; empty for the usual one. */
  requestedVariantId: string;
}

/** Apart from the species itself, so that no record of one carries it along. */
const boundSprites = new WeakMap<SpeciesEntry, BoundSprite>();

/** Gives a species the sheet that the packed tables have for its place in its roster. */
export function bindSprite(species: SpeciesEntry, rosterId: string, place: number): void {
  const binding = packedSprites.bindingFor(rosterId, place);
  if (binding) dress(species, { ...binding, requestedVariantId: species.spriteVariantId ?? "" });
}

function dress(species: SpeciesEntry, sprite: BoundSprite): void {
  species.asset = sprite.asset;
  species.spriteVariantId = sprite.variantId;
  species.spriteProfile = sprite.spriteProfile;
  species.format = sprite.spriteProfile.format;
  boundSprites.set(species, sprite);
}

/** Gives species the variants of their sheets that their rosters asked for, where another roster has those. */
export function bindRequestedVariants(rosters: readonly RosterRecord[], index: SpeciesIndex): void {
  const requested = rosters.flatMap(({ ombrixData, deviceType }) =>
    ombrixData.flatMap((species) => {
      const sprite = findRequestedVariant(species, deviceType, index);
      return sprite ? { species, sprite } : [];
    }),
  );
  for (const { species, sprite } of requested) dress(species, sprite);
}

function findRequestedVariant(
  species: SpeciesEntry,
  deviceType: string | undefined,
  index: SpeciesIndex,
): BoundSprite | undefined {
  const requestedVariantId = boundSprites.get(species)?.requestedVariantId;
  if (!requestedVariantId || requestedVariantId === species.spriteVariantId) return undefined;
  const listed = speciesIndexCandidates(index, species).filter(
    ({ entry }) => entry.spriteVariantId === requestedVariantId,
  );
  const sprites = preferDeviceTypeFirst(listed, deviceType).flatMap(
    ({ entry }) => boundSprites.get(entry) ?? [],
  );
  const sprite = mostCommonProfile(sprites);
  return sprite && { ...sprite, requestedVariantId };
}

/** The first sprite whose profile the most have; of equally common profiles the one with the lower number. */
function mostCommonProfile(sprites: readonly BoundSprite[]): BoundSprite | undefined {
  const count = ({ profileIndex }: BoundSprite) =>
    sprites.filter((sprite) => sprite.profileIndex === profileIndex).length;
  return sprites.toSorted(
    (one, other) => count(other) - count(one) || one.profileIndex - other.profileIndex,
  )[0];
}

export interface SourceFrames {
  rosterId?: string;
  asset?: string;
  frame?: number;
  frames?: readonly number[];
}

export interface SheetFrames {
  speciesId: string;
  rosterId: string;
  asset: string;
  format: string;
  frame?: number;
  frames?: number[];
}

/** Finds the sheet behind a picture that older scenes name, and the cells that its frames have become there. */
export function resolveSpriteFrames({
  rosterId,
  asset = "",
  frame,
  frames,
}: SourceFrames): SheetFrames | null {
  const id = rosterId || rosterIdFromAssetPath(asset);
  const roster = findRoster(id);
  const species = roster && findRosterEntry(roster, { asset });
  const place =
    roster && species ? roster.ombrixData.indexOf(species) : packedSprites.entryIndexFor(id, asset);
  const entry = roster?.ombrixData[place];
  const sprite = (entry && boundSprites.get(entry)) ?? packedSprites.bindingFor(id, place);
  if (!sprite) return null;

  const { sourceFrameMap, spriteProfile } = sprite;
  const cellOf = (source: number) => {
    const place = Math.max(0, wholePart(source));
    return sourceFrameMap[place] ?? Math.min(place, Math.max(1, spriteProfile.frameCount) - 1);
  };
  return {
    speciesId: entry?.speciesId ?? "",
    rosterId: id,
    asset: entry?.asset || sprite.asset,
    format: entry?.spriteProfile?.format ?? spriteProfile.format,
    ...(frame !== undefined && { frame: cellOf(frame) }),
    ...(frames && { frames: frames.map(cellOf) }),
  };
}

/** "assets/rosters/original/vaddorin/x.png" lies in the folder of "vaddorin". */
function rosterIdFromAssetPath(asset: string): string {
  return /(?:^|\/)rosters\/(?:original\/)?([^/?#]+)/.exec(asset)?.[1] ?? "";
}
