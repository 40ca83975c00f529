import { describe, expect, it } from "vitest";
import { settle } from "../../shared/testing";
import { createAssets, type LoadedImage } from "./assets";

/** A fake site that serves these images and records requests. */
function site(files: readonly string[], manifest?: object) {
  const asked: string[] = [];
  const warned: unknown[] = [];
  let arrivals = 0;
  const assets = createAssets({
    decodeImage: async (url) => {
      asked.push(url);
      if (!files.includes(url)) throw new Error("missing");
      return { url } as unknown as LoadedImage;
    },
    fetch: async () => (manifest ? Response.json(manifest) : new Response("", { status: 503 })),
    logger: { warn: (text) => warned.push(text), error: () => {} },
    onImageLoaded: () => {
      arrivals += 1;
    },
  });
  return { assets, asked, warned, arrivals: () => arrivals };
}

describe("assets", () => {
  it("requests a missing image once and calls back when it has loaded", async () => {
    const { assets, asked, arrivals } = site(["/assets/a.png"]);
    expect(assets.imageAt("/assets/a.png")).toBeNull();
    expect(assets.isLoading("/assets/a.png")).toBe(true);
    expect(assets.imageAt("/assets/a.png")).toBeNull();
    await settle();
    expect(assets.imageAt("/assets/a.png")).toEqual({ url: "/assets/a.png" });
    expect(await assets.loadAsset("/assets/a.png")).toEqual({ url: "/assets/a.png" });
    expect([asked, arrivals()]).toEqual([["/assets/a.png"], 1]);
  });

  it("does not retry an image that failed to load", async () => {
    const { assets, asked, warned } = site([]);
    expect(await Promise.all([assets.loadAsset("/a.png"), assets.loadAsset("/a.png")])).toEqual([null, null]);
    expect(assets.imageAt("/a.png")).toBeNull();
    expect(assets.isLoading("/a.png")).toBe(false);
    expect([asked, warned.length]).toEqual([["/a.png"], 1]);
  });

  it("requests only the failed images again once their failures are forgotten", async () => {
    const files = ["/a.png"];
    const { assets, asked } = site(files);
    const loadBoth = () => Promise.all(["/a.png", "/b.png"].map(assets.loadAsset));
    await loadBoth();
    files.push("/b.png");
    assets.forgetFailures();
    expect(await loadBoth()).toEqual([{ url: "/a.png" }, { url: "/b.png" }]);
    expect(asked).toEqual(["/a.png", "/b.png", "/b.png"]);
  });

  it("falls back to the next sprite sheet that loads", async () => {
    const { assets, asked } = site(["/assets/third.png"]);
    const others = ["/assets/second.png", "/assets/third.png", "/assets/fourth.png"];
    assets.setRoster(null, new Map([["/assets/first sheet.png", others]]));
    expect(await assets.loadAsset("/assets/first%20sheet.png")).toEqual({ url: "/assets/third.png" });
    expect(asked).toEqual(["/assets/first%20sheet.png", "/assets/second.png", "/assets/third.png"]);
  });

  it("adds versions to URLs and skips unlisted roster images", async () => {
    const { assets, asked } = site([], { versions: { "assets/common/16/Poop.png": "7" } });
    expect(assets.getAssetPath("assets/Poop.png")).toBe("/assets/common/16/Poop.png");
    expect((await assets.loadGraphicsManifest()).files).toEqual(["assets/common/16/Poop.png"]);
    expect(assets.getAssetPath("assets/Poop.png")).toBe("/assets/common/16/Poop.png?v=7");
    expect(await assets.loadAsset("/assets/rosters/x/none.png")).toBeNull();
    expect(asked).toEqual([]);
  });

  it("rejects if the manifest fails to load", async () => {
    await expect(site([]).assets.loadGraphicsManifest()).rejects.toThrow("HTTP 503");
  });
});
