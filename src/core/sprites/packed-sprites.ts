/*
 * Turns compact base64 tables into sprite bindings for the species of a roster. The tables are
 * unpacked to bytes once, and each lookup then slices out the fixed-size records it needs. A
 * roster owns a contiguous run of binding records, and each record points by number to a sheet, a
 * profile and a frame map. Profiles are shared between species, so they are decoded once, frozen
 * and cached. Searching by image name compares name hashes, since the records hold no names.
 */
import { spriteSheetMetadata } from "../../data/built-in/roster-tables";
import type { PackedSpriteMetadata, SpriteBinding, SpriteProfile } from "../../data/sprites";
import { NO_INDEX, NO_SHEET, SHEET_FOLDER } from "../../data/sprites";
import { speciesKey } from "../../shared/names";
import { fnv1a } from "../../shared/random";
import { deepFreeze } from "../../shared/records";
import { fileStem, withoutLeadingSlashes } from "../../shared/urls";

declare function atob(text: string): string;

/**
 * Two bytes of sheet number, one of profile index, one of frame map index, then four of name hash.
 */
const BINDING_BYTES = 8;
/**
 * Format, frame count, logical size, layout, cycles and flags take one byte each, so none can
 * exceed 255.
 */
const PROFILE_BYTES = 6;
const VARIANT_BYTES = 6;
/**
 * Two bits keep "not stated" apart from "not directional": flags 0 leave the key out, 1 gives
 * false and 3 gives true.
 */
const HAS_DIRECTION = 1;
const IS_DIRECTIONAL = 2;

/** Looks up the sheet and sprite profile of a roster's species. */
export interface PackedSprites {
  spriteBindingFor(rosterId: string, entryIndex: number): SpriteBinding | null;
  /** Returns the roster index of the species with this image name, or −1 if there is none. */
  spriteEntryIndexForAsset(rosterId: string, asset: string): number;
  /** Whether the path is one of the sheets. */
  isSheet(path: string): boolean;
}

/** Wraps the packed tables; entries are decoded on demand. */
export function readPackedSprites(tables: PackedSpriteMetadata): PackedSprites {
  const { actionNames, formats, layouts, actionCycles, sequences, sourceFrameMaps } = tables;
  const sheetNames = tables.sheetNames.split("\n");
  const knownSheets = new Set(sheetNames);
  // A Map, unlike a plain object, finds nothing for inherited names such as "constructor".
  const offsets = new Map(Object.entries(tables.rosterOffsets));
  const [bindings, variants] = [bytesOf(tables.bindings), bytesOf(tables.sheetVariantHashes)];
  const [profiles, profileActions] = [bytesOf(tables.profileMetadata), bytesOf(tables.profileActions)];
  const profileCache = new Map<number, SpriteProfile>();

  // The position in the index list selects the action name, and the value there selects the
  // sequence. An index without a sequence leaves the action out, so that callers can fall back to
  // defaults.
  const readActions = (indexes: ArrayLike<number>) =>
    Object.fromEntries(
      actionNames.flatMap((name, position) => {
        const cells = sequences[indexes[position] ?? NO_INDEX];
        return cells ? [[name, cells]] : [];
      }),
    );

  // Returns null for an index whose format is unknown, which includes one past the end of the
  // table: the slice is then empty and the format becomes NO_INDEX.
  function profileAt(index: number): SpriteProfile | null {
    const cached = profileCache.get(index);
    if (cached) return cached;
    const [format = NO_INDEX, frameCount = 0, logicalSize = 0, layout = 0, cycles = 0, flags = 0] =
      profiles.subarray(index * PROFILE_BYTES, (index + 1) * PROFILE_BYTES);
    if (formats[format] === undefined) return null;
    // The action table has one row per profile, as wide as actionNames. With two actions, profile
    // 1 starts at byte 2.
    const firstAction = index * actionNames.length;
    const mirrored = tables.profileMirroredActions[index];
    // Layout and cycle numbers count from 1, with 0 for none. Spreading a falsy value adds no key.
    // The result is frozen because every species with this profile receives the same object.
    const profile: SpriteProfile = deepFreeze({
      format: formats[format],
      frameCount,
      logicalSize,
      ...(layout > 0 && { actionLayout: layouts[layout - 1] }),
      ...(cycles > 0 && { actionCycles: actionCycles[cycles - 1] }),
      ...(flags & HAS_DIRECTION && { directional: (flags & IS_DIRECTIONAL) > 0 }),
      actions: readActions(profileActions.subarray(firstAction, firstAction + actionNames.length)),
      ...(mirrored && { mirroredActions: readActions(mirrored) }),
    });
    profileCache.set(index, profile);
    return profile;
  }

  return {
    spriteBindingFor(rosterId, entryIndex) {
      const [first = 0, count = 0] = offsets.get(rosterId) ?? [];
      // Records of different rosters lie side by side, so without this check an index past the end
      // would read a neighbour's species.
      if (entryIndex < 0 || entryIndex >= count) return null;
      const offset = (first + entryIndex) * BINDING_BYTES;
      const [high = NO_INDEX, low = NO_INDEX, profileIndex = NO_INDEX, frameMap = NO_INDEX] =
        bindings.subarray(offset, offset + 4);
      // The sheet number is stored high byte first: bytes 1 and 2 mean sheet 258.
      const sheet = high * 256 + low;
      const name = sheetNames[sheet];
      const sourceFrameMap = sourceFrameMaps[frameMap];
      const spriteProfile = profileAt(profileIndex);
      if (!name || !sourceFrameMap || !spriteProfile) return null;
      const variant = variants.subarray(sheet * VARIANT_BYTES, (sheet + 1) * VARIANT_BYTES);
      return {
        rosterId,
        entryIndex,
        profileIndex,
        variantId: `variant-${Array.from(variant, hexByte).join("")}`,
        asset: SHEET_FOLDER + name,
        spriteProfile,
        sourceFrameMap,
      };
    },

    spriteEntryIndexForAsset(rosterId, asset) {
      const key = speciesKey(fileStem(asset));
      if (!key) return -1;
      // Aliases are consulted before the hashes, so an alias wins over a species whose name has
      // the same key.
      const alias = tables.legacyAliases[`${rosterId}:${key}`];
      if (alias !== undefined) return alias;
      const [first = 0, count = 0] = offsets.get(rosterId) ?? [];
      const hash = fnv1a(key);
      // The offset counts from the start of the buffer, which works because bytesOf returns an
      // array that fills its own buffer. Positions in the view are then relative to the roster.
      const records = new DataView(bindings.buffer, first * BINDING_BYTES, count * BINDING_BYTES);
      for (let position = 0; position < count; position += 1) {
        const offset = position * BINDING_BYTES;
        // Species without a sheet are skipped even if their hash matches. Both reads are
        // big-endian and unsigned, so fnv1a has to yield an unsigned number; the first match wins.
        if (records.getUint16(offset) !== NO_SHEET && records.getUint32(offset + 4) === hash) return position;
      }
      return -1;
    },

    isSheet(path) {
      const plain = withoutLeadingSlashes(path);
      return plain.startsWith(SHEET_FOLDER) && knownSheets.has(plain.slice(SHEET_FOLDER.length));
    },
  };
}

function bytesOf(base64: string): Uint8Array {
  return Uint8Array.from(atob(base64), (character) => character.charCodeAt(0));
}

function hexByte(byte: number): string {
  // Padding keeps two digits per byte: 5 becomes "05", so variant IDs have a fixed length.
  return byte.toString(16).padStart(2, "0");
}

/** The sheets of the built-in rosters. */
export const packedSprites = readPackedSprites(spriteSheetMetadata);
