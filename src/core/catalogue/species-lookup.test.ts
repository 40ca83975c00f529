import { describe, expect, it } from "vitest";
import type { RosterRecord, SpeciesEntry } from "../../data/rosters";
import { packedSprites } from "../sprites/packed-sprites";
import { setCurrentCatalogue } from "./current-catalogue";
import { bindRequestedVariants, bindSprite, resolveSpriteFrames } from "./entry-sprites";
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

/** Makes these rosters the ones that lookups search. */
function list(...rosters: RosterRecord[]): void {
  setCurrentCatalogue(
    { rosterDataSource: "canonical", questAdventures: [], rosters },
    buildSpeciesIndex(rosters),
  );
}

describe("two records", () => {
  it.each<[string, SpeciesNames, SpeciesNames, boolean]>([
    [
      "with one id are one species",
      { speciesId: "shell-kid", name: "A" },
      { canonicalSpeciesId: "Shell Kid" },
      true,
    ],
    ["with two ids are two", { speciesId: "a", name: "Shell" }, { speciesId: "b", name: "Shell" }, false],
    [
      "of which one id was only made from a name may be one",
      { speciesId: "a", name: "Shéll" },
      { speciesId: "b", aliases: ["SHELL"], _speciesIdDerived: true },
      true,
    ],
    ["without a common name are two", { name: "Shell" }, { name: "Kid" }, false],
    ["without any name are two", {}, { name: "" }, false],
  ])("%s", (_, one, other, expected) => {
    expect([isSameSpecies(one, other), isSameSpecies(other, one)]).toEqual([expected, expected]);
  });
});

it.each([
  [{ speciesId: "kid-2" }, 1],
  [{ entryId: " kid-2 ", name: "Shell Kid" }, 1],
  [{ speciesId: "gone", name: "Shell kid" }, 0],
  [{ asset: "old/folder/Shell_Kid.gif?v=2" }, 0],
  [{ asset: "" }, -1],
])("finds %o in a roster", (request, place) => {
  const home = roster("reef", "quac", shell("a.png"), shell("b.png", { name: "Other", entryId: "kid-2" }));
  expect(findRosterEntry(home, request)).toBe(home.ombrixData[place] ?? null);
});

it.each([
  ["/common/x.png", "assets/common/x.png"],
  ["legacy/old/x.png", "assets/legacy/old/x.png"],
  ["assets/x.png", "assets/x.png"],
  ["HTTPS://far/x.png", "HTTPS://far/x.png"],
  ["a b#1.png", "reef/pictures/a b#1.png"],
  [" ", ""],
])("places the file %s of a roster", (asset, path) => {
  const home = { id: "reef", assetsPath: "/reef/pictures" };
  expect(rosterAssetPath(home, asset)).toBe(path);
  const isFar = /^https/i.test(path);
  const url = path && !isFar ? `/${path.replace(" ", "%20").replace("#", "%23")}` : path;
  expect(rosterAssetUrl(home, asset)).toBe(url);
});

describe("the pictures of a species", () => {
  it("are its own, its further ones, general ones of its stage and those of other rosters", () => {
    const home = roster(
      "reef",
      "quac",
      shell("kid", { fallbackAsset: "/common/kid.png", assetFallbacks: ["kid.png"] }),
    );
    list(home, roster("far", "bazok", shell("far.png")), roster("near", "quac", shell("near.png")));
    const folder = "assets/rosters/Fallback/";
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

  it("are one sheet where the packed tables know it", () => {
    const sheet = packedSprites.bindingFor("bazok-v1", 3)?.asset ?? "";
    const species = shell("old/Pyrrel.gif", { name: "Pyrrel", fallbackAsset: "x.png" });
    expect(spriteCandidatesOf({ id: "bazok-v1" }, species)).toEqual([sheet]);

    const home = roster("bazok-v1", "quac", shell(sheet));
    list(home, roster("far", "bazok", shell("far.png")), roster("near", "quac", shell("near.png")));
    expect(home.ombrixData.flatMap((entry) => spriteCandidatesOf(home, entry))).toEqual([
      sheet,
      "near.png",
      "far.png",
    ]);
  });

  it("follow the roster on the device, but for creatures of other players", () => {
    const rosters = ["reef", "near", "far"].map((id) =>
      roster(id, id === "far" ? "bazok" : "quac", shell(`${id}.png`, { spriteCandidates: [id] })),
    );
    list(...rosters);
    const seen = { name: "Shell Kid", rosterId: "far" };
    expect(spriteCandidatesFor(seen)).toEqual(["far"]);
    expect(spriteCandidatesFor({ ...seen, activeRosterId: "near" })).toEqual(["near"]);
    expect(spriteCandidatesFor({ ...seen, rosterId: "lost" })).toEqual(["reef"]);
  });

  it("may be of a roster that nobody knows", () => {
    list();
    const paths = (rosterId: string, asset: string) => spriteCandidatesFor({ rosterId, asset })[0];
    expect(paths("bazok-v01", "new.png")).toBe("assets/rosters/bazok-v1/new.png");
    expect(paths("lost", "new.png")).toBe("assets/rosters/lost/new.png");
    expect(paths("lost", "https://far/x.png")).toBeUndefined();
  });

  it("are tried in the order of the roster on the device", () => {
    const of = (id: string, ...spriteCandidates: string[]) =>
      roster(id, "quac", shell("", { spriteCandidates }));
    const near = of("near", "a b.png", "near.png");
    list(of("far", "a b.png", "far.png"), near, of("lone", "lone.png"));
    const addressOf = (path: string) => `/${path.replace(" ", "%20")}?v=1`;
    expect([...buildSpriteFallbackMap(addressOf, near)]).toEqual([["/a b.png", ["/near.png?v=1"]]]);
  });
});

describe("the sheet of a species", () => {
  const bound = (id: string, place: number) => packedSprites.bindingFor(id, place);

  /** A species that stands at this place of a built-in roster, whose sheet it shows. */
  function dressed(id: string, place: number, spriteVariantId?: string): RosterRecord {
    const species = shell("", { spriteVariantId });
    bindSprite(species, id, place);
    return { ...roster(id, "quac", species) };
  }

  it("is the variant that its roster asks for, as most others show it", () => {
    const asked = bound("quac-bvn", 5);
    const home = dressed("bazok-v1", 3, asked?.variantId);
    const rosters = [home, dressed("quac-bvn", 5)];
    bindRequestedVariants(rosters, buildSpeciesIndex(rosters));
    expect(home.ombrixData[0]).toMatchObject({ asset: asked?.asset, spriteVariantId: asked?.variantId });
  });

  it("stays where no roster has the variant", () => {
    const home = dressed("bazok-v1", 3, "variant-0");
    bindRequestedVariants([home], buildSpeciesIndex([home]));
    expect(home.ombrixData[0]?.asset).toBe(bound("bazok-v1", 3)?.asset);
  });

  it("is found behind the picture that an older scene names", () => {
    list();
    const asset = "/assets/rosters/bazok-v1/Pyrrel.png?v=1";
    const { frameCount = 0 } = bound("bazok-v1", 3)?.spriteProfile ?? {};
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
