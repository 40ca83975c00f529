/*
 * Pins down how the name helpers differ: one awkward name goes through five of them side by side,
 * then edge cases follow.
 */
import { describe, expect, it } from "vitest";
import { alphanumericKey, foldedSlug, slug, speciesKey, speciesSlug, trimmedKey } from "./names";

describe("name keys", () => {
  it("each normalize a name differently", () => {
    const name = "  Ébano (No. 9) ";
    expect({
      trimmed: trimmedKey(name),
      alphanumeric: alphanumericKey(name),
      species: speciesKey(name),
      slug: slug(name),
      foldedSlug: foldedSlug(name),
    }).toEqual({
      trimmed: "ébano (no. 9)",
      alphanumeric: "banono9",
      species: "ebanono9",
      slug: "bano-no-9",
      foldedSlug: "ebano-no-9",
    });
  });

  it("fold compatibility forms to plain letters in a species key", () => {
    // NFKD turns the full-width A, the ligature and the Roman numeral into "A", "fi" and "IV"; NFD
    // would leave them whole, to be dropped.
    expect(speciesKey("\uff21\ufb01 \u2163")).toBe("afiiv");
  });

  // Only a capital after a lower-case letter or digit starts a new word, so "2X" splits but "g2"
  // and "ABC" do not.
  it.each([
    ["MetalFang2X", "metal-fang2-x"],
    ["Élan Vital!", "elan-vital"],
    ["ABCat", "abcat"],
  ])("derive the species id of %s", (name, id) => {
    expect(speciesSlug(name)).toBe(id);
  });

  it("are empty for a missing name and for punctuation alone", () => {
    for (const key of [trimmedKey, alphanumericKey, speciesKey, slug, foldedSlug, speciesSlug]) {
      expect(key(undefined)).toBe("");
    }
    expect(slug(" --!-- ")).toBe("");
  });
});
