/*
 * Packs a four-species roster by hand into the byte tables that readPackedSprites expects, then
 * checks lookups by index, by image name and by sheet path. The records are laid out so that each
 * refusal has its own cause: a record outside the roster, an absent sheet or an absent profile. A
 * last test runs over the real built-in tables, so it also fails when the rosters and the packed
 * data drift apart.
 */
import { describe, expect, it } from "vitest";
import { canonicalRosters } from "../../data/built-in/canonical-rosters";
import type { PackedSpriteMetadata } from "../../data/sprites";
import { fnv1a } from "../../shared/random";
import { packedSprites, readPackedSprites } from "./packed-sprites";

/**
 * Each argument becomes one byte of the table, so it must lie between 0 and 255; btoa throws on
 * larger character codes.
 */
const base64 = (...bytes: number[]) => btoa(String.fromCharCode(...bytes));
/**
 * Splits the 32-bit hash with the high byte first, because the reader takes it with getUint32,
 * which is big-endian by default.
 */
const hash = (key: string) => [24, 16, 8, 0].map((shift) => (fnv1a(key) >>> shift) & 0xff);

/** A roster of four species: two with sheets, one without, and one whose profile is missing. */
const REEF: PackedSpriteMetadata = {
  actionNames: ["walking", "attack"],
  formats: ["BAZOK"],
  layouts: ["full"],
  actionCycles: [{ eating: 3 }],
  sequences: [[0, 1], [2]],
  rosterOffsets: { reef: [1, 4] },
  legacyAliases: { "reef:old": 1 },
  sheetNames: "finn.png\nmoss.png",
  sheetVariantHashes: base64(0, 1, 2, 3, 4, 5, 250, 251, 252, 253, 254, 255),
  bindings: base64(
    ...[0, 0, 0, 0, ...hash("stranger")],
    ...[0, 1, 0, 0, ...hash("moss")],
    ...[0, 0, 1, 1, ...hash("finn")],
    ...[255, 255, 0, 0, ...hash("gone")],
    ...[0, 0, 255, 0, ...hash("bare")],
  ),
  profileMetadata: base64(...[0, 3, 16, 0, 0, 0], ...[0, 15, 16, 1, 1, 1]),
  profileActions: base64(0, 255, 0, 1),
  profileMirroredActions: { "1": [1, 255] },
  sourceFrameMaps: [
    [0, 1, 2],
    [0, 0],
  ],
};
/**
 * The offsets [1, 4] skip the "stranger" record, so entry 0 is moss, 1 is finn, 2 is gone and 3 is
 * bare.
 */
const reef = readPackedSprites(REEF);

describe("a packed species", () => {
  it("is decoded with its sheet, its variant and only the actions that it has", () => {
    expect(reef.spriteBindingFor("reef", 0)).toMatchObject({
      asset: "assets/sprites/sheets/moss.png",
      variantId: "variant-fafbfcfdfeff",
      spriteProfile: { format: "BAZOK", frameCount: 3, logicalSize: 16, actions: { walking: [0, 1] } },
      sourceFrameMap: [0, 1, 2],
    });
    // Flags of 1 yield directional: false, whereas the profile above has flags of 0 and gets no
    // such key.
    expect(reef.spriteBindingFor("reef", 1)?.spriteProfile).toEqual({
      format: "BAZOK",
      frameCount: 15,
      logicalSize: 16,
      actionLayout: "full",
      actionCycles: { eating: 3 },
      directional: false,
      actions: { walking: [0, 1], attack: [2] },
      mirroredActions: { walking: [2] },
    });
  });

  it.each([
    ["reef", 2],
    ["reef", 3],
    ["reef", 4],
    ["reef", -1],
    ["shore", 0],
    ["constructor", 0],
  ])("has no binding at %s %i", (rosterId, entryIndex) => {
    // Entry 2 has sheet bytes 255, 255, entry 3 has profile 255, and 4 is just past the end.
    // "constructor" would be found on a plain object's prototype, so it checks that rosters are
    // looked up safely by own key.
    expect(reef.spriteBindingFor(rosterId, entryIndex)).toBeNull();
  });

  it.each([
    ["sprites/Finn.png?v=1", 1],
    ["MOSS.PNG#x", 0],
    ["old.png", 1],
    ["gone.png", -1],
    ["stranger.png", -1],
    ["?v=1", -1],
  ])("is found by its image path %s", (asset, entryIndex) => {
    expect(reef.spriteEntryIndexForAsset("reef", asset)).toBe(entryIndex);
  });

  it.each([
    ["/assets/sprites/sheets/moss.png", true],
    ["assets/sprites/sheets/none.png", false],
    ["assets/rosters/x/moss.png", false],
  ])("checks whether %s is a sheet", (path, expected) => {
    expect(reef.isSheet(path)).toBe(expected);
  });
});

it("has a binding for every built-in species, by index and by name", () => {
  const missing = canonicalRosters.flatMap(({ id, ombrixData }) =>
    ombrixData.filter(({ name }, index) => {
      const binding = packedSprites.spriteBindingFor(id, index);
      // The name must lead back to the same index, so two species whose names share a key in one
      // roster fail here.
      return !binding || packedSprites.spriteEntryIndexForAsset(id, `${name}.png`) !== index;
    }),
  );
  expect(missing.map(({ name }) => name)).toEqual([]);
});
