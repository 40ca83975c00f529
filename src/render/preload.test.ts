/*
 * Checks how the preload functions report images that fail to load. A fake site runs the asset
 * store on a decoder that throws for chosen URLs, so each test decides by a regular expression
 * what is missing.
 */
import { expect, it } from "vitest";
import { testRoster } from "../core/testing";
import { createAssets, type LoadedImage } from "./images/assets";
import { type PreloadDeps, preloadCommon, preloadRoster } from "./preload";

/** A fake site on which images whose URL matches fail to load. */
function site(missing: RegExp, isReleaseCandidate = false): PreloadDeps {
  const assets = createAssets({
    decodeImage: async (url) => {
      if (missing.test(url)) throw new Error("missing");
      return {} as LoadedImage;
    },
    fetch: async () => new Response(),
    logger: { warn: () => {}, error: () => {} },
    onImageLoaded: () => {},
  });
  const renderer = {
    assets,
    setRosterSettings: (roster: Parameters<typeof assets.setRoster>[0]) => assets.setRoster(roster),
  };
  return { renderer, isReleaseCandidate };
}

it("loads a roster's images and reports the missing ones", async () => {
  const settings = { backgrounds: { day: "background.png", bySpecies: { Brindle: { night: "den.png" } } } };
  const roster = testRoster({ assetsPath: "assets/rosters/x/", settings });
  // The pattern is matched against resolved URLs, while failures are listed by logical path,
  // without the roster's folder.
  const result = await preloadRoster(site(/rosters\/x\//), roster);
  expect(result.failedPaths).toEqual(["assets/background.png", "assets/den.png"]);
});

it("fails a release candidate for missing images", async () => {
  // Ten light icons fail here: the message names the first five and counts the others as (+5).
  await expect(preloadCommon(site(/icon_.*light/, true))).rejects.toThrow(
    /^Release candidate common assets failed to load: (?:assets\/icon_\w+\.png,? ){5}\(\+5\)$/,
  );
  await expect(preloadCommon(site(/none/, true))).resolves.toMatchObject({ failedPaths: [] });
});
