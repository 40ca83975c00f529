/*
 * Checks how species are matched, found in rosters and given images. Most tests build small
 * rosters with the helpers below, in which the species is "Shell Kid" unless changed, so that
 * rosters match each other by name. `setRosters` replaces the shared current catalogue, which the
 * image candidate functions read by default, so a test that depends on its contents must call it
 * first. Sheets come from the real packed tables instead of fixtures.
 */
import { describe, expect, it } from "vitest";
import type { RosterRecord, SpeciesEntry } from "../../data/rosters";
import { packedSprites } from "../sprites/packed-sprites";
import { setCurrentCatalogue } from "./current-catalogue";
import { applySpriteBinding, bindRequestedVariants, resolveSpriteFrames } from "./entry-sprites";
import { findRosterEntry } from "./find-species";
import { rosterAssetPath, rosterAssetUrl } from "./roster-assets";
import { buildSpeciesIndex, isSameSpecies, type SpeciesNames } from "./species-index";
import { buildSpriteFallbackMap, spriteCandidatesFor, spriteCandidatesOf } from "./sprite-candidates";

function roster(id: string, deviceType: string, ...ombrixData: SpeciesEntry[]): RosterRecord {
  return { id, deviceType, startOmbrix: "", ombrixData };
}

const shell = (asset: string, changes: Partial<SpeciesEntry> = {}): SpeciesEntry => ({
  name: "Shell Kid",
  stage: 3,
  asset,
  ...changes,
});

/** Makes these rosters the current catalogue. */
function setRosters(...rosters: RosterRecord[]): void {
  // The index is built from the same roster objects, so entries found through it are the ones in
  // the catalogue.
  setCurrentCatalogue(
    { rosterDataSource: "canonical", questAdventures: [], rosters },
    buildSpeciesIndex(rosters),
  );
}

describe("two records", () => {
  // In the third case the ids differ, but one is derived, so the names decide; they match although
  // accents and case differ.
  it.each<[string, SpeciesNames, SpeciesNames, boolean]>([
    [
      "with the same id match",
      { speciesId: "shell-kid", name: "A" },
      { canonicalSpeciesId: "Shell Kid" },
      true,
    ],
    [
      "with different ids do not match",
      { speciesId: "a", name: "Shell" },
      { speciesId: "b", name: "Shell" },
      false,
    ],
    [
      "match by name if one id is derived",
      { speciesId: "a", name: "Shéll" },
      { speciesId: "b", aliases: ["SHELL"], _speciesIdDerived: true },
      true,
    ],
    ["without a shared name do not match", { name: "Shell" }, { name: "Kid" }, false],
    ["without any name do not match", {}, { name: "" }, false],
  ])("%s", (_, one, other, expected) => {
    // Compares in both directions, because the result must not depend on the order of the
    // arguments.
    expect([isSameSpecies(one, other), isSameSpecies(other, one)]).toEqual([expected, expected]);
  });
});

// The number is the expected position in the roster. An unknown id falls back to the name, an
// asset path matches by its file name, and -1 means that nothing is found.
it.each([
  [{ speciesId: "kid-2" }, 1],
  [{ entryId: " kid-2 ", name: "Shell Kid" }, 1],
  [{ speciesId: "gone", name: "Shell kid" }, 0],
  [{ asset: "old/folder/Shell_Kid.gif?v=2" }, 0],
  [{ asset: "" }, -1],
])("finds %o in a roster", (request, index) => {
  const home = roster("reef", "quac", shell("a.png"), shell("b.png", { name: "Other", entryId: "kid-2" }));
  // `ombrixData[-1]` is undefined, so the -1 case expects null. `toBe` requires the roster's own
  // entry, not a copy.
  expect(findRosterEntry(home, request)).toBe(home.ombrixData[index] ?? null);
});

// The request and the entry share no id or name, so the match depends on the former name being
// known.
it("finds the species of a pet that was saved under a former name", () => {
  const home = roster("home", "ombrix", shell("a.png"), shell("b.png", { name: "Tinderkit" }));
  expect(findRosterEntry(home, { name: "Vulprin", speciesId: "vulprin" })?.name).toBe("Tinderkit");
});

it.each([
  ["/common/x.png", "assets/common/x.png"],
  ["legacy/old/x.png", "assets/legacy/old/x.png"],
  ["assets/x.png", "assets/x.png"],
  ["HTTPS://far/x.png", "HTTPS://far/x.png"],
  ["a b#1.png", "reef/pictures/a b#1.png"],
  [" ", ""],
])("resolves the roster asset %s", (asset, path) => {
  const home = { id: "reef", assetsPath: "/reef/pictures" };
  expect(rosterAssetPath(home, asset)).toBe(path);
  const isAbsolute = /^https/i.test(path);
  // An unescaped "#" would start a URL fragment. `replace` changes only the first occurrence,
  // which is enough for these paths.
  const url = path && !isAbsolute ? `/${path.replace(" ", "%20").replace("#", "%23")}` : path;
  expect(rosterAssetUrl(home, asset)).toBe(url);
});

describe("the image candidates of a species", () => {
  it("are its asset, its fallbacks, its stage's fallbacks, then other rosters' assets", () => {
    const home = roster(
      "reef",
      "quac",
      shell("kid", { fallbackAsset: "/common/kid.png", assetFallbacks: ["kid.png"] }),
    );
    // "far" precedes "near" in the catalogue, yet "near" is expected first because it shares the
    // device type "quac".
    setRosters(home, roster("far", "bazok", shell("far.png")), roster("near", "quac", shell("near.png")));
    const folder = "assets/rosters/Fallback/";
    // The file names tried in each fallback folder: the asset's own, the species name, and that
    // name without spaces.
    const files = ["kid", "Shell Kid.png", "ShellKid.png"];
    expect(home.ombrixData.flatMap((species) => spriteCandidatesOf(home, species))).toEqual([
      "assets/rosters/reef/kid",
      "assets/common/kid.png",
      `${folder}kid.png`,
      ...files.map((file) => `${folder}Child/${file}`),
      ...files.map((file) => `${folder}Armor-Hybrid/${file}`),
      ...files.flatMap((file) => [folder + file, `${folder}Lendrow/${file}`]),
      "assets/rosters/near/near.png",
      "assets/rosters/far/far.png",
    ]);
  });

  it("are only sheets if the packed tables list it", () => {
    const sheet = packedSprites.spriteBindingFor("bazok-v1", 3)?.asset ?? "";
    const species = shell("old/Pyrrel.gif", { name: "Pyrrel", fallbackAsset: "x.png" });
    // The old image path leads to a packed sheet, and then neither `fallbackAsset` nor other
    // rosters add candidates.
    expect(spriteCandidatesOf({ id: "bazok-v1" }, species)).toEqual([sheet]);

    // Here the asset is itself a sheet, so other rosters' assets follow exactly as stored, without
    // a folder. The home entry matches too, but its identical sheet is dropped as a duplicate.
    const home = roster("bazok-v1", "quac", shell(sheet));
    setRosters(home, roster("far", "bazok", shell("far.png")), roster("near", "quac", shell("near.png")));
    expect(home.ombrixData.flatMap((entry) => spriteCandidatesOf(home, entry))).toEqual([
      sheet,
      "near.png",
      "far.png",
    ]);
  });

  it("prefer the active roster, except for other players' pets", () => {
    // Each entry's only candidate is its roster id, so the result shows which roster was chosen.
    const rosters = ["reef", "near", "far"].map((id) =>
      roster(id, id === "far" ? "bazok" : "quac", shell(`${id}.png`, { spriteCandidates: [id] })),
    );
    setRosters(...rosters);
    const seen = { name: "Shell Kid", rosterId: "far" };
    expect(spriteCandidatesFor(seen)).toEqual(["far"]);
    expect(spriteCandidatesFor({ ...seen, activeRosterId: "near" })).toEqual(["near"]);
    // With an unknown roster and no active one, nothing is preferred and the first match in the
    // catalogue wins.
    expect(spriteCandidatesFor({ ...seen, rosterId: "lost" })).toEqual(["reef"]);
  });

  it("are found for an unknown roster", () => {
    setRosters();
    const paths = (rosterId: string, asset: string) => spriteCandidatesFor({ rosterId, asset })[0];
    // "bazok-v01" resolves to the canonical "bazok-v1", whose folder is known; "lost" gets a
    // default folder made from its id.
    expect(paths("bazok-v01", "new.png")).toBe("assets/rosters/bazok-v1/new.png");
    expect(paths("lost", "new.png")).toBe("assets/rosters/lost/new.png");
    // Absolute URLs are discarded, and without a name nothing is left to search for.
    expect(paths("lost", "https://far/x.png")).toBeUndefined();
  });

  it("use the fallback order of the active roster", () => {
    const of = (id: string, ...spriteCandidates: string[]) =>
      roster(id, "quac", shell("", { spriteCandidates }));
    const near = of("near", "a b.png", "near.png");
    // "far" and "near" share their first image. "near" wins although it comes later, and "lone"
    // gets no entry because it has nothing to fall back to.
    setRosters(of("far", "a b.png", "far.png"), near, of("lone", "lone.png"));
    const urlOf = (path: string) => `/${path.replace(" ", "%20")}?v=1`;
    // Keys are decoded and lose their query, while the fallback URLs stay exactly as `urlOf`
    // returns them.
    expect([...buildSpriteFallbackMap(urlOf, near)]).toEqual([["/a b.png", ["/near.png?v=1"]]]);
  });
});

describe("the sheet of a species", () => {
  const bound = (id: string, index: number) => packedSprites.spriteBindingFor(id, index);

  /** A roster with one species, bound to the sheet of a built-in roster entry. */
  function boundRoster(id: string, index: number, spriteVariantId?: string): RosterRecord {
    const species = shell("", { spriteVariantId });
    // Writes the sheet into `species` itself, so this must happen before the species is used in
    // the roster.
    applySpriteBinding(species, id, index);
    return { ...roster(id, "quac", species) };
  }

  it("is the requested variant if another roster has it", () => {
    const requested = bound("quac-bvn", 5);
    // Starts with the sheet of its own roster but asks for the variant of another, so the binding
    // has to replace the asset.
    const home = boundRoster("bazok-v1", 3, requested?.variantId);
    const rosters = [home, boundRoster("quac-bvn", 5)];
    bindRequestedVariants(rosters, buildSpeciesIndex(rosters));
    expect(home.ombrixData[0]).toMatchObject({
      asset: requested?.asset,
      spriteVariantId: requested?.variantId,
    });
  });

  it("is unchanged if no roster has the variant", () => {
    const home = boundRoster("bazok-v1", 3, "variant-0");
    bindRequestedVariants([home], buildSpeciesIndex([home]));
    expect(home.ombrixData[0]?.asset).toBe(bound("bazok-v1", 3)?.asset);
  });

  it("is resolved from the image path of an older scene", () => {
    // With an empty catalogue, the result can come only from the path and the packed tables.
    setRosters();
    const asset = "/assets/rosters/bazok-v1/Pyrrel.png?v=1";
    const { frameCount = 0 } = bound("bazok-v1", 3)?.spriteProfile ?? {};
    // Frames are limited to the sheet: -1 becomes 0, 999 becomes the last frame and 2 stays.
    expect(resolveSpriteFrames({ asset, frame: -1, frames: [2, 999] })).toEqual({
      speciesId: "",
      rosterId: "bazok-v1",
      asset: bound("bazok-v1", 3)?.asset,
      format: "BAZOK",
      frame: 0,
      frames: [2, frameCount - 1],
    });
    expect(resolveSpriteFrames({ asset: "assets/rosters/original/vaddorin/none.png" })).toBeNull();
  });
});
