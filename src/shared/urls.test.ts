/*
 * Checks the URL helpers on mixed case, escapes, queries and fragments.
 */
import { expect, it } from "vitest";
import { decodeAssetPath, fileStem, isAbsoluteUrl } from "./urls";

it.each([
  ["https://example.org/a.png", true],
  ["DATA:image/png;base64,AA", true],
  ["assets/data/a.png", false],
  ["/blob/a.png", false],
])("checks whether %s is absolute", (path, expected) => {
  expect(isAbsoluteUrl(path)).toBe(expected);
});

// In "100%.png" the percent sign starts no valid escape, so decoding fails and the path returns
// undecoded, but still without its query.
it.each([
  ["/assets/Baby%20I/Mippo.png?v=2#top", "/assets/Baby I/Mippo.png"],
  ["assets/100%.png?v=2", "assets/100%.png"],
])("decodes the path of %s", (path, expected) => {
  expect(decodeAssetPath(path)).toBe(expected);
});

// The fragment goes first; otherwise the slash in "#x/y" would make "y" the file name.
it.each([
  ["assets/rosters/x/Foo-Bar (1).png?v=2", "Foo-Bar (1)"],
  ["Foo.v2.PNG#x/y", "Foo.v2"],
  ["common/", ""],
  [".png", ""],
])("extracts the file stem of %s", (path, stem) => {
  expect(fileStem(path)).toBe(stem);
});
