import { expect, it } from "vitest";
import { testRoster } from "../core/testing";
import { createAssets, type Picture } from "./pictures/assets";
import { type PreloadDeps, preloadCommon, preloadRoster } from "./preload";

/** A site that lacks the pictures whose address matches. */
function site(missing: RegExp, isReleaseCandidate = false): PreloadDeps {
  const assets = createAssets({
    decodePicture: async (url) => {
      if (missing.test(url)) throw new Error("missing");
      return {} as Picture;
    },
    fetch: async () => new Response(),
    logger: { warn: () => {}, error: () => {} },
    pictureCame: () => {},
  });
  const renderer = {
    assets,
    setRosterSettings: (roster: Parameters<typeof assets.setRoster>[0]) => assets.setRoster(roster),
  };
  return { renderer, sounds: { loadSound: async () => false }, isReleaseCandidate };
}

it("loads what a roster shows and names what is missing", async () => {
  const settings = { backgrounds: { day: "background.png", bySpecies: { Brindle: { night: "den.png" } } } };
  const roster = testRoster({ assetsPath: "assets/rosters/x/", settings });
  const result = await preloadRoster(site(/rosters\/x\//), roster);
  expect(result.failedPaths).toEqual(["assets/background.png", "assets/den.png"]);
});

it("ends the trial of a release that lacks pictures, never for want of a sound", async () => {
  await expect(preloadCommon(site(/icon_.*light/, true))).rejects.toThrow(
    /^Release candidate common assets failed to load: (?:assets\/icon_\w+\.png,? ){5}\(\+5\)$/,
  );
  await expect(preloadCommon(site(/none/, true))).resolves.toMatchObject({ failedPaths: [] });
});
