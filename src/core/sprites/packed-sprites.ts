import { spriteSheetMetadata } from "../../data/built-in/roster-tables";
import type { PackedSpriteMetadata, SpriteBinding, SpriteProfile } from "../../data/sprites";
import { fileStem, withoutLeadingSlashes } from "../../shared/addresses";
import { speciesKey } from "../../shared/names";
import { fnv1a } from "../../shared/random";
import { deepFreeze } from "../../shared/records";

declare function atob(text: string): string;

const SHEET_FOLDER = "assets/sprites/sheets/";

const BINDING_BYTES = 8;
const PROFILE_BYTES = 6;
const VARIANT_BYTES = 6;
const NO_SHEET = 0xffff;
const NONE = 0xff;
const HAS_DIRECTION = 1;
const IS_DIRECTIONAL = 2;

/** Which sheet shows a species of a roster, and how it is cut. */
export interface PackedSprites {
  bindingFor(rosterId: string, entryIndex: number): SpriteBinding | null;
  /** The place in its roster of the species whose picture goes by this name; −1 when nobody knows it. */
  entryIndexFor(rosterId: string, asset: string): number;
  /** Whether the path is one of the sheets. */
  isSheet(path: string): boolean;
}

/** Reads the compact tables; each entry is decoded when it is asked for. */
export function readPackedSprites(tables: PackedSpriteMetadata): PackedSprites {
  const { actionNames, formats, layouts, actionCycles, sequences, sourceFrameMaps } = tables;
  const sheetNames = tables.sheetNames.split("\n");
  const knownSheets = new Set(sheetNames);
  const offsets = new Map(Object.entries(tables.rosterOffsets));
  const [bindings, variants] = [bytesOf(tables.bindings), bytesOf(tables.sheetVariantHashes)];
  const [profiles, profileActions] = [bytesOf(tables.profileMetadata), bytesOf(tables.profileActions)];
  const decoded = new Map<number, SpriteProfile>();

  const readActions = (indexes: ArrayLike<number>) =>
    Object.fromEntries(
      actionNames.flatMap((name, place) => {
        const cells = sequences[indexes[place] ?? NONE];
        return cells ? [[name, cells]] : [];
      }),
    );

  function profileAt(index: number): SpriteProfile | null {
    const known = decoded.get(index);
    if (known) return known;
    const [format = NONE, frameCount = 0, logicalSize = 0, layout = 0, cycles = 0, flags = 0] =
      profiles.subarray(index * PROFILE_BYTES, (index + 1) * PROFILE_BYTES);
    if (formats[format] === undefined) return null;
    const firstAction = index * actionNames.length;
    const mirrored = tables.profileMirroredActions[index];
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
    decoded.set(index, profile);
    return profile;
  }

  return {
    bindingFor(rosterId, entryIndex) {
      const [first = 0, count = 0] = offsets.get(rosterId) ?? [];
      if (entryIndex < 0 || entryIndex >= count) return null;
      const at = (first + entryIndex) * BINDING_BYTES;
      const [high = NONE, low = NONE, profileIndex = NONE, frameMap = NONE] = bindings.subarray(at, at + 4);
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

    entryIndexFor(rosterId, asset) {
      const key = speciesKey(fileStem(asset));
      if (!key) return -1;
      const alias = tables.legacyAliases[`${rosterId}:${key}`];
      if (alias !== undefined) return alias;
      const [first = 0, count = 0] = offsets.get(rosterId) ?? [];
      const hash = fnv1a(key);
      const records = new DataView(bindings.buffer, first * BINDING_BYTES, count * BINDING_BYTES);
      for (let place = 0; place < count; place += 1) {
        const at = place * BINDING_BYTES;
        if (records.getUint16(at) !== NO_SHEET && records.getUint32(at + 4) === hash) return place;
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
  return byte.toString(16).padStart(2, "0");
}

/** The sheets of the built-in rosters. */
export const packedSprites = readPackedSprites(spriteSheetMetadata);
