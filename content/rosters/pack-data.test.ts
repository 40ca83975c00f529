/*
 * Checks that `packData` and `unpackData` together give back what plain JSON would, and that
 * packing pays off after compression. The compiled rosters serve as the large sample, next to
 * small values that each aim at one feature of the format, such as name templates, dictionaries or
 * field order.
 */
import { brotliCompressSync, constants } from "node:zlib";
import { expect, it } from "vitest";
import { unpackData } from "../../src/data/packed-data";
import { readSpeciesBook } from "../species/book";
import { compileRosters } from "./compile";
import { buildLegacyRosters } from "./legacy";
import { packData } from "./pack-data";

/**
 * Passes the packed form through JSON text too, so a packed value that JSON can't carry would show
 * up.
 */
const roundTrip = (value: unknown) => unpackData(JSON.parse(JSON.stringify(packData(value))));
const rosters = compileRosters(buildLegacyRosters(readSpeciesBook()));

it.each<[string, unknown]>([
  ["the compiled rosters", rosters],
  [
    "mixed types in one field",
    [{ a: 1 }, { a: "1" }, { a: null }, { a: [[], {}] }, { a: { a: false } }, { b: undefined }],
  ],
  [
    "the same fields in another order",
    [
      { id: 1, name: "Fimmo" },
      { name: "Fimmo", id: 1 },
    ],
  ],
  [
    "strings that contain the names around them",
    ["Old Fimmo", "Tuffip", "", 7, { name: "Inner" }].map((name) => ({
      asset: "old-fimmo/Old FimmoOld Fimmo.png",
      name,
      routes: [{ text: "tuffip from Old Fimmo", name: "Tuffip" }, { name: "Old Fimmo II" }],
    })),
  ],
  [
    "a dictionary",
    Object.fromEntries([..."abcdefghijklmnop", "name"].map((key) => [key, { name: key.repeat(3) }])),
  ],
  [
    "fields named like the format's own",
    JSON.parse('[{"*":1,"length":2,"template":[0],"__proto__":{"keys":3}},[4]]'),
  ],
])("restores %s exactly, field order included", (_, value) => {
  // Compares text because `toEqual` ignores the order of fields. A field with the value undefined
  // is missing on both sides.
  expect(JSON.stringify(roundTrip(value))).toBe(JSON.stringify(value));
});

it("restores equal values as separate objects", () => {
  // Both ranges are packed with the same tokens, so unpacking could hand out one array twice; the
  // push would then show in `second`.
  const [first, second] = roundTrip([{ range: [0, 2] }, { range: [0, 2] }]) as { range: number[] }[];
  first?.range.push(3);
  expect(second).toEqual({ range: [0, 2] });
});

it("makes the rosters at least a third smaller after compression", () => {
  // The default quality takes seconds on the unpacked megabytes.
  const params = { [constants.BROTLI_PARAM_QUALITY]: 9 };
  // Both sizes use the same quality, which keeps the comparison fair.
  const size = (value: unknown) => brotliCompressSync(JSON.stringify(value), { params }).length;
  expect(size(packData(rosters))).toBeLessThan((size(rosters) * 2) / 3);
});
