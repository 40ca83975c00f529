/*
 * Checks how asset paths are told from absolute addresses, decoded and cut down to a file name.
 */
import { expect, it } from "vitest";
import { decodeAssetPath, fileStem, isAbsoluteAddress } from "./addresses";

it.each([
  ["https://example.org/a.png", true],
  ["DATA:image/png;base64,AA", true],
  ["assets/data/a.png", false],
  ["/blob/a.png", false],
])("tells whether %s stands for itself", (path, expected) => {
  expect(isAbsoluteAddress(path)).toBe(expected);
});

// The lone "%" is no valid escape, so decoding throws and the path comes back undecoded, though
// still without its query.
it.each([
  ["/assets/Baby%20I/Mippo.png?v=2#top", "/assets/Baby I/Mippo.png"],
  ["assets/100%.png?v=2", "assets/100%.png"],
])("reads the path of %s", (path, expected) => {
  expect(decodeAssetPath(path)).toBe(expected);
});

it.each([
  ["assets/rosters/x/Foo-Bar (1).png?v=2", "Foo-Bar (1)"],
  ["Foo.v2.PNG#x/y", "Foo.v2"],
  ["common/", ""],
  [".png", ""],
])("takes the name from %s", (path, stem) => {
  expect(fileStem(path)).toBe(stem);
});
