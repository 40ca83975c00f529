import type { RosterRecord, SpeciesEntry } from "../../data/rosters";
import type { SpriteBinding } from "../../data/sprites";
import { toInteger } from "../../shared/numbers";
import { packedSprites } from "../sprites/packed-sprites";
import { findRoster } from "./current-catalogue";
import { findRosterEntry } from "./find-species";
import { preferDeviceTypeFirst, type SpeciesIndex, speciesIndexCandidates } from "./species-index";

interface BoundSprite extends SpriteBinding {
  /** The variant that the roster requested; empty for the default. */
  requestedVariantId: string;
}

/** Stored outside the species entry, so that it is never serialised with it. */
const boundSprites = new WeakMap<SpeciesEntry, BoundSprite>();

/** Assigns the sheet that the packed tables list for this roster entry. */
export function applySpriteBinding(species: SpeciesEntry, rosterId: string, entryIndex: number): void {
  const binding = packedSprites.spriteBindingFor(rosterId, entryIndex);
  if (binding) assignSprite(species, { ...binding, requestedVariantId: species.spriteVariantId ?? "" });
}

function assignSprite(species: SpeciesEntry, sprite: BoundSprite): void {
  species.asset = sprite.asset;
  species.spriteVariantId = sprite.variantId;
  species.spriteProfile = sprite.spriteProfile;
  species.format = sprite.spriteProfile.format;
  boundSprites.set(species, sprite);
}

/** Switches each species to its requested sheet variant, if another roster has that variant. */
export function bindRequestedVariants(rosters: readonly RosterRecord[], index: SpeciesIndex): void {
  const requested = rosters.flatMap(({ ombrixData, deviceType }) =>
    ombrixData.flatMap((species) => {
      const sprite = findRequestedVariant(species, deviceType, index);
      return sprite ? { species, sprite } : [];
    }),
  );
  for (const { species, sprite } of requested) assignSprite(species, sprite);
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

/** Returns the first sprite with the most common profile; ties go to the lower profile index. */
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

/** Maps an image path and frame numbers used by older scenes to a packed sheet and its cells. */
export function resolveSpriteFrames({
  rosterId,
  asset = "",
  frame,
  frames,
}: SourceFrames): SheetFrames | null {
  const id = rosterId || rosterIdFromAssetPath(asset);
  const roster = findRoster(id);
  const species = roster && findRosterEntry(roster, { asset });
  const entryIndex =
    roster && species
      ? roster.ombrixData.indexOf(species)
      : packedSprites.spriteEntryIndexForAsset(id, asset);
  const entry = roster?.ombrixData[entryIndex];
  const sprite = (entry && boundSprites.get(entry)) ?? packedSprites.spriteBindingFor(id, entryIndex);
  if (!sprite) return null;

  const { sourceFrameMap, spriteProfile } = sprite;
  const cellOf = (source: number) => {
    const index = Math.max(0, toInteger(source));
    return sourceFrameMap[index] ?? Math.min(index, Math.max(1, spriteProfile.frameCount) - 1);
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

/** Returns "vaddorin" for "assets/rosters/original/vaddorin/x.png". */
function rosterIdFromAssetPath(asset: string): string {
  return /(?:^|\/)rosters\/(?:original\/)?([^/?#]+)/.exec(asset)?.[1] ?? "";
}
