import { describe, expect, it } from "vitest";
import { assetUrl, isUnlistedRosterAsset, locateAsset } from "./asset-paths";

const meadow = { assetsPath: "assets/rosters/x/", settings: { ui: { commonAssetSize: 16 } } };

describe("locateAsset", () => {
  it.each([
    ["assets/Grave.png", "assets/common/16/Grave.png"],
    ["assets/icon_food_dark.png", "assets/common/16/icon_food_dark.png"],
    ["assets/TinyFont.png", "assets/TinyFont.png"],
    ["assets/Skills/7.png", "assets/Skills/7.png"],
    ["assets/legacy/evolution.png", "assets/evolution.png"],
    ["assets/background.png", "assets/rosters/x/background.png"],
    ["/assets/assets/sprites/sheets/pyrrel.png", "assets/sprites/sheets/pyrrel.png"],
  ])("resolves %s", (path, place) => {
    expect(locateAsset(path, meadow)).toBe(place);
  });

  it("uses the roster's size for common images", () => {
    const large = { settings: { ui: { commonAssetSize: 24 } } };
    expect(locateAsset("assets/Meat2.png", large)).toBe("assets/common/24/Meat2.png");
    expect(locateAsset("assets/background.png", large)).toBe("assets/background.png");
  });
});

describe("assetUrl", () => {
  const versions = { "assets/common/Items/Care Mistake Cleaner.png": "a b", "assets/Poop.png": "abc" };

  it.each([
    ["assets/Poop.png", "/assets/Poop.png?v=abc"],
    ["/assets/Poop.png?size=2", "/assets/Poop.png?size=2&v=abc"],
    [
      "assets/common/Items/Care%20Mistake%20Cleaner.png",
      "/assets/common/Items/Care%20Mistake%20Cleaner.png?v=a%20b",
    ],
    ["assets/100%.png", "/assets/100%.png"],
    ["https://example.org/a.png", "https://example.org/a.png"],
  ])("builds the URL of %s", (path, url) => {
    expect(assetUrl(path, versions)).toBe(url);
  });
});

describe("isUnlistedRosterAsset", () => {
  const versions = { "assets/rosters/x/a.png": "1" };

  it.each([
    ["/assets/rosters/x/a.png?v=1", false],
    ["/assets/rosters/x/b.png", true],
    ["/assets/rosters/Fallback/b.png", false],
    ["/assets/Poop.png", false],
    ["/assets/x/https://example.org/a.png", true],
    ["data:image/png;base64,AAAA", false],
  ])("%s: %s", (url, isUnlisted) => {
    expect(isUnlistedRosterAsset(url, versions)).toBe(isUnlisted);
  });

  it("allows everything before the manifest has loaded", () => {
    expect(isUnlistedRosterAsset("/assets/rosters/x/b.png", undefined)).toBe(false);
  });
});
