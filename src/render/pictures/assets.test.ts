/*
 * Checks the picture store against a made-up site whose decoder knows a fixed list of addresses.
 * The helper records each address the decoder is asked for, each warning and the number of
 * arrivals, so the tests can tell a remembered answer from a new request. They cover pictures
 * wanted while drawing, failures, fallback sheets and the versions from the manifest.
 */
import { describe, expect, it } from "vitest";
import { createAssets, type Picture } from "./assets";

/** A site with these pictures; it notes what was asked for. */
function site(files: readonly string[], manifest?: object) {
  const asked: string[] = [];
  const warned: unknown[] = [];
  let arrivals = 0;
  const assets = createAssets({
    decodePicture: async (url) => {
      // Noted before the check, so failed attempts count too.
      asked.push(url);
      if (!files.includes(url)) throw new Error("missing");
      return { url } as unknown as Picture;
    },
    fetch: async () => (manifest ? Response.json(manifest) : new Response("", { status: 503 })),
    logger: { warn: (text) => warned.push(text), error: () => {} },
    pictureCame: () => {
      arrivals += 1;
    },
  });
  // The timer fires after the promise callbacks already queued, by which time the fake decoder's
  // answer has been stored.
  const settled = () => new Promise((resolve) => setTimeout(resolve));
  return { assets, asked, warned, settled, arrivals: () => arrivals };
}

describe("assets", () => {
  it("asks once for a picture that drawing lacks and tells when it has come", async () => {
    const { assets, asked, settled, arrivals } = site(["/assets/a.png"]);
    expect(assets.pictureAt("/assets/a.png")).toBeNull();
    expect(assets.isOnItsWay("/assets/a.png")).toBe(true);
    // The address is already entered as on its way, so this second look starts no new search.
    expect(assets.pictureAt("/assets/a.png")).toBeNull();
    await settled();
    expect(assets.pictureAt("/assets/a.png")).toEqual({ url: "/assets/a.png" });
    expect(await assets.loadAsset("/assets/a.png")).toEqual({ url: "/assets/a.png" });
    expect([asked, arrivals()]).toEqual([["/assets/a.png"], 1]);
  });

  it("never asks again for a picture that cannot be had", async () => {
    const { assets, asked, warned } = site([]);
    // Both calls share one flight, hence the single request and warning. The null is then
    // remembered, so `pictureAt` does not ask either.
    expect(await Promise.all([assets.loadAsset("/a.png"), assets.loadAsset("/a.png")])).toEqual([null, null]);
    expect(assets.pictureAt("/a.png")).toBeNull();
    expect(assets.isOnItsWay("/a.png")).toBe(false);
    expect([asked, warned.length]).toEqual([["/a.png"], 1]);
  });

  it("shows a creature on the next sheet that can be had", async () => {
    const { assets, asked } = site(["/assets/third.png"]);
    const others = ["/assets/second.png", "/assets/third.png", "/assets/fourth.png"];
    // The key is the decoded address, with a space, though the picture is asked for with "%20".
    // The search stops at the third sheet and never reaches the fourth.
    assets.setRoster(null, new Map([["/assets/first sheet.png", others]]));
    expect(await assets.loadAsset("/assets/first%20sheet.png")).toEqual({ url: "/assets/third.png" });
    expect(asked).toEqual(["/assets/first%20sheet.png", "/assets/second.png", "/assets/third.png"]);
  });

  it("puts versions to addresses and spares requests for unlisted roster pictures", async () => {
    const { assets, asked } = site([], { files: [], versions: { "assets/common/16/Poop.png": "7" } });
    expect(assets.getAssetPath("assets/Poop.png")).toBe("/assets/common/16/Poop.png");
    // Loading the manifest also clears the resolved addresses; otherwise the one looked up above
    // would stay without its version.
    await assets.loadGraphicsManifest();
    expect(assets.getAssetPath("assets/Poop.png")).toBe("/assets/common/16/Poop.png?v=7");
    // The manifest does not list this roster picture, so the answer is null without a call to the
    // decoder.
    expect(await assets.loadAsset("/assets/rosters/x/none.png")).toBeNull();
    expect(asked).toEqual([]);
  });

  it("reports a manifest that cannot be had", async () => {
    await expect(site([]).assets.loadGraphicsManifest()).rejects.toThrow("HTTP 503");
  });
});
